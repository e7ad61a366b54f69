import { hash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import { dishes } from './food/draw.ts'
import { icons } from './icons.ts'
import { scenes } from './scenes.ts'

/** Draws the app's pictures into app/public/static, each when its drawing has changed: `npm run pictures`. */
const folder = join(import.meta.dirname, '../../app/public/static')
/**
 * What each picture was drawn from. The same drawing gives other bytes where fonts or processors differ, and whoever
 * changes one picture shouldn't have to look through all of them.
 */
const record = join(import.meta.dirname, 'drawn.json')

/** A dish weighs at most 15 KB: a menu shows dozens of them over a shop's Wi-Fi. */
async function dishPicture(drawing: string) {
  const pixels = await sharp(Buffer.from(drawing)).png({ compressionLevel: 1 }).toBuffer()
  for (let quality = 74; ; quality -= 6) {
    const picture = await sharp(pixels).webp({ quality, effort: 6 }).toBuffer()
    if (picture.length < 15_000 || quality < 30) return picture
  }
}

async function encoded(file: string, drawing: string) {
  if (file.endsWith('.svg')) return drawing
  if (file.endsWith('.webp')) return dishPicture(drawing)
  const picture = sharp(Buffer.from(drawing))
  if (file.endsWith('.png')) return picture.png({ palette: true, quality: 90, effort: 10 }).toBuffer()
  const { width } = await picture.metadata()
  const [quality, chromaSubsampling] = width > 600 ? [72, '4:2:0'] : [84, '4:4:4']
  return picture.flatten({ background: '#fff' }).jpeg({ quality, chromaSubsampling, mozjpeg: true }).toBuffer()
}

const pictures = {
  ...icons,
  ...scenes,
  ...Object.fromEntries(Object.entries(dishes).map(([name, drawing]) => [`dishes/${name}.webp`, drawing])),
}

const drawn = (existsSync(record) ? JSON.parse(readFileSync(record, 'utf8')) : {}) as Record<string, string>
// How they are stored counts too.
const self = readFileSync(import.meta.filename, 'utf8')
const sources = Object.fromEntries(
  Object.entries(pictures).map(([file, drawing]) => [file, hash('sha256', self + drawing).slice(0, 12)]),
)
const wanted = Object.entries(pictures).filter(
  ([file]) => drawn[file] !== sources[file] || !existsSync(join(folder, file)),
)

await Promise.all(
  wanted.map(async ([file, drawing]) => {
    const target = join(folder, file)
    await mkdir(dirname(target), { recursive: true })
    await writeFile(target, await encoded(file, drawing))
  }),
)
await writeFile(record, `${JSON.stringify(sources, null, 2)}\n`)
console.log(`${wanted.length} of ${Object.keys(pictures).length} pictures drawn`)
