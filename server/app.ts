import { serveStatic } from '@hono/node-server/serve-static'
import { Hono, type MiddlewareHandler } from 'hono'
import { api } from './api.ts'
import { logFault } from './log.ts'
import { payPage } from './pay-page.ts'
import type { Shop } from './shop/shop.ts'
import { uploads } from './uploads.ts'

interface Folders {
  app: string
  pictures: string
  /** Where pictures wait until they are whole, on the same disk: the folder of the pictures, if there is no other. */
  sending?: string
}

/** Everything that the shop answers: the app's files, its pictures, and its calls. */
export function shopServer(shop: Shop, folders: Folders) {
  const server = new Hono()
  server.route('/api/upload', uploads(shop, folders.pictures, folders.sending))
  server.route('/api', api(shop))
  server.route('/pay', payPage(shop))
  server.onError((error, c) => {
    logFault(c.req.path, error)
    return c.text('服务器出错，请稍后重试', 500)
  })

  server.on('GET', ['/app/*', '/pictures/*', '/pay/*'], guarded)
  // Redrawn pictures keep their names.
  server.on('GET', '/app/static/*', keep('public, max-age=604800'))
  // The names of these change with their content.
  server.on('GET', ['/app/assets/*', '/pictures/*'], keep('public, max-age=31536000, immutable'))
  // The document names those files: a phone that kept an old one would go on running the old app.
  server.on('GET', ['/app/', '/app/pages/*'], keep('no-cache'))
  server.use(
    '/app/*',
    serveStatic({ root: folders.app, rewriteRequestPath: (path) => path.slice(4), precompressed: true }),
  )
  // Every page of the app is the same document; the app reads the address itself.
  server.get('/app/pages/*', serveStatic({ root: folders.app, path: 'index.html', precompressed: true }))
  server.use('/pictures/*', serveStatic({ root: folders.pictures, rewriteRequestPath: (path) => path.slice(9) }))
  server.get('/', (c) => c.redirect('/app/'))
  server.get('/app', (c) => c.redirect('/app/'))
  return server
}

/** Nothing runs in the app but its own scripts, and no other site shows it as a part of its own. */
const guards = {
  'Content-Security-Policy': [
    "default-src 'self'",
    "script-src 'self' 'wasm-unsafe-eval'",
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    // A build may name another server, and other places for pictures and for the privacy policy.
    'connect-src *',
    'img-src * data: blob:',
    'frame-src *',
    "object-src 'none'",
    "base-uri 'self'",
    "frame-ancestors 'self'",
  ].join('; '),
  'X-Frame-Options': 'SAMEORIGIN',
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'same-origin',
}
const guarded: MiddlewareHandler = async (c, next) => {
  await next()
  for (const [name, value] of Object.entries(guards)) c.header(name, value)
}

/** How long browsers may keep what is answered. */
const keep =
  (duration: string): MiddlewareHandler =>
  async (c, next) => {
    await next()
    if (c.res.ok) c.header('Cache-Control', duration)
  }
