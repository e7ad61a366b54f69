import { expect, test } from 'vitest'
import { calls, type Path } from '#contract/index.ts'
import { mostId } from '#contract/schema.ts'
import { extremeBodies } from './testing/extremes.ts'
import { sign, testShop } from './testing.ts'

test('with the largest and smallest values that it lets through, every call is answered within a second', async () => {
  const { shop, post, phone } = testShop(':memory:', { withHistory: true })
  const { session } = phone('laoban')
  const { sql } = shop
  const { order_sn } = sql.get<{ order_sn: string }>`
    select order_sn from orders join tables on tables.order_id = orders.id where orders.store_id = 1`!
  // Most calls would end at once with a record that nobody knows, or a name that no page has room for.
  const known = (field: string, value: unknown) => {
    if (field === 'order_sn') return order_sn
    if (/name$|title$/.test(field) && value) return '口口'
    return value === mostId ? 1 : value
  }

  // Each call finds the shop as it was.
  shop.transaction = (work) => {
    sql.run`savepoint work`
    try {
      return work()
    } catch (error) {
      sql.run`rollback to work`
      throw error
    } finally {
      sql.run`release work`
    }
  }
  const times: [ms: number, path: string, body: string][] = []
  for (const [path, { body: schema }] of Object.entries(calls) as [Path, (typeof calls)[Path]][])
    for (const extreme of extremeBodies(schema)) {
      const body = JSON.stringify(extreme, known)
      const about = `${path} ${body.slice(0, 500)}`
      expect(schema.safeParse(JSON.parse(body)).error?.issues, about).toBeUndefined()
      sql.run`begin`
      // What this machine does besides doesn't count.
      const before = process.cpuUsage()
      const { status, reply } = await post(path, body, { Authorization: sign(path, session) })
      const { user, system } = process.cpuUsage(before)
      sql.run`rollback`
      expect([status, reply.code === -1], `${about} ${JSON.stringify(reply.data).slice(0, 200)}`).toEqual([200, false])
      times.push([(user + system) / 1000, path, body.slice(0, 300)])
    }
  expect(times.filter(([ms]) => ms > 1000)).toEqual([])
})
