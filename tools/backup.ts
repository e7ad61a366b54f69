import { cpSync, existsSync, mkdirSync, renameSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { settings } from '../server/settings.ts'

/**
 * Copies the shop while people work in it: `npm run backup [folder]`. A plain copy of the folder could catch the database in
 * the middle of a change.
 */
const { data, timeZone } = settings
const database = join(data, 'shop.db')
if (!existsSync(database)) {
  console.error(`${data} 中没有门店，请用 DATA 指定门店的文件夹。`)
  process.exit(1)
}

// For the shop's own people alone, like the original.
process.umask(0o077)
const time = new Date().toLocaleString('sv', { timeZone }).replaceAll(':', '').replace(' ', '-')
const folder = resolve(process.argv[2] ?? 'backup', time)
const unfinished = `${folder}.unfinished`
mkdirSync(unfinished, { recursive: true })

const copy = join(unfinished, 'shop.db')
const shop = new DatabaseSync(database, { timeout: 5000 })
shop.prepare('vacuum into ?').run(copy)
const { quick_check } = new DatabaseSync(copy).prepare('pragma quick_check').get() as { quick_check: string }
if (quick_check !== 'ok') throw new Error(quick_check)
// Pictures after the database: whatever it names is there already.
for (const name of ['pictures', 'certificate.pem', 'certificate.key'])
  if (existsSync(join(data, name))) cpSync(join(data, name), join(unfinished, name), { recursive: true })
renameSync(unfinished, folder)
// Whoever forgot to name their folder sees that this is another shop.
const names = shop
  .prepare('select store_name from stores')
  .all()
  .map(({ store_name }) => store_name)
console.log(`已备份 ${data} 中的${names.join('、')}\n备份完成：${folder}`)
