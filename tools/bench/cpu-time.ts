import { median } from './slow-phone.ts'

/** How long the server works on something, whatever else this machine does: the middle of five tries, in ms. */
export async function cpuTime(work: () => Promise<unknown>) {
  const times: number[] = []
  for (let round = 0; round < 5; round++) {
    const before = process.cpuUsage()
    await work()
    const { user, system } = process.cpuUsage(before)
    times.push((user + system) / 1000)
  }
  return Math.round(median(times) * 10) / 10
}
