// Payments that the wallet took back and that went out after all: a service may lag behind for long, or have lost them for a
// while. Whoever is told that nothing was paid pays again, so that word is taken back as soon as the chain says otherwise.
import { isTxid } from '#chain/tx/read.ts'
import { now } from '#common/clock.ts'
import type { UnsentRow } from '#common/types/wallet-file.ts'
import { spendOutputs } from '../../holdings/spend.ts'
import { OUR_PAYS_MS, PAY_SURE_AFTER_MS, UNSENT_ASKED_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'

const isYoung = ({ at }: UnsentRow): boolean => now() - at < OUR_PAYS_MS

/** Whether it is worth asking for one of them again by itself. */
export const isAskedAgain = ({ unsent }: MasterWallet): boolean =>
  unsent.some(({ at }) => now() - at < PAY_SURE_AFTER_MS)

/** Takes back the word that these went out nowhere, and follows them again. */
export function followAfterAll(wallet: MasterWallet, txids: ReadonlySet<string>): void {
  const out = wallet.unsent.filter(({ txid }) => txids.has(txid))
  if (out.length === 0) return
  wallet.unsent = wallet.unsent.filter((payment) => !out.includes(payment))
  for (const { txid, paidAt, inputs, addrs } of out) {
    wallet.ourPays.set(txid, { at: paidAt, inputs, addrs, taken: 0, mined: 0, checks: 0 })
    for (const outpoint of inputs) wallet.spentByUs.set(outpoint, now())
    spendOutputs(wallet, inputs)
  }
  wallet.payCheckSoon()
  wallet.changed()
}

/** Asks the chain for the newest of them; answers whether any went out. */
export async function askAfterAll(wallet: MasterWallet): Promise<boolean> {
  const out = new Set<string>()
  for (const { txid, inputs } of wallet.unsent.filter(isYoung).slice(-UNSENT_ASKED_MAX)) {
    const [parent, vout] = inputs[0]?.split('_') ?? []
    if (!isTxid(parent)) continue
    const spend = await wallet.woc.spentBy(parent, Number(vout), 'later').catch(() => null)
    if (spend?.txid === txid) out.add(txid)
  }
  followAfterAll(wallet, out)
  return out.size > 0
}
