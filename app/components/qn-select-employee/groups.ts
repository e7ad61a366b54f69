import type { Account } from '#contract/staff.ts'
import { joinNames } from '#app/utils/names.ts'
import type { TreeItem } from '../qn-tree/tree.ts'

export interface Person extends TreeItem {
  account: Account
}

const departments = ['前厅', '后厨', '后勤']

/** Pages that take texts read the label, the account and its department from `value`, with ":" between them. */
export function toPerson(account: Account, checked = false): Person {
  const name = joinNames(account.department_name, account.name)
  return { id: account.id, name, value: `${name}:${account.id}:${account.department_type}`, checked, account }
}

/** People under the headings of their departments; whoever has none stands under "其他". */
export const byDepartment = (people: Person[]): TreeItem[] =>
  [...departments, '其他'].map((name, index) => ({
    id: `department ${index}`,
    name,
    value: '',
    hidden: true,
    child: people.filter(({ account: { department_type: type } }) =>
      index < departments.length ? String(type) === String(index) : !['0', '1', '2'].includes(String(type)),
    ),
  }))
