import { computed, markRaw, reactive, ref, shallowRef, watch } from 'vue'
import { activityType, type ActivityType } from '#contract/codes.ts'
import type { UnpaidDish } from '#contract/payments.ts'
import { reqMemberActivity } from '#app/api/activities.ts'
import { reqMemberInfo } from '#app/api/members.ts'
import { reqOrderPayble, reqPayNewCharge } from '#app/api/payments.ts'
import { confirm, withLoading } from '#app/bridge/dialogs.ts'
import { mayClose } from '#app/composables/paying.ts'
import { together, useRecord } from '#app/composables/record.ts'
import { useSave } from '#app/composables/saving.ts'
import { toast, toastReply } from '#app/utils/toast.ts'
import { amountOf, takenOff } from './amount.ts'
import type { RechargeForm } from './forms.ts'

/** The meal whose bill a recharge helps to pay; without a bill it cannot. */
export interface Meal {
  table: string
  /** Ordered as it was chosen */
  amount: number
  order_sn: string
  bill?: number
  dishes?: UnpaidDish[]
}

/** The tab that offers each kind; the first one is for sums of one's own, which take part in none. */
const tabOf: Record<ActivityType, number> = { [activityType.gift]: 1, [activityType.meal]: 2 }

/** Takes the payment for a recharge that waits for it; one that `pays` the meal leaves nothing of its bill open. */
export type Collect = (order_sn: string, sum: string, pays: boolean) => unknown

export function useRecharge(form: RechargeForm, user_id: string | number, collect: Collect) {
  // Also on the way back from a payment: the balance has changed, and a gift for newcomers is gone.
  const file = useRecord(async () =>
    user_id
      ? together({ member: reqMemberInfo({ id: user_id }), activities: reqMemberActivity({ user_id }) })
      : { code: 1, data: '会员ID不存在' },
  )

  const tab = ref<number>(form.firstTab)
  const pay_sum = ref('')
  const remark = ref('')
  const activityId = ref(0)
  const meal = shallowRef<Meal>({ table: '', amount: 0, order_sn: '' })
  const checkout = ref(false)

  const needsBill = computed(() => tab.value === 2 && meal.value.bill === undefined)
  const offered = computed(() => (file.data.value?.activities ?? []).filter(({ type }) => tabOf[type] === tab.value))
  const offers = computed(() => (needsBill.value ? [] : offered.value))
  /** Only what is to be seen is sold. */
  const activity = computed(() => offers.value.find(({ id }) => id === activityId.value))

  /** What the bill falls by, for the member to know before they pay; empty where no meal is meant */
  const off = computed(() =>
    tab.value === 2 && activity.value ? takenOff(activity.value, meal.value.bill, meal.value.dishes) : '',
  )

  const cost = computed(
    () => activity.value && amountOf(activity.value, meal.value.bill, meal.value.dishes, checkout.value),
  )
  function price() {
    if (cost.value) pay_sum.value = cost.value
  }
  // Who pays in more has the offer too: as long as it costs the same, the sum that was typed stays.
  watch(cost, price)

  /** What was read out to the member isn't sold on other terms: it is to be chosen anew. */
  watch(file.data, (now, before) => {
    const termsIn = (answer: typeof now) => answer?.activities.find(({ id }) => id === activityId.value)?.terms
    if (!before || termsIn(now) === termsIn(before)) return
    activityId.value = 0
    if (tab.value) pay_sum.value = ''
  })

  function choose(id: number) {
    activityId.value = id
    price()
  }

  function switchTab(to: number) {
    if (form.strict && to !== tab.value) {
      activityId.value = 0
      pay_sum.value = remark.value = ''
    }
    tab.value = to
  }

  async function chooseMeal(chosen: Meal) {
    meal.value = chosen
    const reply = await reqOrderPayble({ order_sn: chosen.order_sn })
    if (meal.value !== chosen) return
    const bill = reply.code === 0 ? reply.data.qrcode : 0
    if (reply.code === 0 && (bill > 0 || !form.strict)) meal.value = { ...chosen, bill, dishes: reply.data.dishes }
    else {
      meal.value = { table: chosen.table, amount: chosen.amount, order_sn: '' }
      toastReply(reply, reply.code === 0 ? '订单金额不能为0' : reply.data || '获取订单信息失败')
    }
  }

  function missing() {
    if (!/^\d+(\.\d\d?)?$/.test(pay_sum.value) || !Number(pay_sum.value)) return '请输入正确的充值金额'
    if (Number(pay_sum.value) > 999_999) return '单次充值金额不能超过999,999元'
    if (!user_id) return '会员信息不存在，请重新登录'
    if (!form.strict) return
    if (tab.value === 2 && !meal.value.order_sn) return '请先选择就餐桌台'
    if (tab.value > 0 && !activity.value) return '请选择充值活动'
  }

  /** The rest of the meal is paid along, which closes its bill. */
  const closes = computed(() => activity.value?.type === activityType.meal && checkout.value)

  /** No page takes a recharge back: whoever looks at offers, and has chosen none, may believe that they have. */
  function isMeant() {
    if (missing()) return true
    if (activity.value) return !closes.value || mayClose(meal.value.order_sn)
    return !offered.value.length || confirm('未选充值活动，没有赠送和减免，确定充值吗')
  }

  const { save: submit, saving } = useSave(
    async () => {
      const message = missing()
      if (message) return toast(message)
      const body = {
        user_id,
        activity_id: activity.value?.id ?? 0,
        terms: activity.value?.terms,
        remark: remark.value.trim(),
        sum: pay_sum.value,
        ...(tab.value === 2 && { consume_sn: meal.value.order_sn }),
        ...(tab.value > 0 && form.paysMeal && { checkout: checkout.value }),
      }
      const reply = await withLoading(reqPayNewCharge(body), '提交中...')
      // The guests may have ordered more since the table was chosen.
      if (reply.code !== 0 && tab.value === 2 && meal.value.order_sn) void chooseMeal(meal.value)
      return reply
    },
    {
      ask: isMeant,
      // It books nothing yet: with another sum it is another recharge.
      about: () => ({ sum: pay_sum.value, pays: closes.value }),
      message: '',
      next: (order_sn, { sum, pays }) => collect(order_sn, sum, pays),
    },
  )

  return reactive({
    form,
    file: markRaw(file),
    tab,
    pay_sum,
    remark,
    activityId,
    needsBill,
    offers,
    off,
    meal,
    checkout,
    saving,
    switchTab,
    choose,
    chooseMeal,
    submit,
  })
}

export type Recharge = ReturnType<typeof useRecharge>
