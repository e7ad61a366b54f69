import type { Card, Progress } from '#contract/codes.ts'

/** What one part of the app tells the others, whoever listens. */
interface Events {
  /** The server no longer knows the session that this token names. */
  'session-ended': { token?: string; message: string; after: number }
  'global-loading-start': { title?: string }
  'global-loading-end': { title?: string; status: string }
  /** A member's file was changed, or with the id 0 somebody new was entered. */
  'member-saved': { id: number; nickname: string; phone: string; level: Card }
  /** A tap on any strip of tabs, of whatever page; -1 stands for all */
  tabsTap: { index: number; tab?: { name?: string } }
  /** How far somebody got with a document of the handbook */
  'rule-read': { id: number; progress: Progress }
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
