import dayjs from 'dayjs'
import { pages } from '../app/pages.ts'
import { toYuan } from '../server/shop/money.ts'
import { due } from '../server/shop/payments/due.ts'
import type { Shop } from '../server/shop/shop.ts'

export const routes = pages.map(({ path }) => path.slice(1))

/**
 * What pages need to show something: the phone serves a table and a member, and some are opened for a record.
 * A page with a query of its own gets a line in `queries`; the test of every page and `npm run look` open it so.
 */
export function samples(shop: Shop) {
  const { sql } = shop
  const table = sql.get<{ id: number; order_id: number; order_sn: string }>`
    select tables.id, order_id, order_sn from tables join orders on orders.id = order_id
    where tables.store_id = 1 and not locked order by (select count(*) from order_lines where order_id = orders.id) desc
    limit 1`!
  const { order_sn } = table
  const member = sql.get<{ id: number }>`
    select member_id as id from held_coupons group by member_id order by count(*) desc limit 1`!.id
  const dishes = sql.all<{ id: number }>`
    select *, selling_price / 100.0 as price, vip_price / 100.0 as vip_price, id % 3 + 1 as list_num
    from dishes where store_id = 1 and unit <> '桌' order by length(name) desc, id limit 6`
  const request = sql.get<{ id: number }>`select max(id) as id from authorizations`!.id

  const [dish, product] = [0, 1].map(
    (kind) =>
      sql.get<{ id: number }>`
        select dish_id as id from order_lines join dishes on dishes.id = dish_id
        where store_id = 1 and is_product = ${kind} group by dish_id order by count(*) desc limit 1`!.id,
  )

  /** One that a member paid, at their prices */
  const paid = sql.get<{ order_sn: string }>`
    select order_sn from orders join discounts on order_id = orders.id where final = 1 order by sum desc limit 1`

  /** One that brought coupons */
  const recharge = sql.get<{ order_sn: string }>`
    select order_sn from orders join held_coupons on recharge_id = orders.id limit 1`!
  const month = { start: dayjs().startOf('month').format('YYYY-MM-DD'), end: dayjs().format('YYYY-MM-DD') }
  const inMonth = new URLSearchParams(month).toString()
  const cook = sql.get<{ id: number }>`select id from accounts where username = 'chushi'`!.id

  return {
    /** What only its own people may see; everything else opens for the owner. */
    ofOthers: { chushizhang: ['pages/teach/apprentice', 'pages/teach/teachShare'] } as Record<string, string[]>,
    stored: {
      orderSn: order_sn,
      tableId: table.id,
      commodityId: product,
      couponId: 1,
      userinfo: member,
      memberId: member,
      item: recharge,
      currentOrder: { order_sn, dishesList: dishes },
      searchHistory: ['宫保鸡丁', '鱼', '红烧肉'],
      employeeSalesDetail: { id: 1, name: '松鼠桂鱼', photo: '', sum: 3, start_time: 0, end_time: 1798761600 },
      pointDetail: {
        id: 1,
        item: '扣分',
        rules: '上错菜或漏单',
        points: -5,
        manager_name: '林秀英',
        remark: '已向客人道歉',
        create_time: 1767196800,
        pic: [],
      },
      salary_data: { list: { 0: 4200, 1767196800: 4500 } },
      allocateItem: {
        id: 1,
        rule_type: 0,
        kind_name: '订单分红',
        dividends: 12.8,
        sum_order: 640,
        order_time: 1767196800,
        employee_name: '王小芳',
        portrait: '',
      },
      financeCategoryItem: { id: 1, name: '食材采购', color: 'FE7040', type: 1, bill_type: -1 },
      salary_info: { entry_time: '2024-05-01' },
    },
    queries: {
      'pages/Kitchen/detailInfo/commodityView': `id=${product}`,
      'pages/Kitchen/detailInfo/edit_kitchen': `id=${dish}&type=0`,
      'pages/Kitchen/detailInfo/edit_size': 'half=小份&price=58&VIP_price=50',
      'pages/Kitchen/detailInfo/index': `id=${dish}`,
      'pages/Kitchen/detailRecord/detailRecord': `id=${dish}`,
      'pages/Kitchen/transaction/index': `id=${dish}`,
      'pages/bossIndex/order_details': `order_sn=${paid?.order_sn ?? order_sn}`,
      'pages/bonus/order_list': `id=${cook}&name=孙磊&${inMonth}`,
      'pages/revenue/bonus/transferPerformance': inMonth,
      'pages/revenue/orderBonus/index': 'rule_type=0',
      'pages/finance/financeCategories': 'edit=1&type=0',
      'pages/guazhang/guazhangDetail': 'id=1&status=0',
      'pages/index/notifyDetail': `id=${request}`,
      'pages/member/codePayment/index': `qrcode=${toYuan(due(shop, table.order_id).due)}`,
      'pages/member/memberRecharge/codePayment': `code=${order_sn}&pay_sum=500`,
      'pages/member/recharge/index': `uid=${member}`,
      'pages/member/balance/index': `userId=${member}`,
      'pages/member/memberList/memberView': `userId=${member}`,
      'pages/member/memberList/memberInfo': `userId=${member}`,
      'pages/member/memberList/memberEdit': `userId=${member}`,
      'pages/member/memberList/noConsumeMemberList': 'title=10天&min=10&max=29',
      'pages/data/vip_grouping': `id=${member}`,
      'pages/indexTop/memberPayment': `code=${order_sn}&pay_sum=500`,
      'pages/performance/performanceDetails': 'id=3&title=热菜',
      'pages/policy/policyContent': 'rule_id=1',
      'pages/score/scoreDetail': 'id=4',
      'pages/PkAactivity/pk_type': 'id=8&type=current',
      'pages/rankActivity/rankActivity': 'id=5&type=current&race_type=0',
      'pages/rankActivity/rankRecordsDetail': 'id=1',
      'pages/partner/goal': 'employee_id=4',
      'pages/partner/goalDetail': 'employee_id=4',
      'pages/teach/apprentice': 'menteeId=7&type=1&relation=4',
      'pages/teach/teachInfoDetail': 'relation=4',
      'pages/teach/teachShare': 'menteeId=7&type=1&relation=3',
      'pages/teach/teachTemplates': 'type=mentee_clause',
      'pages/score/employeeScoreDetail': 'edit=1&employee_id=4&department_id=1',
      'pages/schedule/checkout/index': `order_sn=${order_sn}`,
      'pages/schedule/ordering/index': 'area=大厅&table_name=A01',
      'pages/schedule/createOrder/change_table': 'name=A05&area_name=大厅&id=5',
      'pages/data/activeDetail': 'id=3',
      'pages/marketing/marketing_personage': `employeeId=1&type=1&${inMonth}`,
      'pages/schedule/coupon/change_member': 'couponId=1',
      'pages/schedule/coupon/createAllocate': 'id=1&coupon_type=0',
      'pages/schedule/coupon/createDetail': 'id=1',
      'pages/member/memberList/couponList': `userId=${member}`,
      'pages/member/memberList/change_coupon': `receiver=${member}`,
      'pages/member/memberList/coupon_list': `userId=${member}`,
      'pages/schedule/paymentCode/paymentPrices': 'setMoney=268',
      'pages/schedule/paymentCode/success': 'money=268.00',
      'pages/shopManage/editStore': 'id=1',
      'pages/shopManage/storeDetail': 'id=1',
      'pages/shopManage/chainStore/editChain': 'id=1&name=江南春餐饮',
      'pages/warehouse/warehouseList/allocation_table': 'id=4&table=1,2,3',
      'pages/warehouse/warehouseList/wearhouseDetail': 'id=4',
      'pages/warehouse/warehouseList/wearhouseEdit': 'id=4',
    } as Record<string, string>,
  }
}
