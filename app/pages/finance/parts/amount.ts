/** What an amount reads after another key. How many digits it has is looked at when it is sent. */
export function pressed(typed: string, key: string) {
  if (key !== '.') return typed + key
  return typed.includes('.') ? typed : `${typed || '0'}.`
}

/** Whole yuan without a leading zero, and at most two decimals */
export const isAmount = (typed: string) => /^(0|[1-9]\d*)(\.\d{1,2})?$/.test(typed)
