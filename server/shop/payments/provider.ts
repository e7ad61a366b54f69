import { createHash } from 'node:crypto'
import { settings } from '../../settings.ts'
import { isDemo } from '../beginning.ts'
import { refuse } from '../refusal.ts'
import type { Shop } from '../shop.ts'

/** Unknown is what has not arrived at the provider: it may still be on its way there. */
export type PaymentState = 'unknown' | 'waiting' | 'paid' | 'refused' | 'expired'

/** Where the customer's money comes from: a wallet with a name, or whatever else the provider takes. */
export type CustomerWallet = 'wechat' | 'alipay' | 'saobei'

export interface PaymentAnswer {
  state: PaymentState
  wallet: CustomerWallet
}

/**
 * Who moves the customers' money. An answer may be late or lost: a payment goes under the shop's own number
 * (`numberFor`), and can be asked for at any time. Whoever calls sees to it that nobody waits for ever (`collecting.ts`).
 */
export interface PaymentProvider {
  /**
   * Charges the code on the customer's phone. May tell how that stands, which counts as long as `ask` knows nothing of it:
   * some keep no payment that they refuse at once.
   */
  charge(pay_no: string, amount: number, code: string): Promise<PaymentAnswer | void>
  /**
   * The address behind a code that the customer scans. Shown again, it is good for as long again. It has to end within ten
   * minutes: nobody asks any more what came of it later.
   */
  show(pay_no: string, amount: number): Promise<string>
  ask(pay_no: string): Promise<PaymentAnswer>
  /** Nothing more can be paid under this number. Tells how it ended: the customer may have been faster. */
  close(pay_no: string): Promise<PaymentAnswer>
  /** Told twice under the same number, it gives back once. */
  refund(pay_no: string, amount: number, refund_no: string): Promise<void>
}

/** A number that all providers take, of 32 letters and digits: the same for the same text. */
export const numberFor = (text: string) => createHash('sha256').update(text).digest('hex').slice(0, 32)

/**
 * The shop's own provider: the calls of a contract with one stand here. The demo and a trial never reach it, so that none of
 * them moves real money.
 */
export const connected: { provider?: PaymentProvider } = {}

const pretends = (shop: Shop) => settings.tryPayments || isDemo(shop)

/**
 * The customers below are the demo's. Elsewhere a guest's code would be taken for paid though nobody was charged, and a
 * refund for made.
 */
export const providerOf = (shop: Shop) =>
  pretends(shop) ? standIn(shop) : (connected.provider ?? refuse('尚未接入收款服务，没有扣款'))

/** To be asked before a payment is written down */
export const ensureConnected = (shop: Shop) => void providerOf(shop)

const decision = 6
const patience = 120

/** What the customer does, by the last digit of the scanned code: the result, and after how many seconds. */
const customers: Record<string, [result: PaymentState, after: number]> = {
  6: ['paid', decision],
  7: ['refused', decision],
  8: ['expired', patience],
  9: ['refused', 0],
}
const losesAnswer = '5'

/** The first digits of a customer's code tell whose it is. */
const walletOf = (code: string): CustomerWallet =>
  /^1[0-5]/.test(code) ? 'wechat' : /^(2[5-9]|30)/.test(code) ? 'alipay' : 'saobei'

/** The demo shop's customers */
function standIn({ sql, now }: Shop): PaymentProvider {
  const open = (pay_no: string, amount: number, result: PaymentState, after: number, code = '') =>
    sql.run`
      insert into demo_provider (pay_no, amount, result, time, wallet)
      values (${pay_no}, ${amount}, ${result}, ${now() + after}, ${walletOf(code)}) on conflict do nothing`

  const answer = (pay_no: string): PaymentAnswer => {
    const payment = sql.get<{ result: PaymentState; time: number; wallet: CustomerWallet }>`
      select result, time, wallet from demo_provider where pay_no = ${pay_no}`
    if (!payment) return { state: 'unknown', wallet: 'saobei' }
    return { state: payment.time > now() ? 'waiting' : payment.result, wallet: payment.wallet }
  }

  return {
    async charge(pay_no, amount, code) {
      const [result, after] = customers[code.at(-1)!] ?? ['paid', 0]
      open(pay_no, amount, result, after, code)
      if (code.endsWith(losesAnswer)) throw new Error('No answer from the payment provider')
    },
    async show(pay_no, amount) {
      open(pay_no, amount, 'expired', patience)
      sql.run`update demo_provider set time = ${now() + patience} where pay_no = ${pay_no} and time > ${now()}`
      return `/pay/${pay_no}`
    },
    ask: async (pay_no) => answer(pay_no),
    async close(pay_no) {
      open(pay_no, 0, 'expired', 0)
      if (answer(pay_no).state === 'waiting')
        sql.run`update demo_provider set result = 'expired', time = ${now()} where pay_no = ${pay_no}`
      return answer(pay_no)
    },
    // Nobody's money moved, so none has to move back.
    refund: async () => {},
  }
}

/** The customer's answer on the page behind a shown code; it counts once, and only in time. */
export function decide({ sql, now }: Shop, pay_no: string, pays: boolean) {
  sql.run`
    update demo_provider set result = ${pays ? 'paid' : 'refused'}, time = ${now()}
    where pay_no = ${pay_no} and time > ${now()}`
}
