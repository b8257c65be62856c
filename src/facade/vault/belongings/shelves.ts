// The wallpaper's picture and the cities, which screens keep in databases of the browser.
import { fromBase64, toBase64 } from '#common/bytes.ts'
import { within } from '#common/clock.ts'
import { parseJson, pick } from '#common/json.ts'
import { answerOf, inDatabase } from '#common/storage/indexed-db.ts'

/** The names of the databases, each with the name of its only store. */
const SHELVES: Readonly<Record<string, string>> = { 'quenrix-look': 'pictures', 'quenrix-vivevizu': 'cities' }

/** How long to wait for a database that does not answer. Otherwise, starting over would never end. */
const PATIENCE_MS = 15_000

/**
 * Works on one of the databases. Returns null if that fails or takes too long, or if the browser has no databases,
 * because the wallet must open all the same.
 */
const onShelf = <Result>(
  shelf: readonly [name: string, store: string],
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => Promise<Result>,
): Promise<Result | null> =>
  within(
    PATIENCE_MS,
    inDatabase(shelf, mode, work).catch(() => null),
    null,
  )

/** Returns everything in these databases as texts, by names like "quenrix-look/wall". */
export async function readShelves(): Promise<Record<string, string>> {
  const taken: Record<string, string> = {}
  for (const shelf of Object.entries(SHELVES)) {
    const rows = await onShelf(shelf, 'readonly', (store) =>
      Promise.all([answerOf(store.getAllKeys()), answerOf(store.getAll())]),
    )
    const [keys = [], values = []] = rows ?? []
    for (const [at, key] of keys.entries()) taken[`${shelf[0]}/${key}`] = await textOf(values[at])
  }
  return taken
}

async function textOf(value: unknown): Promise<string> {
  if (value instanceof Blob)
    return JSON.stringify({ type: value.type, blob: toBase64(new Uint8Array(await value.arrayBuffer())) })
  // The code that reads a city accepts its bytes as Base64, too.
  return JSON.stringify(value, (_, part) => (part instanceof Uint8Array ? toBase64(part) : part))
}

function shelvedValue(text: string): unknown {
  const value = parseJson(text)
  const blob = pick(value, 'blob')
  return typeof blob === 'string' ? new Blob([fromBase64(blob)], { type: String(pick(value, 'type')) }) : value
}

/** Deletes these entries from the databases. */
export async function clearShelves(taken: Readonly<Record<string, string>>): Promise<void> {
  for (const place of Object.keys(taken)) {
    const [name = '', ...key] = place.split('/')
    await onShelf([name, SHELVES[name] ?? ''], 'readwrite', (shelf) => answerOf(shelf.delete(key.join('/'))))
  }
}

/** Puts entries back, except where there is something already. Returns those that could not be stored. */
export async function putOnShelves(taken: Readonly<Record<string, string>>): Promise<Record<string, string>> {
  const left: Record<string, string> = {}
  for (const [place, text] of Object.entries(taken)) {
    const [name = '', ...key] = place.split('/')
    const store = Object.hasOwn(SHELVES, name) && SHELVES[name]
    if (!store) continue
    const value = shelvedValue(text)
    const done = await onShelf([name, store], 'readwrite', async (shelf) => {
      const there = await answerOf(shelf.count(key.join('/')))
      if (there === 0) await answerOf(shelf.put(value, key.join('/')))
      return true
    })
    if (!done) left[place] = text
  }
  return left
}
