import { chefs, desk, hall, hallHeads, owner, type Area } from './area.ts'

/** Dishes, their categories and their kitchen. */
export const menu = {
  tiles: {
    菜品: [
      ['菜品', 'Kitchen/dishes/dishes', 'dishes', ['厨师长', ...hallHeads], desk],
      ['菜品（厨师）', 'Kitchen/dishes/chef-variety', 'dishes', ['厨师'], desk],
      ['余量修改', 'schedule/sku/index', 'stock', [...hall, '厨师', '厨师长'], desk],
      ['类别编辑', 'schedule/ordering/kitchenEdit', 'category', chefs],
      ['添加成品', 'Kitchen/detailInfo/add_commodity', 'dishes_add', owner],
      ['编辑成品', 'Kitchen/detailInfo/commodityEdit', 'dishes', owner],
      ['成品交易记录', 'Kitchen/transaction/commodity', 'order', owner],
      ['成品操作记录', 'Kitchen/detailRecord/commodity', 'order', owner],
      ['菜品品类', 'Kitchen/detailInfo/edit_oriding', 'category'],
    ],
  },
  samples: {
    菜品: [
      ['推荐菜品', 'Kitchen/recommend/index', 'recommend'],
      ['本月上新', 'data/newRank', 'dishes_add'],
      ['推荐新菜', 'Kitchen/recommendManage/index', 'recommend'],
      ['推荐菜品审批', 'Kitchen/approve/index', 'recommend'],
      ['推荐菜品详情', 'Kitchen/view/index', 'recommend'],
      ['创建菜品', 'Kitchen/dishManage/createDish', 'dishes_add'],
      ['后厨订单', 'Kitchen/orderStatus/index', 'order'],
      ['规格选择', 'Kitchen/standard/index', 'category'],
      ['规格设置', 'Kitchen/detailInfo/addSize', 'category'],
      ['添加规格', 'Kitchen/detailInfo/edit_size', 'category'],
      ['自定义规格', 'Kitchen/detailInfo/customSize', 'category'],
      ['关联价格', 'Kitchen/detailInfo/typePrice', 'category'],
      ['菜品品类编辑', 'schedule/editCategory/index', 'category'],
    ],
  },
  operations: [['编辑菜品', 'buttons:/dishes/edit', chefs]],
  calls: {
    'edit dishes': ['buttons:/dishes/edit'],
    // Cooks add tonight's special, and take off what has run out.
    'offer dishes': [
      'buttons:/dishes/edit',
      '/pages/Kitchen/dishes/chef-variety',
      '/pages/Kitchen/detailInfo/add_commodity',
    ],
    'dish records': [
      'buttons:/dishes/edit',
      '/pages/Kitchen/transaction/commodity',
      '/pages/Kitchen/detailRecord/commodity',
    ],
    'dish costs': [
      'buttons:/dishes/edit',
      '/pages/Kitchen/dishes/dishes',
      '/pages/Kitchen/dishes/chef-variety',
      '/pages/Kitchen/detailInfo/commodityEdit',
    ],
    'dish stock': ['/pages/schedule/sku/index'],
    'dish categories': ['/pages/schedule/ordering/kitchenEdit', '/pages/Kitchen/detailInfo/edit_oriding'],
  },
} satisfies Area
