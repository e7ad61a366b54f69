/** Counts failed tries at a secret, so that nobody can guess their way in. */
export interface Attempts {
  /** Whether another try at this secret is allowed. */
  left(name: string): boolean
  failed(name: string): void
  succeeded(name: string): void
  /** Tries that take their time wait for each other: else a thousand sent at once would all be allowed. */
  inTurn<Result>(name: string, work: () => Promise<Result>): Promise<Result>
}

const most = 5
const pause = 5 * 60_000

export function attempts(clock = Date.now): Attempts {
  const failures = new Map<string, { count: number; until: number }>()
  const turns = new Map<string, Promise<unknown>>()

  const current = (name: string) => {
    const entry = failures.get(name)
    if (entry && entry.until > clock()) return entry
    failures.delete(name)
  }
  return {
    left: (name) => (current(name)?.count ?? 0) < most,
    failed(name) {
      for (const [old, { until }] of failures) if (until <= clock()) failures.delete(old)
      failures.set(name, { count: (current(name)?.count ?? 0) + 1, until: clock() + pause })
    },
    succeeded: (name) => void failures.delete(name),
    async inTurn(name, work) {
      const turn = (turns.get(name) ?? Promise.resolve()).then(work, work)
      turns.set(name, turn)
      try {
        return await turn
      } finally {
        if (turns.get(name) === turn) turns.delete(name)
      }
    },
  }
}
