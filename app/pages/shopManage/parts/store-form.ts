/*
 * Builds the form of a store together with the rows that display it. Rows with a `name` belong to
 * the form field of that name, while the `method` rows hold no value and only call `open` with the
 * route of another page. The caller supplies `open`, and a `store` where one exists already.
 */
import { paymentScheme, paymentSchemeLabels, storeStatus } from '#contract/codes.ts'
import type { Store } from '#contract/stores.ts'
import type { FormRow } from '#app/components/qn-form/form.ts'
import { useForm } from '#app/composables/form.ts'
import type { Loading } from '#app/composables/record.ts'

/**
 * The values are turned into text, in line with `payment_scheme`, which starts as an empty string
 * in the form.
 */
const schemes = Object.values(paymentScheme).map((scheme) => ({
  name: paymentSchemeLabels[scheme],
  value: String(scheme),
}))

/**
 * Every status other than closed reads as 营业中.
 */
export const statusOf = ({ status }: Pick<Store, 'status'>) => (status === storeStatus.closed ? '未营业' : '营业中')

/** What a store says of itself and how it works: an existing one, or one that is still to be. */
export function useStoreForm(open: (route: string) => unknown, store?: Loading<Store>) {
  // The defaults: blank texts, no payment scheme chosen, and all three switches on.
  const form = useForm(
    {
      store_name: '',
      store_person: '',
      store_phone: '',
      store_addre: '',
      payment_scheme: '',
      subscribe_set: true,
      vip_mode: true,
      discount_mode: true,
    },
    store,
  )
  // Each `name` has to match a key of the form above to the letter, `store_addre` included.
  const rows: FormRow<typeof form>[] = [
    { type: 'input', name: 'store_name', label: '店铺名称', placeholder: '请输入店铺名称', maxLength: 20 },
    { type: 'input', name: 'store_person', label: '门店联系人', placeholder: '请输入门店联系人' },
    { type: 'phone', name: 'store_phone', label: '联系电话', placeholder: '请输入联系电话' },
    { type: 'input', name: 'store_addre', label: '地址', placeholder: '请输入地址' },
    { type: 'radio', name: 'payment_scheme', label: '支付顺序', range: schemes },
    { type: 'method', label: '点餐区域', callback: () => open('/pages/shopManage/table/table') },
    { type: 'method', label: '档口设置', callback: () => open('/pages/schedule/ordering/edit_oriding') },
    { type: 'switch', name: 'subscribe_set', label: '预约功能' },
    { type: 'switch', name: 'vip_mode', label: '非储值会员享受会员价' },
    { type: 'switch', name: 'discount_mode', label: '会员与折扣是否同享' },
  ]
  return { form, rows }
}
