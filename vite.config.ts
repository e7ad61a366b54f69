import { join } from 'node:path'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'
import { compress } from './tools/build/compress.ts'
import { ownFonts } from './tools/build/own-fonts.ts'
import { firstPicture } from './tools/build/first-picture.ts'
import { rpx } from './tools/build/rpx.ts'

/** Where `npm run dev` runs the shop server. */
const server = `http://127.0.0.1:${process.env.PORT || 3000}`

export default defineConfig({
  root: 'app',
  base: '/app/',
  plugins: [
    vue(),
    components({
      dirs: [join(import.meta.dirname, 'app/components')],
      // Written beside the build: inside the app it would count as a change, and every start would build again.
      dts: join(import.meta.dirname, 'build/components.d.ts'),
      resolvers: [VantResolver({ importStyle: false })],
    }),
    firstPicture(),
    compress(),
  ],
  css: { postcss: { plugins: [rpx(), ownFonts()] } },
  // Components are found by their tag, so the dev server has to be told where else libraries are imported:
  // one that it meets late reloads the page.
  optimizeDeps: { entries: ['index.html', 'components/**/*.vue'], include: ['vant/es'] },
  server: { port: 5173, proxy: { '/api': server, '/pictures': server, '/pay': server } },
  build: {
    // Beside the one that phones are served from: tools/prepare.js brings it there.
    outDir: '../build/next',
    emptyOutDir: true,
    target: 'es2022',
    rolldownOptions: {
      // Whoever starts the shop on a slow machine has no use for them.
      checks: { bundlerTimings: false },
      output: {
        codeSplitting: {
          groups: [
            { name: 'vue', test: /node_modules[\\/](@vue|vue|pinia)[\\/]/, priority: 3 },
            { name: 'vant', test: /node_modules[\\/](@vant|vant)[\\/]/, priority: 2 },
            // What all pages need stands apart from their list: that changes with every page, and whatever it stood
            // in would be renamed with it, and then all pages that use that.
            {
              name: 'shared',
              tags: ['$initial'],
              test: /app[\\/](?!index\.html|main\.ts|router[\\/]index\.ts)/,
              priority: 1,
            },
            // Two dozen small files that most pages ask for are one.
            { name: 'kit', test: /(app|contract)[\\/]/, minShareCount: 12 },
          ],
        },
      },
    },
  },
})
