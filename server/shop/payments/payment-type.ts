/** How something was paid. */
export const paymentType = { scan: 2, code: 3, balance: 4, rounding: 9 } as const
export type PaymentType = (typeof paymentType)[keyof typeof paymentType]

/** How somebody is about to pay: member prices come by themselves only when the balance pays, not with money. */
export type PayType = typeof paymentType.scan | typeof paymentType.balance
