// What the assistant remembers on this device, sealed with the key of the identity it belongs to.
import { parseJson } from '#common/json.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'

const SEALED = 'sealed:'

type Part = 'you' | 'chats'

const keyOf = (part: Part, address: string): string => `quenrix.oramel.${part}.${address || 'anyone'}`

/**
 * Keys of values that can't be opened now, for example because another wallet sealed them. They are not overwritten.
 */
const closed = new Set<string>()
/** The last write of each key. The next one waits for it. */
const writes = new Map<string, Promise<void>>()

const identityNow = (): Promise<string> =>
  window.quenrix.wallet.identityAddress().then(
    ({ address }) => address,
    () => '',
  )

/** The stored value; undefined if there is none, or if it can't be opened. */
export async function readKept(part: Part, address: string): Promise<unknown> {
  const key = keyOf(part, address)
  // A window that closed a moment ago may still be saving this value.
  await writes.get(key)
  const stored = readStored(key)
  if (!stored) return undefined
  if (!stored.startsWith(SEALED)) {
    // An older version of the app stored the value, without a seal.
    const value = parseJson(stored)
    if (value !== undefined) await writeKept(part, address, value)
    return value
  }
  try {
    const value: unknown = JSON.parse(await window.quenrix.wallet.oramelOpen(stored.slice(SEALED.length)))
    closed.delete(key)
    return value
  } catch {
    closed.add(key)
    return undefined
  }
}

/**
 * Seals and stores the value. Does nothing if the stored value could not be opened, or while the wallet is locked or
 * uses another identity: the owner of the value could never open what another identity has sealed.
 */
export function writeKept(part: Part, address: string, value: unknown): Promise<void> {
  const key = keyOf(part, address)
  const write = async () => {
    if (closed.has(key) || (await identityNow()) !== address) return
    const box = await window.quenrix.wallet.oramelSeal(JSON.stringify(value))
    if ((await identityNow()) === address) writeStored(key, SEALED + box)
  }
  const done = (writes.get(key) ?? Promise.resolve()).then(write).catch(() => {})
  writes.set(key, done)
  return done
}
