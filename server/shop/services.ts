import { Refusal } from './refusal.ts'
import type { Shop } from './shop.ts'

/**
 * What a service outside answers, within so many seconds. One that fails has not answered either: whoever waits for it
 * reads that, and the log tells why, once a minute.
 */
export async function answerOf<Answer>({ limits }: Shop, service: string, seconds: number, ask: () => Promise<Answer>) {
  const silence = Promise.withResolvers<never>()
  const timer = setTimeout(() => silence.reject(new Error(`No answer within ${seconds} s`)), seconds * 1000)
  try {
    return await Promise.race([ask(), silence.promise])
  } catch (error) {
    const silent = `${service}没有回应`
    if (limits.allows(silent, 1, 60)) {
      limits.count(silent)
      console.error(`${silent}：`, error)
    }
    throw new Refusal(`${silent}，请稍后重试`, { cause: error })
  } finally {
    clearTimeout(timer)
  }
}
