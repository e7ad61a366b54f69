import type { Shop } from './shop.ts'

export interface Service {
  name: string
  /** Seconds that somebody waits for one answer */
  patience: number
}

/**
 * Asks a service outside the shop, and takes its answer whenever that comes. Whoever waits for it goes on with nothing once
 * their patience ends, or the service fails; the log tells why, once a minute.
 */
export async function answerOf<Answer, Taken>(
  { limits }: Shop,
  { name, patience }: Service,
  ask: () => Promise<Answer>,
  take: (answer: Answer) => Taken,
): Promise<Taken | undefined> {
  const silent = `${name}没有回应`
  const log = (why: unknown) => {
    if (!limits.allows(silent, 1, 60)) return
    limits.count(silent)
    console.error(`${silent}：`, why)
  }
  const taken = Promise.try(ask).then(take, (error) => void log(error))
  const end = Promise.withResolvers<undefined>()
  const timer = setTimeout(() => {
    log(`${patience}秒`)
    taken.catch(console.error)
    end.resolve(undefined)
  }, patience * 1000)
  return Promise.race([taken, end.promise]).finally(() => clearTimeout(timer))
}
