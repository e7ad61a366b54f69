import { contestType, raceType, type ContestType, type RaceType } from '#contract/codes.ts'
import type { Award, RankingRow } from '#contract/contests.ts'
import { yuan } from '#app/utils/money.ts'
import { seqFormatter } from '#app/utils/sequence.ts'

interface Measure {
  /** On a card, among others to choose from, as a heading, and as one sets up a contest */
  name: string
  short: string
  full: string
  choice: string
  unit: string
  /** What it takes to get a prize */
  line: string
  lineUnit: string
  lineHint: string
  /** What has to happen before it counts */
  counts?: string
  figure: (row: RankingRow) => number
}

/** By what colleagues compete. */
export const measures: Record<RaceType, Measure> = {
  [raceType.business]: {
    name: '业绩',
    short: '业绩',
    full: '业绩',
    choice: '总业绩',
    unit: '元',
    line: '最低业绩门槛',
    lineUnit: '元',
    lineHint: '领取奖金最低业绩门槛',
    figure: ({ income = 0 }) => income,
  },
  [raceType.members]: {
    name: '推新用户',
    short: '推新',
    full: '推荐新用户',
    choice: '推荐新用户',
    unit: '人',
    line: '最少推荐人次',
    lineUnit: '人次',
    lineHint: '领取奖金最低人数门槛',
    counts: '新用户以会员身份用餐付款，或一次充值满100元后计入',
    figure: ({ member = 0 }) => member,
  },
  [raceType.recharges]: {
    name: '充值',
    short: '充值',
    full: '充值',
    choice: '充值',
    unit: '元',
    line: '最少充值总额',
    lineUnit: '元',
    lineHint: '领取奖金最低充值业绩',
    figure: ({ recharge = 0 }) => recharge,
  },
  [raceType.margin]: {
    name: '后厨毛利率',
    short: '毛利率',
    full: '综合毛利率',
    choice: '总和毛利率',
    unit: '%',
    line: '最低出菜量',
    lineUnit: '例',
    lineHint: '领取奖金最低出菜门槛',
    figure: ({ dishes_profit_rate = 0 }) => dishes_profit_rate,
  },
}

/** What somebody achieved, or is ahead by: 61392.46元, 3人 */
export const resultText = (type: RaceType, result: number) =>
  `${measures[type].unit === '元' ? yuan(result) : result}${measures[type].unit}`

export const contestNames: Record<ContestType, string> = { [contestType.board]: '排行', [contestType.duels]: 'PK' }

export const awardsOf = (award: string): Award[] => (award ? (JSON.parse(award) as Award[]) : [])

/** "奖金300元 奖品：电饭煲" */
export const awardText = ({ bonus, prize }: Partial<Award> = {}) =>
  [bonus && `奖金${bonus}元`, prize && `奖品：${prize}`].filter(Boolean).join(' ') || '无'

/** All places on one line: "NO.1 奖金 : 300元; 奖品 : 电饭煲; NO.2 奖金 : 200元; " */
export const prizeLine = (awards: Award[]) =>
  awards
    .map(({ bonus, prize }, index) =>
      [`NO.${index + 1} `, bonus && `奖金 : ${bonus}元; `, prize && `奖品 : ${prize}; `].join(''),
    )
    .join('') || '无'

/** Equals share their place; who has achieved nothing yet has none. */
export function placesOf(rows: RankingRow[], type: RaceType) {
  const figures = rows.map(measures[type].figure)
  const place = (figure: number) => (figure ? seqFormatter(1 + figures.indexOf(figure), rows.length) : '-')
  return rows.map((row, index) => ({ row, place: place(figures[index]!) }))
}

/** After the last day, until the bills of some tables are closed. */
export const waitingText = (waits_for: string[]) => `奖金待结算，等${waits_for.join('、')}`
