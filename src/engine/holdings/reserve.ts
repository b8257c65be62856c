// Outputs that a payment under way is about to spend.
import { outpointOf } from '#chain/payments/spendable.ts'
import { codeOf } from '#common/errors.ts'
import type { Coin } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { PreparedEntry } from '../records.ts'
import { write } from './write.ts'

/** Keeps other payments from taking these outputs until the returned function is called. */
export function reserve({ busyCoins }: MasterWallet, outpoints: readonly string[]): () => void {
  let end = () => {}
  const until = new Promise<void>((resolve) => {
    end = resolve
  })
  for (const outpoint of outpoints) busyCoins.set(outpoint, until)
  return () => {
    for (const outpoint of outpoints) if (busyCoins.get(outpoint) === until) busyCoins.delete(outpoint)
    end()
  }
}

/** Whether nobody is waiting any more for this payment, which was signed but not sent. */
export const isGivenUp = ({ isAwaited }: PreparedEntry): boolean => isAwaited?.() === false

/**
 * Returns the outpoints of coins that are set aside for payments that were signed but not sent. With `since`, leaves
 * out payments that were signed earlier or that nobody waits for any more. Coins that are already in `busyCoins` are
 * not included.
 */
export function preparedCoins({ prepared }: MasterWallet, since = 0): Set<string> {
  const isOver = (entry: PreparedEntry) => since > 0 && (entry.at < since || isGivenUp(entry))
  const kept = [...prepared.values()].filter((entry) => !entry.release && !isOver(entry))
  return new Set(kept.flatMap(({ chosen }) => chosen.map(outpointOf)))
}

/**
 * Chooses coins for a payment by the user. Coins of signed payments that a page may still send, and those in `besides`,
 * are only used if the others are not enough.
 */
export function chooseForUser<Choice>(
  wallet: MasterWallet,
  choose: (taken: ReadonlySet<string>) => Choice,
  besides: ReadonlySet<string> = new Set(),
): Choice {
  const keptBack = new Set([...preparedCoins(wallet), ...besides])
  try {
    return choose(keptBack)
  } catch (error) {
    if (codeOf(error) !== 'short-of-coins' || keptBack.size === 0) throw error
    return choose(new Set())
  }
}

/** Whether there are enough coins. `choose` throws if there are not. */
export function areEnough(choose: () => unknown): boolean {
  try {
    choose()
    return true
  } catch {
    return false
  }
}

/** Returns what `ask` would return if no payment were under way and the coins `toCome` had arrived. */
export function supposing<Answer>(wallet: MasterWallet, toCome: readonly Coin[], ask: () => Answer): Answer {
  const { busyCoins, utxos } = wallet
  wallet.busyCoins = new Map()
  write(wallet, { utxos: [...utxos, ...toCome] })
  try {
    return ask()
  } finally {
    wallet.busyCoins = busyCoins
    write(wallet, { utxos })
  }
}
