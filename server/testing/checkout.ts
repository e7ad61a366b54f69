import { sentCode, testShop } from '../testing.ts'

/** One yuan price and one for members, and a weighed dish whose sums end in half a fen. */
const prices: Record<string, [ordinary: number, member: number]> = {
  宫保鸡丁: [42, 37.8],
  麻婆豆腐: [26, 26],
  可乐: [6, 5.5],
  蒜香拍黄瓜: [18, 16],
  清蒸鲈鱼: [68.5, 60],
}

/** What a customer's code leads to. */
export const customer = {
  pays: '1'.repeat(18),
  waits: '1'.repeat(17) + '6',
  goesAway: '1'.repeat(17) + '7',
  ignores: '1'.repeat(17) + '8',
}

/** A table whose guests eat and pay, the cashier's phone, and members by their number. */
export async function checkoutTable({
  store = 1,
  table = 'A05',
  seller = 'shouyin',
  base = testShop() as Pick<ReturnType<typeof testShop>, 'shop' | 'phone'>,
  /** Of guests who have reserved; the others sit down now */
  reserved = '',
} = {}) {
  const { shop, phone } = base
  const { sql } = shop
  for (const [name, [price, vip]] of Object.entries(prices))
    sql.run`
      update dishes set selling_price = ${Math.round(price * 100)}, vip_price = ${Math.round(vip * 100)}
      where name = ${name}`
  const cashier = phone(seller, store)
  const { id } = sql.get<{ id: number }>`select id from tables where store_id = ${store} and name = ${table}`!
  const order_sn = reserved || (await cashier.call('table/open/', { id, number: 2 })).order_sn
  const order_id = sql.get<{ id: number }>`select id from orders where order_sn = ${order_sn}`!.id

  const cart = (wanted: Record<string, number>) =>
    Object.entries(wanted).map(([name, num]) => ({
      id: sql.get<{ id: number }>`select id from dishes where store_id = ${store} and name = ${name}`!.id,
      num,
    }))
  const order = (wanted: Record<string, number>) => cashier.call('order/order/', { order_sn, dishes: cart(wanted) })
  const payable = async (pay_type: 2 | 4 = 2) => {
    const { payable } = await cashier.call('/v2/order/payable/', { order_sn, pay_type })
    return payable
  }

  /** The code that the member reads out. */
  const codeFor = (mobile: string) => sentCode(shop, () => cashier.call('/authcode/consume/', { mobile }))
  async function verify(number = 1) {
    const { phone: mobile } = sql.get<{ phone: string }>`select phone from members where id = ${number}`!
    return cashier.call('/v2/order/setuser/', { order_sn, phone: mobile, authcode: await codeFor(mobile) })
  }
  /** Uses coupons of the member, by name. */
  async function use(...names: string[]) {
    const { usable, unusable } = await cashier.call('order/coupons/', { order_sn })
    const coupons = names.map((name) => [...usable, ...unusable].find(({ coupon_name }) => coupon_name === name)!.id)
    return cashier.ask('/v2/order/usecoupons/', { order_sn, coupons })
  }

  const pay = async (code: string, sum?: number) =>
    cashier.call('/v2/pay/pay/', { order_sn, type: 2, code, sum: sum ?? (await payable()) })
  const payByBalance = async (sum?: number) =>
    cashier.call('/v2/pay/pay/', { order_sn, type: 4, sum: sum ?? (await payable(4)) })
  const checkout = () => cashier.call('/v2/order/checkout/', { order_sn, pay_type: 2 })
  const view = () => cashier.call('order/view/', { order_sn })
  const balance = async (id = 1) => (await cashier.call('member/view/', { id })).balance
  /** Time goes by. */
  const wait = (seconds: number) => {
    const { now } = shop
    shop.now = () => now() + seconds
  }
  return {
    shop,
    phone,
    cashier,
    id,
    order_sn,
    order_id,
    cart,
    order,
    payable,
    codeFor,
    verify,
    use,
    pay,
    payByBalance,
    checkout,
    view,
    balance,
    wait,
  }
}
