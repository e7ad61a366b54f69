/**
 * Keeps one table of shortcuts, from a name to its picture and page, and turns chosen names into
 * tiles. `shortcuts` looks each name up and returns the tiles in the order asked for. It never
 * sets `tap`, so a tile that should act instead of leading to a page gets that from its user.
 */
export interface Tile {
  name: string
  /** Under static/ */
  picture: string
  /** The page that a tap opens */
  to?: string
  /** What it does instead */
  tap?: () => void
}

/**
 * `satisfies` checks each entry but keeps the exact names, so a misspelt name passed to
 * `shortcuts` is a type error. A picture is written without a leading slash, a page with one and
 * without ".vue", as the test builds file paths from both. An entry with a picture alone opens no
 * page.
 */
export const shortcutsByName = {
  桌台: ['icon/table.png', '/pages/schedule/reservation/table'],
  订单: ['icon/order.png', '/pages/bossIndex/order'],
  余量提醒: ['icon/stock.png', '/pages/schedule/sku/index'],
  余额提醒: ['icon/stock.png', '/pages/schedule/sku/index'],
  充值: ['icon/recharge.png', '/pages/indexTop/indexTop'],
  会员: ['images/images/14_07.jpg', '/pages/member/memberList/memberList'],
  优惠券: ['images/images/15_07.jpg', '/pages/schedule/coupon/index'],
  预约: ['icon/booking.png'],
  申购: ['images/buy_03.jpg'],

  考勤打卡: ['icon/attendance.png'],
  智能薪酬: ['icon/salary.png'],
  请假: ['icon/leave.png'],
  加班: ['icon/overtime.png'],
  拜师: ['icon/teacher.png', '/pages/teach/teachIndexManage'],
  员工: ['icon/employee.png', '/pages/warehouse/warehouseList/warehouseList'],
  绩效: ['icon/performance.png', '/pages/performance/indexView'],
  OA审批: ['icon/approval.png', '/pages/material/Foodingredients/gredientsAppleList'],
  报销: ['icon/recharge.png', '/pages/reimbursement/reimbursementView'],

  采购汇总: ['images/images/0_03.jpg'],
  采购单: ['images/images/1_03.jpg'],
  采购退货: ['images/images/2_03.jpg'],
  供应商: ['images/images/3_03.jpg'],
  仓库: ['images/images/7_03.jpg'],
  档口仓库: ['images/images/5_03.jpg'],
  入库: ['images/images/6_03.jpg'],
  出库: ['images/images/7_03.jpg'],
  盘点: ['images/images/8_03.jpg'],
  固定资产: ['images/images/9_03.jpg'],

  会员活动: ['images/images/images/17_03.jpg', '/pages/activity/activity'],
  员工活动: ['images/images/images/18_03.jpg', '/pages/employeeActivity/employeeActivity'],
  推荐新菜: ['images/images/images/19_03.jpg'],
  收徒: ['images/images/images/20_03.jpg'],
  裂变营销: ['images/images/21_03.jpg', '/pages/marketing/marketingView'],
  业绩调拨: ['images/images/22_03.png', '/pages/revenue/bonus/performance'],
  菜品: ['images/images/images/22_03.jpg', '/pages/Kitchen/dishes/dishes'],
  菜品添加: ['images/images/images/23_03.jpg', '/pages/Kitchen/detailInfo/add_cuisine'],
  编辑品类: ['images/images/images/24_03.png', '/pages/schedule/ordering/kitchenEdit'],
} satisfies Record<string, [picture: string, to?: string]>

/** The tiles of these names. A name has one picture and leads to one page, wherever it stands. */
export const shortcuts = (...names: (keyof typeof shortcutsByName)[]): Tile[] =>
  names.map((name) => {
    // The entries are inferred as tuples of one or two texts; the cast gives them one shape in
    // which the second may be absent. For 预约 `to` is undefined.
    const [picture, to] = shortcutsByName[name] as [string, string?]
    return { name, picture, to }
  })
