import type { Plugin } from 'postcss'

/**
 * Lengths in rpx are 1/750 of the app's width: `24rpx` becomes `calc(24 * var(--rpx))`.
 * Those of text grow with the font size that the user chose for the phone.
 */
export const rpx = (): Plugin => ({
  postcssPlugin: 'rpx',
  Declaration(declaration) {
    if (!declaration.value.includes('rpx')) return
    const unit = declaration.prop.endsWith('font-size') ? '--font-rpx' : '--rpx'
    declaration.value = declaration.value.replace(/(-?[\d.]+)rpx\b/g, `calc($1 * var(${unit}))`)
  },
})
