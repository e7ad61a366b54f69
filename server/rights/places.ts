import { owner, type Area } from './area.ts'

/** The chain's stores, and what stands in them. */
export const places = {
  tiles: {
    营业: [['连锁店', 'shopManage/chainStore/chainStore', 'store', owner]],
  },
  samples: {
    营业: [['餐区设置', 'data/setTableArea', 'area']],
  },
  calls: {
    'edit stores': ['pages:/pages/shopManage/storeInfo'],
    'chain groups': ['/pages/shopManage/chainStore/chainStore'],
  },
} satisfies Area
