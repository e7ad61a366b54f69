import dayjs from 'dayjs'
import { ruleMeasure, ruleScope, tierPay } from '#contract/codes.ts'
import { saveRule, startRule } from '../../shop/pay/rule-changes.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

type Wanted = Parameters<typeof saveRule>[1]

/** As the owner types them: what has to be reached, and what it brings in percent or in yuan. */
const percent = (bonus: number) => ({ bonus: bonus * 100, ratio: tierPay.percentage })
const yuan = (bonus: number) => ({ bonus: bonus * 100, ratio: tierPay.sum })
const tiers = (typed: Record<number, Wanted['rules'][number]>) =>
  Object.fromEntries(Object.entries(typed).map(([aim, tier]) => [Number(aim) * 100, tier]))

const { amount, dishes, recharge, guests } = ruleMeasure
const { own, kitchen, store } = ruleScope

/** What people have earned by for a year, with better terms since the spring, and new ones from next month on. */
export function seedRules(shop: Shop, { restaurant, noodleBar }: Demo) {
  let clock = shop.now()
  const today = dayjs.unix(clock).startOf('day')
  const [yearAgo, spring, nextMonth] = [
    today.subtract(370, 'day').unix(),
    today.subtract(5, 'month').startOf('month').unix(),
    today.add(1, 'month').startOf('month').unix(),
  ]
  const { sql } = shop

  for (const place of [restaurant, noodleBar]) {
    const owner = personOf(shop, 'laoban', place, () => clock)
    const idOf = (table: 'position' | 'station', name: string) =>
      (table === 'position'
        ? sql.get<{ id: number }>`select id from departments where store_id = ${place} and name = ${name}`
        : sql.get<{ id: number }>`select id from stalls where store_id = ${place} and name = ${name}`)!.id
    const person = (username: string) => personOf(shop, username, place).staff.id
    const position = (name: string) => ({ department_id: idOf('position', name) })
    const station = (name: string, shares: Record<string, number>) => ({
      stall_id: idOf('station', name),
      stall_rules: Object.fromEntries(Object.entries(shares).map(([who, share]) => [person(who), share * 100])),
    })

    const agree = (time: number, rule: Omit<Wanted, 'rules'> & { rules: Wanted['rules'] }) => {
      clock = Math.min(time, shop.now())
      saveRule(owner, { ...rule, rules: tiers(rule.rules) })
      const { id } = sql.get<{ id: number }>`select max(id) as id from performance_rules`!
      startRule(owner, id, time)
    }

    const waiters = { ...position('服务员'), is_global: own }
    if (place === noodleBar) {
      agree(yearAgo, { ...waiters, type: amount, rules: { 5000: percent(1), 15000: percent(1.5) } })
      continue
    }
    agree(yearAgo, { ...waiters, type: amount, rules: { 10000: percent(1), 30000: percent(1.5) } })
    agree(yearAgo, { ...waiters, type: guests, rules: { 200: yuan(0.5), 400: yuan(1) } })
    agree(yearAgo, {
      ...station('热菜', { chushizhang: 40, chushi: 60 }),
      is_global: own,
      type: amount,
      rules: { 20000: percent(1.2), 60000: percent(1.8) },
    })
    agree(yearAgo, {
      ...station('凉菜', { majun: 100 }),
      is_global: own,
      type: dishes,
      rules: { 100: yuan(0.8), 300: yuan(1.2) },
    })
    agree(yearAgo, {
      ...station('海鲜', { gaofeng: 100 }),
      is_global: own,
      type: amount,
      rules: { 5000: percent(1.5), 20000: yuan(300) },
    })
    agree(yearAgo, { ...station('面点', { songyun: 100 }), is_global: own, type: dishes, rules: { 200: yuan(0.3) } })
    agree(yearAgo, {
      ...position('厨师长'),
      is_global: kitchen,
      type: amount,
      rules: { 80000: percent(0.5), 150000: yuan(500) },
    })
    agree(yearAgo, {
      ...position('前厅经理'),
      is_global: store,
      type: amount,
      rules: { 80000: percent(0.4), 150000: percent(0.6) },
    })
    agree(yearAgo, {
      ...position('店长'),
      is_global: store,
      type: amount,
      rules: { 100000: percent(0.5), 200000: yuan(1000) },
    })
    agree(yearAgo, {
      ...position('收银员'),
      is_global: store,
      type: recharge,
      rules: { 0: percent(0.5), 20000: percent(1) },
    })

    agree(spring, { ...waiters, type: amount, rules: { 10000: percent(1.2), 30000: percent(2), 50000: yuan(200) } })
    agree(spring, {
      employee_id: [person('fuwuyuan')],
      is_global: own,
      type: amount,
      rules: { 8000: percent(1.5), 30000: percent(2.5) },
    })
    agree(nextMonth, {
      ...position('厨师长'),
      is_global: kitchen,
      type: amount,
      rules: { 80000: percent(0.6), 150000: yuan(800) },
    })
  }
}
