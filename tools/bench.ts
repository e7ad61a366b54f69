import { startShop } from '../test/harness.ts'
import { calls } from './bench/calls.ts'
import { firstLoad, floor } from './bench/first-load.ts'
import { menu } from './bench/menu.ts'
import { tableMap } from './bench/tables.ts'
import { years } from './bench/years.ts'

/**
 * How many calls the server answers, and how the app feels on a slow phone. Each figure is measured beside a floor in the
 * same run (the least that anything could take there), so the ratios compare across machines.
 */
const shop = await startShop({ documents: { '/floor': floor } })
for (const measure of [calls, firstLoad, menu, tableMap]) console.table(await measure(shop))
await shop.close()
console.table(await years())
