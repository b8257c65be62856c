// What apps need to know of Sigils beyond what the wallet shows.
import { pushByHash } from '#chain/sigils/preimages.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { learn } from '../holdings/learn.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { type OutputSource, outputScripts } from '../payments/output-scripts.ts'

/**
 * Adds the collection to whatever `outputScripts` reports of an output. `collectionId` is null for
 * outputs that are no Sigil of this wallet, and for Sigils whose collection stays unknown.
 */
interface SigilDetails extends OutputSource {
  /** Hex. */
  collectionId: string | null
}

/**
 * The script, transaction and collection of each output, by outpoint. Collections that were unknown so far are noted
 * with their Sigils.
 */
export async function sigilDetails(
  wallet: MasterWallet,
  outpoints: readonly string[],
): Promise<Map<string, SigilDetails>> {
  // Sigils may write their outpoint with a dot. The keys are brought to the underscore form,
  // because the lookup below uses the outpoints that `outputScripts` returns.
  const held = new Map(wallet.sigils.map((sigil) => [sigil.outpoint.replace('.', '_'), sigil]))
  const found = new Map<string, string>()
  const details = new Map<string, SigilDetails>()
  for (const [outpoint, source] of await outputScripts(wallet, outpoints)) {
    const sigil = held.get(outpoint)
    const collectionId = sigil?.collectionId ?? (sigil && collectionOf(wallet, sigil, source.rawTx)) ?? null
    // Keyed by the Sigil's own spelling of its outpoint, not the underscore form, since the
    // `learn` callback looks it up by `sigil.outpoint`.
    if (sigil && collectionId && !sigil.collectionId) found.set(sigil.outpoint, collectionId)
    details.set(outpoint, { ...source, collectionId })
  }
  if (found.size > 0)
    learn(wallet, 'sigils', (sigil) => {
      const collectionId = found.get(sigil.outpoint)
      return collectionId ? { ...sigil, collectionId } : sigil
    })
  return details
}

/**
 * A collection id must hash to the `issuerPubKey` of a version-1 Sigil. The transaction is
 * searched first, then the openings already found. A hit is kept in `sigilKeys`, where
 * `sigilOpening` looks too.
 */
function collectionOf(
  { sigilKeys }: MasterWallet,
  { version, issuerPubKey }: SigilAsset,
  rawTx: string | null,
): string | null {
  if (version !== 1 || !rawTx) return null
  const opening = pushByHash(readTxHex(rawTx), issuerPubKey) ?? sigilKeys.get(issuerPubKey)
  if (!opening) return null
  sigilKeys.set(issuerPubKey, opening)
  return toHex(opening)
}
