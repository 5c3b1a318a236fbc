import type { SecureStorage } from './types'

interface Sealed {
  iv: Uint8Array<ArrayBuffer>
  data: ArrayBuffer
}

/** Encrypted with a key that the browser stores and never reveals, not even to this page. */
export const secureStorage = {
  getItem: async name => {
    const sealed: Sealed | undefined = await inStore('items', 'readonly', items => items.get(name))
    if (!sealed) return null
    const { iv, data } = sealed
    const text = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await openKey(), data)
    return new TextDecoder().decode(text)
  },
  setItem: async (name, text) => {
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const bytes = new TextEncoder().encode(text)
    const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await openKey(), bytes)
    await inStore('items', 'readwrite', items => items.put({ iv, data }, name))
  },
  removeItem: name => inStore('items', 'readwrite', items => items.delete(name)),
} satisfies SecureStorage

async function openKey(): Promise<CryptoKey> {
  const read = () => inStore('keys', 'readonly', keys => keys.get('key'))
  const key = await read()
  if (key) return key
  const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ])
  // Two callers may get here at the same time. The first key is kept, and both use it.
  await inStore('keys', 'readwrite', keys => keys.add(fresh, 'key')).catch(() => undefined)
  return read()
}

async function inStore<T>(
  name: 'items' | 'keys',
  mode: IDBTransactionMode,
  run: (store: IDBObjectStore) => IDBRequest<T>,
) {
  const opening = indexedDB.open('secrets', 1)
  opening.onupgradeneeded = () => {
    opening.result.createObjectStore('items')
    opening.result.createObjectStore('keys')
  }
  await new Promise((resolve, reject) => {
    opening.onsuccess = resolve
    opening.onerror = () => reject(opening.error)
  })
  const database = opening.result
  const transaction = database.transaction(name, mode)
  const request = run(transaction.objectStore(name))
  // A request that succeeded can still be lost with its transaction.
  await new Promise((resolve, reject) => {
    transaction.oncomplete = resolve
    transaction.onabort = () => reject(transaction.error)
  }).finally(() => database.close())
  return request.result
}
