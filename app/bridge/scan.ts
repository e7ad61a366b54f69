/** Reads a code with the camera, or lets the user type it; nothing when the scanner is closed without one. */
export async function scanCode(): Promise<string | undefined> {
  const { openScanner } = await import('./scanner/open.ts')
  return openScanner()
}
