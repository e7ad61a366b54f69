import type { Plugin } from 'postcss'

/**
 * Lengths in rpx are 1/750 of the app's width: `24rpx` becomes `calc(24 * var(--rpx))`.
 * Those of text grow with the font size that the user chose for the phone. `50dvh` becomes `calc(50 * var(--dvh))`, which
 * older browsers know too.
 */
export const rpx = (): Plugin => ({
  postcssPlugin: 'rpx',
  Declaration(declaration) {
    const { prop, value } = declaration
    if (prop === '--dvh' || !/\d(rpx|dvh)\b/.test(value)) return
    const unit = prop.endsWith('font-size') ? '--font-rpx' : '--rpx'
    declaration.value = value
      .replace(/(-?[\d.]+)rpx\b/g, `calc($1 * var(${unit}))`)
      .replace(/([\d.]+)dvh\b/g, 'calc($1 * var(--dvh))')
  },
})
