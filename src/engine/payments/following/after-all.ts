// Payments that were given up but went out after all: the wallet took them for lost because a service lagged behind, or
// the user cancelled them and somebody else sent them. The wallet corrects what it told the user, so that they don't
// pay a second time.
import type { Lane } from '#chain/explorer/scheduler.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { isTxid } from '#chain/tx/read.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { UnsentRow } from '#common/types/wallet-file.ts'
import { spendOutputs } from '../../holdings/spend.ts'
import { OUR_PAYS_MS, PAY_SURE_AFTER_MS, UNSENT_ASKED_MAX, UNSENT_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'

const INPUTS_ASKED_MAX = 20

const isYoung = ({ at }: UnsentRow): boolean => now() - at < OUR_PAYS_MS

/** Whether any payment was given up within the last hour. The wallet goes on asking about such payments. */
export const hasRecentUnsent = ({ unsent }: MasterWallet): boolean =>
  unsent.some(({ at }) => now() - at < PAY_SURE_AFTER_MS)

/**
 * Remembers a payment that was given up, because it seems lost or because the user cancelled it. If the user pays
 * again, the new payment has to spend one of the same coins, so that only one of the two can count.
 */
export function noteUnsent(wallet: MasterWallet, payment: Omit<UnsentRow, 'at'>): void {
  const others = wallet.unsent.filter((entry) => entry.txid !== payment.txid && isYoung(entry))
  wallet.unsent = [...others, { ...payment, at: now() }].slice(-UNSENT_MAX)
}

/** Follows payments again that were given up, but went out after all. */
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

/**
 * Returns the payments that were given up, but could still go out in addition to later ones. That is impossible once a
 * later payment spends one of the same coins.
 */
export function openUnsent({ unsent, ourPays }: MasterWallet): UnsentRow[] {
  if (unsent.length === 0) return unsent
  const spent = new Set([...ourPays.values()].flatMap(({ inputs }) => inputs))
  return unsent.filter(({ inputs }) => !inputs.some((outpoint) => spent.has(outpoint)))
}

/**
 * Whether a payment is certain never to go out, because a block already holds another payment that spends one of its
 * coins.
 */
export async function isRuledOut(
  { woc }: MasterWallet,
  txid: string,
  inputs: readonly string[],
  lane: Lane,
): Promise<boolean> {
  const spends = await Promise.all(
    inputs.slice(0, INPUTS_ASKED_MAX).map((outpoint) => {
      const { txid: parent, vout } = splitOutpoint(outpoint)
      return woc.spentBy(parent, vout, lane).catch(() => null)
    }),
  )
  return spends.some((spend) => spend?.status === 'confirmed' && spend.txid !== txid)
}

/**
 * Call this before coins pay for anything. If payments that spend any of these coins were given up, asks about those
 * payments once more, and throws if one went out after all.
 */
export async function refuseAfterAll(wallet: MasterWallet, coins: ReadonlySet<string>): Promise<void> {
  const given = openUnsent(wallet).filter(({ inputs }) => inputs.some((outpoint) => coins.has(outpoint)))
  const isOut = async ({ txid, inputs }: UnsentRow) =>
    (await wallet.networkHas(txid, 'now')) === true && !(await isRuledOut(wallet, txid, inputs, 'now'))
  const known = await Promise.all(given.map(isOut))
  const out = new Set(given.flatMap(({ txid }, place) => (known[place] ? [txid] : [])))
  if (out.size === 0) return
  followAfterAll(wallet, out)
  throw new Failure(
    'refused',
    'An earlier payment went out after all, so nothing was sent now. Look at your activity before you pay again.',
  )
}

/** Asks the chain about the newest payments that were given up; returns whether any went out. */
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
