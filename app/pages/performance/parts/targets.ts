import { departmentType, ruleScope, salaryModelLabels, type RuleScope } from '#contract/codes.ts'
import type { BodyOf, Calls } from '#contract/index.ts'
import type { ApiReply } from '#contract/reply.ts'
import type { Account } from '#contract/staff.ts'
import { reqStallsListEmployee } from '#app/api/kitchen.ts'
import { reqDepartmentList } from '#app/api/positions.ts'
import { reqUserList } from '#app/api/staff.ts'
import { toPerson } from '#app/components/qn-select-employee/groups.ts'
import type { TreeItem } from '#app/components/qn-tree/tree.ts'
import { adapt } from '#app/composables/record.ts'

/** Whom a rule can be for. */
export interface Target extends TreeItem {
  id: number
  /** How a rule that is saved names it */
  whom: Pick<BodyOf<Calls['admin/performance/handle/']>, 'employee_id' | 'department_id' | 'stall_id'>
  /** Asks for the rules that it has */
  query: BodyOf<Calls['admin/performance/query/']>
  account?: Account
  /** What is known of its pay; that of a single person has to be asked for */
  salary?: string
}

/** What a form can choose from. */
export interface Source {
  /** "按员工" */
  name: string
  /** "选择员工" */
  title: string
  /** Said while nothing is chosen */
  missing: string
  load(scope: RuleScope): Promise<ApiReply<Target[]>>
}

const { hall, kitchen } = departmentType
const missing = '请选择员工或部门'

const toEmployee = (account: Account, scope?: RuleScope): Target => ({
  ...toPerson(account),
  id: account.id,
  whom: { employee_id: [account.id], department_id: '' },
  query: { employee_id: account.id, department_id: account.department_type, is_global: scope },
})
const byPosition = (one: Account, other: Account) => (one.department_id ?? 0) - (other.department_id ?? 0)
const people = (among: { department_type?: number }, scopeOf: (account: Account) => RuleScope | undefined) =>
  adapt(reqUserList({ ...among, locked: 0, nopage: 1 }), (accounts) =>
    accounts.sort(byPosition).map((account) => toEmployee(account, scopeOf(account))),
  )

/** Anybody, for their part in the business of the store or of the kitchen. */
export const changePerson: Source = {
  name: '按员工',
  title: '选择员工',
  missing,
  load: () =>
    people({}, ({ department_type }) => (department_type === String(hall) ? ruleScope.store : ruleScope.kitchen)),
}

/** Whoever works in the front hall. */
export const changeLobby: Source = {
  ...changePerson,
  load: () => people({ department_type: hall }, () => ruleScope.own),
}

/** Anybody with all rules that count for them, for the calculator. */
export const selectEmployeePerformance: Source = { ...changePerson, load: () => people({}, () => undefined) }

const positions = (type?: typeof hall): Source => ({
  name: '按部门',
  title: '选择部门',
  missing,
  load: (scope) =>
    adapt(reqDepartmentList({ type }), (departments) =>
      departments.map(({ id, name }) => ({
        id,
        name,
        value: id,
        salary: '不限',
        whom: { employee_id: '', department_id: id },
        query: { department_id: id, is_global: scope },
      })),
    ),
})
export const changeDepartment = positions()
export const changeHallDepartment = positions(hall)

export const selectStall: Source = {
  name: '档口',
  title: '档口',
  missing: '请选择档口',
  load: () =>
    adapt(reqStallsListEmployee(), (stalls) =>
      stalls.map(({ id, name, salary_model }) => ({
        id,
        name,
        value: id,
        salary: salaryModelLabels[salary_model],
        whom: { stall_id: id },
        query: { stall_id: id, is_global: ruleScope.own },
      })),
    ),
}

export const stationCooks = (stall_id: number) =>
  reqUserList({ department_type: kitchen, locked: 0, nopage: 1, stall_id })
