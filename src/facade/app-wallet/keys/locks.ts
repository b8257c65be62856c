// Remembers which outputs each site locked with the user's identity keys. Any site can ask such a key to sign, and its
// signature could spend what another site locked.
import type { Transaction } from '@bsv/sdk'
import { p2pkhHash } from '#chain/scripts/p2pkh.ts'
import { pushData, type Script, scriptBytes, scriptPushes } from '#chain/scripts/walk.ts'
import { normaliseOutpoint } from '#chain/tx/outpoint.ts'
import { toHex } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import type { AppWalletStorage } from '#common/types/app-wallet.ts'
import type { AppWalletState } from '../state.ts'

/** How many keys to note for one lock. No real lock names more, and the wallet file keeps them all. */
const KEYS_MAX = 10
/** How many hex digits of a hash to keep: enough to recognise it. */
const DIGITS = 16
/** How many locks to watch for one site. After that, the oldest is forgotten. */
const LOCKS_MAX = 2_000
/** Stands for the site in older entries, which don't name one. */
const UNKNOWN_SITE = ''

/** Finds the public keys and key hashes in a script. Returns the first digits of each key's hash. */
export function keysIn(script: Script): string[] {
  const bytes = scriptBytes(script)
  const keys = new Set<string>()
  // Read the whole script: contracts also keep keys in the data behind OP_RETURN.
  for (const item of scriptPushes(bytes)) {
    const data = pushData(bytes, item)
    if (data?.length === 20) keys.add(toHex(data))
    else if (data?.length === 33) keys.add(toHex(hash160(data)))
    else if (data?.length === 65) keys.add(toHex(hash160(shortForm(data))))
    if (keys.size === KEYS_MAX) break
  }
  return [...keys].map((key) => key.slice(0, DIGITS))
}

function shortForm(key: Uint8Array): Uint8Array {
  const short = key.slice(0, 33)
  short[0] = 2 + ((key[64] ?? 0) % 2)
  return short
}

/** Notes the keys that the output scripts of a site's transaction contain. */
export function noteLocks({ storage }: AppWalletState, site: string, tx: Transaction): void {
  const txid = tx.id('hex')
  for (const [vout, { lockingScript, satoshis = 0 }] of tx.outputs.entries()) {
    const script = lockingScript.toUint8Array()
    // Plain payments need no note: they are found by their address.
    if (satoshis > 0 && !p2pkhHash(script)) noteLock(storage, site, `${txid}.${vout}`, script)
  }
}

export function forgetLocksOf({ storage }: AppWalletState, tx: Transaction): void {
  const txid = tx.id('hex')
  for (const vout of tx.outputs.keys()) forgetLock(storage, `${txid}.${vout}`)
}

function noteLock(storage: AppWalletStorage, site: string, outpoint: string, script: Script): void {
  const keys = keysIn(script)
  if (keys.length === 0) return
  storage.locked ??= []
  let locks = storage.locked.find((one) => one.site === site)
  if (!locks) {
    locks = { site, outputs: {} }
    storage.locked.push(locks)
  }
  locks.outputs[outpoint] = keys
  const outpoints = Object.keys(locks.outputs)
  if (outpoints.length > LOCKS_MAX && outpoints[0]) delete locks.outputs[outpoints[0]]
}

export function forgetLock({ locked = [] }: Pick<AppWalletStorage, 'locked'>, outpoint: string): void {
  for (const { outputs } of locked) delete outputs[outpoint]
}

/** Whether the key opens an output that another site locked. Returns true if that cannot be found out. */
export async function opensAnothers(app: AppWalletState, site: string, keyHash: string): Promise<boolean> {
  if (!(await readOldEntries(app))) return true
  const others = (app.storage.locked ?? []).filter((one) => one.site !== site)
  return others.some(({ outputs }) => Object.values(outputs).some((keys) => keys.includes(keyHash.slice(0, DIGITS))))
}

/**
 * Reads from the chain the locks of outputs that older versions kept without noting them. Returns false if one could
 * not be read.
 */
async function readOldEntries({ wallet, storage }: AppWalletState): Promise<boolean> {
  const old = Object.entries(storage.baskets).filter(([, { site }]) => site === undefined)
  if (old.length === 0) return true
  const sources = await wallet.outputScripts(old.map(([outpoint]) => outpoint)).catch(() => null)
  for (const [outpoint, entry] of old) {
    const script = sources?.get(normaliseOutpoint(outpoint))?.script
    // If an output never reached the chain, nobody can take it, so its keys need no note.
    if (!script && (await wallet.networkHas(outpoint.slice(0, 64), 'soon')) !== false) return false
    if (script) noteLock(storage, UNKNOWN_SITE, outpoint, script)
    entry.site = UNKNOWN_SITE
  }
  return true
}
