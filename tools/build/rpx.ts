import type { Plugin } from 'postcss'

/** Lengths in rpx are 1/750 of the app's width: `24rpx` becomes `calc(24 * var(--rpx))`. */
export const rpx = (): Plugin => ({
  postcssPlugin: 'rpx',
  Declaration(declaration) {
    if (!declaration.value.includes('rpx')) return
    declaration.value = declaration.value.replace(/(-?[\d.]+)rpx\b/g, 'calc($1 * var(--rpx))')
  },
})
