import type { FontSize } from '../qn-label/label.ts'
import type { Option } from '../qn-select/option.ts'

export const rowTypes = [
  'input',
  'textarea',
  'radio',
  'action',
  'date',
  'date-range',
  'select',
  'select-filter',
  'select-async',
  'method',
] as const

/** One row of a form: what it asks for. What the user enters goes to the model under `name`. */
export interface FormRow {
  type: (typeof rowTypes)[number]
  name?: string
  label?: string
  /** Draws the star; checking is up to the caller. */
  required?: boolean
  /** rpx */
  labelWidth?: number | string
  labelSize?: FontSize
  /** rpx */
  itemHeight?: number | string
  hide?: boolean
  placeholder?: string

  /** input: after the box, for example "元" */
  suffix?: string
  /** action: the entries of the sheet */
  list?: { name: string; value: unknown; permission?: number | string }[]
  /** action: the chosen entry */
  selectedName?: string
  /** date, select, method: the text shown; a date may start as milliseconds */
  value?: string | number
  /** select */
  columns?: Option[]
  /** radio */
  range?: { name: string; value: string | number | boolean }[]
  /** date-range: the names of the start and the end in the model */
  rangeKey?: [start: string, end: string]
  /** date-range: the chosen days */
  startTime?: string | number
  endTime?: string | number
  /** date-range: the text between them */
  intervals?: string
  /** input, textarea */
  maxLength?: number
  /** textarea */
  showLength?: boolean
  /** px */
  textareaHeight?: number
  /** method: what a tap on the arrow does */
  callback?: () => void
}
