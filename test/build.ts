import { execFileSync } from 'node:child_process'

/** Browser tests open the app as it is built, so that comes before them; the others begin at once. */
export default function prepare() {
  execFileSync(process.execPath, ['tools/prepare.js', '--browser'], { stdio: 'inherit' })
}
