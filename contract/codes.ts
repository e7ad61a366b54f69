/**
 * The codes that phone, server and database speak in, each with its name and the label that people read; one file for an
 * area, and this one for all who ask. Free of zod, so the app may import values from here:
 * `if (line.dishes_status === lineStatus.served) …`
 */
export * from './codes/books.ts'
export * from './codes/dining.ts'
export * from './codes/house.ts'
export * from './codes/members.ts'
export * from './codes/menu.ts'
export * from './codes/pay.ts'
export * from './codes/payments.ts'

/** Where a line of an order stands. Returned, refunded and exchanged lines have come to their end. */
export const lineStatus = {
  ordered: 0,
  reserved: 1,
  making: 2,
  served: 3,
  refunded: 4,
  returned: 5,
  waiting: 6,
  urged: 7,
  exchanged: 8,
  gift: 9,
} as const
export type LineStatus = CodeOf<typeof lineStatus>
export const lineStatusLabels: Labels<LineStatus> = {
  0: '已下单',
  1: '已预约',
  2: '制作中',
  3: '已上菜',
  4: '已退款',
  5: '已退菜',
  6: '待起',
  7: '催菜',
  8: '已换菜',
  9: '赠菜',
}

/** What is urged, called up and listed together. */
export const dishKind = { other: 0, hot: 1, cold: 2, staple: 3 } as const
export type DishKind = CodeOf<typeof dishKind>
export const dishKindLabels: Labels<DishKind> = { 1: '热菜', 2: '凉菜', 3: '主食', 0: '其他' }

/** What is asked of the kitchen for all dishes of a kind. */
export const kitchenCall = { callUp: 1, urge: 2 } as const

/** What the menu offers: what the kitchen makes, and finished goods. */
export const itemType = { dish: 0, product: 1 } as const
export type ItemType = CodeOf<typeof itemType>

/** Whether a dish, a coupon or an activity is on offer. What was sold or granted stays valid. */
export const shelf = { on: 0, off: 1 } as const
export type Shelf = CodeOf<typeof shelf>

/** What a table of the dining room is doing. */
export const tableStatus = { empty: 0, inUse: 1, toClear: 2, locked: 4 } as const
export type TableStatus = CodeOf<typeof tableStatus>

/** What an order is about. */
export const orderType = { recharge: 1, table: 2, reservation: 4, banquet: 5 } as const
export type OrderType = CodeOf<typeof orderType>

/** What was reserved: a table for some guests, or tables for a banquet. */
export const reservationType = { table: 0, banquet: 1 } as const
export type ReservationType = CodeOf<typeof reservationType>

/** How a payment stands. */
export const paymentStatus = { waiting: 0, done: 1, failed: 2 } as const
export type PaymentStatus = CodeOf<typeof paymentStatus>

/** How something was paid. What goes on a customer's account closes the bill as well, but brings no money yet. */
export const paymentType = { scan: 2, code: 3, balance: 4, account: 5, rounding: 9 } as const
export type PaymentType = CodeOf<typeof paymentType>
export const paymentLabels: Labels<PaymentType> = {
  2: '扫码支付',
  3: '二维码收款',
  4: '会员余额',
  5: '挂账',
  9: '抹零',
}

/** Where income comes from: members' balances, or what the payment provider names. */
export const channelLabels = {
  balance: '余额支付',
  cash: '现金',
  wechat: '微信支付',
  alipay: '支付宝',
  saobei: '扫呗',
  other: '其他',
} as const

/** A period of the figures: around a day, or between two. */
export const periodKind = { day: 0, week: 1, month: 2, year: 3, range: 4 } as const
export type PeriodKind = CodeOf<typeof periodKind>

/** How somebody is about to pay: member prices come by themselves only when the balance pays, not with money. */
export type PayType = typeof paymentType.scan | typeof paymentType.balance

/** Part of the house that a position belongs to. */
export const departmentType = { hall: 0, kitchen: 1, office: 2 } as const
export type DepartmentType = CodeOf<typeof departmentType>
export const departmentLabels: Labels<DepartmentType> = { 0: '前厅', 1: '后厨', 2: '后勤' }

/** Whether a store is in business. */
export const storeStatus = { closed: 0, open: 1 } as const

/** When guests pay: after eating, or with each order. */
export const paymentScheme = { after: 0, first: 1 } as const
export type PaymentScheme = CodeOf<typeof paymentScheme>
export const paymentSchemeLabels: Labels<PaymentScheme> = { 0: '先吃后付', 1: '先付后吃' }

/** Whether a station's people have a base pay. */
export const salaryModel = { without: 0, with: 1 } as const
export type SalaryModel = CodeOf<typeof salaryModel>
export const salaryModelLabels: Labels<SalaryModel> = { 1: '有底薪', 0: '无底薪' }

/** How far somebody's word reaches: staff, a manager, and the owner, who may also add stores. */
export const level = { staff: 0, manager: 1, owner: 3 } as const

/** What moved a member's balance. */
export const balanceType = { recharge: 1, consumption: 2, refund: 4 } as const
export type BalanceType = CodeOf<typeof balanceType>

/** What a coupon takes off: an amount, or a dish. */
export const couponType = { amount: 0, dish: 1 } as const
export type CouponType = CodeOf<typeof couponType>
export const couponTypeLabels: Labels<CouponType> = { 0: '现金券', 1: '菜品券' }

/** How a coupon goes together with others: with those that go with all, with those that also may, with all. */
export const stackable = { alone: 0, together: 1, always: 2 } as const
export type Stackable = CodeOf<typeof stackable>
export const stackableLabels: Labels<Stackable> = { 0: '不可叠加', 1: '可叠加', 2: '强制可叠加' }

/** How long a coupon is good for: some days after it was granted, or from one date to another. */
export const validityType = { days: 0, dates: 1 } as const
export type ValidityType = CodeOf<typeof validityType>

/** The way to pay that a discount is for. */
export const discountLimit = { none: 0, money: 1, balance: 2 } as const

/** What a recharge brings: a gift on top, or a part of the meal's bill. */
export const activityType = { gift: 0, meal: 1 } as const
export type ActivityType = CodeOf<typeof activityType>

/** Whom a recharge activity is for. */
export const memberKind = { newcomer: 0, ordinary: 1, withBalance: 2, shareholder: 3 } as const
export type MemberKind = CodeOf<typeof memberKind>
export const memberKindLabels: Labels<MemberKind> = { 0: '新会员', 1: '普通会员', 2: '储值会员', 3: '共享股东' }

/** A member's card: for those who signed up, for regulars, for those who have recharged. */
export const card = { plain: 0, vip: 1, balance: 2 } as const
export type Card = CodeOf<typeof card>
export const cardLabels: Labels<Card> = { 0: '特惠卡', 1: 'VIP 3', 2: '储值卡' }

/** What a text message was sent for. */
export const smsType = { code: 0, notice: 1 } as const
export type SmsType = CodeOf<typeof smsType>
export const smsLabels: Labels<SmsType> = { 0: '验证码', 1: '通知短信' }

/** What a colleague needs a manager's consent for, and how that was answered. */
export const authorizationType = { dishReturn: 0, reverseCheckout: 1, rechargeRefund: 2, discount: 3 } as const
export type AuthorizationType = CodeOf<typeof authorizationType>
export const authorizationStatus = { waiting: 0, approved: 1, failed: 2, rejected: 3 } as const
export type AuthorizationStatus = CodeOf<typeof authorizationStatus>

/** Whose business a performance rule looks at: its target's own, all of the kitchen's, or the whole store's. */
export const ruleScope = { own: 0, kitchen: 1, store: 2 } as const
export type RuleScope = CodeOf<typeof ruleScope>
export const ruleScopeLabels: Labels<RuleScope> = { 0: '个人业绩', 1: '后厨总业绩', 2: '全店总业绩' }

/** What a performance rule counts: money for meals or dishes, dishes, money of recharges, guests. */
export const ruleMeasure = { amount: 0, dishes: 1, recharge: 2, guests: 3 } as const
export type RuleMeasure = CodeOf<typeof ruleMeasure>

/** What a tier of a performance rule pays: a sum, or a part of what was counted. */
export const tierPay = { sum: 0, percentage: 1 } as const
export type TierPay = CodeOf<typeof tierPay>

export const ruleState = { running: 0, waiting: 1, stopped: -1 } as const
export type RuleState = CodeOf<typeof ruleState>
export const ruleStateLabels: Labels<RuleState> = { 0: '启用中', 1: '待启用', '-1': '已停用' }

/** What a dividend is earned on. */
export const dividendKind = { orders: 0, dishes: 1, recharges: 2, guests: 3 } as const
export type DividendKind = CodeOf<typeof dividendKind>
/** What a reward is for: a place on a rank board, a duel won, dishes or recharges sold, an apprentice. */
export const rewardKind = { ranking: 4, duel: 5, sales: 6, recharge: 7, mentor: 8 } as const
export type RewardKind = CodeOf<typeof rewardKind>
/** All that somebody earns on top of their base pay. */
export type EarningKind = DividendKind | RewardKind
export const earningLabels: Labels<EarningKind> = {
  0: '订单分红',
  1: '菜品分红',
  2: '充值分红',
  3: '客流量分红',
  4: '排行奖励',
  5: 'PK奖励',
  6: '销售奖励',
  7: '充值奖励',
  8: '师徒奖励',
}

/** How far somebody has read a document of the handbook. */
export const progress = { unread: 0, begun: 1, finished: 100 } as const
export type Progress = CodeOf<typeof progress>
export const progressLabels: Labels<Progress> = { 0: '未浏览', 1: '进行中', 100: '已完成' }

/** Which way points of staff go. */
export const pointsType = { deduct: 0, add: 1 } as const
export type PointsType = CodeOf<typeof pointsType>

/** Whether an apprentice has learnt a dish. */
export const passed = { no: 0, yes: 1 } as const
export type Passed = CodeOf<typeof passed>

/** The side of the books that a bill or its category stands on. */
export const billSide = { income: 1, expense: -1 } as const
export type BillSide = CodeOf<typeof billSide>
export const billSideLabels: Labels<BillSide> = { '-1': '支出', 1: '收入' }

/** Whether a category comes to the same every month. */
export const costKind = { fixed: 0, variable: 1 } as const
export type CostKind = CodeOf<typeof costKind>
export const costKindLabels: Labels<CostKind> = { 0: '固定', 1: '非固定' }

/** What tells the categories apart. */
export const billColors = [
  ...['FFC617', 'FFA66A', 'FEA219', 'FE7040', 'FF9EB2', 'FF73AF', '5DCDD9'],
  ...['00E39E', '00AFAC', '8BBE33', '6ABE83', 'FF6F6E', 'FB5680', 'c707fb'],
]

/** What a page of the books is about; a span has its first and last day. */
export const bookPeriod = { month: 0, year: 1, span: 2 } as const
export type BookPeriod = CodeOf<typeof bookPeriod>
/** Colleagues compete for the places of a board, or two by two. */
export const contestType = { board: 0, duels: 1 } as const
export type ContestType = CodeOf<typeof contestType>

/** By what they compete. */
export const raceType = { business: 0, members: 1, recharges: 2, margin: 3 } as const
export type RaceType = CodeOf<typeof raceType>

/** Who takes part in a contest: the front hall, the kitchen, or everybody. */
export const contestLabels: Labels<DepartmentType> = { 0: '前厅', 1: '后厨', 2: '全部' }

/** How an expense application stands. */
export const expenseStatus = { waiting: 1, approved: 2, rejected: 3 } as const
export type ExpenseStatus = CodeOf<typeof expenseStatus>
export const expenseStatusLabels: Labels<ExpenseStatus> = { 1: '待审批', 2: '已通过', 3: '已拒绝' }

/** Whether a customer may put orders on account. */
export const creditStatus = { enabled: 0, disabled: 1 } as const
export type CreditStatus = CodeOf<typeof creditStatus>

type CodeOf<Codes> = Codes[keyof Codes]
type Labels<Code extends number> = Readonly<Record<Code, string>>
