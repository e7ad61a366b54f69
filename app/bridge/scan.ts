import { fetchCover, fetchPart } from './fetching.ts'

/**
 * Reads a code with the camera, or lets the user type it. An empty text when the scanner was closed without one; nothing
 * when it never opened, because the user had gone on, or when what reads codes couldn't be fetched.
 */
export async function scanCode(): Promise<string | undefined> {
  const scanner = await fetchCover(() => import('./scanner/open.ts'))
  if (!scanner) return undefined
  const scanned = await fetchPart(
    async () => ({ code: await scanner.openScanner() }),
    () => true,
  )
  return scanned?.code
}
