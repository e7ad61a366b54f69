import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { refuse } from '../shop/refusal.ts'

/**
 * Keeps a folder for one server: two would both make the demo shop, and settle payments twice. The lock is the system's,
 * so it ends with the program, however that ends.
 */
export function lock(folder: string) {
  const file = new DatabaseSync(join(folder, 'lock.db'))
  try {
    file.exec('begin exclusive')
  } catch {
    refuse(`${folder} 中的门店已经启动，或正在启动`)
  }
  return file
}
