/*
 * Once the bundle is closed, goes through the output folder and puts a .gz and a .br beside each
 * script, style sheet, document, SVG and WebAssembly file. The folder is known from the resolved
 * configuration, which Vite hands over before it builds.
 */
import { readdirSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import type { Plugin } from 'vite'

const brotli = promisify(brotliCompress)
const params = { [constants.BROTLI_PARAM_QUALITY]: 9 }

/** Writes each text file of the build compressed as well, so that the server only has to hand it out. */
export function compress(): Plugin {
  let folder = ''
  return {
    name: 'compress',
    apply: 'build',
    configResolved: ({ build, root }) => void (folder = resolve(root, build.outDir)),
    async closeBundle() {
      const names = readdirSync(folder, { recursive: true, encoding: 'utf8' })
      // The pattern looks at the end of a name, so a copy like index.html.gz is not compressed
      // once more.
      const compressed = names
        .filter((name) => /\.(js|css|html|svg|wasm)$/.test(name))
        .map(async (name) => {
          const file = join(folder, name)
          const content = await readFile(file)
          await Promise.all([
            promisify(gzip)(content).then((data) => writeFile(`${file}.gz`, data)),
            brotli(content, { params }).then((data) => writeFile(`${file}.br`, data)),
          ])
        })
      await Promise.all(compressed)
    },
  }
}
