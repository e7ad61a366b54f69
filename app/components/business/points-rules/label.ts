import { pointsType } from '#contract/codes.ts'
import type { PointsRule } from '#contract/points.ts'

/** A rule as every page names it: its words, and what it gives or takes. */
export function ruleLabel({ content, type, points, points_float }: PointsRule) {
  const value = (points: number) => `${type === pointsType.deduct ? '' : '+'}${points}分`
  return `${content} (${value(points)}${points_float ? ` ~ ${value(points_float)}` : ''})`
}
