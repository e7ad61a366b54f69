/** Some records carry their pictures as a list, others as JSON text of one. */
export function pictureList(urls: string[] | string): string[] {
  if (Array.isArray(urls)) return urls
  try {
    const parsed: unknown = JSON.parse(urls)
    return Array.isArray(parsed) ? parsed.map(String) : []
  } catch {
    return []
  }
}
