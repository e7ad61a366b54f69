import { connect } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Address } from './addresses.ts'

/** As whoever has to tell the kitchen reads it: "热菜的打印机没有响应". */
export type Fault = '没有响应' | '缺纸'

/** DLE EOT 4. The answer is one byte with four bits that never change, and two that say that there is no paper. */
const question = Buffer.of(0x10, 0x04, 0x04)
const isAnswer = (byte: number) => (byte & 0x93) === 0x12
const lacksPaper = (byte: number) => (byte & 0x60) > 0

/**
 * Asks a printer for its paper, and sends it a job where there is one. `job` is called once the printer is ready for it. All is
 * well when all of it is sent and no error follows: some printers never close their side, so two seconds are enough.
 */
export async function talk(address: Address, job?: () => Buffer): Promise<Fault | undefined> {
  const socket = connect(address)
  // What went wrong is told as it closes.
  socket.on('error', () => {})
  const closed = new Promise<boolean>((resolve) => socket.once('close', resolve))
  const atMost = (seconds: number) => sleep(1000 * seconds, undefined)
  try {
    await Promise.race([new Promise((resolve) => socket.once('connect', resolve)), closed, atMost(5)])
    if (socket.connecting || !socket.writable) return '没有响应'
    const answered = new Promise<number>((resolve) =>
      socket.on('data', (data) => data.filter(isAnswer).forEach((status) => resolve(status))),
    )
    socket.write(question)
    // Who doesn't answer that has some.
    const status = await Promise.race([answered, closed, atMost(1)])
    if (!socket.writable) return '没有响应'
    const isEmpty = typeof status === 'number' && lacksPaper(status)
    socket.end(job && !isEmpty ? job() : '')
    const hasFailed = await Promise.race([closed, atMost(2)])
    if (hasFailed || !socket.writableFinished) return '没有响应'
    return isEmpty ? '缺纸' : undefined
  } finally {
    socket.destroy()
  }
}
