import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { paymentScheme, type PayType } from '#contract/codes.ts'
import type { Order } from '#contract/orders.ts'
import type { BillSums, CheckoutDiscount, OrderCoupons } from '#contract/payments.ts'
import {
  reqCheckout,
  reqCheckoutCoupons,
  reqCheckoutOrder,
  reqChooseCoupons,
  reqDiscounts,
  reqPay,
  reqPayable,
} from '#app/api/payments.ts'
import { Refusal } from '#app/api/refusal.ts'
import { mayClose, unsure, usePaying } from '#app/composables/paying.ts'
import { back, setOut, switchTab, useSeen } from '#app/router/stack.ts'
import { toFen } from '#app/utils/money.ts'
import { sentence } from '#app/utils/sentence.ts'
import { toast } from '#app/utils/toast.ts'
import { chooseDiscounts, paymentKind, type PaymentKind } from './discounts.ts'

const noCoupons: OrderCoupons = { usable: [], unusable: [], used: [] }

/** An order on its way to being paid and closed. The server computes every amount. */
export function useCheckout(order_sn: string) {
  const loading = ref(false)
  const order = shallowRef<Order>()
  const paymentType = ref<PaymentKind>(paymentKind.scan)
  const sums = shallowRef<BillSums>()
  /** What is left to collect; unknown until the server has said it. */
  const payable = computed(() => sums.value && Number(sums.value.payable))
  const paid = computed(() => sums.value?.paid.sum ?? 0)
  /** Paid ahead beyond the bill: it goes back as the order is closed. */
  const excess = computed(() => sums.value?.excess ?? 0)
  /** What the member's balance can pay of it */
  const fromBalance = computed(() => Math.min(payable.value ?? 0, order.value?.user?.balance ?? 0))
  /** Money came in, and nothing is left to collect. */
  const settled = computed(() => paid.value > 0 && payable.value === 0)
  const options = shallowRef<CheckoutDiscount[]>([])
  const coupons = shallowRef(noCoupons)
  /**
   * Coupons that waited for a manager and went back to their member, and why: whoever collects has to
   * know why it costs more.
   */
  const declined = shallowRef<CheckoutDiscount[]>([])
  const choice = computed(() => {
    const chosen = chooseDiscounts(options.value, coupons.value, paymentType.value)
    return { ...chosen, idle: [...chosen.idle, ...declined.value] }
  })
  const discounts = computed(() => choice.value.inForce.map(({ id }) => id))
  const { trouble, payOnce, goOn } = usePaying()
  /** Stands in place of the sums while they are unknown. */
  const unknown = ref('金额加载失败')

  /** One step at a time: the page takes no tap until it has ended. */
  async function step<Result>(work: () => Promise<Result>) {
    loading.value = true
    try {
      const result = await work()
      if (work !== refreshAll) goOn()
      return result
    } catch (error) {
      // A refusal has been told already. It means that the sums are old.
      if (error instanceof Refusal) await (work !== refreshAll && refreshAll().catch(() => {}))
      else if (sums.value) toast('请求错误，请稍后重试')
    } finally {
      loading.value = false
    }
  }

  /** Until a payment is in, and told, the page stays what it is: an order may be closed by it. */
  const collecting = ref(false)
  async function loadOrder() {
    const fresh = await reqCheckoutOrder({ order_sn })
    const before = collecting.value ? order.value?.pay_status : undefined
    // Whose guests have left without anything is paid by nobody any more.
    order.value = { ...fresh, pay_status: before ?? (fresh.cleared ? 1 : fresh.pay_status) }
  }

  const loadCoupons = async () => void (coupons.value = await reqCheckoutCoupons({ order_sn }))

  /** What was scanned here, and waits for the guest */
  const awaited = computed(() => sums.value?.pay_no)

  /** What this phone has received once its last payment is in */
  let expected = Infinity
  const isIn = () => sums.value && toFen(sums.value.paid.own - expected) >= 0

  /** Money may have moved: what can't be asked for anew is no longer shown. */
  const orForget = (ask: () => Promise<void>) => async () => {
    try {
      await ask()
    } catch (error) {
      sums.value = undefined
      throw error
    }
  }

  const refreshAmounts = orForget(async () => {
    const bill = { order_sn, pay_type: paymentType.value }
    options.value = await reqDiscounts({ ...bill, discounts: discounts.value })
    sums.value = await reqPayable({ ...bill, discounts: discounts.value })
    if (trouble.value === unsure && isIn()) trouble.value = ''
  })

  /** What the discounts are taken off may have changed too. */
  const refreshBill = () => Promise.all([loadOrder(), refreshAmounts()])

  const refreshAll = orForget(async () => {
    const [asked, member] = [choice.value.waiting, order.value?.user?.id]
    await Promise.all([loadOrder(), loadCoupons().then(refreshAmounts)])
    const reason = sums.value?.declined
    // Else a colleague has taken them off.
    const gone = asked.map((option) => ({ ...option, sub_title: reason ? `未获授权：${reason}` : '已撤下' }))
    declined.value = [...declined.value, ...gone].filter(
      ({ coupon_id }) =>
        member === order.value?.user?.id && options.value.every((option) => option.coupon_id !== coupon_id),
    )
  })

  async function load() {
    loading.value = true
    const lead = setOut()
    await refreshAll().catch(() => {
      toast('订单加载失败')
      void lead(() => back())
    })
    loading.value = false
  }

  const switchKind = (kind: PaymentKind) =>
    step(async () => {
      if (kind === paymentType.value) return
      paymentType.value = kind
      await refreshBill()
    })

  const applyCoupons = (chosen: number[]) =>
    step(async () => {
      await reqChooseCoupons({ order_sn, coupons: chosen, discounts: discounts.value })
      declined.value = []
      await refreshBill()
      // Some don't go together, others find nothing left to take off: only the server knows which.
      const ticked = coupons.value.usable.filter(({ id }) => chosen.includes(id))
      const gone = ticked.filter(({ id }) => !choice.value.coupons.includes(id))
      const names = gone.map(({ coupon_name }) => coupon_name).join('、')
      const told = `已选择${ticked.length - gone.length}张优惠券`
      toast(sentence(told, names && `${names}未能使用`), names ? {} : { icon: 'success' })
    })

  /** Where guests pay first, whoever collects all that is due closes the bill with it. */
  const mayPay = async (sum = payable.value) =>
    order.value?.payment_scheme !== paymentScheme.first ||
    sum !== payable.value ||
    mayClose(order_sn, paymentType.value)

  /** Pays what is due, or a part of it. */
  async function pay({ sum = payable.value!, ...kind }: { type: PayType; code?: string; sum?: number }) {
    collecting.value = true
    expected = sums.value!.paid.own + sum
    const isPaid = () => refreshAll().then(isIn, isIn)
    unknown.value = '金额加载失败'
    const payment = { order_sn, sum, user_id: order.value?.user?.id, ...kind }
    const reply = await payOnce(() => reqPay(payment), isPaid)
    // A colleague may have collected, or the guests have ordered more.
    if (!reply) {
      collecting.value = false
      await step(refreshAll)
    }
    return reply
  }

  async function received() {
    toast('收款成功', { icon: 'success' })
    unknown.value = '收款成功，最新金额加载失败'
    // Where guests pay first, that was all: nobody has to close their order as well.
    collecting.value = false
    await step(refreshAll)
    // Where guests pay first, the kitchen begins with it.
    if (order.value?.unheard) toast(`收款成功，${order.value.unheard}`)
  }

  /** `wait` tells whether the guest has paid; nothing where nobody waits any more. */
  async function whilePaying(wait: () => Promise<boolean | undefined>) {
    collecting.value = true
    if (await wait()) await received()
    else collecting.value = false
  }

  async function close() {
    if (!(await mayClose(order_sn, paymentType.value))) return
    const lead = setOut()
    expected = Infinity
    const isClosed = () =>
      reqCheckoutOrder({ order_sn }).then(
        ({ pay_status }) => pay_status === 1,
        () => undefined,
      )
    const bill = { order_sn, pay_type: paymentType.value, discounts: discounts.value }
    const told = await payOnce(() => reqCheckout(bill), isClosed, '结账失败', '结账成功')
    if (!told) return step(refreshAll)
    toast(String(told), { icon: 'success' })
    await lead(() => switchTab('/pages/schedule/reservation/table'))
  }

  if (order_sn) void load()
  else back()
  // A colleague may have ordered or collected more meanwhile.
  watch(useSeen(), () => loading.value || step(refreshAll))

  return reactive({
    order_sn,
    loading,
    order,
    paymentType,
    payable,
    paid,
    settled,
    excess,
    fromBalance,
    coupons,
    choice,
    trouble,
    unknown,
    awaited,
    step,
    refreshAll,
    loadCoupons,
    switchKind,
    applyCoupons,
    mayPay,
    pay,
    received,
    whilePaying,
    close,
  })
}

export type Checkout = ReturnType<typeof useCheckout>
