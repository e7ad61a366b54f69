import type { Stored } from './stored.ts'

/**
 * Small values that outlive the app: JSON under a plain key. A phone whose storage is full or closed
 * keeps them for as long as the app runs.
 */
const memory = new Map<string, string>()

export function read<Key extends keyof Stored>(key: Key): Stored[Key] | undefined {
  try {
    const stored = memory.get(key) ?? localStorage.getItem(key)
    return stored === null ? undefined : (JSON.parse(stored) as Stored[Key])
  } catch {
    return undefined
  }
}

export function write<Key extends keyof Stored>(key: Key, value: Stored[Key]) {
  const stored = JSON.stringify(value)
  try {
    localStorage.setItem(key, stored)
    memory.delete(key)
  } catch {
    memory.set(key, stored)
  }
}

/** The rest of every key that begins so. */
export function restOfKeys(start: string) {
  const keys = new Set(memory.keys())
  try {
    for (const key of Object.keys(localStorage)) keys.add(key)
  } catch {
    // Nothing is stored there.
  }
  return [...keys].filter((key) => key.startsWith(start)).map((key) => key.slice(start.length))
}

export function remove(...keys: (keyof Stored)[]) {
  for (const key of keys) {
    memory.delete(key)
    try {
      localStorage.removeItem(key)
    } catch {
      // Nothing was stored there either.
    }
  }
}
