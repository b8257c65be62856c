import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { KeyRecipe } from './scrypt.ts'
import type { ScryptAnswer } from './scrypt.worker.ts'
// The worker is built into this file (`inline`). A separate file would be loaded again for each key, and the device
// may be offline by then.
import KeyWorker from './scrypt.worker.ts?worker&inline'

/** The scrypt cost (N) of the product's wallet files. A file that names no cost was written with this one. */
export const FILE_COST = 131_072

const SUPPORTED_COSTS = [32_768, 65_536, FILE_COST, 262_144]

/**
 * Returns the scrypt cost for a new file. Tests lower the cost with KEY_COST, because each save would take most of a
 * second otherwise. Builds ignore KEY_COST: they only read settings that begin with VITE_. On the local network, the
 * cost is lower, too, unless VITE_KEY_COST sets another.
 */
export function newFileCost(): number {
  const set = Number(import.meta.env?.KEY_COST)
  if (set) return set
  if (import.meta.env?.MODE !== 'localnet') return FILE_COST
  return Number(import.meta.env.VITE_KEY_COST) || 32_768
}

/** Makes the key that seals and opens a wallet file, in a worker if possible, so that the page can go on. */
export async function passwordKey(password: string, salt: Bytes, cost: number): Promise<Bytes> {
  if (!SUPPORTED_COSTS.includes(cost) && cost !== newFileCost())
    throw new Failure('invalid', 'Unsupported vault KDF cost.')
  const recipe = { password: password.normalize('NFKC'), salt, cost }
  if (typeof Worker === 'undefined') return (await import('./scrypt.ts')).runScrypt(recipe)
  return inWorker(recipe)
}

/** Starts a worker for each key, because ending a worker frees its memory at once. */
function inWorker(recipe: KeyRecipe): Promise<Bytes> {
  const worker = new KeyWorker()
  return new Promise<Bytes>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<ScryptAnswer>) =>
      'key' in data ? resolve(data.key) : reject(new Error(data.error))
    worker.onerror = (event) => reject(new Error(event.message || 'The key could not be made on this device.'))
    worker.postMessage(recipe)
  }).finally(() => worker.terminate())
}
