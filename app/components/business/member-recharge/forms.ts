import type { Member } from '#contract/members.ts'
import { yuan } from '#app/utils/money.ts'

/** What sets one recharge form apart from the others. */
export interface RechargeForm {
  /** 0 自定义充值, 1 活动充值, 2 免餐费充值 */
  firstTab: 0 | 1 | 2
  /** Insists on an activity and on a bill, and begins each tab with empty fields */
  strict?: boolean
  /** Can pay the rest of the meal along with the recharge */
  paysMeal?: boolean
  figures: (member: Member) => Record<string, string | number>
  hints: { sum: string; remark: string; payment: string }
  /** Heads the payment, and the amount in the choice of tables */
  payment: string
  spent: string
}

export const forms = {
  /** From a member's file */
  file: {
    firstTab: 1,
    strict: true,
    figures: ({ balance, consume }) => ({
      账户余额: `¥${yuan(balance)}`,
      消费次数: consume.num,
      消费金额: yuan(consume.sum),
    }),
    hints: { sum: '请输入充值金额', remark: '请输入备注', payment: '支付金额' },
    payment: '扫码支付',
    spent: '订单金额：',
  },
  /** From the payment of a member's order */
  order: {
    firstTab: 0,
    figures: ({ balance, consume }) => ({
      '余额（元）': yuan(balance),
      消费次数: consume.num,
      累计消费: yuan(consume.sum),
    }),
    hints: { sum: '输入充值金额', remark: '输入', payment: '输入' },
    payment: '扫呗支付2',
    spent: '订单金额：',
  },
  /** From the search for a member */
  search: {
    firstTab: 1,
    paysMeal: true,
    figures: ({ balance, consume }) => ({
      '余额（元）': yuan(balance),
      '累计消费（元）': yuan(consume.sum),
      积分: '-',
    }),
    hints: { sum: '输入', remark: '输入', payment: '输入' },
    payment: '扫呗支付1',
    spent: '消费',
  },
} satisfies Record<string, RechargeForm>
