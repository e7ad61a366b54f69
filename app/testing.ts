import { vi } from 'vitest'

// Test files share their process, which starts once, but not the modules of the app: some of them replace a few.
vi.resetModules()
// Nor a clock that one of them has stopped.
vi.useRealTimers()
