/**
 * Small values that outlive the app: JSON under a plain key. A phone whose storage is full or closed
 * keeps them for as long as the app runs.
 */
const memory = new Map<string, string>()

export function read<Value>(key: string): Value | undefined {
  try {
    const stored = memory.get(key) ?? localStorage.getItem(key)
    return stored === null ? undefined : (JSON.parse(stored) as Value)
  } catch {
    return undefined
  }
}

export function write(key: string, value: unknown) {
  const stored = JSON.stringify(value)
  try {
    localStorage.setItem(key, stored)
    memory.delete(key)
  } catch {
    memory.set(key, stored)
  }
}

export function remove(...keys: string[]) {
  for (const key of keys) {
    memory.delete(key)
    try {
      localStorage.removeItem(key)
    } catch {
      // Nothing was stored there either.
    }
  }
}
