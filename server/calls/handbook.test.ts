/*
 * Takes a document from its category through writing, reading and changing to deletion. The
 * manager writes and the waiter reads, and progress belongs to each reader. Order matters, because
 * opening the document is itself a step in reading it, and the category can go only after the
 * document.
 */
import { expect, test } from 'vitest'
import { testShop } from '../testing.ts'

test('a document is written, read by some, and goes with all that stands in it', async () => {
  const { phone } = testShop()
  const manager = phone('dianzhang')
  const waiter = phone('fuwuyuan')
  await manager.call('manager/rulescategory/handle/', { name: '卫生制度', cover: '/pictures/a.jpg' })
  // The new category is expected last, and the large page keeps it from falling onto a second one.
  const category = (await manager.call('manager/rulescategory/index/', { pagesize: 100 })).data.at(-1)!
  // Asks as the waiter, so the progress seen is the waiter's. Empty filters narrow nothing.
  const rules = (title = '洗手') => waiter.call('rules/', { title, category_id: '', progress: '' })

  const document = { id: '', title: '洗手', category_id: category.id, description: '' }
  await expect(waiter.call('manager/rules/handle/', document)).rejects.toThrow('没有此权限')
  await expect(manager.call('manager/rules/handle/', { ...document, category_id: '' })).rejects.toThrow(
    '请选择制度类型',
  )
  await manager.call('manager/rules/handle/', document)
  const { id, ...row } = (await rules()).data[0]!
  expect(row).toMatchObject({ cover: '/pictures/a.jpg', category_name: '卫生制度', progress: 0 })

  const add = (node: { title?: string; content?: string; parent_id?: number }) =>
    manager.call('manager/rules/content/', { rule_id: id, ...node })
  // Not a mere look: each call opens the document for the waiter and so can raise progress from 0
  // to 1.
  const body = () => waiter.call('rules/view/', { id })
  await expect(add({})).rejects.toThrow('请输入内容')
  await add({ title: '什么时候洗' })
  const [heading] = await body()
  await add({ parent_id: heading!.id, title: '上岗前' })
  await add({ parent_id: heading!.id, content: '接触生食后。' })
  await add({ content: '至少20秒。' })
  // Both nodes with a parent_id stand under their heading, in the order they were added; the one
  // without stands beside it.
  expect(await body()).toMatchObject([
    { title: '什么时候洗', children: [{ title: '上岗前' }, { content: '接触生食后。' }] },
    { title: '', content: '至少20秒。' },
  ])

  // Opening begins to read, and never lowers what was finished.
  expect((await rules()).data[0]!.progress).toBe(1)
  await waiter.call('rules/finish/', { id })
  // Opened again after finishing, it must stay at 100 rather than fall back to 1.
  await body()
  // The filter counts in steps, where 2 means finished, while the row itself says 100.
  expect((await waiter.call('rules/', { progress: 2, title: '洗手' })).data).toMatchObject([{ id, progress: 100 }])
  // The manager has not opened it, so the waiter's 100 doesn't show here.
  expect((await manager.call('rules/', { progress: 0, title: '洗手' })).data).toMatchObject([{ id, progress: 0 }])

  // Who has finished it begins anew when its words change, and only then.
  const change = (content: string) => manager.call('manager/rules/content/', { id: last!.id, rule_id: id, content })
  const last = (await body()).at(-1)
  // The same words are saved once more, which must not cost the reader the 100.
  await change('至少20秒。')
  expect((await rules()).data[0]!.progress).toBe(100)
  await change('至少30秒。')
  expect((await rules()).data[0]!.progress).toBe(1)
  // Back to 100, so that the deletion that follows has something to lower.
  await waiter.call('rules/finish/', { id })

  // The heading takes its two children along; only the node beside it remains.
  await manager.call('manager/rules/contentdel/', { id: heading!.id })
  // Taking words away counts as a change too, so a finished reader begins anew.
  expect((await rules()).data[0]!.progress).toBe(1)
  expect(await body()).toMatchObject([{ content: '至少30秒。', children: [] }])
  // Refused while a document is left in it, so the document goes first below.
  await expect(manager.call('manager/rulescategory/del/', { id: category.id })).rejects.toThrow('还有1份制度')
  await manager.call('manager/rules/del/', { id })
  await manager.call('manager/rulescategory/del/', { id: category.id })
  expect((await rules()).total).toBe(0)
})
