import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { billColors } from '#contract/codes.ts'
import { testShop } from '../testing.ts'

test('bills stand on the side of their category, and outlive it', async () => {
  const { phone } = testShop()
  const accountant = phone('caiwu')
  const today = dayjs().format('YYYY-MM-DD')
  const category = { name: '房租', color: billColors[0]!, type: 0, bill_type: -1 } as const
  await accountant.call('finance/billscategory/handle/', { ...category, id: '' })
  await accountant.call('finance/billscategory/handle/', { ...category, name: '返利', bill_type: 1 })
  const [rent] = (await accountant.call('finance/billscategory/index/', { type: -1 }))[-1]!
  const [rebate] = (await accountant.call('finance/billscategory/index/', { type: 1 }))[1]!

  const bill = { category_id: rent!.id, type: -1, sum: '0.1', bill_date: today, remark: '' } as const
  const refused = [
    { ...bill, type: 1 as const },
    { ...bill, category_id: '' },
    { ...bill, bill_date: '' },
    { ...bill, bill_date: dayjs().add(1, 'day').format('YYYY-MM-DD') },
    { ...bill, sum: '0.125' },
    { ...bill, sum: '-5' },
  ]
  for (const wrong of refused) expect(await accountant.ask('finance/bills/handle/', wrong)).toMatchObject({ code: 1 })
  for (const sum of ['0.1', '0.2']) await accountant.call('finance/bills/handle/', { ...bill, sum })
  await accountant.call('finance/bills/handle/', { ...bill, category_id: rebate!.id, type: 1, sum: 1 })
  await accountant.call('finance/bills/handle/', { ...bill, sum: 9, bill_date: '2020-05-31' })
  // It can't change sides, and other stores don't see it.
  const moved = { ...rent!, bill_type: 1 as const }
  expect(await accountant.ask('finance/billscategory/handle/', moved)).toMatchObject({ code: 1 })
  expect((await phone('laoban', 2).call('finance/billscategory/index/', { type: -1 }))[-1]).toEqual([])

  await accountant.call('finance/billscategory/del/', { id: rent!.id })
  expect(await accountant.ask('finance/bills/handle/', bill)).toMatchObject({ code: 1 })
  const { sum, data } = await accountant.call('finance/bills/index/', {})
  expect(sum).toEqual({ 0: 0.7, 1: '1.00', '-1': '0.30' })
  expect(data.map(({ category_name, color, type, sum }) => [category_name, color, type, sum])).toEqual([
    ['返利', billColors[0], 1, 1],
    ['房租', billColors[0], -1, 0.2],
    ['房租', billColors[0], -1, 0.1],
  ])
  const may = { start: '2020-05-01', end: '2020-05-31' }
  expect((await accountant.call('finance/bills/index/', may)).sum['-1']).toBe('9.00')
  expect(await phone('shouyin').ask('finance/bills/index/', {})).toMatchObject({ code: 1 })
})
