import { connect } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Printer } from './printers.ts'

/** As whoever has to tell the kitchen reads it: "热菜的打印机没有响应". */
export type Fault = '没有响应' | '缺纸'

/** DLE EOT 4. The answer is one byte with four bits that never change, and two that say that there is no paper. */
const question = Buffer.of(0x10, 0x04, 0x04)
const isAnswer = (byte: number) => (byte & 0x93) === 0x12
const lacksPaper = (byte: number) => (byte & 0x60) > 0
const lineEnd = 0x0a

/**
 * Asks a printer for its paper, and sends it a job where there is one. `job` is called once the printer is ready for
 * it. All is well when it answers again after the job, which some do only once it is printed, and still has paper: a
 * roll may end in the middle. One that has fallen silent may have lost its power: it is asked anew. From one that never
 * answers, all is well when all is sent and no error follows.
 */
export async function talk(printer: Printer, job?: () => Buffer): Promise<Fault | undefined> {
  const socket = connect(printer)
  // What went wrong is told as it closes.
  socket.on('error', () => {})
  const closed = new Promise<boolean>((resolve) => socket.once('close', resolve))
  const atMost = (seconds: number) => sleep(1000 * seconds, undefined)
  /** The printer's status, as long as it has one to tell. With `again` it is asked every two seconds. */
  async function ask(seconds: number, again = false) {
    const answer = new Promise<number>((resolve) =>
      socket.on('data', (data: Buffer) => data.filter(isAnswer).forEach((status) => resolve(status))),
    )
    const put = () => socket.write(question)
    put()
    const repeating = again ? setInterval(put, 2000) : undefined
    const status = await Promise.race([answer, closed, atMost(seconds)])
    clearInterval(repeating)
    return typeof status === 'number' ? status : undefined
  }
  try {
    await Promise.race([new Promise((resolve) => socket.once('connect', resolve)), closed, atMost(5)])
    if (socket.connecting || !socket.writable) {
      // Another one may take its place.
      printer.answers = false
      return '没有响应'
    }
    let status = await ask(printer.answers ? 5 : 1)
    if (!socket.writable || (printer.answers && status === undefined)) return '没有响应'
    printer.answers = status !== undefined
    if (status === undefined) {
      // It has to last for two seconds. How it ends says nothing: some hang up as if they had broken off.
      if (job) socket.write(job())
      const hasFailed = job && (await Promise.race([closed, atMost(2)]))
      return hasFailed || socket.writableLength ? '没有响应' : undefined
    }
    let isSilent = false
    if (job && !lacksPaper(status)) {
      const paper = job()
      socket.write(paper)
      // Needles take up to a second for a row, and some hear nothing meanwhile. Only now: before the job, the answer to a
      // second question would count for it.
      const rows = paper.filter((byte) => byte === lineEnd).length
      status = await ask(10 + rows, true)
      isSilent = status === undefined && socket.writable
    }
    socket.end()
    const hasFailed = await Promise.race([closed, atMost(2)])
    // Some hang up as if they had broken off.
    if (status === undefined && (hasFailed || !socket.writableFinished)) return '没有响应'
    if (isSilent) {
      // Most have one connection at a time.
      socket.destroy()
      return await talk(printer)
    }
    return status !== undefined && lacksPaper(status) ? '缺纸' : undefined
  } finally {
    socket.destroy()
  }
}
