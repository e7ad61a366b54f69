import { refuse } from './refusal.ts'

/** Remembers how often something happened lately, so that nobody guesses their way in or wears the shop out. */
export interface Limits {
  /** Whether it may happen once more: at most so often within so many seconds. */
  allows(name: string, most: number, seconds: number): boolean
  count(name: string): void
  forget(name: string): void
  /** Each time that it has happened so often within a day, tells with whom; the next ones count anew. */
  gather(name: string, who: string, often: number): string[] | undefined
  /** What takes its time waits for each other: else a thousand sent at once would all be allowed. */
  inTurn<Result>(name: string, work: () => Promise<Result>): Promise<Result>
}

const day = 24 * 3600
const longestQueue = 100

export function limits(clock = () => Date.now() / 1000): Limits {
  const times = new Map<string, number[]>()
  const gathered = new Map<string, { time: number; who: string }[]>()
  const queues = new Map<string, { last: Promise<unknown>; length: number }>()

  return {
    allows: (name, most, seconds) => (times.get(name) ?? []).filter((time) => time > clock() - seconds).length < most,
    count(name) {
      for (const [old, list] of times) if (list.at(-1)! < clock() - day) times.delete(old)
      times.set(name, [...(times.get(name) ?? []).filter((time) => time > clock() - day), clock()])
    },
    forget: (name) => void times.delete(name),
    gather(name, who, often) {
      const recent = (gathered.get(name) ?? []).filter(({ time }) => time > clock() - day)
      recent.push({ time: clock(), who })
      gathered.set(name, recent.length < often ? recent : [])
      if (recent.length >= often) return [...new Set(recent.map(({ who }) => who))]
    },
    async inTurn(name, work) {
      const queue = queues.get(name) ?? { last: Promise.resolve(), length: 0 }
      if (queue.length >= longestQueue) refuse('操作的人太多，请稍后重试')
      queues.set(name, queue)
      queue.length++
      const turn = queue.last.then(work, work)
      queue.last = turn
      try {
        return await turn
      } finally {
        if (--queue.length === 0) queues.delete(name)
      }
    },
  }
}
