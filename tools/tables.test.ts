/*
 * Fails once the file on disk differs from what describeTables derives from the migrations.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { describeTables, file } from './tables.ts'

test('the file of all tables tells what a fresh database has; `npm run tables` writes it anew', () => {
  expect(readFileSync(file, 'utf8')).toBe(describeTables())
})
