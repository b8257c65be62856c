// Lets payments that are made at the same time take different coins.
import { TokensAmongCoins } from '#chain/payments/coin-inputs.ts'
import { NoSuchSource } from '#chain/payments/sources.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import type { Asked } from '#chain/wallet.ts'
import { pause } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import type { Coin } from '#common/types/wallet.ts'
import { ensureOpen } from '../contents/close.ts'
import { protectTokens } from '../holdings/protect.ts'
import { areEnough, reserve, supposing } from '../holdings/reserve.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { moneyWithFiles, weighUnread } from './heavy-money.ts'
import { untakenAmong } from './new-money.ts'
import { askWhatSpends } from './sending/went-out.ts'

/** How long a payment pauses before it looks again for coins that are still being read. */
const LOOK_AGAIN_MS = 250
/**
 * Nobody knows how many coins new money has until it is read. Try with one, which costs the least fee, and with ten,
 * because some purchases need several.
 */
const FEW_OR_MANY = [1, 10]
const NOT_THERE =
  'Nothing was sent: some of this money came with a payment that cannot be found yet. Try again in a few minutes, or send less.'

/**
 * Returns the coins of these wallets that may pay together; without `sourceIds`, those of the wallets that usually pay.
 * Wallets that only watch have no keys, so they can't pay.
 */
export function payingCoins(wallet: MasterWallet, sourceIds: readonly string[] = []): Coin[] {
  const watched = wallet.watchedSourceIds()
  const coins = wallet.utxos.filter(
    ({ sourceId }) => !watched.has(sourceId) && (sourceIds.length === 0 || sourceIds.includes(sourceId)),
  )
  return wallet.notApart(coins, sourceIds)
}

/**
 * Notes which wallets pay, and which one the user is on. Call this before the first `await`: the payment may have to
 * wait for its coins, and the user may switch wallets in the meantime.
 */
export const askedNow = (wallet: MasterWallet, fromSourceIds: readonly string[] = []): Asked => ({
  payers: fromSourceIds.length > 0 ? fromSourceIds : (wallet.payingSourceIds() ?? []),
  front: wallet.identitySource()?.id,
})

/** Resolves when no payment is under way. */
export async function paymentsThrough(wallet: MasterWallet): Promise<void> {
  while (wallet.busyCoins.size > 0) await Promise.all(wallet.busyCoins.values())
}

/**
 * Chooses coins and pays with them. Until that is done, no other payment takes them. If coins are missing because other
 * payments use them or because new money is still being read, waits and chooses again. Never spends coins that turn out
 * to be tokens. Only uses doubtful coins if the others are not enough: those that an earlier payment may have spent,
 * and those that the miners may not take. The same holds for `moneyWithFiles`, unless `isAll` says that the payment is
 * to take everything.
 */
export async function withCoins<Choice extends { readonly chosen: readonly Coin[] }, Result>(
  wallet: MasterWallet,
  choose: () => Choice,
  pay: (choice: Choice) => Promise<Result>,
  isAll = false,
): Promise<Result> {
  const chooseLight = () => (isAll ? choose() : chooseOthersFirst(wallet, moneyWithFiles(wallet), choose))
  const maybeSpent = new Set<string>()
  const maybeRefused = new Set<string>()
  const asked = new Set<string>()
  for (;;) {
    ensureOpen(wallet)
    const doubtful = [...maybeSpent, ...maybeRefused]
    const reserved = await chooseOrWait(wallet, () => chooseOthersFirst(wallet, doubtful, chooseLight))
    if (!reserved) continue
    const { choice, release } = reserved
    try {
      const { gone, unknown } = await askWhatSpends(wallet, choice.chosen, maybeSpent.size > 0)
      const isNew = unknown.some((outpoint) => !maybeSpent.has(outpoint))
      for (const outpoint of unknown) maybeSpent.add(outpoint)
      if (gone.length > 0 || isNew) continue
      const untaken = await untakenAmong(wallet, choice.chosen, choose, asked)
      for (const outpoint of untaken) maybeRefused.add(outpoint)
      if (untaken.length > 0) continue
      return await pay(choice)
    } catch (error) {
      if (error instanceof TokensAmongCoins) protectTokens(wallet, error.outpoints)
      else if (error instanceof NoSuchSource) {
        const lost = choice.chosen.filter(({ txid }) => txid === error.source).map(outpointOf)
        if (lost.every((outpoint) => maybeRefused.has(outpoint))) throw new Failure('busy', NOT_THERE, { cause: error })
        for (const outpoint of lost) maybeRefused.add(outpoint)
      } else {
        weighUnread(wallet, choice.chosen)
        throw error
      }
    } finally {
      release()
    }
  }
}

/** Chooses coins, but takes the doubtful ones only if the others are not enough. */
function chooseOthersFirst<Choice>(wallet: MasterWallet, doubtful: readonly string[], choose: () => Choice): Choice {
  const free = doubtful.filter((outpoint) => !wallet.busyCoins.has(outpoint))
  if (free.length === 0) return choose()
  const release = reserve(wallet, free)
  try {
    return choose()
  } catch (error) {
    if (codeOf(error) !== 'short-of-coins') throw error
  } finally {
    release()
  }
  return choose()
}

/**
 * Chooses coins and reserves them right away. If coins are missing but on their way, waits for them and returns null:
 * then call this again.
 */
async function chooseOrWait<Choice extends { readonly chosen: readonly Coin[] }>(
  wallet: MasterWallet,
  choose: () => Choice,
): Promise<{ choice: Choice; release: () => void } | null> {
  try {
    const choice = choose()
    return { choice, release: reserve(wallet, choice.chosen.map(outpointOf)) }
  } catch (error) {
    if (codeOf(error) !== 'short-of-coins') throw error
    if (wouldBeEnough(wallet, choose)) await Promise.race(wallet.busyCoins.values())
    else if (FEW_OR_MANY.some((count) => wouldBeEnough(wallet, choose, coinsToCome(wallet, count))))
      await pause(LOOK_AGAIN_MS)
    else throw error
    return null
  }
}

/**
 * Made-up coins that stand for money which the chain has reported, but whose coins are not read yet: `count` coins for
 * each wallet.
 */
const coinsToCome = (wallet: MasterWallet, count: number): Coin[] =>
  [...wallet.readingBySource()].flatMap(([sourceId, { confirmed, unconfirmed }]) =>
    Array.from({ length: count }, (_, vout) => ({
      txid: `to come to ${sourceId}`,
      vout,
      satoshis: Math.floor((confirmed + unconfirmed) / count),
      address: '',
      path: '',
      sourceId,
    })),
  )

/** Whether the coins would be enough if no other payment were under way and those in `toCome` had arrived. */
const wouldBeEnough = (wallet: MasterWallet, choose: () => unknown, toCome: readonly Coin[] = []): boolean =>
  wallet.busyCoins.size + toCome.length > 0 && areEnough(() => supposing(wallet, toCome, choose))
