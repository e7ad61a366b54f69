/*
 * Builds one map from image file name to drawn icon, so that a picture is found by the name a page
 * uses. The lists hold only data: an icon, a colour and the file names that share it. `named`
 * turns a line into one entry per file, using `tile`, `action` or `mark` to draw it, and the table
 * tabs are expanded separately because they come in a chosen and an unchosen look. Everything is
 * drawn once, when the module is imported, and the result is kept in `icons`.
 */
import { action, mark, tile, type Hue } from './drawing.ts'

/** Each line: the icon, its colour, and every name under which pages use it. */
type Line<Colour> = [icon: string, colour: Colour, ...files: string[]]

/** The workbench tiles and what else stands above a label and opens a page. */
const tiles: Line<Hue>[] = [
  ['picnic-table', 'blue', 'icon/table.png', 'images/waiter/0.png'],
  ['receipt', 'blue', 'icon/order.png', 'images/waiter/1.png', 'target/1.png'],
  ['bell-ringing', 'blue', 'icon/stock.png', 'images/waiter/2.png'],
  [
    'wallet',
    'orange',
    'icon/recharge.png',
    'images/waiter/3.png',
    'images/member/activity.png',
    'images/index/index_03.png',
    'images/index/index_03_2x.png',
    'target/3.png',
    'images/race/2.png',
  ],
  ['users-three', 'red', 'icon/member.png', 'images/waiter/4.png', 'images/images/14_07.jpg'],
  [
    'ticket',
    'orange',
    'icon/coupon.png',
    'images/waiter/5.png',
    'images/images/15_07.jpg',
    'images/index/index_01.png',
    'images/index/index_01_2x.png',
  ],
  ['calendar-check', 'blue', 'icon/booking.png', 'images/waiter/6.png'],
  [
    'shopping-cart',
    'cyan',
    'icon/purchase.png',
    'images/waiter/7.png',
    'images/buy_03.jpg',
    'images/table/shoppingcar.png',
  ],

  ['fingerprint', 'green', 'icon/attendance.png', 'images/manage/0.png', 'images/remind_0.png'],
  ['money-wavy', 'green', 'icon/salary.png', 'images/manage/1.png'],
  ['calendar-x', 'green', 'icon/leave.png', 'images/manage/2.png'],
  ['clock-countdown', 'green', 'icon/overtime.png', 'images/manage/3.png'],
  ['graduation-cap', 'green', 'icon/teacher.png', 'images/manage/4.png'],
  ['identification-badge', 'green', 'icon/employee.png', 'images/manage/5.png'],
  ['chart-line-up', 'green', 'icon/performance.png', 'images/manage/6.png', 'images/race/0.png'],
  ['stamp', 'green', 'icon/approval.png', 'images/manage/7.png'],
  ['tree-structure', 'green', 'icon/partner.png'],
  ['scroll', 'green', 'icon/policy.png'],
  ['medal', 'green', 'icon/points.png'],
  ['shield-check', 'green', 'icon/rights.png'],

  ['invoice', 'orange', 'icon/expense.png'],
  ['book-open-text', 'orange', 'icon/books.png'],
  ['hand-coins', 'orange', 'icon/credit.png', 'images/pics_03.jpg', 'images/index/index_19_2x.png'],
  ['coins', 'orange', 'icon/dividend.png', 'images/remind_1.png'],
  ['chart-pie-slice', 'orange', 'icon/turnover.png'],
  ['presentation-chart', 'orange', 'icon/business.png'],

  ['chart-bar', 'cyan', 'images/images/0_03.jpg'],
  ['clipboard-text', 'cyan', 'images/images/1_03.jpg'],
  ['arrow-u-up-left', 'cyan', 'images/images/2_03.jpg'],
  ['handshake', 'cyan', 'icon/supplier.png', 'images/images/3_03.jpg'],
  ['warehouse', 'violet', 'icon/warehouse.png', 'images/images/7_03.jpg'],
  ['storefront', 'violet', 'images/images/5_03.jpg'],
  ['tray-arrow-down', 'violet', 'images/images/6_03.jpg'],
  ['list-checks', 'violet', 'icon/stocktaking.png', 'images/images/8_03.jpg'],
  ['armchair', 'violet', 'icon/assets.png', 'images/images/9_03.jpg'],

  [
    'gift',
    'red',
    'icon/activity.png',
    'images/images/images/17_03.jpg',
    'images/index/index_21_2x.png',
    'data/title.png',
  ],
  ['trophy', 'red', 'icon/contest.png', 'images/images/images/18_03.jpg', 'images/activity_04.png'],
  ['sparkle', 'red', 'icon/recommend.png', 'images/images/images/19_03.jpg', 'target/6.png'],
  ['chalkboard-teacher', 'red', 'icon/apprentice.png', 'images/images/images/20_03.jpg', 'target/7.png'],
  ['share-network', 'red', 'icon/referral.png', 'images/images/21_03.jpg'],
  ['arrows-left-right', 'red', 'icon/transfer.png', 'images/images/22_03.png'],
  ['chat-circle-text', 'red', 'icon/sms.png', 'images/member/contact.png'],
  ['seal-percent', 'red', 'icon/discount.png', 'images/race/3.png'],
  ['user-plus', 'cyan', 'target/2.png', 'images/race/1.png', 'images/index/index_20_2x.png'],
  ['ranking', 'violet', 'target/4.png'],
  ['boxing-glove', 'red', 'icon/pk.png', 'target/5.png'],

  ['bowl-food', 'orange', 'icon/dishes.png', 'images/images/images/22_03.jpg'],
  ['cooking-pot', 'orange', 'icon/dishes_add.png', 'images/images/images/23_03.jpg'],
  ['squares-four', 'orange', 'icon/category.png', 'images/images/images/24_03.png'],
  ['chef-hat', 'orange', 'icon/stall.png'],
  ['storefront', 'blue', 'icon/store.png'],
  ['map-pin-area', 'blue', 'icon/area.png'],
  ['chat-centered-text', 'blue', 'icon/notice.png'],

  ['fork-knife', 'cyan', 'goods/plate.png'],
  ['wine', 'violet', 'goods/glass.png'],
  ['chair', 'orange', 'goods/chair.png'],
  ['picnic-table', 'green', 'goods/table.png'],
  ['device-mobile', 'blue', 'goods/phone.png'],
  ['desktop', 'grey', 'goods/computer.png'],
]

/** The entries of option sheets. */
const actions: Line<Hue>[] = [
  ['info', 'blue', 'icon/app.png'],
  ['lock-key', 'blue', 'icon/changepwd.png'],
  ['arrows-left-right', 'blue', 'icon/exchange_3x.png'],
  ['sign-out', 'red', 'icon/logout_3x.png'],
  ['swap', 'blue', 'icon/change.png'],
  ['gift', 'orange', 'icon/gift_dish.png'],
  ['note-pencil', 'red', 'icon/edit.png'],
  ['chat-centered-dots', 'red', 'icon/complaint.png'],
  ['printer', 'blue', 'icon/print.png'],
  ['arrow-fat-line-up', 'green', 'icon/on_sale.png'],
  ['arrow-fat-line-down', 'red', 'icon/off_sale.png'],
  ['clock-counter-clockwise', 'blue', 'dishes/history.png'],
  ['pencil-simple-line', 'blue', 'dishes/edit.png'],
  ['list-bullets', 'orange', 'dishes/record.png'],
  ['arrow-u-up-left', 'red', 'message/th.png'],
  ['file-plus', 'blue', 'message/add.png'],
  ['note-pencil', 'blue', 'message/other.png'],
  ['phone-list', 'green', 'message/tel.png'],
]

/**
 * The colours must be declared above the lists of marks, which read them while the module loads; a
 * `const` read before its declaration throws. Tiles and actions don't use these values but name a
 * `Hue` as a string, so changing `blue` here leaves the `'blue'` tiles as they are.
 */
const ink = '#404756'
/**
 * Serves the neutral marks and also the unchosen table tabs, so a new value changes both.
 */
const grey = '#8c8c8c'
/**
 * Also colours the chosen table tabs.
 */
const blue = '#6a7ffe'
const orange = '#ff9d2e'
const gold = '#e0a63a'
const red = '#f4664a'
const green = '#35b886'
/**
 * Used for six marks that can be seen only on a dark or coloured ground, such as
 * `member/back_ff.png`.
 */
const white = '#fff'

/**
 * The colour is a plain string here, so a line may use a constant from above or its own hex value,
 * as the grey-blue `circle-fill` does. The weight is part of the icon name, for example `-bold`,
 * `-fill` or `-duotone`. An icon may appear on several lines in different colours, such as
 * `coins-duotone` in orange and red, because the file name is the key and not the icon. To give an
 * existing picture a second name, add the file to its line.
 */
const marks: Line<string>[] = [
  ['caret-left-bold', ink, 'back.png', 'images/58_03.jpg'],
  ['x-bold', grey, 'message/close.png', 'dishes/close.png'],
  [
    'magnifying-glass-bold',
    grey,
    'search.png',
    'icon/icon-search.png',
    'images/index/index_15.png',
    'images/28_03.jpg',
    'images/table/search-button.png',
  ],
  [
    'scan-bold',
    grey,
    'scan.png',
    'icon/icon-scan.png',
    'images/index/index_16.png',
    'images/60_03.jpg',
    'images/table/saomiao.png',
  ],
  ['qr-code-bold', grey, 'dishes/code.png', 'message/gray_code.png', 'images/59_03.jpg', 'images/77_03.jpg'],
  ['dots-three-vertical-bold', grey, 'images/commo/more.png'],
  ['trash-bold', grey, 'message/trash.png'],
  ['calendar-blank-bold', grey, 'icon/icon-date.png'],
  ['caret-right-bold', grey, 'icon/icon-right.png'],

  ['caret-left-bold', white, 'member/back_ff.png'],
  ['magnifying-glass-bold', white, 'member/search_ff.png'],
  ['dots-three-bold', white, 'member/gd.png'],
  ['caret-down-fill', white, 'screen_down.png'],
  ['funnel-simple-bold', white, 'member/filter_ff.png'],
  ['warehouse-duotone', white, 'message/home.png'],

  ['arrows-left-right-bold', blue, 'message/change.png'],
  ['pencil-simple-line-bold', blue, 'message/edit.png', 'message/edit_blue.png'],
  ['plus-circle-fill', blue, 'message/add_blue.png', 'member/add.png', 'dishes/add_nor.png'],
  ['minus-circle-fill', blue, 'message/reduce_blue.png'],
  ['arrows-clockwise-bold', blue, 'images/index/index_18.png'],
  ['bookmark-simple-fill', blue, 'images/46_03.jpg'],
  ['shopping-cart-simple-bold', blue, 'schedule/cart.png'],
  ['megaphone-fill', blue, 'images/jiaoqi.png'],
  ['bell-ringing-fill', orange, 'images/cuicai.png'],
  [
    'qr-code-bold',
    gold,
    'images/index/index_17.png',
    'images/index/index_17_2x.png',
    'images/detail-2_03.jpg',
    'schedule/yel_rqcode.png',
  ],

  ['storefront-duotone', blue, 'message/hua.png'],
  ['trend-up-bold', green, 'message/addhome.png'],
  ['trend-down-bold', red, 'message/home1.png'],
  ['swap-duotone', blue, 'message/xh.png'],
  ['tray-arrow-down-duotone', green, 'message/in.png'],
  ['tray-arrow-up-duotone', orange, 'message/out.png'],
  ['list-checks-bold', blue, 'message/ss-blue.png'],

  ['file-text-duotone', blue, 'member/file.png'],
  ['coins-duotone', orange, 'member/money.png'],
  ['coins-duotone', red, 'member/money_red.png'],
  ['gift-duotone', red, 'member/lw.png'],
  ['gear-six-duotone', green, 'member/setting.png'],
  ['star-fill', orange, 'data/star.png'],
  ['tag-fill', red, 'data/price.png'],

  ['flame-duotone', orange, 'dishes/heat.png', 'images/dishes/heat.png'],
  ['cooking-pot-duotone', blue, 'dishes/cook.png', 'images/dishes/cook.png'],
  ['carrot-duotone', green, 'dishes/vegetable.png', 'images/dishes/vegetable.png'],
  ['chart-line-up-bold', green, 'dishes/sale.png'],

  ['chart-line-up-duotone', red, 'images/1_03.jpg'],
  ['coins-duotone', orange, 'images/2_03.jpg'],
  ['receipt-duotone', blue, 'images/3_03.jpg'],
  ['bowl-food-duotone', green, 'images/4_03.jpg'],
  ['users-three-duotone', blue, 'images/5_03.jpg'],
  ['chart-donut-duotone', red, 'images/6_03.jpg'],
  ['circle-fill', '#b8bdca', 'images/9_03.jpg'],
  ['circle-fill', blue, 'images/10_03.jpg'],
  ['circle-fill', red, 'images/11_03.jpg'],

  ['star-fill', '#ffc23d', 'images/commo/star.png'],
  ['sketch-logo-fill', '#4fb4f0', 'images/commo/zuanshi.png'],
  ['crown-simple-fill', orange, 'images/commo/wangguan.png'],
]

/** The kinds of dishes and other larger pictures without a ground. */
const bigMarks: Line<string>[] = [
  ['fork-knife-duotone', blue, 'images/total.png'],
  ['fire-duotone', red, 'images/hot.png'],
  ['snowflake-duotone', '#35aee0', 'images/ice.png'],
  ['bowl-food-duotone', orange, 'images/food.png'],
  ['trophy-fill', '#fabf3f', 'images/rank/champion2x.png'],
]

/** The status tabs of the table map: chosen, and not. */
const deep = 'images/images/images/images'
/**
 * The slot decides the look, whatever the file name says: the second entry gets the chosen picture
 * and the third the unchosen one. Icons are written without a weight, since `-fill` is added later
 * for the chosen look. The position in the list counts too, because it becomes the number in the
 * `schedule/tabs` names; a tab added in the middle would renumber those after it.
 */
const tableTabs: [icon: string, chosen: string, other: string][] = [
  ['squares-four', 'all_03_03.jpg', 'k_active_03.jpg'],
  ['picnic-table', 'kTable_active_03.jpg', 'kTable_03.jpg'],
  ['fork-knife', 'use_active_03.jpg', 'useTable_03.jpg'],
  ['broom', 'clear_active_03.jpg', '../clear_03.jpg'],
  ['calendar-check', 'y_actives_03.jpg', 'yTable_03.jpg'],
]

/**
 * Gives a flat list of pairs of file and drawing. The `receipt` line with its three files becomes
 * three pairs, and a line without files would give none. `look` runs once per file, so files on
 * one line get equal results as long as `look` depends on nothing but its icon and colour. It
 * receives exactly those two arguments; a further one, such as the 128 for the big marks, has to
 * be added by a wrapper.
 */
const named = <Colour>(lines: Line<Colour>[], look: (icon: string, colour: Colour) => string) =>
  lines.flatMap(([icon, colour, ...files]) => files.map((file) => [file, look(icon, colour)]))

/**
 * File names must be unique across all the lists. `Object.fromEntries` keeps the last value for a
 * repeated key, so a file named both in `tiles` and in `marks` would silently get the mark. The
 * order of the spreads is therefore also the order of precedence, with the table tabs strongest.
 * Looking up a name that no list holds gives undefined, although the `Record` type promises a
 * string.
 */
export const icons: Record<string, string> = Object.fromEntries([
  ...named(tiles, tile),
  ...named(actions, action),
  ...named(marks, (icon, colour) => mark(icon, colour)),
  ...named(bigMarks, (icon, colour) => mark(icon, colour, 128)),
  ...tableTabs.flatMap(([icon, chosen, other], index) => {
    // Both looks are drawn once and stored under two names each. For index 0 the icon is
    // `squares-four-fill` in blue, kept as `all_03_03.jpg` under `deep` and as
    // `schedule/tabs/0.png`; plain `squares-four` in grey goes to the other file and to `0n.png`.
    // Five tabs thus add 20 entries. The paths are joined as text, so the `..` in
    // `../clear_03.jpg` stays in the key and is not resolved here.
    const [on, off] = [mark(`${icon}-fill`, blue, 80), mark(icon, grey, 80)]
    return [
      [`${deep}/${chosen}`, on],
      [`${deep}/${other}`, off],
      [`schedule/tabs/${index}.png`, on],
      [`schedule/tabs/${index}n.png`, off],
    ]
  }),
])
