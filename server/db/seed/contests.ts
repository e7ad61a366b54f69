import dayjs from 'dayjs'
import { contestType, departmentType, raceType } from '#contract/codes.ts'
import { endContests } from '../../shop/contests/ending.ts'
import { pairUp } from '../../shop/contests/duels.ts'
import { saveContest } from '../../shop/contests/making.ts'
import { makeBoards } from '../../shop/contests/sales-boards.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

const { hall, kitchen, office } = departmentType
const { board, duels } = contestType
const { business, members, recharges, margin } = raceType

/** A kind, who takes part, what counts, the prizes, and in which month it runs. */
const contests = [
  [board, hall, business, ['800', '500', '200'], -2],
  [duels, hall, business, ['300'], -1],
  [board, hall, recharges, ['500', '300'], -1],
  [board, kitchen, margin, ['400'], -1],
  [board, hall, business, ['1000', '600', '300'], 0],
  [board, hall, members, ['300'], 0],
  [board, office, margin, ['500', '200'], 0],
  [duels, hall, business, ['300'], 0],
  [board, hall, recharges, ['600', '300'], 1],
  [duels, hall, recharges, ['200'], 1],
] as const

/** Made before the month that they are about; dishes with a bonus for as long as half a year. */
export function seedContests(shop: Shop, { restaurant }: Demo) {
  const today = dayjs.unix(shop.now())
  for (const [activity_type, department, race_type, bonuses, month] of contests) {
    const first = today.add(month, 'months').startOf('month')
    const manager = personOf(shop, 'dianzhang', restaurant, () => Math.min(first.subtract(1, 'day').unix(), shop.now()))
    const { id } = saveContest(manager, {
      activity_type,
      department,
      race_type,
      remark: '',
      award: bonuses.map((bonus, place) => ({ bonus, prize: place ? '' : '荣誉证书' })),
      start_date: first.format('YYYY-MM-DD'),
      end_date: first.endOf('month').format('YYYY-MM-DD'),
    })
    if (activity_type !== duels) continue
    for (const pair of [
      ['fuwuyuan', 'huangli'],
      ['heting', 'luojia'],
    ])
      pairUp(
        manager,
        id,
        pair.map((username) => personOf(shop, username, restaurant).staff.id),
      )
  }

  const dishes = shop.sql.all<{ id: number }>`
    select id from dishes where store_id = ${restaurant} and unit <> '桌' order by id limit 3`.map(({ id }) => id)
  const halfYearAgo = today.subtract(6, 'months')
  makeBoards(
    personOf(shop, 'dianzhang', restaurant, () => halfYearAgo.unix()),
    {
      data: dishes.map((dishes_id, index) => ({ dishes_id, sum: 300 - index * 100 })),
      start_date: '',
      end_date: today.add(1, 'month').format('YYYY-MM-DD'),
    },
  )
}

/** The prizes of the contests that the year has seen, each paid as its contest ended. */
export function seedPrizes(shop: Shop) {
  const ends = shop.sql.all<{ end_time: number }>`
    select distinct end_time from contests where end_time <= ${shop.now()} order by end_time`
  for (const { end_time } of ends) endContests({ ...shop, now: () => end_time })
}
