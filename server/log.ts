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
