import { accessSync, constants } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { Refusal } from '../shop/refusal.ts'

/**
 * Keeps a folder for one server: two would both make the demo shop, and settle payments twice. The lock is the system's,
 * so it ends with the program, however that ends.
 */
export function lock(folder: string) {
  const path = join(folder, 'lock.db')
  const file = new DatabaseSync(path)
  // Whoever may only read it would be told that they hold it.
  accessSync(path, constants.W_OK)
  try {
    file.exec('begin exclusive')
  } catch (error) {
    const isHeld = (error as { errcode?: number }).errcode === 5
    throw isHeld ? new Refusal(`${folder} 中的门店已经启动，或正在启动`) : error
  }
  return file
}
