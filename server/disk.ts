import { Refusal } from './shop/refusal.ts'

/** What people read when nothing can be written any more: trying again doesn't help. */
export const diskFull = '服务器磁盘已满，请联系店长'

const full = '无法写入，磁盘已满'
const forbidden = '不能读写，请检查文件权限'
const broken = '读写出错，请检查磁盘'
const noFolder = '不是文件夹'

/** What keeps a file from being used, by the code of SQLite or of the system. */
const faults: Record<string, string> = {
  ...{ 5: '正被其他程序占用，请关闭该程序后重试', 8: forbidden, 10: broken, 11: '已损坏，请用备份恢复', 13: full },
  ...{ 14: '无法打开，请检查文件夹权限', 26: '不是 Varnoli 的数据库' },
  ...{ ENOSPC: full, EDQUOT: full, EACCES: forbidden, EPERM: forbidden, EROFS: forbidden, EIO: broken },
  ...{ ENOTDIR: noFolder, EEXIST: noFolder, ENOENT: '不存在，也无法建立' },
}

const faultOf = (error: unknown) => {
  const { errcode = 0, code = '' } = error as { errcode?: number; code?: string }
  return faults[errcode & 0xff] ?? faults[code]
}

/** Whether this is why something failed. */
export const isFull = (error: unknown) => faultOf(error) === full

/** What whoever runs the server can mend, in a sentence; any other error stays as it is. */
export function inWords(error: unknown, file: string) {
  const fault = faultOf(error)
  return fault ? new Refusal(`${(error as { path?: string }).path ?? file} ${fault}`) : error
}
