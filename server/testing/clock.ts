import { vi } from 'vitest'

// Time stands still while a test file runs, so that no midnight passes in the middle of a test. Whoever needs a certain day
// sets it before the shop is made.
vi.useFakeTimers({ toFake: ['Date'] })
