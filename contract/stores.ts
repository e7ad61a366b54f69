import { paymentScheme, type PaymentScheme } from './codes.ts'
import { body, codeOf, flag, id, open, record, text } from './schema.ts'

export interface Store {
  id: number
  store_name: string
  store_person: string
  store_phone: string
  store_addre: string
  payment_scheme: PaymentScheme
  /** 1 takes reservations */
  subscribe_set: 0 | 1
  /** 1 gives members without stored value their prices too */
  vip_mode: 0 | 1
  /** 1 combines member prices and discounts */
  discount_mode: 0 | 1
  /** 0 not open for business */
  status: number
}

/** Stores under one name. */
export interface ChainGroup {
  id: number
  group_name: string
}

const settings = {
  store_name: text.describe('店铺名称'),
  store_person: text.default('').describe('门店联系人'),
  store_phone: text.default('').describe('联系电话'),
  store_addre: text.default('').describe('地址'),
  payment_scheme: open(codeOf(paymentScheme)).describe('支付顺序'),
  subscribe_set: flag.describe('预约功能'),
  vip_mode: flag.describe('非储值会员享受会员价'),
  discount_mode: flag.describe('会员与折扣是否同享'),
}

export const stores = {
  /** Those that the signed-in person may set up, all of them. */
  'manager/store/index/': body({}).gives<Store[]>(),
  'admin/store/view/': body({ id }).gives<Store>(),
  'manager/store/handle/': record({ id, ...settings }).gives<''>(),
  /** A new store, with the positions and rights of the one that its founder is in. */
  'admin/store/handle/': body(settings).gives<{ id: number }>(),

  'admin/group/index/': body({}).gives<{ data: ChainGroup[] }>(),
  /** Adds a group, or renames the one that `id` names. */
  'admin/group/handle/': record({ id: id.default(0), name: text.describe('店铺名称') }).gives<''>(),
  'admin/group/del/': body({ id }).gives<''>(),
}
