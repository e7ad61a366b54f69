import { expect, test, vi } from 'vitest'
import { sentByForm, type Sent } from '../api/form.ts'
import { confirm } from '../bridge/dialogs.ts'
import { payOnce } from './paying.ts'

vi.mock('../bridge/dialogs.ts', () => ({ confirm: vi.fn(), showLoading: vi.fn(), hideLoading: vi.fn() }))

const lost = new TypeError('Failed to fetch')
const refused = undefined

test.for([
  ['a lost answer to a payment that came in', [lost], [true], [], '收款成功'],
  ['a refusal, since the customer has paid before', [refused], [true], [], '收款成功'],
  ['a refusal', [refused], [false], [], 'refused'],
  ['a lost question, asked again', [lost, '收款成功'], [false], [true], '收款成功'],
  ['a lost question, left open', [lost], [undefined], [false], undefined],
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
  expect(await payOnce(pay, isPaid).catch(() => 'refused')).toBe(outcome)
  expect(pay).toHaveBeenCalledTimes(answers.length)
  expect([...numbers]).toEqual([new Map()])
})
