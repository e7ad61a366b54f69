/*
 * Sets up the rules for points and the criteria for assessments, then plays through a year in
 * which they are applied. seedPointsRules has to run before seedPoints, which picks from the saved
 * rules by their place in the list. Each entry of the past is made by a manager whose clock stands
 * at that time. Points and scores are written here as whole numbers and multiplied by 100 on
 * saving.
 */
import dayjs from 'dayjs'
import { pointsType } from '#contract/codes.ts'
import { assess, setCriteria } from '../../shop/points/assessments.ts'
import { changePoints } from '../../shop/points/ledger.ts'
import { categoriesOf, pointsRules, saveCategory, saveRule } from '../../shop/points/points-rules.ts'
import type { Shop } from '../../shop/shop.ts'
import type { Demo } from './index.ts'
import { personOf } from './persona.ts'

type Rule = [content: string, points: number, most?: number, options?: { jointly?: number; advanced?: boolean }]

const { add, deduct } = pointsType
/**
 * The five praising rules stand before the five deducting ones; seedPoints splits its choice at
 * the fifth place, so keep that number in step.
 */
const rules: [name: string, type: 0 | 1, rules: Rule[]][] = [
  [
    '服务之星',
    add,
    [
      ['客人当面或在线点名表扬', 10, 30],
      ['主动替同事顶班', 20],
      ['当月全勤', 30],
    ],
  ],
  [
    '创新贡献',
    add,
    [
      ['提出的改进被门店采用', 20, 50],
      ['带教新人顺利上岗', 50],
    ],
  ],
  [
    '考勤纪律',
    deduct,
    [
      ['迟到30分钟以内', 2, 5],
      ['无故缺勤', 20, undefined, { jointly: 30, advanced: true }],
    ],
  ],
  [
    '服务过失',
    deduct,
    [
      ['上错菜或漏单', 5, 10, { jointly: 20 }],
      ['与客人争执', 30, undefined, { jointly: 50, advanced: true }],
    ],
  ],
  ['卫生安全', deduct, [['打烊后未清洁工位', 5, 15, { jointly: 20 }]]],
]

/**
 * The last numbers are the most each criterion can bring, and they add up to 100.
 */
const criteria = [
  ['营业额', '当月营业额与目标之比', '达成100%得满分，每差5%扣2分', 30],
  ['客诉', '当月有效客诉的次数', '无客诉得满分，每起扣5分', 20],
  ['团队', '当月离职与新人上岗情况', '无人离职且新人按期上岗得满分', 20],
  ['卫生', '每周检查的平均分', '90分以上得满分，80分以上得10分', 15],
  ['培训', '制度的阅读与考核', '全员完成得满分', 15],
] as const

const front = ['fuwuyuan', 'huangli', 'heting', 'luojia', 'shouyin']
const kitchen = ['chushi']

/** The rules for points of the restaurant. */
export function seedPointsRules(shop: Shop, { restaurant }: Demo) {
  const manager = personOf(shop, 'dianzhang', restaurant)
  for (const [name, type, list] of rules) {
    saveCategory(manager, { name, type })
    // The id is read back by name, so two categories must not share one.
    const category_id = categoriesOf(manager).find((category) => category.name === name)!.id
    // A missing most is saved as 0, and missing options leave jointly undefined. Unlike the
    // points, jointly is passed on unscaled.
    for (const [content, points, most = 0, { jointly, advanced = false } = {}] of list)
      saveRule(manager, {
        category_id,
        content,
        type,
        points: points * 100,
        points_float: most * 100,
        jointly,
        advanced,
      })
  }
  const [title, subtitle, content, points] = [0, 1, 2, 3] as const
  setCriteria(
    manager,
    criteria.map((one) => ({
      title: one[title],
      subtitle: one[subtitle],
      content: one[content],
      remark: '',
      points: one[points] * 100,
    })),
  )
}

/** A year of praise and slips, and the manager's word on the heads of the departments each month. */
export function seedPoints(shop: Shop, { restaurant }: Demo) {
  const today = dayjs.unix(shop.now())
  for (let ago = 52; ago > 0; ago--) {
    const evening = today.subtract(ago, 'weeks').hour(21).unix()
    const manager = personOf(shop, 'dianzhang', restaurant, () => evening)
    const all = pointsRules(manager)
    for (const [index, name] of [...front, ...kitchen].entries()) {
      // Stepping by 5 changes the remainder by 3 but not the one by 5, so in one week two of the
      // six people get a rule from the second half and the other four share one from the first.
      const turn = ago * 7 + index * 5
      // With ten rules, a turn of 364 leaves 1 by 3 and takes place 4; a turn of 357 divides by 3
      // and takes 5 + 2, place 7.
      const rule = all[turn % 3 ? turn % 5 : 5 + (turn % (all.length - 5))]!
      const superior = front.includes(name) ? 'jingli' : 'chushizhang'
      changePoints(manager, {
        employee_id: personOf(shop, name, restaurant).staff.id,
        rules: rule.id,
        points: rule.points,
        jointly_id: personOf(shop, superior, restaurant).staff.id,
        remark: '',
        pic: [],
      })
    }
  }
  for (let ago = 11; ago >= 0; ago--) {
    // The current month has not ended yet, so its assessment is dated now.
    const day = Math.min(today.subtract(ago, 'months').endOf('month').unix(), shop.now())
    const manager = personOf(shop, 'dianzhang', restaurant, () => day)
    // Each score falls 0 to 5 short of its most: eleven months ago 营业额 for jingli loses 11 % 6 = 5
    // and is saved as 2500.
    for (const [index, head] of ['jingli', 'chushizhang'].entries())
      assess(manager, {
        employee_id: personOf(shop, head, restaurant).staff.id,
        remark: '',
        content: criteria.map(([, , , most], place) => (most - ((ago + place * 3 + index) % 6)) * 100),
      })
  }
}
