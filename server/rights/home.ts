import { everyone, heads, staff, type Area } from './area.ts'

/** The way around the app: its bottom tabs, and the screens around login and workbench. */
export const home = {
  // Each tab page marks its own place in this order, so whoever has the fourth has the first three, or the two in the
  // middle alone.
  tabs: [
    ['营业', 'bossIndex/bossIndex', 'home', heads, '·管理版'],
    ['营业', 'index/bossIndex', 'home', staff, '·员工版'],
    ['工作台', 'index/index', 'grid', everyone],
    ['我的', 'property/property_index', 'rmb-circle', everyone],
    ['设置', 'shopManage/storeInfo', 'setting', heads],
    ['桌台', 'schedule/reservation/table', 'table', ['服务员', '收银员', '前厅经理']],
  ],
  samples: {
    营业: [
      ['OA', 'oa/index', 'approval'],
      ['工作台（管理）', 'bossIndex/index', 'app'],
      ['工作台设置', 'index/admin', 'app'],
      ['工作台（数据）', 'revenue/staging/index', 'app'],
      ['版本列表', 'data/versionList', 'app'],
      ['手机号登录', 'login/phone', 'app'],
      ['忘记密码', 'login/forgetPwd', 'changepwd'],
    ],
    人事: [['个人中心', 'my/my', 'employee']],
  },
} satisfies Area
