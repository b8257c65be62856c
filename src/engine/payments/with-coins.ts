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
import { reserve, supposing } from '../holdings/reserve.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { untakenAmong } from './new-money.ts'
import { askWhatSpends } from './sending/went-out.ts'

/** How long a payment that is waiting for coins to be read pauses before it looks again. */
const LOOK_AGAIN_MS = 250
/** How many coins to expect while money is being read: one costs the least fee, but some purchases need several. */
const FEW_OR_MANY = [1, 10]
const NOT_THERE =
  'Nothing was sent: some of this money came with a payment that cannot be found yet. Try again in a few minutes, or send less.'

/**
 * The coins of these wallets that may pay together. If no wallets are named, those that usually pay do. Wallets that
 * only watch have no key to pay with.
 */
export function payingCoins(wallet: MasterWallet, sourceIds: readonly string[] = []): Coin[] {
  const watched = wallet.watchedSourceIds()
  const coins = wallet.utxos.filter(
    ({ sourceId }) => !watched.has(sourceId) && (sourceIds.length === 0 || sourceIds.includes(sourceId)),
  )
  return wallet.notApart(coins, sourceIds)
}

/**
 * Notes which wallets pay, and which one is in front. Call this before the first `await`: the payment may have to wait
 * for its coins, and the user may switch wallets in the meantime.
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
 * Chooses coins and pays with them; no other payment takes them in the meantime. If the coins fall short because other
 * payments are using some, it waits for those payments, whose change may be enough. It also waits for coins that are
 * still being read. Tokens among the coins are marked, and never spent. If other coins are enough, it also leaves out
 * - coins of a payment that may have gone out;
 * - coins that an explorer lists although nobody has their transaction, or the miners don't take it.
 */
export async function withCoins<Choice extends { readonly chosen: readonly Coin[] }, Result>(
  wallet: MasterWallet,
  choose: () => Choice,
  pay: (choice: Choice) => Promise<Result>,
): Promise<Result> {
  const left = new Set<string>()
  const unreal = new Set<string>()
  const asked = new Set<string>()
  for (;;) {
    ensureOpen(wallet)
    const choice = await choiceOrTurn(wallet, () => choiceBeside(wallet, [...left, ...unreal], choose))
    if (!choice) continue
    try {
      const { gone, unknown } = await askWhatSpends(wallet, choice.made.chosen, left.size > 0)
      const isNew = unknown.some((outpoint) => !left.has(outpoint))
      for (const outpoint of unknown) left.add(outpoint)
      if (gone.length > 0 || isNew) continue
      const untaken = await untakenAmong(wallet, choice.made.chosen, choose, asked)
      for (const outpoint of untaken) unreal.add(outpoint)
      if (untaken.length > 0) continue
      return await pay(choice.made)
    } catch (error) {
      if (error instanceof TokensAmongCoins) protectTokens(wallet, error.outpoints)
      else if (!(error instanceof NoSuchSource)) throw error
      else {
        const listed = choice.made.chosen.filter(({ txid }) => txid === error.source).map(outpointOf)
        if (listed.every((outpoint) => unreal.has(outpoint))) throw new Failure('busy', NOT_THERE, { cause: error })
        for (const outpoint of listed) unreal.add(outpoint)
      }
    } finally {
      choice.release()
    }
  }
}

/** Chooses without the coins in `left`, or with them if the others fall short. */
function choiceBeside<Choice>(wallet: MasterWallet, left: readonly string[], choose: () => Choice): Choice {
  const free = left.filter((outpoint) => !wallet.busyCoins.has(outpoint))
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

/** Chooses and reserves coins at the same moment. Returns null after a wait for missing ones: then choose again. */
async function choiceOrTurn<Choice extends { readonly chosen: readonly Coin[] }>(
  wallet: MasterWallet,
  choose: () => Choice,
): Promise<{ made: Choice; release: () => void } | null> {
  try {
    const made = choose()
    return { made, release: reserve(wallet, made.chosen.map(outpointOf)) }
  } catch (error) {
    if (codeOf(error) !== 'short-of-coins') throw error
    if (wouldReach(wallet, choose)) await Promise.race(wallet.busyCoins.values())
    else if (FEW_OR_MANY.some((count) => wouldReach(wallet, choose, coinsToCome(wallet, count))))
      await pause(LOOK_AGAIN_MS)
    else throw error
    return null
  }
}

/**
 * Stands for money whose coins are not read yet, with `count` made-up coins for each wallet. Money is shown as soon as
 * the chain reports it, but its coins are read a little later.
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
function wouldReach(wallet: MasterWallet, choose: () => unknown, toCome: readonly Coin[] = []): boolean {
  if (wallet.busyCoins.size + toCome.length === 0) return false
  try {
    supposing(wallet, toCome, choose)
    return true
  } catch {
    return false
  }
}
