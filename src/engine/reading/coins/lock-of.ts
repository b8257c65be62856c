// Finds out whether coins at the wallet's addresses lie under a lock that is shared with other people.
import { addressOfKeyBytes, multisigOf, scriptAfterPrefixes, scriptShape } from '#chain/tx/locks.ts'
import { outputScriptAt } from '#chain/tx/read.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { messageOf } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { SharedLock } from '../../records.ts'

const NOTE_MAX = 80

/**
 * Returns the shared lock whose script has this hash. Output `vout` of `txid` carries the script. Returns null if it is
 * not a shared lock or could not be read, and notes the reason in `lockShapes`. Reads each script only once, unless
 * that fails.
 */
export async function lockOf(
  wallet: MasterWallet,
  scriptHash: string,
  txid: string,
  vout: number,
): Promise<SharedLock | null> {
  const known = wallet.locks.get(scriptHash)
  if (known !== undefined) return known
  const refuse = (why: string): null => {
    wallet.lockShapes.set(scriptHash, why)
    return null
  }
  try {
    const hex = outputScriptAt(await wallet.woc.rawTx(txid, 'later'), vout)
    if (hex === null) return refuse('no such output')
    const script = fromHex(hex)
    const hash = sha256(script)
    // Explorers write the hash in either byte order.
    if (![toHex(hash), toHex(hash.toReversed())].includes(scriptHash)) return refuse('the coin is not that script')

    const body = scriptAfterPrefixes(script)
    const found = multisigOf(script) ?? (body && multisigOf(body))
    const isMine = (key: Uint8Array) => wallet.lookupKey(addressOfKeyBytes(key)) !== undefined
    const lock = found && { m: found.m, n: found.keys.length, mine: found.keys.filter(isMine).length, script: hex }
    wallet.locks.set(scriptHash, lock)
    return lock ?? refuse(scriptShape(script))
  } catch (error) {
    return refuse(`unread: ${withoutNames(messageOf(error))}`.slice(0, NOTE_MAX))
  }
}

/** Notes go into reports, so they must not tell whose coin it was. */
const withoutNames = (text: string): string =>
  text.replace(/[0-9a-f]{64}/gi, '<txid>').replace(/\b[13][1-9A-HJ-NP-Za-km-z]{25,34}\b/g, '<address>')
