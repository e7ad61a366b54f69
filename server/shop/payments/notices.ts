import { smsType } from '#contract/codes.ts'
import type { Message } from '#contract/messages.ts'
import { settings } from '../../settings.ts'
import { isDemo } from '../beginning.ts'
import type { Listener } from '../listener.ts'
import { toYuan } from '../money.ts'
import type { Shop } from '../shop.ts'
import { keepMessage, reachesPhones, sendMessage } from '../sms.ts'
import { balanceOf } from '../members/balance.ts'

/** Where payments are only tried, no money came that a member could hear of. */
const tellsMembers = (shop: Shop) => reachesPhones(shop) && (!settings.tryPayments || isDemo(shop))

function noticeOf(shop: Shop, order_id: number, until?: number) {
  const { member_id, amount, store } = shop.sql.get<{ member_id: number; amount: number; store: string }>`
    select member_id, amount, store_name as store
    from orders join recharges on order_id = orders.id join stores on stores.id = orders.store_id
    where orders.id = ${order_id}`!
  const left = toYuan(balanceOf(shop, member_id, until).total)
  return `您在${store}成功充值${toYuan(amount)}元，当前余额${left}元，感谢您的惠顾。`
}

/** Members hear of each recharge that has come in: it is noted with it, and sent after it. */
export const rechargeNotices: Listener = {
  recharged(shop, order_id) {
    if (!tellsMembers(shop)) return
    const content = noticeOf(shop, order_id)
    shop.sql.run`insert into notices_to_send (order_id, content) values (${order_id}, ${content})`
  },
  returned: ({ sql }, order_id) => void sql.run`delete from notices_to_send where order_id = ${order_id}`,
}

function takeNotices({ sql }: Shop) {
  const notices = sql.all<Pick<Message, 'phone' | 'content' | 'create_time'> & { order_id: number; store_id: number }>`
    select order_id, orders.store_id, phone, content, settle_time as create_time
    from notices_to_send cross join orders on orders.id = order_id join members on members.id = member_id`
  sql.run`delete from notices_to_send`
  return notices.map((notice) => ({ ...notice, type: smsType.notice }))
}

/** Sends what is noted, each once, whatever comes of it. One that hangs holds up no other. */
export const sendNotices = (shop: Shop) =>
  Promise.all(
    takeNotices(shop).map(async (notice) => {
      const { phone, content } = notice
      const isSent = await sendMessage(shop, phone, content, () => keepMessage(shop, notice))
      if (!isSent) console.error(`充值通知未确认发出 ${phone}：${content}`)
    }),
  )

/** The demo's members have heard of their recharges long ago, and of what their cards held then. */
export function keepAsSent(shop: Shop) {
  for (const notice of takeNotices(shop))
    keepMessage(shop, { ...notice, content: noticeOf(shop, notice.order_id, notice.create_time) })
}
