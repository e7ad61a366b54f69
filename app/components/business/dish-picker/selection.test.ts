/*
 * Takes one selection through its changes in order, each step building on what the last one left.
 */
import { expect, test } from 'vitest'
import { dishSelection } from './selection.ts'

test('the selection hands back exactly the ticked dishes, whatever their names hold', () => {
  const { selected, open, setCount, has } = dishSelection()
  open([{ id: '12', name: '八宝豆腐', num: '2' }])
  const handed = selected.value

  setCount({ id: 7, name: '1#招牌鱼' }, 1)
  setCount({ id: 12, name: '八宝豆腐' }, 3)
  // Ids are compared as strings, so 12 updates the entry of '12', which keeps its place and its
  // first id.
  expect(selected.value).toEqual([
    { id: '12', name: '八宝豆腐#12', num: 3 },
    { id: 7, name: '1#招牌鱼#7', num: 1 },
  ])
  setCount({ id: 12, name: '八宝豆腐' }, 0)
  expect([has({ id: 12, name: '' }), has({ id: '7', name: '' })]).toEqual([false, true])
  expect(handed).toEqual([{ id: '12', name: '八宝豆腐#12', num: 2 }])

  open()
  expect(selected.value).toHaveLength(1)
  // The name handed back already ends in #7, so the id isn't added twice.
  open(selected.value)
  expect(selected.value[0]!.name).toBe('1#招牌鱼#7')
  open([])
  expect(selected.value).toEqual([])
})
