import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

/** Puts what a phone shows first into the document itself: its styles and pictures. No other file stands before it. */
export function firstPicture(): Plugin {
  let pictures = ''
  let base = ''
  return {
    name: 'first-picture',
    apply: 'build',
    configResolved: (config) => void ([pictures, base] = [config.publicDir, config.base]),
    transformIndexHtml: {
      order: 'post',
      handler: (html, { bundle = {} }) =>
        html
          .replace(/<link rel="stylesheet"[^>]*href="([^"]+)">/g, (link, url: string) => {
            const styles = bundle[url.slice(base.length)]
            // Pages ask for that file too, unless the document names it.
            return `<style>${styles?.type === 'asset' ? styles.source : ''}</style>${link.replace('>', ' disabled>')}`
          })
          .replace(/(<img src=")([^"]+)/g, (_, before: string, url: string) => {
            const picture = readFileSync(join(pictures, url.slice(base.length)), 'base64')
            return `${before}data:image/png;base64,${picture}`
          }),
    },
  }
}
