import { fetchCover } from './fetching.ts'

/**
 * Reads a code with the camera, or lets the user type it. An empty text when the scanner was closed without one; nothing
 * when it never opened, because the user had gone on.
 */
export async function scanCode(): Promise<string | undefined> {
  const scanner = await fetchCover(() => import('./scanner/open.ts'))
  return scanner?.openScanner()
}
