import type { Row } from '#app/components/qn-form/form.ts'

/**
 * A row of a screen's form: a text is shown as it stands, anything else is a row of `qn-form` without its name and label.
 * `start` is what it holds at first.
 */
export type ScreenRow = string | (Omit<Row, 'name' | 'label'> & { start?: unknown })

/** Shown, with the arrow of what leads on; without a value "请选择" */
export const leading = (value?: string): ScreenRow => ({ type: 'method', value, placeholder: '请选择', callback() {} })

/** Not chosen yet */
export const unset: ScreenRow = { type: 'method', placeholder: '请选择' }

/** Typed in one line */
export const entry = (placeholder = '', more: ScreenRow = {}): ScreenRow => ({
  type: 'input',
  placeholder,
  ...(more as object),
})

/** Typed in several lines, with a counter */
export const note = (placeholder = '输入内容', maxLength = 200): ScreenRow => ({
  type: 'textarea',
  placeholder,
  maxLength,
  showLength: true,
})

export const opinion = note('提出相关参考建议，或执行方案或拒绝原因')

/** One of a few names */
export const choice = (list: string[], start = ''): ScreenRow => ({
  type: 'action',
  list,
  placeholder: '请选择',
  start,
})

export const photos: ScreenRow = { type: 'picture', start: [] }
export const yesOrNo = (start = false): ScreenRow => ({ type: 'switch', start })
