// Finds out how to unlock the pieces of a batch, and which of them can't be moved.
import type { ScriptTemplateUnlock } from '@bsv/sdk'
import { addressOfHash } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { unlockerFor } from '#chain/payments/unlock.ts'
import { lockKeyOf } from '#chain/scripts/listings/lock-key.ts'
import { ordLockCancelHash } from '#chain/scripts/listings/ordlock-v1.ts'
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { ordLockCancel, ordLockV2Cancel } from '#chain/scripts/listings/unlock.ts'
import { holdsTokens } from '#chain/tokens/read-token.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import type { MoveRequest } from '#common/types/payments.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { keyAt } from '../../payments/coin-keys.ts'
import { type HeldOutput, outputOf, type Parents } from './parents.ts'
import type { Passage } from './transfer.ts'

/** How to unlock an output, or the reason why it can't be moved. */
type Opened = ScriptTemplateUnlock | string

export type Open = (output: HeldOutput, request: MoveRequest) => Opened

/** Returns a function that unlocks outputs with the wallet's keys, and listings with the key that made them. */
export function openerFor(wallet: MasterWallet, requests: readonly MoveRequest[]): Open {
  const lockKey = requests.some(({ cancel }) => cancel) ? lockKeyOf(wallet) : null
  const lockHash = lockKey && toHex(hash160(publicKeyOf(lockKey)))
  const unlockers = new Map<string, ScriptTemplateUnlock>()

  const byKey = ({ script }: HeldOutput): Opened => {
    const owner = plainKeyOwnerOf(script)
    if (owner === null) return 'not under a plain key'
    const key = wallet.lookupKey(addressOfHash(fromHex(owner)))
    if (!key) return 'this wallet does not hold its key'
    const unlocker = unlockers.get(owner) ?? unlockerFor(keyAt(wallet, key), key.compressed)
    unlockers.set(owner, unlocker)
    return unlocker
  }

  const asListing = ({ script, satoshis }: HeldOutput): Opened => {
    const v2 = decodeV2(script)
    const seller = v2?.sellerPkh ?? ordLockCancelHash(script)
    if (!seller) return 'not a listing'
    if (!lockKey || seller !== lockHash) return "listed by another key, so it is not this wallet's to take back"
    return v2 ? ordLockV2Cancel(lockKey, satoshis, script) : ordLockCancel(lockKey, satoshis, script)
  }

  return (output, { cancel }) => (cancel ? asListing(output) : byKey(output))
}

/** The pieces that can move, and a line for each that cannot. */
export function openPieces(
  requests: readonly MoveRequest[],
  { parents, spent, open, nameOf }: Findings,
): { pieces: Passage[]; leftBehind: string[] } {
  const pieces: Passage[] = []
  const leftBehind: string[] = []
  for (const request of requests) {
    const { outpoint, lockingScript } = request
    const opened = spent.has(outpoint) ? wordsForSpent(request) : passageOf(request, parents, open)
    if (typeof opened === 'string') leftBehind.push(`${nameOf(outpoint)}: ${opened}`)
    else pieces.push({ ...opened, outpoint, lockingScript })
  }
  return { pieces, leftBehind }
}

interface Findings {
  parents: Parents
  /** Outpoints that are spent already. */
  spent: ReadonlySet<string>
  open: Open
  nameOf: (outpoint: string) => string
}

const wordsForSpent = ({ cancel }: MoveRequest): string =>
  cancel ? 'no longer for sale (bought, or taken back already)' : 'spent already'

function passageOf(
  request: MoveRequest,
  parents: Parents,
  open: Open,
): (HeldOutput & { unlocker: ScriptTemplateUnlock }) | string {
  const { txid, vout } = splitOutpoint(request.outpoint)
  const parent = parents.get(txid)
  if (!parent) return 'its transaction could not be read'
  const output = outputOf(parent, vout)
  if (!output) return 'not in its transaction'
  if (request.oneSatOnly && output.satoshis !== 1) return `holds ${output.satoshis} satoshis, so it goes on its own`
  // The wallet's lists may not know that this is a token, but its script says so.
  if (holdsTokens(output.script)) return 'a token, which needs its own transfer'
  const unlocker = open(output, request)
  return typeof unlocker === 'string' ? unlocker : { ...output, unlocker }
}
