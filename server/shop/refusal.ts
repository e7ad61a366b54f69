/** Says no: the user reads the message, and nothing of the call remains. */
export function refuse(message: string): never {
  throw new Refusal(message)
}

export class Refusal extends Error {}

/** Ends a program that can't go on: whoever started it reads in a sentence what is in the way. */
export function quit(error: unknown): never {
  if (!(error instanceof Refusal)) throw error
  console.error(`${error.message}。`)
  process.exit(1)
}
