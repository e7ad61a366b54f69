import { everyone, hallHeads, type Area } from './area.ts'

/** What staff may do only with somebody's consent. */
export const approvals = {
  tiles: { 人事: [['OA审批', 'material/Foodingredients/gredientsAppleList', 'approval', everyone]] },
  operations: [
    ['授权消息', '/pages/index/notify', hallHeads],
    ['优惠授权', '/pages/index/discount', ['财务', ...hallHeads]],
  ],
  calls: {
    'approve requests': ['/pages/index/notify'],
    'approve discounts': ['/pages/index/notify', '/pages/index/discount'],
  },
} satisfies Area
