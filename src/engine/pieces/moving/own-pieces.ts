// Moves pieces of one wallet, all under its own keys, to one address.
import { chunk } from '#chain/explorer/apart.ts'
import { hashOfAddress } from '#chain/keys/address.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { unlockerFor } from '#chain/payments/unlock.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { holdsTokens } from '#chain/tokens/read-token.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import { outputAt } from '#chain/tx/read.ts'
import type { Asked } from '#chain/wallet.ts'
import { toHex } from '#common/bytes.ts'
import { breather } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { KeyEntry, Piece, WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { keyAt } from '../../payments/coin-keys.ts'
import { askedNow } from '../../payments/with-coins.ts'
import { chooseFeeCoins, payersFor } from './fee-coins.ts'
import { outputOf, withParents } from './parents.ts'
import { type Passage, type Transferred, transfer } from './transfer.ts'

/**
 * Pieces whose transactions are asked for in one bulk read.
 */
const READ_AT_ONCE = 40
const NEEDS_PROTOCOL = 'token, needs a protocol transfer'

/**
 * A piece along with the key that unlocks it. movablePieces makes these, and moveToAddress relies
 * on the key without looking it up again.
 */
interface OwnPiece {
  outpoint: string
  txid: string
  vout: number
  key: KeyEntry
}

/**
 * A piece that can't be moved now. A text in `why` is a finding about the piece, while null says
 * only that nothing could be found out.
 */
interface StayingPiece {
  piece: Piece
  /** null when its transaction could not be read. */
  why: string | null
}

/** Finds out which of these pieces their wallet's own keys can move, and why the others stay. */
export async function movablePieces(
  wallet: MasterWallet,
  source: WalletSource,
  pieces: readonly Piece[],
): Promise<{ movable: OwnPiece[]; staying: StayingPiece[] }> {
  // Looks keys up by the hash of their address, since that hash is what a plain locking script
  // contains. Only this source's keys count, not those of the user's other wallets.
  const keys = new Map(source.keys.map((key) => [toHex(hashOfAddress(key.address) ?? new Uint8Array()), key]))
  const tokens = new Set(wallet.utxos.flatMap((coin) => (coin.holds === 'token' ? [outpointOf(coin)] : [])))
  const movable: OwnPiece[] = []
  const staying: StayingPiece[] = []
  const breathe = breather()

  // Gives the key that can move a piece, the reason why it must stay, or null if its transaction
  // could not be read.
  const keyFor = async ({ outpoint, txid, vout }: Piece): Promise<KeyEntry | string | null> => {
    // The wallet's own list is asked first, which saves reading the transaction.
    if (tokens.has(outpoint)) return NEEDS_PROTOCOL
    // A failed read counts against this piece alone and doesn't end the search for the others.
    const rawTx = await wallet.woc.rawTx(txid).catch(() => null)
    if (rawTx === null) return null
    const output = outputAt(rawTx, vout)
    // The list may not know of this token, so the script is checked too.
    if (output && holdsTokens(output.script)) return NEEDS_PROTOCOL
    const owner = output && plainKeyOwnerOf(output.script)
    // Also the answer when the transaction has no such output.
    if (!owner) return 'not under a plain key'
    return keys.get(owner) ?? 'this wallet does not hold its key'
  }

  for (const batch of chunk(pieces, READ_AT_ONCE)) {
    // The result isn't used here, as keyFor asks for each transaction itself. An error at this
    // point isn't caught and ends the whole search.
    await wallet.woc.rawTxsBulk(batch.map(({ txid }) => txid))
    for (const piece of batch) {
      const { outpoint, txid, vout } = piece
      const key = await keyFor(piece)
      if (key === null || typeof key === 'string') staying.push({ piece, why: key })
      else movable.push({ outpoint, txid, vout, key })
      await breathe()
    }
  }
  return { movable, staying }
}

/** Sends pieces of a wallet to an address in one transaction. The change goes to `changeAddress`. */
export const moveToAddress = (
  wallet: MasterWallet,
  pieces: readonly OwnPiece[],
  address: string,
  changeAddress: string,
  asked: Asked = askedNow(wallet),
): Promise<Transferred> => {
  const lockingScript = toHex(p2pkhScript(address))
  const outpoints = pieces.map(({ outpoint }) => outpoint)
  const fromSourceIds = payersFor(
    wallet,
    pieces.map(({ key }) => key.sourceId),
  )
  return withParents(wallet, outpoints, (parents) => {
    // The order is kept, since each piece must land in an output of its own.
    const passages = pieces.map(({ outpoint, txid, vout, key }): Passage => {
      const parent = parents.get(txid)
      const output = parent && outputOf(parent, vout)
      // One unreadable piece stops the whole move before anything is signed. openPieces leaves
      // such a piece behind instead.
      if (!output) throw new Failure('busy', 'A piece could not be read from the chain again just now. Try again.')
      return { ...output, outpoint, lockingScript, unlocker: unlockerFor(keyAt(wallet, key), key.compressed) }
    })
    // One more than the pieces, for the coin that pays and for the change.
    const places = pieces.length + 1
    // Twice the expected fee. Three pieces make 4 places, so 4 × 182 + 10 = 738 bytes; at 100
    // satoshis per 1,000 bytes that is 74 rounded up, and the target is 148.
    const target = 2 * Math.ceil(((places * 148 + places * 34 + 10) / 1000) * wallet.feePerKb())
    return transfer(wallet, {
      pieces: passages,
      // Excludes the pieces themselves, or one of them could be picked to pay the fee.
      choose: () => chooseFeeCoins(wallet, { target, without: outpoints, fromSourceIds, asked }),
      changeTo: async () => ({ address: changeAddress }),
      refusal: 'Refusing to broadcast: an asset would not land in its own output.',
    })
  })
}
