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

export const hasWorkedHere = ({ sql, staff }: ActingShop, account_id: number) =>
  sql.get`select 1 from jobs where account_id = ${account_id} and store_id = ${staff.store_id}` !== undefined

/** What somebody has begun to do in this store since a moment, the latest first. */
export const jobsSince = ({ sql, staff }: ActingShop, account_id: number, time: number) =>
  sql.all<Job>`
    select account_id, department_id, stall_id, start_time, end_time from jobs
    where account_id = ${account_id} and store_id = ${staff.store_id} and start_time > ${time} order by start_time desc`

/** Somebody's time at a station */
export interface Stint {
  stall_id: number
  from: number
  to: number
}

/**
 * As what everybody worked in this store within a period, for a query's `from`: the job that they had as it ended, or their
 * last one before, and in `stints` their stations until then, as JSON. Beside `max()`, SQLite takes a group's other columns
 * from the row that has it.
 */
export const jobsWithin = ({ sql, staff }: ActingShop, { from, to }: { from: number; to: number }) =>
  sql.part`(
    select account_id, department_id, stall_id,
      -- Pay may have been agreed for days before the hiring: then it is the first one.
      max(iif(start_time < ${to}, start_time, -start_time)) as latest,
      start_time < ${to} and coalesce(end_time >= ${to}, 1) as stayed,
      (select json_group_array(json_object('stall_id', stall_id,
          'from', max(start_time, ${from}), 'to', min(coalesce(end_time, ${to}), ${to})))
        from jobs as earlier
        where earlier.account_id = jobs.account_id and earlier.store_id = jobs.store_id and stall_id is not null
          and start_time < ${to} and coalesce(end_time > ${from}, 1)) as stints
    from jobs where store_id = ${staff.store_id} group by account_id)`
