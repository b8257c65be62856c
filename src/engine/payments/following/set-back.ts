// Corrects the noted times if the device's clock is set back while the wallet is open. Otherwise, payments would count
// as new until the clock has caught up, and nobody would check whether the chain has them.
import { now } from '#common/clock.ts'
import { showRead } from '../../holdings/learn.ts'
import type { MasterWallet } from '../../master-wallet.ts'

/** Sets the noted times of payments and coins to now if they lie in the future. */
export function heedSetBack(wallet: MasterWallet): void {
  const time = now()
  const past = (at: number) => Math.min(at, time)

  for (const payment of wallet.ourPays.values()) {
    payment.at = past(payment.at)
    payment.taken = past(payment.taken)
    payment.mined = past(payment.mined)
    payment.checkedAt = past(payment.checkedAt ?? payment.at)
  }
  for (const [outpoint, at] of wallet.spentByUs) wallet.spentByUs.set(outpoint, past(at))
  for (const notes of wallet.spentLately.values()) for (const note of notes) note.at = past(note.at)
  for (const coin of wallet.waiting.values()) if (coin.gone) coin.gone = past(coin.gone)

  const isAhead = ({ createdAt = 0 }) => createdAt > time
  if (wallet.utxos.some(isAhead))
    showRead(wallet, { utxos: wallet.utxos.map((coin) => (isAhead(coin) ? { ...coin, createdAt: time } : coin)) })
}
