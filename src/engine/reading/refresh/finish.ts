// The end of a pass: addresses that were found late, the report, and what the next pass may skip.
import { later, now, yieldToPage } from '#common/clock.ts'
import { ensureOpen } from '../../contents/close.ts'
import { settleKept } from '../../holdings/kept.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { isCheckDue } from '../../payments/following/followed.ts'
import { noteSeen } from '../../payments/sending/journal.ts'
import { type ReadPass, sinceStart } from '../pass.ts'
import { rememberScans } from './remember-scans.ts'
import { reportPass } from './report.ts'

/** Ends a pass: shows what was found late, and writes the report. */
export async function finishPass(
  wallet: MasterWallet,
  pass: ReadPass,
  keyed: readonly string[],
  readLate: readonly string[],
): Promise<void> {
  ensureOpen(wallet)
  const pendingMoved = await endLateWork(pass)
  if (pendingMoved || pass.lateIn || readLate.length > 0) {
    const known = new Set(keyed)
    const found = [...new Set(readLate)].filter((address) => !known.has(address))
    await wallet.scanAssets(wallet.needsAssetScan(found, pass), pass, true)
    await wallet.settleAssets([...keyed, ...found], pass)
  }
  await yieldToPage()
  pass.ms.total = sinceStart(pass)
  reportPass(wallet, pass)
  rememberScans(wallet, pass)
  if (!wallet.moneyPass || wallet.moneyPass === pass) wallet.rememberBalances(pass)
  noteRefresh(wallet)
  wallet.snapshot()
  if (!pass.partial) checkPaymentsSoon(wallet)
  if (pass.behind) pass.onUpdate?.()
}

/**
 * Notes when the wallet was last read. The time stays 0 until the chain has answered: before that, nobody knows what
 * the wallet holds.
 */
export function noteRefresh(wallet: MasterWallet): void {
  if (!wallet.isUnread || wallet.lastRefresh > 0 || wallet.utxos.length > 0) wallet.lastRefresh = now()
}

/** Reads addresses whose unconfirmed balance has moved in the meantime; returns whether any were read. */
export async function endLateWork(pass: ReadPass): Promise<boolean> {
  const work = pass.lateWork
  pass.lateWork = []
  let ran = false
  for (const read of work) if (await read()) ran = true
  return ran
}

function checkPaymentsSoon(wallet: MasterWallet): void {
  // The wallet will check its payments again anyway, so a failure here costs nothing.
  if ([...wallet.ourPays.values()].some(isCheckDue)) later(0, () => void wallet.checkOurPays().catch(() => {}))
  noteSeen(wallet).catch(() => {})
  settleKept(wallet).catch(() => {})
}
