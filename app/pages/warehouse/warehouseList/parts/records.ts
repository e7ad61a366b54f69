import type { PersonalFile } from '#contract/staff.ts'
import type { FormRow } from '#app/components/qn-form/form.ts'

export const genders = [
  { name: '男', value: '1' },
  { name: '女', value: '2' },
]

/** All of it is text, as it was typed. */
export type FileRecord = Record<string, string>

export type Kind = 'education' | 'work' | 'family' | 'emergency'

interface RecordKind {
  title: string
  /** Of the personal file */
  field: 'education_record' | 'work_record' | 'family' | 'emergency'
  rows: FormRow<FileRecord>[]
  /** How one is shown: its name, and the rest below */
  show: (record: FileRecord) => [name: string | undefined, ...rest: (string | undefined)[]]
  /** People have more than one of these. */
  add?: string
}

const input = (name: string, label: string): FormRow<FileRecord> => ({ type: 'input', name, label })
const period: FormRow<FileRecord>[] = [
  { type: 'date', name: 'start', label: '起止年月', placeholder: '选择' },
  { type: 'date', name: 'end', label: '至', placeholder: '选择' },
]
const remark = (label: string): FormRow<FileRecord> => ({
  type: 'textarea',
  name: 'remark',
  label,
  placeholder: '请输入内容',
  maxLength: 300,
  showLength: true,
})
const periodOf = ({ start, end }: FileRecord) => (start || end) && `${start} - ${end}`

/** The lists that a personal file holds beside its fields. */
export const kinds: Record<Kind, RecordKind> = {
  education: {
    title: '教育经历',
    field: 'education_record',
    rows: [
      ...period,
      input('school', '学校名称'),
      input('major', '所学专业'),
      { type: 'action', name: 'graduate', label: '是否毕业', list: ['毕业', '肄业'], placeholder: '选择' },
      remark('获得的成绩'),
    ],
    show: (record) => [record.school, record.major, periodOf(record)],
  },
  work: {
    title: '工作经历',
    field: 'work_record',
    rows: [
      ...period,
      input('company', '公司名称'),
      input('title', '职务名称'),
      input('salary', '月薪'),
      remark('离职原因'),
    ],
    show: (record) => [record.company, record.title, record.salary, periodOf(record)],
  },
  family: {
    title: '眷属',
    field: 'family',
    rows: [
      input('name', '姓名'),
      input('relation', '与本人关系'),
      input('company', '工作单位'),
      input('title', '职务'),
      input('phone', '联系电话'),
    ],
    show: ({ name, relation, phone, company }) => [name, relation, phone, company],
    add: '添加眷属',
  },
  emergency: {
    title: '紧急联系人',
    field: 'emergency',
    rows: [
      input('name', '姓名'),
      input('phone', '紧急联系人电话'),
      input('relation', '与本人关系'),
      input('addr', '地址'),
    ],
    show: ({ name, relation, phone, addr }) => [name, relation, phone, addr],
  },
}

export const blankOf = (kind: Kind): FileRecord =>
  Object.fromEntries(kinds[kind].rows.map((row) => ['name' in row ? row.name : '', '']))

/** Whatever was left blank is no record. */
export const filled = (records: FileRecord[]) => records.filter((record) => Object.values(record).some(Boolean))

/** A list as the file keeps it, as JSON text; nothing where that is none. */
export function readList<Item = FileRecord>(text: PersonalFile[RecordKind['field'] | 'certs']): Item[] {
  try {
    const list: unknown = JSON.parse(text || '[]')
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}

type Lists = Record<Kind, FileRecord[]>
const entries = Object.entries(kinds) as [Kind, RecordKind][]

/** The lists of a file as its form holds them, and as it sends them. */
export const listsOf = (file: PersonalFile) =>
  Object.fromEntries(entries.map(([kind, { field }]) => [kind, readList(file[field])])) as Lists
export const toFile = (lists: Lists) =>
  Object.fromEntries(entries.map(([kind, { field }]) => [field, filled(lists[kind])])) as Record<
    RecordKind['field'],
    FileRecord[]
  >
