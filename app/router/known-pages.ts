/** The pages under the bottom tabs. They stay open beneath everything else. */
export const tabPages: Record<string, string> = {
  '/pages/bossIndex/bossIndex': '营业',
  '/pages/shopManage/storeInfo': '设置',
  '/pages/index/index': '工作台（员工端）',
  '/pages/index/bossIndex': '营业（员工端）',
  '/pages/property/property_index': '我的',
  '/pages/schedule/reservation/table': '桌台',
}

export const splash = '/pages/login/auto'
export const loginPage = '/pages/login/login'
export const workbench = '/pages/index/index'
