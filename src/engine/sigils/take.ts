// Lists Sigils from transactions that the wallet was handed, before any read of the chain sees them.
import { seriesNameOf } from '#chain/sigils/asset.ts'
import { preimageFor } from '#chain/sigils/preimages.ts'
import { parseSigilScript } from '#chain/sigils/script.ts'
import { readTxHex, txidOf } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { takeSigil } from '../holdings/take-in.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { sigilIn } from './identify.ts'
import { ownerEntry } from './owner-keys.ts'

/** What the caller knows of a Sigil besides its script. */
export interface SigilHints {
  height?: number | null
  /** Hex. */
  collectionId?: string | null
  name?: string | null
  number?: number | null
}

type TakenSigil = Pick<SigilAsset, 'outpoint' | 'address' | 'sourceId' | 'satoshis'>

/**
 * Adds the Sigil in an output to the wallet. Returns null if the output holds none, or if the Sigil belongs to none of
 * the wallets in `sourceIds` (by default, all).
 */
export function takeSigilOutput(
  wallet: MasterWallet,
  rawTxHex: string,
  vout: number,
  hints: SigilHints = {},
  sourceIds?: readonly string[],
): TakenSigil | null {
  const transaction = readTxHex(rawTxHex)
  const output = transaction.outputs[vout]
  const owner = output && ownerEntry(wallet, parseSigilScript(output.script)?.ownerHash160 ?? '', sourceIds)
  if (!output || !owner) return null

  const txid = txidOf(rawTxHex)
  wallet.woc.primeTxCache([[txid, rawTxHex]])
  const { address, sourceId, path } = owner
  const place = { outpoint: `${txid}_${vout}`, txid, vout, address, sourceId }
  const satoshis = output.sats
  const found = sigilIn(wallet, { ...place, satoshis, height: hints.height ?? null }, output.script, transaction)
  if (!found) return null
  const asset = { ...withHints(wallet, found, hints), path }
  wallet.sigilsTold.set(place.outpoint, { asset, at: now() })
  takeSigil(wallet, asset)
  wallet.snapshot()
  return { outpoint: place.outpoint, address, sourceId, satoshis }
}

function withHints(wallet: MasterWallet, sigil: SigilAsset, { collectionId, name, number }: SigilHints): SigilAsset {
  const asset = { ...sigil }
  const opening =
    sigil.version === 1 && !sigil.collectionId && collectionId ? preimageFor(collectionId, sigil.issuerPubKey) : null
  if (opening) {
    wallet.sigilKeys.set(sigil.issuerPubKey, opening)
    asset.collectionId = toHex(opening)
  }
  if (!sigil.name && name) {
    asset.name = name
    asset.seriesName ??= seriesNameOf(name)
  }
  if (sigil.number === null && Number.isSafeInteger(number)) asset.number = number ?? null
  return asset
}
