import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { startShop } from '../test/harness.ts'

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    as: { type: 'string', default: 'laoban' },
    store: { type: 'string', default: '1' },
    width: { type: 'string', default: '390' },
    to: { type: 'string', default: 'build/look' },
    whole: { type: 'boolean', default: false },
  },
})

if (!positionals.length) {
  console.log(`Screenshots of pages, as one of the shop's people sees them on a phone:
  npm run look -- pages/index/index "pages/schedule/checkout/index?order_sn=…" [--as fuwuyuan] [--store 2]
                  [--width 430] [--whole] [--to build/look]`)
  process.exit()
}

const { phone, close } = await startShop({ withHistory: true })
const page = await phone({ user: values.as, store: Number(values.store), width: Number(values.width), scale: 2 })
mkdirSync(values.to, { recursive: true })
for (const route of positionals) {
  await page.open(route)
  const file = join(values.to, `${route.replace(/[^\w-]+/g, '_')}.png`)
  await page.waitForTimeout(400)
  await page.screenshot({ path: file, fullPage: values.whole })
  console.log(file)
}
for (const error of page.errors) console.error(error)
await close()
