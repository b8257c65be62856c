// Sends one piece to an address, in a transaction of its own.
import { addressOfHash } from '#chain/keys/address.ts'
import { assertMainnetAddress } from '#chain/payments/address-check.ts'
import { selectCoins } from '#chain/payments/select-coins.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { unlockerFor } from '#chain/payments/unlock.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { holdsTokens } from '#chain/tokens/read-token.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import { isOutpoint, splitOutpoint } from '#chain/tx/outpoint.ts'
import type { Asked } from '#chain/wallet.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { Coin } from '#common/types/wallet.ts'
import { saveLists } from '../../holdings/lists.ts'
import { chooseForUser } from '../../holdings/reserve.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { keyAt } from '../../payments/coin-keys.ts'
import { askedNow } from '../../payments/with-coins.ts'
import { payersFor } from './fee-coins.ts'
import { outputOf, withParents } from './parents.ts'
import { type Holdings, holdingsOf, keyOf } from './screen.ts'
import { transfer } from './transfer.ts'

/** The size of a transaction with two plain inputs and two plain outputs. */
const PAYMENT_BYTES = 374

export interface SentAsset {
  txid: string
  fee: number
  /**
   * Null when the wallet lists no piece at that outpoint, as can happen with a plain coin.
   */
  name: string | null
}

/**
 * Refuses in two rounds: first by what the wallet's lists say, which costs no request, then by the
 * locking script in the parent transaction itself. Only an output that passes both reaches
 * `transfer`, as the single piece, so it is input 0 and output 0.
 */
export async function sendAsset(wallet: MasterWallet, outpoint: string, to: string): Promise<SentAsset> {
  assertMainnetAddress(to)
  const address = to.trim()
  const key = keyOf(outpoint)
  if (!isOutpoint(key)) throw new Failure('invalid', 'That is not a valid outpoint.')
  const { txid, vout } = splitOutpoint(key)
  const holdings = holdingsOf(wallet)
  // Sigils leave here by their own route, before any parent is read or fee coin chosen.
  if (holdings.sigils.has(key)) return wallet.sendSigil(txid, vout, address, key)
  const isCoin = wallet.utxos.some((coin) => outpointOf(coin) === key)
  checkKind(holdings, key, isCoin)

  // Taken before the first wait, so that the choice of coins and the change address below work
  // from the same value.
  const asked = askedNow(wallet)
  // The whole send runs inside this callback, because the parent is held only until it ends and
  // signing needs it as the source transaction.
  return withParents(wallet, [key], async (parents) => {
    const parent = parents.get(txid)
    // A parent is missing if the read failed or if the bytes do not hash to the txid, so this says
    // nothing about whether the asset exists.
    if (!parent) throw new Failure('busy', 'The transaction of that asset could not be read just now. Try again.')
    const output = outputOf(parent, vout)
    if (!output) throw new Failure('not-found', 'That output does not exist in its transaction.')
    // The lists may not know yet that an output holds tokens, so the script is checked as well.
    if (holdsTokens(output.script)) throw tokenRefusal()
    const owner = plainKeyOwnerOf(output.script)
    if (owner === null)
      throw new Failure(
        'refused',
        'That asset is not held under a plain key this wallet can sign for. It may need its issuer or a protocol-specific transfer.',
      )
    const entry = wallet.lookupKey(addressOfHash(fromHex(owner)))
    if (!entry) throw new Failure('not-found', 'This wallet does not hold the key for that asset.')
    // The lock holds a hash of the public key, and the compressed and uncompressed forms hash
    // differently, so the unlocker must know which form to show.
    const unlocker = unlockerFor(keyAt(wallet, entry, 'No key material for that source.'), entry.compressed)

    // Keeps the satoshis of the old output: `transfer` refuses to broadcast unless input and
    // output carry the same amount.
    const piece = { ...output, outpoint: key, unlocker, lockingScript: toHex(p2pkhScript(address)) }
    const sent = await transfer(wallet, {
      pieces: [piece],
      choose: () => feeCoins(wallet, key, entry.sourceId, asked),
      changeTo: (chosen) => wallet.changeAddressFor(chosen, undefined, asked.front),
      refusal: 'Refusing to broadcast: the asset would not land in the first output.',
    })
    saveLists(wallet)
    // `holdings` was built before the send, so the name is still there after the piece has left
    // the lists.
    return { txid: sent.txid, fee: sent.fee, name: holdings.pieces.get(key)?.name ?? null }
  })
}

const tokenRefusal = (): Failure =>
  new Failure(
    'refused',
    'That output carries a token. Tokens need their own transfer transaction; sending it as an ordinal would destroy it.',
  )

/**
 * Accepts plain coins as well as listed pieces; an output in neither list is refused as not found.
 */
function checkKind({ pieces, tokens, foreign }: Holdings, outpoint: string, isCoin: boolean): void {
  if (tokens.has(outpoint)) throw tokenRefusal()
  const kind = foreign.get(outpoint)
  if (kind) throw new Failure('refused', `That output is a ${kind}. It needs a protocol transfer, not a plain send.`)
  if (!isCoin && !pieces.has(outpoint)) throw new Failure('not-found', 'That asset is not in this wallet.')
}

/** Coins that pay the fee. A wallet kept apart pays for its own pieces, and so does a Twetch account if it can. */
export function feeCoins(
  wallet: MasterWallet,
  outpoint: string,
  sourceId: string,
  asked: Asked,
  bytes = PAYMENT_BYTES,
): { chosen: Coin[] } {
  const feePerKb = wallet.feePerKb()
  const choose = (coins: readonly Coin[]) => {
    if (coins.length === 0) throw new Failure('short-of-coins', 'No coin is available to pay the network fee.')
    // Twice the fee of the assumed size, rounded up before doubling: 374 bytes at 100 satoshis per
    // kilobyte is 37.4, so 38, and the target is 76.
    const target = 2 * Math.ceil((bytes / 1000) * feePerKb)
    return selectCoins(coins, { target, feePerKb, protectedOutpoints: wallet.protectedSet })
  }
  const payers = payersFor(wallet, [sourceId])
  return chooseForUser(wallet, (taken) => {
    // Leaves out the asset itself, which must not pay its own fee, coins that are already taken,
    // and coins whose source has no key material here to sign with.
    const free = (coin: Coin) => {
      const key = outpointOf(coin)
      return key !== outpoint && !taken.has(key) && wallet.material.has(coin.sourceId)
    }
    return payers.length > 0
      ? choose(wallet.notApart(wallet.utxos.filter(free), payers))
      : wallet.feeCoinsFor(sourceId, asked, free, choose)
  })
}
