import { desk, hall, type Area } from './area.ts'

/** Recharges, and money that is collected without an order. */
export const payments = {
  tiles: {
    营业: [
      ['充值', 'indexTop/indexTop', 'recharge', hall, desk],
      ['充值订单', 'member/memberRecharge/index', 'recharge'],
    ],
  },
  samples: {
    营业: [
      ['收款码', 'schedule/paymentCode/index', 'recharge'],
      ['二维码收款', 'member/codePayment/indexView', 'recharge'],
      ['收款成功', 'member/codePayment/success', 'recharge'],
      ['收款失败', 'member/codePayment/fail', 'recharge'],
    ],
  },
  calls: { 'recharge members': ['/pages/indexTop/indexTop', '/pages/member/memberRecharge/index'] },
} satisfies Area
