interface Picture {
  extension: string
  width: number
  height: number
}

/** What a picture is and how large it gets, told by its first bytes: neither its name nor what the phone says counts. */
export function pictureOf(file: Buffer): Picture | undefined {
  const start = file.toString('latin1', 0, 16)
  const known = kinds.find(([, pattern]) => pattern.test(start))
  if (!known || file.length < 32) return
  const [extension, , sizeOf] = known
  const [width = 0, height = 0] = sizeOf(file) ?? []
  return width && height ? { extension, width, height } : undefined
}

type Size = [width: number, height: number]

const kinds: [extension: string, start: RegExp, sizeOf: (file: Buffer) => Size | undefined][] = [
  ['jpg', /^\xff\xd8\xff/, jpeg],
  ['png', /^\x89PNG\r\n\x1a\n[^]{4}IHDR/, (file) => [file.readUInt32BE(16), file.readUInt32BE(20)]],
  ['webp', /^RIFF[^]{4}WEBPVP8/, webp],
  ['gif', /^GIF8[79]a/, gif],
]

/** It stands in the first frame header, after parts of any length. */
function jpeg(file: Buffer): Size | undefined {
  for (let at = 2; at + 9 <= file.length && file[at] === 0xff;) {
    const marker = file[at + 1]!
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)
    if (isFrame) return [file.readUInt16BE(at + 7), file.readUInt16BE(at + 5)]
    at += marker === 0xff ? 1 : 2 + file.readUInt16BE(at + 2)
  }
}

/** Lossy, lossless or extended, each with a head of its own. */
function webp(file: Buffer): Size {
  const kind = file.toString('latin1', 12, 16)
  if (kind === 'VP8X') return [file.readUIntLE(24, 3) + 1, file.readUIntLE(27, 3) + 1]
  if (kind !== 'VP8L') return [file.readUInt16LE(26) & 0x3fff, file.readUInt16LE(28) & 0x3fff]
  const bits = file.readUInt32LE(21)
  return [(bits & 0x3fff) + 1, ((bits >>> 14) & 0x3fff) + 1]
}

/** Browsers make room for a first frame that is larger than the head says. */
function gif(file: Buffer): Size | undefined {
  const colors = file[10]!
  let at = 13 + (colors & 0x80 ? 3 * 2 ** ((colors & 7) + 1) : 0)
  while (file[at] === 0x21) {
    for (at += 2; file[at];) at += file[at]! + 1
    at++
  }
  if (file[at] !== 0x2c || at + 9 > file.length) return
  const far = (side: number) =>
    Math.max(file.readUInt16LE(6 + side), file.readUInt16LE(at + 1 + side) + file.readUInt16LE(at + 5 + side))
  return [far(0), far(2)]
}
