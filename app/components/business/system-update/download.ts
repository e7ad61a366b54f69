/** ms without a single byte before a download counts as failed */
const patience = 20_000

/**
 * Fetches the new version into the browser's own cache, past the old one, so that the next start runs it.
 * Tells the percentage as it grows; throws when anything goes wrong on the way.
 */
export async function download(url: string, tell: (percent: number) => void) {
  const stop = new AbortController()
  let timer = setTimeout(() => stop.abort(), patience)
  try {
    const reply = await fetch(url, { cache: 'reload', signal: stop.signal })
    if (reply.status !== 200) throw new Error(`${url} answered ${reply.status}`)
    const size = Number(reply.headers.get('content-length'))
    let loaded = 0
    const reader = reply.body!.getReader()
    for (let part = await reader.read(); !part.done; part = await reader.read()) {
      clearTimeout(timer)
      timer = setTimeout(() => stop.abort(), patience)
      loaded += part.value.length
      if (size) tell(Math.min(100, Math.floor((loaded / size) * 100)))
    }
  } finally {
    clearTimeout(timer)
  }
}
