import { vi } from 'vitest'

// Test files share their process, which starts once, but not the modules of the app: some of them replace a few.
vi.resetModules()
