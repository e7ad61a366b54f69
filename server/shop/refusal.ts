/** Says no: the user reads the message, and nothing of the call remains. */
export function refuse(message: string): never {
  throw new Refusal(message)
}

export class Refusal extends Error {}
