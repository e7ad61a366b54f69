/*
 * Runs on a fake clock to check that repeating a toast restarts its time and changes the text in
 * the page.
 */
import { expect, test, vi } from 'vitest'
import { showToast, toldLast } from './dialogs.ts'
import { heard } from './vant.ts'

test('a message that is told again in the same words stays its whole time, and is written anew', async () => {
  vi.useFakeTimers()
  const written: string[] = []
  const tell = async () => {
    await showToast('请输入会员姓名')
    await vi.advanceTimersByTimeAsync(1700)
    written.push(heard.textContent)
    return toldLast()
  }
  expect([await tell(), await tell(), await tell()]).toEqual(Array(3).fill('请输入会员姓名'))
  expect(written[1]).not.toBe(written[0])
  expect(written[2]).not.toBe(written[1])
  // The third message began 1700 ms ago, so 300 more complete its 2000.
  await vi.advanceTimersByTimeAsync(300)
  expect(toldLast()).toBe('')
})
