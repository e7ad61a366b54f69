import { CDN_URL } from '#app/config.ts'

/** What screens without records of their own show: goods, people and suppliers of this restaurant. */
interface Sample {
  name: string
  unit: string
  picture: string
}

const samples = (folder: string, goods: Record<string, [unit: string, picture: string]>): Sample[] =>
  Object.entries(goods).map(([name, [unit, picture]]) => ({ name, unit, picture: `${CDN_URL}${folder}/${picture}` }))

export const ingredients = samples('dishes', {
  西红柿: ['kg', 'xihongshi.webp'],
  生菜: ['kg', 'shengcai.webp'],
  牛肉: ['kg', 'niurou.webp'],
  羊肉: ['kg', 'yangrou.webp'],
  鲜虾: ['kg', 'xianxia.webp'],
  黄瓜: ['kg', 'huanggua.webp'],
  鸡蛋: ['盒', 'jidan.webp'],
  鲈鱼: ['条', 'luyu.webp'],
})

export const assets = samples('goods', {
  餐盘: ['10英寸', 'plate.png'],
  玻璃杯: ['300ml', 'glass.png'],
  餐椅: ['40cm*50cm', 'chair.png'],
  餐桌: ['120cm*80cm', 'table.png'],
  手机: ['128G', 'phone.png'],
  电脑: ['24英寸', 'computer.png'],
})

/** Materials on a sheet, under their categories: each with its price and unit, then what else there is to say of it. */
export const materials = (cells: (price: string) => (string | number)[]) => ({
  肉类: [
    ['牛肉\n¥ 420.00', '千克', ...cells('¥ 420.00')],
    ['羊肉\n¥ 380.00', '千克', ...cells('¥ 380.00')],
  ],
  蔬菜类: [
    ['生菜\n¥ 12.00', '千克', ...cells('¥ 12.00')],
    ['西红柿\n¥ 9.00', '千克', ...cells('¥ 9.00')],
  ],
})

const people = ['孙磊', '马军', '高峰', '宋云', '王小芳', '黄丽', '何婷', '罗佳', '赵敏', '梁红']
/** Somebody who works here; the numbers after the tenth begin anew. */
export const person = (index = 0) => people[index % people.length]!

/** The same as often as a list is long, each by its place. */
export const list = <Item>(length: number, item: (index: number) => Item) =>
  Array.from({ length }, (_, index) => item(index))

/** A picture for the record at this place */
export const pictureAt = (index: number) => ingredients[index % ingredients.length]!.picture

/** Who counted how much, so many of them on each line */
export const counted = (...people: number[]) =>
  people.map((length) => list(length, (index) => `${person(index)}_缺失_20`).join(' ')).join('\n')

/** Twenty categories of one name */
export const numbered = (name: string) => list(20, (index) => `${name}${index}`)

/** Goods as a list shows them, with what there is to know of each. */
export interface Line {
  name: string
  picture: string
  facts: Record<string, string | number>
}

export const lines = (of: Sample[], length: number, facts: (sample: Sample, index: number) => Line['facts']): Line[] =>
  list(length, (index) => {
    const sample = of[index % of.length]!
    return { name: sample.name, picture: sample.picture, facts: facts(sample, index) }
  })

/** A few assets under their headings, with this to know of each besides its size */
export const assetGroups = (fact: Line['facts']) => {
  const held = lines(assets, 4, ({ unit }) => ({ 规格: unit, ...fact }))
  return { 餐具: held.slice(0, 2), 桌椅: held.slice(2) }
}

/** A purchase order as the lists show it */
export const orderAt = (index: number) => {
  const code = String(index + 1).padStart(2, '0')
  const facts = { 申购时间: '2022_09_10 19:00', 订单号: `20221203${code}` }
  return { title: `${code} 单独采购`, picture: pictureAt(index), facts, amount: '¥ 365.00' }
}
