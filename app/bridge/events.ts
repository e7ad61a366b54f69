/** What one part of the app tells the others, whoever listens. */
interface Events {
  /** The server no longer knows the session that this token names. */
  'session-ended': { token?: string; message: string; after: number }
  'global-loading-start': { title?: string }
  'global-loading-end': { title?: string; status: string }
  /** What was to be saved was not: something is missing, or wrong. */
  refused: undefined
  /** A tap on any strip of tabs, of whatever page; -1 stands for all */
  tabsTap: { index: number; tab?: { name?: string } }
}

type Listener<Name extends keyof Events> = (payload: Events[Name]) => void

const listeners = new Map<keyof Events, Set<Listener<never>>>()

/** Returns what ends the listening. */
export function listen<Name extends keyof Events>(name: Name, listener: Listener<Name>) {
  const heard = listeners.get(name) ?? new Set()
  listeners.set(name, heard.add(listener))
  return () => void heard.delete(listener)
}

export function emit<Name extends keyof Events>(name: Name, payload: Events[Name]) {
  for (const listener of listeners.get(name) ?? []) (listener as Listener<Name>)(payload)
}
