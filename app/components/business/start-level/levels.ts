/** What a level begins with, and what it shows. A total between two levels still has the lower one. */
const levels = [
  ['star', [0, 301, 601, 901, 1201]],
  ['zuanshi', [1501, 3001, 4501, 6001, 7501]],
  ['wangguan', [9000.01]],
] as const

export interface Level {
  name: string
  /** The picture under static/images/commo/, and how often it stands there */
  picture: (typeof levels)[number][0]
  count: number
  from: number
  score: string
}

export const pointsLevels = levels.flatMap(([picture, begins], kind) =>
  begins.map((from, index): Level => {
    const next = begins[index + 1] ?? levels[kind + 1]?.[1][0]
    const score = next ? `${from}-${Math.ceil(next) - 1}` : '9000以上'
    return { name: `${kind * 5 + index + 1}级`, picture, count: index + 1, from, score }
  }),
)

export const levelOf = (points: number | string) =>
  pointsLevels.filter(({ from }) => from <= parseFloat(String(points))).at(-1)
