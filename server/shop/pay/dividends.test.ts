import { expect, test } from 'vitest'
import { lineStatus, ruleState } from '#contract/codes.ts'
import { payOf } from '#contract/rules/pay-tiers.ts'
import { pay, personOf } from '../../db/seed/persona.ts'
import { testShop } from '../../testing.ts'
import { agreeToComplaint } from '../dining/complaints.ts'
import { openTable } from '../dining/seating.ts'
import { placeLines } from '../orders/lines.ts'
import { reverseCheckout } from '../payments/settlement.ts'
import { Refusal, refuse } from '../refusal.ts'
import type { Shop, StaffedShop } from '../shop.ts'
import { handOn, split } from './handing-on.ts'
import { saveRule, startRule } from './rule-changes.ts'
import { findRule, rulesByState } from './rule-view.ts'

interface Work {
  tally: string
  earner_id: number
  rule: string
  counted: number
  sum: number
}

/** Each order or dish counts where it was done, for what it is worth by now, and pays what it adds there. */
function monthsPaidWrongly({ sql }: Shop) {
  const done = sql.all<Work>`
    select tally, earner_id, json_object('type', type, 'tiers', json(tiers), 'share', shares ->> ('$.' || earner_id)) as rule,
      sum(counted) as counted, sum(sum) as sum
    from earnings join performance_rules on performance_rules.id = rule_id
    where tally is not null group by tally, earner_id, order_id, line_id order by min(earnings.id)`
  return [...Map.groupBy(done, ({ tally, earner_id }) => `${tally}: ${earner_id}`)].flatMap(([month, work]) => {
    let [total, pay, paid] = [0, 0, 0]
    for (const { rule, counted, sum } of work) {
      const { share, ...tiers } = JSON.parse(rule)
      pay += payOf(tiers, total + counted, share ?? undefined) - payOf(tiers, total, share ?? undefined)
      total += counted
      paid += sum
    }
    return pay === paid ? [] : { month, pay, paid }
  })
}

/** Where the ledger tells something else than the orders do, or than itself. There is no such place, at any time. */
const contradictions = (shop: Shop, { sql } = shop) => ({
  'an order that counts for other than it is worth': sql.all`
    with worth as (
      select orders.id as order_id, settle_time is not null as settled,
        people * coalesce((select sum(amount) > 0 from payments where order_id = orders.id and type <> 9), 0) as people,
        coalesce(
          (select iif(refunded, 0, amount - meal_payment) from recharges where order_id = orders.id),
          (select coalesce(sum(amount), 0) from order_lines where order_id = orders.id)) as amount
      from orders)
    select order_id, type, sum(counted) from earnings join performance_rules on rule_id = performance_rules.id
    join worth using (order_id)
    where tally is not null and is_global in (0, 2) and stall_id is null
    group by rule_id, earner_id, order_id
    having sum(counted) <> iif(settled, iif(type = 3, people * 100, worth.amount), 0)`,
  'a dish that counts for other than it is worth': sql.all`
    select line_id, sum(counted) from earnings join order_lines on order_lines.id = line_id
    join orders on orders.id = earnings.order_id join performance_rules on performance_rules.id = rule_id
    where tally is not null group by rule_id, earner_id, line_id
    having sum(counted) <> iif(settle_time is null, 0, iif(performance_rules.type = 1, hundredths, order_lines.amount))`,
  'money that appeared or was lost on the way to a colleague': sql.all`
    select sum(sum) from earnings group by order_id, rule_id, line_id
    having sum(sum) <> sum(iif(tally is null, 0, sum))`,
  'more handed on than there was': sql.all`
    select part_of from earnings as parts where part_of is not null group by part_of
    having count(*) = count(receiver_id) and -sum(sum) > (select sum from earnings where id = parts.part_of)`,
  'a part of what somebody handed on that is worth less than nothing, or worth something while they pay for it': sql.all`
    select parts.id from earnings_read as parts join earnings on earnings.id = parts.id
    join earnings_read as whole on whole.id = handed_from and whole.list = 'held'
    where parts.list = 'held' and (parts.held < 0 or (parts.held > 0 and whole.held < 0))`,
  'a list that comes to something else than the pay': sql.all`
    select holder_id from earnings_read group by holder_id
    having sum(held) filter (where list = 'paid') <> sum(held) filter (where list = 'held')`,
  'a month that brought somebody other than its work, one after the other': monthsPaidWrongly(shop),
})

test('whatever is settled, reversed, returned, handed on or split, the ledger’s sums hold', () => {
  const { shop } = testShop()
  const { sql } = shop
  let seed = 7
  const random = (below: number) => (seed = (seed * 48271) % 2147483647) % below
  const pick = <Item>(items: Item[]) => items[random(items.length || 1)] ?? refuse('没有可选的')
  const [manager, ...waiters] = ['jingli', 'fuwuyuan', 'huangli'].map((name) => personOf(shop, name, 1))
  const staff = ['fuwuyuan', 'huangli', 'chushi', 'majun', 'chushizhang', 'dianzhang'].map((name) =>
    personOf(shop, name, 1),
  )
  const owner = personOf(shop, 'laoban', 1)
  const menu = sql.all<{ id: number }>`select id from dishes where store_id = 1 and by_weight = 0 and unit <> '桌'`
  const open = () =>
    sql.all<{ id: number; settle_time: number }>`
      select id, settle_time from orders where close_time is null and start_time is not null and store_id = 1`

  const acts: Record<string, () => unknown> = {
    settle() {
      const [table] = sql.all<{ id: number }>`
        select id from tables where store_id = 1 and order_id is null and not locked`
      const waiter = pick(waiters)
      if (!table) return sql.run`update tables set order_id = null where store_id = 1`
      const order = openTable(waiter, { id: table.id, number: 1 + random(6) })
      const wanted = new Set([pick(menu).id, pick(menu).id, pick(menu).id])
      placeLines(
        waiter,
        order,
        Array.from(wanted, (id) => ({ id, num: 10 })),
      )
      pay(waiter, order.id)
    },
    reverse: () => reverseCheckout(manager!, pick(open()).id),
    'settle again': () => pay(manager!, pick(open().filter(({ settle_time }) => !settle_time)).id),
    return() {
      const lines = sql.all<{ id: number }>`
        select order_lines.id from order_lines join orders on orders.id = order_id
        where settle_time is not null and not ended and orders.store_id = 1`
      agreeToComplaint(manager!, pick(lines).id, pick([lineStatus.returned, lineStatus.gift]), '', waiters[0]!.staff.id)
    },
    'other terms'() {
      const { id, department_id } = pick(
        rulesByState(owner, ruleState.running).flatMap(({ id }) => {
          const rule = findRule(owner, id)
          return rule.department_id ? { id, department_id: rule.department_id } : []
        }),
      )
      const { is_global, type } = findRule(owner, id)
      const rules = { [random(300) * 100]: { bonus: 1 + random(500), ratio: type === 3 ? (0 as const) : (1 as const) } }
      saveRule(owner, { department_id, is_global, type, rules })
      startRule(owner, sql.get<{ id: number }>`select max(id) as id from performance_rules`!.id, shop.now())
    },
    'hand on': () => handOn(...somethingHeld(), pick(staff).staff.id),
    split() {
      const [person, [id]] = somethingHeld()
      split(person, id!, [{ employee_id: pick(staff).staff.id, sum: 1 + random(300) }])
    },
  }
  function somethingHeld(): [StaffedShop, number[]] {
    const person = pick(staff)
    const held = sql.all<{ id: number }>`
      select id from earnings_read where list = 'held' and holder_id = ${person.staff.id} and held <> 0`
    return [person, [pick(held).id]]
  }

  const happened: Record<string, number> = {}
  for (let step = 0; step < 1000; step++) {
    const name = pick(Object.keys(acts))
    try {
      shop.transaction(acts[name]!)
      happened[name] = (happened[name] ?? 0) + 1
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
    }
    if (step % 20) continue
    const found = Object.entries(contradictions(shop)).filter(([, rows]) => rows.length)
    expect(found, `after step ${step}, ${name}`).toEqual([])
  }
  expect(Math.min(...Object.values(happened)), JSON.stringify(happened)).toBeGreaterThan(30)
})
