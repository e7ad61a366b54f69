/** Says no: the user reads the message, and nothing of the call remains. */
export function refuse(message: string): never {
  throw new Refusal(message)
}

/** Of a record that a phone still shows, or came from: says what became of it, and what to do. */
export function refuseGone(what: string, happened = '已删除'): never {
  refuse(`该${what}${happened}，请返回重选`)
}

/** The same of what was chosen in a form, which stays open for another choice. */
export function refuseChoice(what: string, happened = '已删除'): never {
  refuse(`该${what}${happened}，请重新选择`)
}

export class Refusal extends Error {
  /** Whoever means it sends the same once more. */
  declare asks?: true
}

/** Tells what would follow, for somebody to say yes or no to. */
export function ask(question: string): never {
  throw Object.assign(new Refusal(question), { asks: true as const })
}

/** Ends a program that can't go on: whoever started it reads in a sentence what is in the way. */
export function quit(error: unknown): never {
  if (!(error instanceof Refusal)) throw error
  console.error(`${error.message}。`)
  process.exit(1)
}
