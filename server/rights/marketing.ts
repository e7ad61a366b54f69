import { desk, hall, hallHeads, heads, type Area } from './area.ts'

/** Coupons, recharge activities and referrals. */
export const marketing = {
  tiles: {
    营销: [
      ['优惠券', 'schedule/coupon/index', 'coupon', hall, desk],
      ['充值活动', 'activity/activity', 'activity', hallHeads, desk],
      ['裂变营销', 'marketing/marketingView', 'referral', hallHeads],
      ['选择会员发券', 'schedule/coupon/member', 'coupon'],
    ],
  },
  samples: {
    营销: [
      ['推荐新用户', 'revenue/recommend/index', 'recommend'],
      ['按条件发券', 'schedule/coupon/change_VIP', 'coupon'],
      ['减当餐餐费', 'member_activity/jian', 'activity'],
      ['返还当餐餐费', 'member_activity/fan', 'activity'],
      ['自定义充值活动', 'member_activity/zi', 'activity'],
      ['消费金额营销', 'member_activity/consume', 'activity'],
      ['推荐新用户营销', 'member_activity/newUser', 'activity'],
      ['新用户注册详情', 'member_activity/UserDetail', 'activity'],
      ['热销菜品详情', 'member_activity/dishesDetail', 'activity'],
      ['抽奖活动', 'data/activeDetailGift', 'activity'],
      ['热销菜品赠送', 'data/activeDetailKitchen', 'activity'],
      ['新用户注册', 'data/activeDetailUser', 'activity'],
      ['绑定新用户', 'revenue/recommend/detail', 'recommend'],
      ['拉新明细', 'revenue/recommend/list', 'recommend'],
    ],
  },
  operations: [
    ['发放优惠券', 'buttons:/coupon/grant', hallHeads],
    ['创建活动', 'buttons:/activity/add', heads],
  ],
  calls: {
    'grant coupons': ['buttons:/coupon/grant'],
    'edit activities': ['buttons:/activity/add'],
    referrals: ['/pages/marketing/marketingView'],
  },
} satisfies Area
