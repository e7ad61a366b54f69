import { defineConfig } from 'vitest/config'
import app from './vite.config.ts'

// Only what fails waits so long: on a busy machine everything else takes its time, and passes.
const testTimeout = 400_000
const expect = { poll: { timeout: 60_000 } }

export default defineConfig({
  test: {
    projects: [
      {
        plugins: app.plugins,
        test: {
          name: 'app',
          include: ['app/**/*.test.ts'],
          environment: 'happy-dom',
          testTimeout,
          expect,
          isolate: false,
          setupFiles: 'app/testing.ts',
          env: { TZ: 'Asia/Shanghai' },
        },
      },
      {
        test: {
          name: 'server',
          include: ['{contract,server,tools}/**/*.test.ts'],
          testTimeout,
          expect,
          setupFiles: 'server/testing/clock.ts',
          env: { TZ: 'Asia/Shanghai' },
        },
      },
      {
        test: {
          name: 'browser',
          include: ['test/**/*.test.ts'],
          globalSetup: 'test/build.ts',
          setupFiles: 'test/clock.ts',
          testTimeout,
          hookTimeout: testTimeout,
          expect,
          // After the others, and a few browsers at a time: each of them keeps several cores busy.
          sequence: { groupOrder: 1 },
          maxWorkers: 4,
          env: { TZ: 'Asia/Shanghai' },
        },
      },
    ],
  },
})
