/**
 * Lists the demo pages of the component gallery in three groups, and `galleries` joins each group
 * to the address, titles and icon of the page that shows it. An entry is a tuple of three strings
 * told apart by position alone, so swapped values would still pass the type check.
 */
type Demo = [componentName: string, page: string, name: string]

/**
 * The page is written out because it can't be had by just cutting the prefix: `qn-no-data` goes
 * with `noData`.
 */
const basic: Demo[] = [
  ['qn-form', 'form', '表单组件'],
  ['qn-icon', 'icon', '图标组件'],
  ['qn-popup', 'popup', '弹出框组件'],
  ['qn-action', 'action', '底部操作区组件'],
  ['qn-avatar', 'avatar', '头像组件'],
  ['qn-card', 'card', '卡片组件'],
  ['qn-no-data', 'noData', '无数据组件'],
  ['qn-tabs', 'tabs', '标签组件'],
  ['qn-select', 'select', '下拉选择组件'],
  ['qn-scrollview', 'scrollview', '滚动组件'],
  ['qn-table', 'table', '表格组件'],
  ['qn-canvas', 'canvas', '图形组件'],
]

const business: Demo[] = [
  ['qn-popdown-action', 'popdownActions', '底部操作区'],
  ['qn-dropdown', 'dropdown', '快捷下拉组件'],
  ['qn-bottom-button-group', 'bottomButtonGroup', '底部按钮组件'],
  ['qn-tree-select', 'treeSelect', '树形选择器组件'],
  ['qn-tabs-swiper', 'tabsSwiper', '滑动窗口组件'],
  ['qn-coupon', 'coupon', '优惠券组件'],
  ['qn-user-card', 'userCard', '用户卡片组件'],
]

const others: Demo[] = [
  ['qn-system-update', 'systemUpdate', '系统更新'],
  ['qn-keep-alive', 'keepAlive', 'keep-alive组件'],
]

/** The pages of the gallery, in the order of their bottom tabs. */
export const galleries = [
  { url: '/pages/test/index', title: '组件', name: '基础组件', icon: 'rmb-circle', demos: basic },
  { url: '/pages/test/businessComponents', title: '业务组件', name: '业务组件', icon: 'grid', demos: business },
  { url: '/pages/test/others', title: '其他组件', name: '其他', icon: 'account', demos: others },
]
