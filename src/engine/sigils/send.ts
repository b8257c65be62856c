// Sends a version-1 Sigil: its script gets the hash of the new owner, and nothing else changes.
import { hashOfAddress } from '#chain/keys/address.ts'
import { sigilIssuerLabel } from '#chain/sigils/asset.ts'
import { parseSigilScript } from '#chain/sigils/script.ts'
import { sigilUnlocker } from '#chain/sigils/unlocker.ts'
import { toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { saveLists } from '../holdings/lists.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { keyAt } from '../payments/coin-keys.ts'
import { askedNow } from '../payments/with-coins.ts'
import { outputOf, withParents } from '../pieces/moving/parents.ts'
import { feeCoins, type SentAsset } from '../pieces/moving/send-asset.ts'
import { transfer } from '../pieces/moving/transfer.ts'
import { ownerEntry } from './owner-keys.ts'

/** Where the owner's hash stands in the hex of the script. */
const OWNER_AT = 52
/**
 * The hash takes 20 bytes, so 40 hex digits: 52 + 40 = 92. Both offsets count hex digits, not
 * bytes.
 */
const OWNER_END = 92
/**
 * Added to the length of the script in bytes when the fee coins are chosen: a script of 1,000
 * bytes counts as 1,400.
 */
const FRAME_BYTES = 400

/**
 * Checks everything that can refuse the Sigil before `transfer` runs: the parent transaction, the
 * script, the opening, the address and the key. A failure in any of them leaves the coins and the
 * lists as they were.
 */
export function sendSigil(
  wallet: MasterWallet,
  txid: string,
  vout: number,
  address: string,
  outpoint: string,
): Promise<SentAsset> {
  // Taken before the first wait, then used for both the fee coins and the change address.
  const asked = askedNow(wallet)
  return withParents(wallet, [outpoint], async (parents) => {
    const parent = parents.get(txid)
    if (!parent) throw new Failure('busy', 'The transaction of that Sigil could not be read just now. Try again.')
    const output = outputOf(parent, vout)
    if (!output) throw new Failure('not-found', 'That Sigil was not found on chain.')
    const script = toHex(output.script)
    const sigil = parseSigilScript(script)
    if (!sigil?.transferable) {
      const label = sigil && sigilIssuerLabel(sigil.issuer)
      throw new Failure(
        'refused',
        `That Sigil is held two-of-two with its issuer${label ? ` (${label})` : ''}, so this wallet cannot move it alone.`,
      )
    }
    // Throws when nothing reveals the collection. The parent goes along because the transaction
    // that brought the Sigil here is one of the places that may show it.
    const opening = await wallet.sigilOpening(sigil.issuer, parent.toHex(), sigil.metadata)
    const receiver = hashOfAddress(address)
    if (!receiver) throw new Failure('invalid', 'That is not a valid Bitcoin SV address.')
    // This also finds keys of wallets that only watch, so an entry alone does not mean that the
    // wallet can sign. `keyAt` gets the key itself.
    const owner = ownerEntry(wallet, sigil.ownerHash160)
    if (!owner) throw new Failure('not-found', 'This wallet does not hold the key for that Sigil.')
    const key = keyAt(wallet, owner, 'No key material for that source.')

    const sent = await transfer(wallet, {
      pieces: [
        {
          ...output,
          outpoint,
          unlocker: sigilUnlocker(key, owner.compressed !== false, opening),
          lockingScript: script.slice(0, OWNER_AT) + toHex(receiver) + script.slice(OWNER_END),
        },
      ],
      // The fee coins are asked for with the source that owns the Sigil, and with a size that
      // grows with the script, since the new output repeats it almost whole.
      choose: () => feeCoins(wallet, outpoint, owner.sourceId, asked, output.script.length + FRAME_BYTES),
      changeTo: (chosen) => wallet.changeAddressFor(chosen, undefined, asked.front),
      refusal: 'Refusing to broadcast: the Sigil would not keep its value.',
    })
    // If the Sigil was sent within the wallet, list it there at once.
    wallet.takeSigilOutput(sent.rawTx, 0)
    // Comes after `takeSigilOutput`, so that the saved lists already include a Sigil that stayed
    // within the wallet.
    saveLists(wallet)
    const { name, title } = sigil.metadata
    // Metadata can hold values of other types, so the first of the two that is text counts: a
    // `name` of 7 with the title "Seven" gives "Seven".
    const named = [name, title].find((text) => typeof text === 'string')
    return { txid: sent.txid, fee: sent.fee, name: typeof named === 'string' ? named : null }
  })
}
