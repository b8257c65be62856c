// The end of a pass: addresses that were found late, the report, and what the next pass may spare.
import { later, now } from '#common/clock.ts'
import { PAY_CHECK_AFTER_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { around } from '../neighbours.ts'
import { type ReadPass, sinceStart } from '../pass.ts'
import { rememberScans } from './remember-scans.ts'
import { reportPass } from './report.ts'

/** Settles what was read after the asset stage began at the `keyed` addresses, and closes the pass. */
export async function finishPass(
  wallet: MasterWallet,
  pass: ReadPass,
  keyed: readonly string[],
  readLate: readonly string[],
): Promise<void> {
  const pendingMoved = await endLateWork(pass)
  if (pendingMoved || pass.lateIn || readLate.length > 0) {
    const { scanAssets, settleAssets, needsAssetScan } = around(wallet)
    const known = new Set(keyed)
    const found = [...new Set(readLate)].filter((address) => !known.has(address))
    const due = found.length > 0 ? (needsAssetScan?.call(wallet, found, pass) ?? []) : []
    if (due.length > 0) await scanAssets?.call(wallet, due, pass, true)
    await settleAssets?.call(wallet, [...keyed, ...found], pass)
  }
  pass.ms.total = sinceStart(pass)
  reportPass(wallet, pass)
  rememberScans(wallet, pass)
  if (!wallet.moneyPass || wallet.moneyPass === pass) wallet.rememberBalances(pass)
  wallet.lastRefresh = now()
  wallet.snapshot()
  if (!pass.partial) checkPaymentsSoon(wallet)
  if (pass.behind) pass.onUpdate?.()
}

/** Reads addresses whose unconfirmed balance moved meanwhile; answers whether there were any. */
export async function endLateWork(pass: ReadPass): Promise<boolean> {
  const work = pass.lateWork
  pass.lateWork = []
  let ran = false
  for (const read of work) if (await read()) ran = true
  return ran
}

function checkPaymentsSoon(wallet: MasterWallet): void {
  const time = now()
  const waits = [...wallet.ourPays.values()].some(({ taken, at }) => taken === 0 && time - at >= PAY_CHECK_AFTER_MS)
  // The wallet checks its payments again by itself; a failure now costs nothing.
  if (waits) later(0, () => void wallet.checkOurPays().catch(() => {}))
}
