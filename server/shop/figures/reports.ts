/*
 * Turns raw sums of a shop's business into the figures for a period, in yuan. The card views split
 * the period into parts, draw one bar per part from the figure at the card's place, and set the
 * totals beside them; the report takes the period as a whole. Sums are added raw and converted
 * afterwards, so averages rest on the totals.
 */
import { channelLabels, periodKind } from '#contract/codes.ts'
import type { IncomeFigures, MemberFigures, PeriodReport, Takings } from '#contract/figures.ts'
import { toYuan } from '../money.ts'
import type { ActingShop } from '../shop.ts'
import { abnormalDishes } from './abnormal.ts'
import { addUp, business, businessBy, type Business } from './business.ts'
import { deposits, memberCount, newMembers, recharged } from './members.ts'
import { partsOf, type KnownPeriod, type Period } from './periods.ts'

/**
 * Each name is a key of both Business and channelLabels, and their order is that of the rows in
 * pay_type.
 */
const channels = ['wechat', 'alipay', 'saobei', 'balance'] as const

export const takings = (sums: Business): Takings => ({
  wechat: toYuan(sums.wechat),
  alipay: toYuan(sums.alipay),
  saobei: toYuan(sums.saobei),
  cash: 0,
  balance: toYuan(sums.balance),
  account: toYuan(sums.account),
  other: 0,
  free: 0,
  total: toYuan(sums.receipts + sums.account),
})

/**
 * Without guests or orders the average is 0 instead of a division by zero. It is rounded before
 * conversion: 1000 over 3 becomes 333.
 */
const average = (sum: number, count: number) => (count ? toYuan(Math.round(sum / count)) : 0)

/** In the order of the cards, so that a card's place names its figure. */
const incomeOf = (sums: Business) => ({
  flow: toYuan(sums.flow),
  receipts: toYuan(sums.receipts),
  order_num: sums.orders,
  customers: sums.guests,
  per_capita: average(sums.flow, sums.guests),
  per_order: average(sums.flow, sums.orders),
  discounts: toYuan(sums.discounts),
})

export function income(shop: ActingShop, period: KnownPeriod, card: number): IncomeFigures {
  const parts = partsOf(shop, period).map((part) => ({ key: part.key, sums: business(shop, part) }))
  // The card is a place from 0 to 6: 2 draws the number of orders.
  const bars = parts.map(({ key, sums }): Bar => [key, Object.values(incomeOf(sums))[card]!])
  // Averages are worked out anew from the added sums: 1000 from one guest and 1000 from four make
  // 2000 / 5 = 400, not the mean of 1000 and 250.
  return {
    ...incomeOf(addUp(parts.map(({ sums }) => sums))),
    bar: chart(period, bars),
    date: period.date,
    abnormal: abnormalDishes(shop, period),
  }
}

type Bar = [key: string, value: number]

/** The hours before a shop opened and after it closed tell nothing. */
function chart({ kind }: KnownPeriod, bars: Bar[]) {
  if (kind !== periodKind.day) return Object.fromEntries(bars)
  const isOpen = ([, value]: Bar) => value !== 0
  // Quiet hours in between stay: 0, 5, 0, 3, 0 becomes 5, 0, 3. With nothing but zeros both
  // searches give -1, and slice(-1, 0) is empty.
  return Object.fromEntries(bars.slice(bars.findIndex(isOpen), bars.findLastIndex(isOpen) + 1))
}

interface MemberSums {
  joined: number
  recharge: number
  sums: Business
}

const memberSums = (shop: ActingShop, period: Period): MemberSums => ({
  joined: newMembers(shop, period),
  recharge: recharged(shop, period),
  sums: ofMembers(businessBy(shop, period, { by: 'member' })),
})

/**
 * Business under key 0 has no member and is left out.
 */
const ofMembers = (business: Map<number, Business>) =>
  addUp([...business].filter(([member]) => member).map(([, sums]) => sums))

/** In the order of their cards as well. `all` members there were in the end. */
const membersOf = ({ joined, recharge, sums }: MemberSums, all: number) => ({
  new_member: joined,
  all_member: all,
  recharge: toYuan(recharge),
  flow: toYuan(sums.flow),
  user_paid: toYuan(sums.receipts),
  num: sums.orders,
  balance_paid: toYuan(sums.card),
})

export function memberFigures(shop: ActingShop, period: KnownPeriod, card: number): MemberFigures {
  // Those who joined before the period. Each part adds its own, so the bars of all_member climb:
  // 100 before, then 3 and 2, give 103 and 105. The parts must therefore come in order of time.
  let all = memberCount(shop, { to: period.from })
  const whole: MemberSums = { joined: 0, recharge: 0, sums: addUp([]) }
  const bars = partsOf(shop, period).map((part): Bar => {
    const { joined, recharge, sums } = memberSums(shop, part)
    all += memberCount(shop, part)
    whole.joined += joined
    whole.recharge += recharge
    whole.sums = addUp([whole.sums, sums])
    return [part.key, Object.values(membersOf({ joined, recharge, sums }, all))[card]!]
  })
  // This has to follow the bars, since making them fills both whole and all.
  return { ...membersOf(whole, all), bar: chart(period, bars), date: period.date }
}

export function report(shop: ActingShop, period: KnownPeriod): PeriodReport {
  const business = businessBy(shop, period, { by: 'member' })
  const all = addUp(business.values())
  const { flow, receipts, discounts, orders, guests } = all
  const ours = { joined: newMembers(shop, period), recharge: recharged(shop, period), sums: ofMembers(business) }
  // Its flow and num get other names, else spreading members below would replace the shop's own
  // flow.
  const { flow: user_flow, num: user_order, ...members } = membersOf(ours, memberCount(shop, { to: period.to }))
  // The ratio is text with one decimal: discounts of 1250 in a flow of 10000 give 12.5%, and no
  // flow gives 0%.
  return {
    date: period.date,
    flow: toYuan(flow),
    wait: toYuan(all.owed),
    receipt: toYuan(receipts),
    pay_type: channels.map((channel) => ({ type: channelLabels[channel], sum: toYuan(all[channel]) })),
    deposit: toYuan(deposits(shop, period)),
    // What is left of a deposit goes back the way it came.
    depositToRecharge: 0,
    allowance: toYuan(all.ahead),
    order_num: orders,
    customers: guests,
    per_capita_flow: average(flow, guests),
    per_capita_receipt: average(receipts, guests),
    per_order_flow: average(flow, orders),
    per_order_receipt: average(receipts, orders),
    discounts: toYuan(discounts),
    discounts_ratio: `${flow ? ((discounts / flow) * 100).toFixed(1) : 0}%`,
    ...members,
    user_flow,
    user_order,
  }
}
