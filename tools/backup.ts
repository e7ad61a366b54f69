import { cpSync, existsSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { inWords } from '../server/disk.ts'
import { settings } from '../server/settings.ts'
import { quit, refuse } from '../server/shop/refusal.ts'

/**
 * Copies the shop while people work in it: `npm run backup [folder]`. A plain copy of the folder could
 * catch the database in the middle of a change.
 */
const { data, timeZone } = settings
const time = new Date().toLocaleString('sv', { timeZone }).replaceAll(':', '').replace(' ', '-')
const folder = resolve(process.argv[2] ?? 'backup', time)

function copyTo(unfinished: string, shop: DatabaseSync) {
  const copy = join(unfinished, 'shop.db')
  shop.prepare('vacuum into ?').run(copy)
  const { quick_check } = new DatabaseSync(copy).prepare('pragma quick_check').get() as { quick_check: string }
  if (quick_check !== 'ok') refuse(`${copy} 与原件不符（${quick_check}）`)
  // Pictures after the database: whatever it names is there already.
  for (const name of ['pictures', 'certificate.pem', 'certificate.key'])
    if (existsSync(join(data, name))) cpSync(join(data, name), join(unfinished, name), { recursive: true })
}

/** Read before anything is copied, so that a fault of the shop's own isn't taken for one of the copy. */
function open(file: string) {
  if (!existsSync(file)) refuse(`${data} 中没有门店，请用 DATA 指定门店的文件夹`)
  try {
    const shop = new DatabaseSync(file, { timeout: 5000 })
    const stores = shop.prepare('select store_name from stores').all()
    return { shop, names: stores.map(({ store_name }) => store_name).join('、') }
  } catch (error) {
    throw inWords(error, file)
  }
}

// For the shop's own people alone, like the original.
process.umask(0o077)
try {
  const { shop, names } = open(join(data, 'shop.db'))
  const unfinished = `${folder}.unfinished`
  mkdirSync(unfinished, { recursive: true })
  try {
    copyTo(unfinished, shop)
    renameSync(unfinished, folder)
  } catch (error) {
    // Half a copy would be taken for a whole one, and keep the disk full.
    rmSync(unfinished, { recursive: true, force: true })
    throw error
  }
  // Whoever forgot to name their folder sees that this is another shop.
  console.log(`已备份 ${data} 中的${names}\n备份完成：${folder}`)
} catch (error) {
  quit(inWords(error, folder))
}
