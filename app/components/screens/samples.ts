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
})

const people = ['孙磊', '马军', '高峰', '宋云', '王小芳', '黄丽', '何婷', '罗佳', '赵敏', '梁红']
/** Somebody who works here; the numbers after the tenth begin anew. */
export const person = (index = 0) => people[index % people.length]!

/** The same as often as a list is long, each by its place. */
export const list = <Item>(length: number, item: (index: number) => Item) =>
  Array.from({ length }, (_, index) => item(index))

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
