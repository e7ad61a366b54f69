import type { AccessEntry } from '#contract/access.ts'
import type { Shop } from '../../shop/shop.ts'
import { books, chefs, everyone, hallHeads, heads, managers, more, owner, staff, tiles } from './tiles.ts'

/**
 * The bottom tabs. Each tab page marks its own place in this order, so whoever has the fourth has the first three,
 * or the two in the middle alone.
 */
const tabs: [label: string, route: string, icon: string, who: string[]][] = [
  ['营业', 'bossIndex/bossIndex', 'home', heads],
  ['营业', 'index/bossIndex', 'home', staff],
  ['工作台', 'index/index', 'grid', everyone],
  ['我的', 'property/property_index', 'rmb-circle', everyone],
  ['设置', 'shopManage/storeInfo', 'setting', heads],
  ['桌台', 'schedule/reservation/table', 'table', ['服务员', '收银员', '前厅经理']],
]

/** What pages ask about before they show a button. */
const operations: [name: string, router: string, who: string[]][] = [
  ['授权消息', '/pages/index/notify', hallHeads],
  ['优惠授权', '/pages/index/discount', ['财务', ...hallHeads]],
  ['编辑菜品', 'buttons:/dishes/edit', chefs],
  ['发放优惠券', 'buttons:/coupon/grant', hallHeads],
  ['创建活动', 'buttons:/activity/add', heads],
  ['编辑员工岗位', 'buttons:/edituser', heads],
  ['删除员工账号', 'buttons:/adduser', owner],
  ['绩效规则', 'buttons:/performance/edit', heads],
  ['计算他人绩效', 'buttons:/performance/calculator', managers],
  ['编辑制度', 'buttons:/policy/edit', heads],
  ['积分管理', 'buttons:/pages/index/scoreList', managers],
  ['安排师徒', 'buttons:/teach/edit', managers],
  ['解除师徒关系', '/manager/mentor/terminate', heads],
  ['编辑挂账', 'buttons:guazhangEdit', books],
  ['下架销售活动', 'buttons:sales_off', heads],
  ['全员销售绩效', 'buttons:sales_statistic_global', managers],
  ['我的销售绩效', 'buttons:sales_statistic_my', everyone],
]

/** Yuan a month. */
const basePay = { 服务员: 4200, 收银员: 4500, 前厅经理: 7000, 厨师: 6500, 厨师长: 11000, 财务: 6800, 店长: 12000 }

type Entry = Pick<AccessEntry, 'name' | 'router' | 'group'> & Partial<AccessEntry>

export function seedAccess({ sql }: Shop) {
  const add = ({ name, router, group, uri = '', icon = '', ...kind }: Entry, who: string[] = []) => {
    const { is_button = 0, dashboard = 0, is_direct = 1, sort = 0 } = kind
    sql.run`
      insert into access_entries (name, uri, icon, router, "group", is_button, dashboard, is_direct, sort)
      values (${name}, ${uri}, ${icon}, ${router}, ${group}, ${is_button}, ${dashboard}, ${is_direct}, ${sort})`
    // A position of the same name may do the same in every store.
    sql.run`
      insert into grants select id, ${router} from departments
      where name in (select value from json_each(${JSON.stringify(who)}))`
  }
  const tile = (group: string, name: string, route: string, icon: string): Entry => ({
    name,
    router: `/pages/${route}`,
    group,
    icon: `/app/static/icon/${icon}.png`,
  })

  for (const [group, entries] of Object.entries(tiles))
    for (const [name, route, icon, who, options] of entries) add({ ...tile(group, name, route, icon), ...options }, who)
  for (const [group, entries] of Object.entries(more)) for (const entry of entries) add(tile(group, ...entry))
  tabs.forEach(([uri, route, icon, who], sort) =>
    add(
      { name: `${uri}（底部导航）`, uri, icon, router: `pages:/pages/${route}`, group: '底部导航', is_button: 2, sort },
      who,
    ),
  )
  for (const [name, router, who] of operations) add({ name, router, group: '操作权限', is_button: 1 }, who)

  for (const [position, yuan] of Object.entries(basePay))
    sql.run`
      insert into salary_tiers select account_id, staff.store_id, accounts.create_time, ${yuan * 100}
      from staff join accounts on accounts.id = account_id join departments on departments.id = department_id
      where departments.name = ${position}`
}
