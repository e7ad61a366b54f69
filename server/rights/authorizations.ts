import { everyone, hallHeads, type Area } from './area.ts'

/** What staff may do only with a manager's authorization. */
export const authorizations = {
  tiles: { 人事: [['OA审批', 'material/Foodingredients/gredientsAppleList', 'approval', everyone]] },
  operations: [
    ['审批全部授权', '/pages/index/notify', hallHeads],
    ['只审批优惠券', '/pages/index/discount', ['财务', ...hallHeads]],
  ],
  calls: {
    authorizations: ['/pages/index/notify'],
    'discount authorizations': ['/pages/index/notify', '/pages/index/discount'],
  },
} satisfies Area
