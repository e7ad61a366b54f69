import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import { dishes } from './food/draw.ts'
import { icons } from './icons.ts'
import { scenes } from './scenes.ts'

/** Draws every picture of the app into app/public/static: `npm run pictures`. */
const folder = join(import.meta.dirname, '../../app/public/static')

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

const sizes = await Promise.all(
  Object.entries(pictures).map(async ([file, drawing]) => {
    const picture = await encoded(file, drawing)
    const target = join(folder, file)
    await mkdir(dirname(target), { recursive: true })
    await writeFile(target, picture)
    return picture.length
  }),
)
const total = sizes.reduce((sum, size) => sum + size, 0)
console.log(`${sizes.length} pictures, ${Math.round(total / 1024)} KB`)
