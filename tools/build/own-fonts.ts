import type { Plugin } from 'postcss'

const elsewhere = /,\s*url\((https?:)?\/\/[^)]+\)(\s*format\([^)]+\))?/g

/** Fonts come with the app: a library's second address for them, on somebody's server, is left out. */
export const ownFonts = (): Plugin => ({
  postcssPlugin: 'own-fonts',
  Declaration: {
    src(declaration) {
      declaration.value = declaration.value.replace(elsewhere, '')
    },
  },
})
