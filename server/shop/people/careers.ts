import type { ActingShop, Shop } from '../shop.ts'

/** What somebody does or did here, from one moment up to another. */
export interface Job {
  account_id: number
  department_id: number | null
  stall_id: number | null
  start_time: number
  /** None as long as it lasts */
  end_time: number | null
}

/**
 * Writes down what has changed in `staff`: whoever changes a position or a station there, hires or lets go calls this after
 * it. A first position counts from the hiring.
 */
export function keepJobs({ sql, now }: Shop) {
  const time = now()
  sql.run`
    update jobs set department_id = staff.department_id, stall_id = staff.stall_id from staff
    where staff.account_id = jobs.account_id and staff.store_id = jobs.store_id and end_time is null
      and (jobs.department_id is null or start_time = ${time})`
  sql.run`
    update jobs set end_time = ${time}
    where end_time is null and not exists (
      select 1 from staff
      where account_id = jobs.account_id and store_id = jobs.store_id
        and department_id is jobs.department_id and stall_id is jobs.stall_id)`
  sql.run`
    insert or replace into jobs (account_id, store_id, department_id, stall_id, start_time)
    select account_id, store_id, department_id, stall_id, ${time} from staff
    where not exists (
      select 1 from jobs where account_id = staff.account_id and store_id = staff.store_id and end_time is null)`
}

/** Who worked in this store at a moment, and as what. */
export const jobsAt = ({ sql, staff }: ActingShop, time: number) =>
  sql.all<Job>`
    select account_id, department_id, stall_id, start_time, end_time from jobs
    where store_id = ${staff.store_id} and start_time <= ${time} and coalesce(end_time > ${time}, 1)
    order by account_id`

/** What everybody did in this store who ever worked here, when a period ended; of leavers, what was last. For a query's `from`. */
export const lastJobs = ({ sql, staff }: ActingShop, to: number) =>
  // Pay may have been agreed for days before the hiring: then it is the first.
  sql.part`(
    select account_id, department_id, stall_id, max(iif(start_time < ${to}, start_time, -start_time)) from jobs
    where store_id = ${staff.store_id} group by account_id)`
