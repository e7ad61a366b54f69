/*
 * Takes `payOnce` through the ways a payment can end, with the question to the user replaced. Each
 * row gives, in order, what `pay` answers, what `isPaid` answers, what the user says to a retry,
 * and the text that remains.
 */
import { expect, test, vi } from 'vitest'
import { sentByForm, type Sent } from '../api/form.ts'
import { confirm } from '../bridge/dialogs.ts'
import { Refusal } from '../api/refusal.ts'
import { unsure, usePaying } from './paying.ts'

vi.mock('../bridge/dialogs.ts', () => ({ confirm: vi.fn(), showLoading: vi.fn(), hideLoading: vi.fn() }))

/**
 * Any error but a `Refusal` counts as a lost answer and leads on to `isPaid`.
 */
const lost = new TypeError('Failed to fetch')
const refused = new Refusal('该订单已付清')

test.for([
  ['a lost answer to a payment that came in', [lost], [true], [], '收款成功'],
  ['a refusal, since a colleague has collected', [refused], [true], [], '支付失败：该订单已付清'],
  ['a lost question, asked again', [lost, '收款成功'], [false], [true], '收款成功'],
  ['a lost question, refused the second time', [lost, refused], [false], [true], '支付失败：该订单已付清'],
  ['a lost question, left open', [lost], [undefined], [false], unsure],
] as const)('paying: %s', async ([, answers, paid, again, outcome]) => {
  const pay = vi.fn<() => Promise<string>>()
  const numbers = new Set<Sent | undefined>()
  for (const answer of answers)
    pay.mockImplementationOnce(() => {
      numbers.add(sentByForm())
      return typeof answer === 'string' ? Promise.resolve(answer) : Promise.reject(answer)
    })
  for (const answer of again) vi.mocked(confirm).mockResolvedValueOnce(answer)
  const isPaid = vi.fn<() => Promise<boolean | undefined>>()
  for (const answer of paid) isPaid.mockResolvedValueOnce(answer)
  const { trouble, payOnce, goOn } = usePaying()
  // The text is the reply where there is one, else the trouble that was noted.
  expect((await payOnce(pay, isPaid)) ?? trouble.value).toBe(outcome)
  expect(pay).toHaveBeenCalledTimes(answers.length)
  // A set tells maps apart by identity: a retry with a map of its own would leave two entries
  // here.
  expect([...numbers]).toEqual([new Map()])
  // Another step on the page ends a refusal, but not a doubt.
  goOn()
  expect(trouble.value).toBe(outcome === unsure ? unsure : '')
})
