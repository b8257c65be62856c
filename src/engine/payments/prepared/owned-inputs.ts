// Finds out how to unlock the outputs that a caller wants to spend: with a key of the wallet, as a listing, or with the
// caller's own script.
import type { ScriptTemplateUnlock, Transaction } from '@bsv/sdk'
import type { Lane } from '#chain/explorer/scheduler.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { readSources, type SourceReader } from '#chain/payments/sources.ts'
import { unlockerFor } from '#chain/payments/unlock.ts'
import { lockKeyOf } from '#chain/scripts/listings/lock-key.ts'
import { isOrdLockV1, ordLockCancelHash } from '#chain/scripts/listings/ordlock-v1.ts'
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { ordLockCancel, ordLockPurchase, ordLockV2Cancel, ordLockV2Purchase } from '#chain/scripts/listings/unlock.ts'
import { sigilIssuerLabel } from '#chain/sigils/asset.ts'
import { parseSigilScript } from '#chain/sigils/script.ts'
import { sigilUnlocker } from '#chain/sigils/unlocker.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import type { OwnedInput } from '#chain/wallet.ts'
import { toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hash160 } from '#common/hashes.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { KeyHolder } from '../../sigils/owner-keys.ts'

export interface ResolvedInput {
  /** The outpoint that the payment spends. */
  key: string
  parent: Transaction
  vout: number
  satoshis: number
  unlocker: ScriptTemplateUnlock
  /** The lock of a listing that is bought. */
  listing?: { script: Uint8Array; v2: boolean }
}

interface Output {
  outpoint: string
  script: Uint8Array
  satoshis: number
}

type Opened = Pick<ResolvedInput, 'unlocker' | 'listing'>

/**
 * Finds out how to unlock the outputs that a payment must spend. `sourceIds` are the wallets whose keys may sign;
 * without it, all may.
 */
export async function ownedInputs(
  wallet: MasterWallet,
  inputs: readonly OwnedInput[],
  sourceIds?: readonly string[],
  lane: Lane = 'now',
): Promise<ResolvedInput[]> {
  const named = new Map<string, OwnedInput>()
  for (const input of inputs) {
    const outpoint = input.outpoint.replace('.', '_')
    // An output must have only one name: "_00" would pass for a different one than "_0".
    if (!/^[0-9a-f]{64}_(0|[1-9]\d*)$/i.test(outpoint))
      throw new Failure('invalid', `${input.outpoint} is not a valid outpoint.`)
    const key = outpoint.toLowerCase()
    if (!named.has(key)) named.set(key, input)
  }
  const txidOf = (key: string) => key.slice(0, 64)
  const parents = new Map<string, Transaction>()
  for (const [key, { parent }] of named)
    if (parent && parent.id('hex') === txidOf(key)) parents.set(txidOf(key), parent)
  const wanted = [...new Set([...named.keys()].map(txidOf))].filter((txid) => !parents.has(txid))
  const reader: SourceReader = {
    rawTx: (txid) => wallet.woc.rawTx(txid, lane),
    rawTxsBulk: (txids) => wallet.woc.rawTxsBulk(txids, lane),
  }
  for (const [txid, parent] of await readSources(reader, wanted)) parents.set(txid, parent)

  const resolved: ResolvedInput[] = []
  for (const [key, input] of named) {
    const parent = parents.get(txidOf(key))
    const vout = Number(key.slice(65))
    const output = parent?.outputs[vout]
    if (!parent || !output) throw new Failure('not-found', `${input.outpoint} does not exist in its transaction.`)
    const { lockingScript, satoshis = 1 } = output
    const spent = { outpoint: input.outpoint, script: lockingScript.toUint8Array(), satoshis }
    const { unlocker, listing } =
      (await openedSigil(wallet, input, spent, parent, sourceIds)) ?? opened(wallet, input, spent, sourceIds)
    resolved.push({ key, parent, vout, satoshis, unlocker, ...(listing && { listing }) })
  }
  return resolved
}

/** Returns how to unlock a Sigil; null if the output is not a Sigil, or if the caller signs for it with `signedBy`. */
async function openedSigil(
  wallet: MasterWallet,
  input: OwnedInput,
  { outpoint, script }: Output,
  parent: Transaction,
  sourceIds?: readonly string[],
): Promise<Opened | null> {
  const sigil = input.signedBy ? null : parseSigilScript(toHex(script))
  if (!sigil) return null
  const holder = ownerAmong(wallet, sigil.ownerHash160, sourceIds)
  if (input.otherwise && (!holder || sigil.version !== 1)) return { unlocker: input.otherwise }
  if (sigil.version !== 1) {
    const issuer = sigilIssuerLabel(sigil.issuer)
    throw new Failure(
      'refused',
      `${outpoint} is a Sigil held two-of-two with its issuer${issuer ? ` (${issuer})` : ''}, so this wallet cannot spend it alone.`,
    )
  }
  if (!holder)
    throw new Failure(
      'refused',
      `${outpoint} is a Sigil this wallet does not hold the key for, so it cannot be spent here.`,
    )
  const opening = await wallet.sigilOpening(sigil.issuer, parent.toHex(), sigil.metadata, input.opening)
  return { unlocker: sigilUnlocker(holder.key, holder.compressed, opening) }
}

function opened(wallet: MasterWallet, input: OwnedInput, output: Output, sourceIds?: readonly string[]): Opened {
  if (input.signedBy) return { unlocker: input.signedBy }
  if (input.cancelKey) return { unlocker: cancelled(output, input.cancelKey) }
  const isListing = decodeV2(output.script) !== null || isOrdLockV1(output.script)
  if (isListing && input.buyListing) {
    const key = lockKeyOf(wallet)
    return sellerHashOf(output.script) === keyHash(key) ? { unlocker: cancelled(output, key) } : bought(output)
  }
  if (input.purchase) {
    if (!isListing) throw new Failure('invalid', `${output.outpoint} is not a listing lock.`)
    return bought(output)
  }

  const owner = plainKeyOwnerOf(output.script)
  const holder = owner && ownerAmong(wallet, owner, sourceIds)
  if (holder) return { unlocker: unlockerFor(holder.key, holder.compressed) }
  if (input.otherwise) return { unlocker: input.otherwise }
  throw new Failure(
    'refused',
    `${output.outpoint} is not held by this wallet under a key it can sign for, so it cannot be spent here.`,
  )
}

const keyHash = (key: Uint8Array): string => toHex(hash160(publicKeyOf(key)))

/** The hash of the key that can cancel a listing. */
const sellerHashOf = (script: Uint8Array): string | null => decodeV2(script)?.sellerPkh ?? ordLockCancelHash(script)

function cancelled({ outpoint, script, satoshis }: Output, key: Uint8Array): ScriptTemplateUnlock {
  const seller = sellerHashOf(script)
  if (!seller) throw new Failure('invalid', `${outpoint} is not a listing lock.`)
  if (seller !== keyHash(key))
    throw new Failure('refused', 'That listing was made by another key, so this wallet cannot take it back.')
  return decodeV2(script) ? ordLockV2Cancel(key, satoshis, script) : ordLockCancel(key, satoshis, script)
}

function bought({ script, satoshis }: Output): Opened {
  const v2 = decodeV2(script) !== null
  const unlocker = v2 ? ordLockV2Purchase(satoshis, script) : ordLockPurchase(satoshis, script)
  return { unlocker, listing: { script, v2 } }
}

/**
 * Returns the owner's key if one of the wallets that may sign has it. If another wallet has it, throws an error that
 * names that wallet. A wallet that is kept apart is not named: its key counts as a stranger's, and the result is null.
 */
function ownerAmong(wallet: MasterWallet, ownerHash: string, sourceIds?: readonly string[]): KeyHolder | null {
  const holder = wallet.holderOf(ownerHash, sourceIds)
  const other = holder || !sourceIds ? null : wallet.holderOf(ownerHash)
  if (!other || wallet.apartSourceIds().has(other.sourceId)) return holder
  const label = wallet.sources.find(({ id }) => id === other.sourceId)?.label
  const name = label ? `"${label}"` : 'another one'
  throw new Failure(
    'refused',
    `That is in your wallet ${name}, and apps use only the wallet you're on. Switch to ${name} in Quenrix, then try again.`,
  )
}
