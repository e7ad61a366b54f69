import { expect, onTestFinished, test } from 'vitest'
import { receiptPrinter } from '../../testing/printer.ts'
import { talk } from './connection.ts'
import { onPaper } from './paper.ts'

/** Remarks as waiters type them, and how they come out below a dish: in its large letters, … */
const large = [
  ['不要辣', '（不要辣）'],
  ['少油，老人吃', '（少油，老人吃）'],
  ['花生过敏不要放花生', '（花生过敏', '  不要放花生）'],
  ['不要香菜不要葱', '（不要香菜', '  不要葱）'],
  ['不要葱、蒜多放醋', '（不要葱、蒜', '  多放醋）'],
  ['少辣多酸少糖多糖常温', '（少辣多酸少糖', '  多糖常温）'],
  ['少辣 多酸 不要香菜', '（少辣 多酸', '  不要香菜）'],
  ['不要葱姜蒜，多放醋，少油', '（不要葱姜蒜，', '  多放醋，少油）'],
  ['花生碎不放，香菜多放', '（花生碎不放，', '  香菜多放）'],
  ['加一个鸡蛋不要香菜', '（加一个鸡蛋', '  不要香菜）'],
  ['❌花生✅香菜✅葱❌蒜', '（×花生√香菜', '  √葱×蒜）'],
]
/** … or in letters that are only as high, where a row could be taken for the opposite of what was said. */
const high = [
  ['不要葱姜蒜香菜', '（不要葱姜蒜香菜）'],
  ['不要花生！！！', '（不要花生！！！）'],
  ['不要葱，姜，蒜，香菜', '（不要葱，姜，蒜，香菜）'],
  ['葱，姜，蒜都不要', '（葱，姜，蒜都不要）'],
  ['多放醋，葱姜蒜不要放进去', '（多放醋，葱姜蒜不要放进去）'],
  ['葱花香菜都不要放', '（葱花香菜都不要放）'],
  ['不要放太多辣椒', '（不要放太多辣椒）'],
  ['不要加糖加冰加醋', '（不要加糖加冰加醋）'],
  ['两份不要香菜一份要香菜', '（两份不要香菜一份要香菜）'],
  ['过敏：花生、虾', '（过敏：花生、虾）'],
  ['香菜，葱，蒜另放', '（香菜，葱，蒜另放）'],
  ['牛肉不要切太大块', '（牛肉不要切太大块）'],
  ['多放辣香菜不要了', '（多放辣香菜不要了）'],
  ['少油少盐葱花不要放进去', '（少油少盐葱花不要放进去）'],
  ['香菜，葱花，花椒放旁边', '（香菜，葱花，花椒放旁边）'],
  ['多放醋葱姜不要少放盐', '（多放醋葱姜不要少放盐）'],
  ['严禁花生，花生酱，芝麻酱', '（严禁花生，花生酱，芝麻酱）'],
  ['孩子吃的，分两盘装，快一点', '（孩子吃的，分两盘装，快一点）'],
  ['宝宝吃，不要盐，不要味精，切碎一点', '（宝宝吃，不要盐，', '  不要味精，切碎一点）'],
  [
    '客人对花生过敏请不要放花生碎和花生油，也不要放芝麻谢谢啦啊',
    '（客人对花生过敏',
    '  请不要放花生碎和花生油，',
    '  也不要放芝麻谢谢啦啊）',
  ],
  // Thirty characters without a place to pause: whoever reads one of its rows sees that it goes on.
  [
    '不要放葱姜蒜香菜辣椒花椒八角桂皮香叶孜然芝麻花生和虾皮谢谢',
    '（不要放葱姜蒜香菜辣椒花椒八角…',
    '…桂皮香叶孜然芝麻花生和虾皮…',
    '…谢谢）',
  ],
  ['葱姜蒜香菜辣椒花椒八角桂皮都不要放', '（葱姜蒜香菜辣椒花椒八角桂皮都…', '…不要放）'],
]

test('no row of a remark says the opposite of the whole', async () => {
  const printer = receiptPrinter()
  await printer.plugIn()
  onTestFinished(() => printer.pullOut())
  const remarks = [...large, ...high]
  const sheets = remarks.map(([remark]) =>
    onPaper([{ text: '鱼香肉丝', right: 'x1', more: `（${remark}）`, large: true }]),
  )
  await talk({ host: '127.0.0.1', port: printer.port }, () => Buffer.concat(sheets))
  expect(printer.sheets.map(([, ...rows]) => rows)).toEqual(
    remarks.map((remark) => remark.slice(1).map((text) => ({ text, tall: true, wide: large.includes(remark) }))),
  )
})

test('a text as long as a phone can send holds up nobody', () => {
  const begin = performance.now()
  onPaper([{ text: '不'.repeat(2000), tall: true }])
  expect(performance.now() - begin).toBeLessThan(5000)
})
