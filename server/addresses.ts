import { networkInterfaces } from 'node:os'
import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'
import { settings } from './settings.ts'

const { host } = settings

/** Whether this machine alone is served, and not the network. */
export const isLocal = ['127.0.0.1', '::1', 'localhost'].includes(host)

/** This machine as the phones in the shop reach it. */
export const networkAddresses = () =>
  Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address)

/** Where the server can be reached, the best address first. */
export function addresses(port = settings.port) {
  if (isLocal) return [`http://localhost:${port}`]
  const names = networkAddresses()
  return (names.length ? names : [host]).map((name) => `https://${name}:${port}`)
}

const thisMachine = ['', '127.0.0.1', '::1', '::ffff:127.0.0.1']

/**
 * Where a call comes from. A proxy on this machine says for whom it asks. Who has broken off since has no address any more,
 * and isn't taken for this machine, as calls without any connection are.
 */
export function callerOf(c: Context<{ Bindings?: Partial<HttpBindings> }>) {
  const connection = c.env?.incoming?.socket
  const address = connection ? (connection.remoteAddress ?? 'gone') : ''
  const named = thisMachine.includes(address) ? c.req.header('X-Forwarded-For') : undefined
  return named?.split(',').at(-1)?.trim() ?? address
}
