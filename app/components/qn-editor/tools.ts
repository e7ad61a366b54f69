/*
 * Describes the editor's tools as data and decides which of them show as active. A tool either
 * names a `format` with the `value` to give it, or brings a `run` that works on the editor
 * directly. `isActive` compares tools of the first kind with the formats of the selection; one
 * that only has `run` is never active. The names under `format` have to be those registered with
 * Quill in quill.ts.
 */
import {
  mdiArrowExpandDown,
  mdiArrowExpandUp,
  mdiCalendarToday,
  mdiFormatAlignCenter,
  mdiFormatAlignJustify,
  mdiFormatAlignLeft,
  mdiFormatAlignRight,
  mdiFormatBold,
  mdiFormatClear,
  mdiFormatColorHighlight,
  mdiFormatColorText,
  mdiFormatFont,
  mdiFormatHeader1,
  mdiFormatIndentDecrease,
  mdiFormatIndentIncrease,
  mdiFormatItalic,
  mdiFormatLetterSpacing,
  mdiFormatLineSpacing,
  mdiFormatListBulleted,
  mdiFormatListChecks,
  mdiFormatListNumbered,
  mdiFormatPilcrowArrowLeft,
  mdiFormatSize,
  mdiFormatStrikethroughVariant,
  mdiFormatSubscript,
  mdiFormatSuperscript,
  mdiFormatUnderline,
  mdiRedo,
  mdiTrashCanOutline,
  mdiUndo,
} from '@mdi/js'
import { shopTime } from '#app/utils/date.ts'
import { confirm } from '#app/bridge/dialogs.ts'
import type { Editor } from './quill.ts'

export interface Tool {
  label: string
  icon: string
  /** A format of the selection, and the value that the tool gives it */
  format?: string
  /**
   * Compared as text by `isActive`, so the number 1 of a header matches whether it comes back as
   * number or text.
   */
  value?: string | number | boolean
  /** Shown as active with any value of its format */
  any?: boolean
  /**
   * In the list below a tool has either this or a `format`, not both.
   */
  run?: (editor: Editor) => unknown
}

/**
 * Nothing changes unless the user confirms. The emptying is an ordinary edit that stays in the
 * history, so an undo brings the text back, unlike after setting `html`.
 */
async function clear(editor: Editor) {
  if (await confirm('确定清空编辑器全部内容？', { title: '清空编辑器' })) editor.setContents([], 'user')
}

/**
 * Colours have to be written with six lower-case hex digits, because that is the form `plain`
 * produces: '#00F' would never show as active. Values of tools without `any` must match exactly,
 * so a text of 18px leaves the size tool inactive, while any line height lights up its tool. Text
 * that was never aligned has no `align` format, and so even the tool for aligning left stays
 * inactive there.
 */
export const tools: Tool[] = [
  { label: '加粗', icon: mdiFormatBold, format: 'bold', value: true },
  { label: '斜体', icon: mdiFormatItalic, format: 'italic', value: true },
  { label: '下划线', icon: mdiFormatUnderline, format: 'underline', value: true },
  { label: '删除线', icon: mdiFormatStrikethroughVariant, format: 'strike', value: true },
  { label: '左对齐', icon: mdiFormatAlignLeft, format: 'align', value: 'left' },
  { label: '居中', icon: mdiFormatAlignCenter, format: 'align', value: 'center' },
  { label: '右对齐', icon: mdiFormatAlignRight, format: 'align', value: 'right' },
  { label: '两端对齐', icon: mdiFormatAlignJustify, format: 'align', value: 'justify' },
  { label: '行高', icon: mdiFormatLineSpacing, format: 'lineHeight', value: '2', any: true },
  { label: '字间距', icon: mdiFormatLetterSpacing, format: 'letterSpacing', value: '2em', any: true },
  { label: '段前距', icon: mdiArrowExpandUp, format: 'marginTop', value: '20px', any: true },
  { label: '段后距', icon: mdiArrowExpandDown, format: 'marginBottom', value: '20px', any: true },
  { label: '清除格式', icon: mdiFormatClear, run: (editor) => editor.removeFormats() },
  { label: '字体', icon: mdiFormatFont, format: 'fontFamily', value: 'Pacifico', any: true },
  { label: '字号', icon: mdiFormatSize, format: 'fontSize', value: '24px' },
  { label: '文字颜色', icon: mdiFormatColorText, format: 'color', value: '#0000ff' },
  { label: '背景颜色', icon: mdiFormatColorHighlight, format: 'backgroundColor', value: '#00ff00' },
  { label: '插入日期', icon: mdiCalendarToday, run: (editor) => editor.insert(shopTime().format('YYYY/M/D')) },
  { label: '待办列表', icon: mdiFormatListChecks, run: (editor) => editor.format('list', 'unchecked', 'user') },
  { label: '编号列表', icon: mdiFormatListNumbered, format: 'list', value: 'ordered' },
  { label: '项目列表', icon: mdiFormatListBulleted, format: 'list', value: 'bullet' },
  { label: '撤销', icon: mdiUndo, run: (editor) => editor.history.undo() },
  { label: '重做', icon: mdiRedo, run: (editor) => editor.history.redo() },
  { label: '减少缩进', icon: mdiFormatIndentDecrease, run: (editor) => editor.indent(-1) },
  { label: '增加缩进', icon: mdiFormatIndentIncrease, run: (editor) => editor.indent(1) },
  { label: '标题', icon: mdiFormatHeader1, format: 'header', value: 1 },
  { label: '下标', icon: mdiFormatSubscript, format: 'script', value: 'sub' },
  { label: '上标', icon: mdiFormatSuperscript, format: 'script', value: 'super' },
  { label: '清空', icon: mdiTrashCanOutline, run: clear },
  { label: '从右到左', icon: mdiFormatPilcrowArrowLeft, format: 'direction', value: 'rtl' },
]

/** Colours come back from the browser as rgb(…), whatever they were written as. */
const plain = (value: unknown) =>
  String(value).replace(/^rgb\((\d+), (\d+), (\d+)\)$/, (_all, ...rgb: string[]) =>
    ['#', ...rgb.slice(0, 3).map((part) => Number(part).toString(16).padStart(2, '0'))].join(''),
  )

/**
 * For the text colour, "rgb(0, 0, 255)" becomes "#0000ff" and equals the value of the tool. Where
 * the selection mixes several values, Quill gives them as a list, whose joined text equals no
 * single value; a tool with `any` is active even then. An absent or empty format ends the check
 * before `any` is looked at.
 */
export const isActive = ({ format, value, any }: Tool, formats: Record<string, unknown>) =>
  Boolean(format && formats[format]) && (any || plain(formats[format!]) === String(value))
