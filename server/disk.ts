/** What people read when nothing can be written any more: trying again doesn't help. */
export const diskFull = '服务器磁盘已满，请联系店长'

/** Whether this is why something failed: told by SQLite, or by the system. */
export function isFull(error: unknown) {
  const { errcode = 0, code } = error as { errcode?: number; code?: string }
  return (errcode & 0xff) === 13 || code === 'ENOSPC' || code === 'EDQUOT'
}
