import { format } from 'node:util'
import { settings } from './settings.ts'

/** From now on whatever is logged begins with the shop's time. */
export function tellTimes() {
  for (const way of ['log', 'error'] as const) {
    const write = console[way]
    console[way] = (...parts: unknown[]) =>
      write('%s %s', new Date().toLocaleString('sv', { timeZone: settings.timeZone }), format(...parts))
  }
}

/** Tells what went wrong while somebody was answered. Who broke off meanwhile hears no answer, and that is no fault. */
export function logFault(path: string, error: unknown) {
  if ((error as NodeJS.ErrnoException).code !== 'ECONNRESET') console.error(`${path}:`, error)
}
