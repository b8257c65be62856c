// Which coins a payment may spend, and what the user is told if there are too few.
import { type CoinSelection, type SelectionOptions, selectCoins } from '#chain/payments/select-coins.ts'
import { outpointOf, satoshisIn } from '#chain/payments/spendable.ts'
import type { Asked } from '#chain/wallet.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { bsvDecimalText } from '#common/texts/money.ts'
import type { Coin } from '#common/types/wallet.ts'
import { keptCoins, keptCouldPay } from '../holdings/kept.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { payingCoins } from './with-coins.ts'

const WORTH_TELLING_SATS = 1_000

/**
 * Returns those of the coins that one payment may spend. Leaves out:
 * - coins that another payment is using, and coins set aside for clicks or for a payment by radio,
 * - coins of wallets that are kept apart, unless only such wallets are asked to pay,
 * - coins of a Twetch account, unless its wallet is the only one asked to pay.
 *
 * Without `sourceIds`, usually only the wallet that the user is on pays. With `sourceIds`, callers have to leave out
 * the coins of other wallets themselves.
 */
export function notApart(wallet: MasterWallet, coins: readonly Coin[], sourceIds: readonly string[] = []): Coin[] {
  const asked = sourceIds.length > 0 ? sourceIds : (wallet.payingSourceIds() ?? [])
  const held = keptCoins(wallet)
  const isRacing = now() < wallet.clickHeldUntil
  for (const coin of wallet.clickCoins) if (isRacing || coin.inUse) held.add(outpointOf(coin))
  const accounts = wallet.twetchAccountAddresses()
  const apart = wallet.apartSourceIds()
  const fromApart = asked.length > 0 && asked.every((id) => apart.has(id))

  return coins.filter((coin) => {
    if (sourceIds.length === 0 && asked.length > 0 && !asked.includes(coin.sourceId)) return false
    const outpoint = outpointOf(coin)
    if (held.has(outpoint) || wallet.busyCoins.has(outpoint)) return false
    const account = accounts.get(coin.address)
    if (account !== undefined && !(asked.length === 1 && asked[0] === account)) return false
    return fromApart ? asked.includes(coin.sourceId) : !apart.has(coin.sourceId)
  })
}

/** Chooses coins. If they fall short, the error may also say where the user has more. */
export function chooseCoins(wallet: MasterWallet, coins: readonly Coin[], options: SelectionOptions): CoinSelection {
  try {
    return selectCoins(coins, options)
  } catch (error) {
    throw wallet.othersCouldPay(error)
  }
}

/** Chooses coins to pay a fee with. A Twetch account pays its own fees if it can. */
export function feeCoinsFor<Chosen>(
  wallet: MasterWallet,
  sourceId: string,
  { payers }: Asked,
  accept: (coin: Coin) => boolean,
  choose: (coins: Coin[]) => Chosen,
): Chosen {
  if (wallet.twetchAccountKey(sourceId)) {
    try {
      const own = wallet.utxos.filter((coin) => coin.sourceId === sourceId && accept(coin))
      return choose(wallet.notApart(own, [sourceId]))
    } catch (error) {
      if (codeOf(error) !== 'short-of-coins') throw error
    }
  }
  try {
    return choose(payingCoins(wallet, payers).filter(accept))
  } catch (error) {
    throw wallet.othersCouldPay(error, [], payers)
  }
}

/**
 * Returns the error. If coins fell short, it may also say what is set aside for another payment, or what the user's
 * other wallets hold.
 */
export function othersCouldPay(
  wallet: MasterWallet,
  error: unknown,
  sourceIds: readonly string[] = [],
  paying: readonly string[] = wallet.payingSourceIds() ?? [],
): unknown {
  const payers = sourceIds.length > 0 ? sourceIds : paying
  const told = keptCouldPay(wallet, error, ({ sourceId }) => payers.length === 0 || payers.includes(sourceId))
  if (told !== error) return told
  const isOneAlone = sourceIds.length === 0 && paying.length > 0
  if (codeOf(error) !== 'short-of-coins' || !(error instanceof Failure) || !isOneAlone) return error
  const left = new Set([...paying, ...wallet.apartSourceIds(), ...wallet.watchedSourceIds()])
  const others = satoshisIn(
    wallet.utxos.filter(
      (coin) => !left.has(coin.sourceId) && coin.satoshis > 1 && !wallet.protectedSet.has(outpointOf(coin)),
    ),
  )
  if (others < WORTH_TELLING_SATS) return error

  const label = wallet.sources.find(({ id }) => id === paying[0])?.label || 'The wallet you are on'
  return new Failure(
    error.code,
    `${error.message} Only the wallet you're on pays: ${label}. Your other wallets hold ${bsvDecimalText(others)} BSV; ` +
      'switch to the one that holds it or send it here, or turn on "Let payments draw on every wallet" in Settings.',
    { cause: error },
  )
}
