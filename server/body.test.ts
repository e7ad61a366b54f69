/*
 * Holds the exact sentences a person reads when a body is refused: `check` puts the field's name
 * before the fault, while a body of the wrong shape, broken JSON or too deep nesting gets one
 * general sentence.
 */
import { expect, test } from 'vitest'
import type { ZodType } from 'zod'
import { calls, type Path } from '#contract/index.ts'
import { check, parse } from './body.ts'

/**
 * Rows spread this and spoil one field each, since `explain` words only the first issue.
 */
const bill = { category_id: 1, type: -1, sum: 5, bill_date: '2026-03-01' }
const malformed = '提交有误，请重新打开本页'

test.for<[Path, body: object, refusal: string]>([
  // The name may stand within what can be left open, or deep in a list.
  ['admin/incentive/handle/', { activity_type: 0, award: [], start_line: '一百' }, '门槛请填数字'],
  ['admin/sales/bonus/', { data: [{ dishes_id: 1, sum: '1.234' }] }, '奖励金额最多两位小数'],
  ['admin/performance/handle/', { is_global: 0, type: 0, rules: { 多: { bonus: 1 } } }, '各梯度请填数字'],
  // Without one, the field is called what all of its type are.
  ['finance/bills/handle/', { ...bill, sum: -1 }, '金额不能小于0'],
  ['finance/bills/handle/', { ...bill, bill_date: '2026-02-30' }, '日期不正确，请重新选择'],
  ['finance/bills/handle/', { ...bill, bill_date: '1000-01-01' }, '日期不正确，请重新选择'],
  ['finance/bills/handle/', { ...bill, remark: '口'.repeat(2001) }, '内容过长，请删减'],
  ['finance/bills/handle/', { ...bill, type: 3 }, '选项已变，请重新选择'],
  ['finance/bills/handle/', [], malformed],
])('%s %o: %s', ([path, body, refusal]) => {
  // Given an Error, `toThrow` compares the whole message; a string would also match a part, hiding
  // a wrong field name.
  expect(() => check(calls[path].body as ZodType, body)).toThrow(new Error(refusal))
})

test('what has more levels than any call asks for is not walked through', () => {
  const deep = `${'{"a":'.repeat(100_000)}1${'}'.repeat(100_000)}`
  // After 20 rounds `isShallow` still holds an object of `deep`; '{' already fails in
  // `JSON.parse`.
  for (const sent of [deep, '{']) expect(() => parse(sent)).toThrow(malformed)
})
