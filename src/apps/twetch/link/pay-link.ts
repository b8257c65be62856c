// Links a Twetch account whose keys are elsewhere: the account makes a small payment to the wallet. The amount is
// worked out from the link.
import { utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { count, orNull, readAs, record, TXID, text, words } from '#common/shape.ts'
import { readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'
import { assertTwetchLink, rememberTwetchLink } from '#people/twetch/links.ts'
import { askReader } from '#reader/answer.ts'

/** Must not change: the reader uses the same label to work out the amount. */
const LABEL = 'quenrix-twetch-pay'
const GOOD_FOR_SECONDS = 86_400

export interface LinkPaymentPlan {
  /** Twetch user number. */
  user: number
  name: string | null
  /** The account's address, which must pay. */
  account: string
  /** Unix seconds. */
  asked: number
  sats: number
  /** Where the payment goes. */
  to: string
  identity: string
}

/** The amount that proves this link: from 500 to 999 satoshis. */
export function payLinkAmount(identity: string, user: number, asked: number): number {
  const hash = sha256(utf8([LABEL, identity, Math.floor(user), Math.floor(asked)].join('|')))
  return 500 + (new DataView(hash.buffer, hash.byteOffset).getUint32(0) % 500)
}

const planKey = (identity: string) => `twetch.paylink.v1:${identity}`

const Plan = record({
  user: count,
  name: orNull(text),
  account: text,
  asked: count,
  sats: count,
  to: text,
  identity: text,
})

/** The payment asked for within the last day, or null. */
export function pendingPayLink(identity: string): LinkPaymentPlan | null {
  const plan = readAs(Plan, readStoredJson(planKey(identity)))
  return plan && unixNow() - plan.asked < GOOD_FOR_SECONDS ? plan : null
}

function savePendingPayLink(identity: string, plan: LinkPaymentPlan | null): void {
  if (plan) writeStoredJson(planKey(identity), plan)
  else writeStored(planKey(identity), null)
}

export const clearPendingPayLink = (identity: string): void => savePendingPayLink(identity, null)

/** Decides how much the Twetch account must pay, and to which address. This plan is kept for a day. */
export async function askLinkPayment(twetchUser: number): Promise<LinkPaymentPlan> {
  const { wallet } = window.quenrix
  const user = Math.floor(twetchUser)
  const { address: identity } = await wallet.identityAddress()
  const Key = record({ account: words, name: orNull(words) })
  const { account, name } = await askReader(`/api/twetch/key/${user}`, Key, { cache: 'no-store' })
  const { settings } = await wallet.state()
  const { address: to } = await wallet.receiveAddress(settings.identitySourceId)
  const asked = unixNow()
  const sats = payLinkAmount(identity, user, asked)
  const plan = { user, name, account, asked, sats, to, identity }
  savePendingPayLink(identity, plan)
  return plan
}

/** Returns the txid of the payment; null if the reader has not seen it yet, or gave no answer. */
export async function findLinkPayment({ to, sats, account }: LinkPaymentPlan): Promise<string | null> {
  const query = new URLSearchParams({ to, sats: String(sats), account })
  const seen = askReader(`/api/twetch/link-pay?${query}`, record({ txid: TXID }), { cache: 'no-store' })
  return seen.then(({ txid }) => txid).catch(() => null)
}

/** Proves that the address that was paid belongs to the identity. The identity's own address needs no proof. */
async function proofOf({ to, identity }: LinkPaymentPlan, t: number): Promise<{ toProof?: string }> {
  if (to === identity) return {}
  const { [to]: toProof } = await window.quenrix.wallet.proveAddresses([to], t)
  if (!toProof) throw new Failure('invalid', 'This wallet could not sign for the address the payment went to.')
  return { toProof }
}

async function readPaidCoins(): Promise<void> {
  const { wallet } = window.quenrix
  const { identitySourceId } = (await wallet.state()).settings
  await wallet.refresh(identitySourceId ? [identitySourceId] : undefined, { coins: 'moved' })
}

/** Posts the link that the payment proves; returns the txid of the record. */
export async function finishLinkPayment(plan: LinkPaymentPlan, paymentTxid: string): Promise<string> {
  const { user, account, asked, sats, to, identity } = plan
  // The amount depends on the identity, so a link that another identity signs would not count.
  if ((await window.quenrix.wallet.identityAddress()).address !== identity)
    throw new Failure('declined', 'You started this link with another wallet. Switch to it to finish the link.')
  const t = unixNow()
  const proof = await proofOf(plan, t)
  await readPaidCoins().catch(() => null)
  const txid = await assertTwetchLink({ user, account, t, asked, sats, to, ...proof, tx: paymentTxid })
  clearPendingPayLink(identity)
  await rememberTwetchLink({ user, account, nft: null, t, txid, via: 'payment' })
  return txid
}
