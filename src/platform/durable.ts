/**
 * Values by key that are on the disk before a write answers. Local storage gets there seconds later, so a killed app
 * forgets what it wrote last. Where IndexedDB is missing, full or stuck, a write answers false.
 */
const VALUES = 'values'
const PATIENCE = 3000 // some phones leave a request without any answer

/** `undefined` removes the key. */
export type Entry<Value> = readonly [key: string, value: Value | undefined]

export function durableValues<Value>(name: string) {
  let database: Promise<IDBDatabase> | undefined

  const open = () =>
    new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open(name, 1)
      request.onupgradeneeded = () => request.result.createObjectStore(VALUES)
      request.onsuccess = () => {
        request.result.onclose = () => (database = undefined) // the browser gave it up, in the background for example
        resolve(request.result)
      }
      request.onerror = () => reject(request.error)
    })

  /** One transaction; undefined when it failed. */
  async function run<T>(mode: IDBTransactionMode, work: (values: IDBObjectStore) => T) {
    const mine = (database ??= open())
    const done = mine.then(
      (opened) =>
        new Promise<T>((resolve, reject) => {
          const transaction = opened.transaction(VALUES, mode, { durability: 'strict' })
          const result = work(transaction.objectStore(VALUES))
          transaction.oncomplete = () => resolve(result)
          transaction.onabort = () => reject(transaction.error)
        }),
    )
    const late = new Promise<never>((_, reject) => setTimeout(reject, PATIENCE))
    try {
      return await Promise.race([done, late])
    } catch {
      // A connection can break for good: the next call opens a new one
      if (database === mine) database = undefined
      mine.then((opened) => opened.close()).catch(() => {})
      return undefined
    }
  }

  return {
    /** Undefined when it can't be read */
    async read(): Promise<Value[] | undefined> {
      const found = await run('readonly', (values) => values.getAll())
      return found?.result
    },

    /** All entries or none. Answers whether they are on the disk. */
    async write(entries: readonly Entry<Value>[]): Promise<boolean> {
      const written = await run('readwrite', (values) => {
        for (const [key, value] of entries) {
          if (value === undefined) values.delete(key)
          else values.put(value, key)
        }
        return true
      })
      return written ?? false
    },
  }
}

/** Asks the browser to keep what the app has stored when the device runs short of space. */
export const keepStorage = () => void navigator.storage?.persist?.().catch(() => {})
