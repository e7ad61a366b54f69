import { z } from 'zod'
import type { DepartmentType } from './codes.ts'
import type { PagedList } from './reply.ts'
import {
  body,
  day,
  flag,
  id,
  isDay,
  list,
  listBy,
  oneOf,
  open,
  paging,
  quantity,
  record,
  text,
  yuan,
} from './schema.ts'

/** One of the store's people, as lists and pickers show them. */
export interface Account {
  id: number
  name: string
  /** Empty for whoever may not read the staff's files */
  phone: string
  portrait: string
  /** Their position; a new colleague may have none yet. */
  department_id: number | null
  department_name: string
  /** "0" front hall, "1" kitchen, "2" back office, empty without a position */
  department_type: string
  /** The station of someone in the kitchen */
  stall_id: number | null
}

/** One person's file, as far as whoever asks may read it. */
export interface AccountDetail {
  id: number
  name: string
  phone: string
  store_id: number
  /** The chain of the store; 0 for none */
  group_id: number
  /** How high they stand: 0 staff, 1 manager, 3 owner */
  level: number
  /** 1 may no longer log in */
  locked: 0 | 1
  /** None for a new colleague without a position */
  department: { department_id: number; department_name: string; department_type: DepartmentType } | null
  /** The station of somebody in the kitchen */
  stall: { id: number; name: string } | null
  salary_data?: BasePay
  info: PersonalFile
  /** What of it the asking person may change; `refusal` says why who decides about the job can't change the file */
  editable: { file: boolean; job: boolean; refusal: string }
}

export interface BasePay {
  /** Yuan a month, by the day from which it counts: "0" the first day of work, else Unix seconds */
  list: Record<string, number>
  /** In force today */
  current: number
}

type Text =
  | 'nation'
  | 'birthday'
  | 'origin'
  | 'id_card'
  | 'card_front'
  | 'card_back'
  | 'present_addr'
  | 'home_addr'
  | 'married'
  | 'children'
  | 'education'
  | 'bank_card'
  | 'bank_name'
  /** These five are JSON texts of lists. */
  | 'education_record'
  | 'work_record'
  | 'family'
  | 'emergency'
  | 'certs'

/** What was never filled in is missing. */
export interface PersonalFile extends Partial<Record<Text, string>> {
  portrait: string
  /** 1 "男", 2 "女" */
  gender?: 1 | 2 | ''
  /** First day of work, "YYYY-MM-DD" */
  entry_time?: string
  /** Their own discount, in percent */
  discount?: number | null
  /** Base pay in force today */
  salary?: number
}

const people = {
  ...paging,
  department_type: text.default(''),
  /** 0 in service, 1 left; both without it */
  locked: flag.optional(),
  stall_id: id.default(0),
  /** Only managers, and not myself: who may approve what I ask for */
  approvers: flag.default(false),
  /** Only who can look after tables: everybody but the kitchen */
  hosts: flag.default(false),
  name: text.default(''),
  phone: text.default(''),
}

/** A field of the file under the name that the form gives it. Left out it stays as it is, empty it is cleared. */
const field = (label: string, schema: z.ZodType<string, string | number> = text) => schema.optional().describe(label)
const records = <Name extends string>(label: string, ...names: Name[]) => {
  const fields = Object.fromEntries(names.map((name) => [name, text.default('')]))
  return list(z.object(fields as Record<Name, z.ZodDefault<typeof text>>))
    .optional()
    .describe(label)
}

const file = {
  gender: z.union([z.literal(''), oneOf(1, 2)]).optional(),
  nation: field('民族'),
  birthday: day.optional().describe('出生日期'),
  origin: field('籍贯'),
  id_card: field('身份证号码'),
  card_front: field('身份证正面'),
  card_back: field('身份证反面'),
  present_addr: field('居住地址'),
  home_addr: field('家庭住址'),
  married: field('婚姻状况'),
  children: field('有无子女'),
  education: field('文化程度'),
  bank_card: field('银行卡号'),
  bank_name: field('开户行'),
  certs: list(text).optional().describe('技能证书'),
  education_record: records('教育经历', 'start', 'end', 'school', 'major', 'graduate', 'remark'),
  work_record: records('工作经历', 'start', 'end', 'company', 'title', 'salary', 'remark'),
  family: records('眷属', 'name', 'relation', 'company', 'title', 'phone'),
  emergency: records('紧急联系人', 'name', 'relation', 'addr', 'phone'),
}

/** The day from which a base pay counts; 0 is the first day of work. */
const since = z
  .string()
  .refine((day) => day === '0' || isDay(day))
  .meta({ examples: ['0', '2099-12-31'] })

export const staff = {
  /** With `nopage` all of them, as a plain list. */
  'account/index/': body(people).gives<PagedList<Account> | Account[]>(),
  'manager/account/index/': body(people).gives<PagedList<Account> | Account[]>(),
  'account/view/': body({ id }).gives<AccountDetail>(),
  'manager/account/view/': body({ id }).gives<AccountDetail>(),

  /** Writes the personal file that `id` names; without it somebody new joins the store. */
  'manager/account/handle/': record({
    id: id.default(0),
    name: field('姓名'),
    phone: field('手机号码'),
    /** Blank on an edit: it stays */
    pwd: text.default('').describe('登录密码'),
    portrait: field('头像'),
    entry_time: day.optional().describe('入职时间'),
    ...file,
  }).gives<string>(),
  /** Ends somebody's work in this store. */
  'manager/account/del/': body({ id }).gives<string>(),

  /** Writes the job: position, with its tables or station, and pay. */
  'manager/account/charge/': record({
    id,
    department_id: open(id).describe('岗位'),
    /** Percent */
    discount: open(quantity).describe('员工折扣'),
    insurance: text.default(''),
    fund: text.default(''),
    /**
     * Base pay by "0" (from the first day of work) or the day from which it counts. An amount left empty takes that
     * away; an empty list changes nothing.
     */
    salary: listBy(since, open(yuan)).default({}).describe('底薪'),
    table: list(id).optional().describe('负责桌台'),
    stall_id: open(id).describe('档口'),
  }).gives<string>(),

  /** The tables that somebody serves. */
  'manager/account/table/': body({ id }).gives<{ id: number; name: string; area_name: string }[]>(),
  'manager/account/allot': record({ id, table: list(id).describe('负责桌台') }).gives<string>(),
}
