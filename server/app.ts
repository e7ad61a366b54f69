import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { api } from './api.ts'
import type { Shop } from './shop/shop.ts'

/** Everything that the shop answers: the app's files, its pictures, and its calls. */
export function shopServer(shop: Shop, folders: { app: string; pictures: string }) {
  const server = new Hono()
  server.route('/api', api(shop))

  server.use('/app/assets/*', async (c, next) => {
    await next()
    // Their names change with their content.
    if (c.res.ok) c.header('Cache-Control', 'public, max-age=31536000, immutable')
  })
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
