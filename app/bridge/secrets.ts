/**
 * Secrets are kept encrypted, with a key that the browser made and never hands out. Where there is no such key
 * (plain http, a private window) nothing is kept, and reading finds nothing.
 */
const database = 'secrets'

const request = <Result>(pending: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    pending.onsuccess = () => resolve(pending.result)
    pending.onerror = () => reject(pending.error)
  })

async function store(mode: IDBTransactionMode) {
  const opening = indexedDB.open(database, 1)
  opening.onupgradeneeded = () => opening.result.createObjectStore(database)
  return (await request(opening)).transaction(database, mode).objectStore(database)
}

const get = async <Value>(name: string) => request<Value | undefined>((await store('readonly')).get(name))
const put = async (name: string, value: unknown) => request((await store('readwrite')).put(value, name))

async function browserKey() {
  const known = await get<CryptoKey>('key')
  if (known) return known
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
  await put('key', key)
  return key
}

/** Whether the secret is now kept. */
export async function keepSecret(name: string, value: unknown) {
  try {
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const plain = new TextEncoder().encode(JSON.stringify(value))
    await put(name, { iv, data: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await browserKey(), plain) })
    return true
  } catch {
    return false
  }
}

export async function readSecret<Value>(name: string): Promise<Value | undefined> {
  try {
    const kept = await get<{ iv: BufferSource; data: BufferSource }>(name)
    if (!kept) return undefined
    const plain = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: kept.iv }, await browserKey(), kept.data)
    return JSON.parse(new TextDecoder().decode(plain)) as Value
  } catch {
    return undefined
  }
}

export async function forgetSecret(name: string) {
  await put(name, undefined).catch(() => {})
}
