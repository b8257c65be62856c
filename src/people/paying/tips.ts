// Tips: most goes to the author or person, a little to the network.
import { recordScript } from '#chain/scripts/records/write.ts'
import { unixHere, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { SAME_WISH_S } from '#common/same-wish.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { SendRequest } from '#common/types/payments.ts'
import { readerAnswer, refusalOf } from '#reader/answer.ts'
import { checkStillInFront, currentSigner } from '../signer.ts'
import { onePurchase } from './one-purchase.ts'
import { type KeptPaid, payKept, payNoted } from './pay-kept.ts'
import { agreeToTip, type TipPayee, type Tipped } from './tip-payees.ts'

/** The amounts offered, in satoshis. */
export const TIP_AMOUNTS = [1_000, 5_000, 25_000, 100_000] as const

/** The miners are paid for its bytes, on top of the tip. */
const RECORD_MAX_LENGTH = 5_000

interface PaidTip extends KeptPaid {
  paid: number
}

function payeesIn(outputs: readonly unknown[]): TipPayee[] {
  return outputs.flatMap((output) => {
    const to = pick(output, 'to')
    const sats = pick(output, 'sats')
    return typeof to === 'string' && to !== '' && typeof sats === 'number' && sats > 0 ? [{ to, satoshis: sats }] : []
  })
}

interface OpenTip {
  /** Who tips whom, how much. */
  id: string
  /** Unix seconds, by this device. */
  at: number
  paid: number
  request: SendRequest
}

const isOpenTip = (entry: unknown): entry is OpenTip =>
  typeof pick(entry, 'id') === 'string' &&
  typeof pick(entry, 'paid') === 'number' &&
  unixHere() - Number(pick(entry, 'at')) < SAME_WISH_S

/** Tips whose answer was lost. Signed anew each would be another payment: pressed again, the very same one goes out. */
const openTips = storedList('quenrix.tips.open.v1', isOpenTip)

const tip = onePurchase(pay)

async function pay(tipped: Tipped, sats: number, app: string): Promise<PaidTip> {
  const pressed = Math.floor(sats)
  const signer = await currentSigner()
  const path = quotePath(tipped)
  const idOf = (address?: string) => JSON.stringify([address, path, pressed, app])
  const own = idOf(signer?.address)
  const known = openTips.all().find((one) => one.id === own) ?? (await begunByAnother(idOf))
  const id = known?.id ?? own
  const forget = () => openTips.drop((one) => one.id === id)
  const open = known ?? {
    id,
    at: unixHere(),
    ...(await signTip(tipped, pressed, app)),
  }
  await checkStillInFront(signer?.address)
  forget()
  openTips.mustAdd(open, 'your tip')
  return { ...(await payNoted(() => payKept(open.request), forget)), paid: open.paid }
}

/** The same tip, begun with another of the user's wallets: it signed the tip, so it pays. */
async function begunByAnother(idOf: (address: string) => string): Promise<OpenTip | undefined> {
  const open = openTips.all()
  if (open.length === 0) return undefined
  for (const { identityAddress, sourceId } of await window.quenrix.wallet.identities()) {
    const known = open.find(({ id }) => id === idOf(identityAddress))
    if (known) return { ...known, request: { ...known.request, fromSourceIds: [sourceId] } }
  }
  return undefined
}

/** What is to be paid for a tip, with its signed record. */
async function signTip(tipped: Tipped, pressed: number, app: string): Promise<Pick<OpenTip, 'paid' | 'request'>> {
  const answer = await readerAnswer(`${quotePath(tipped)}?sats=${pressed}`)
  const { outputs, record } = answer.body
  if (!answer.ok || !Array.isArray(outputs) || typeof record !== 'object' || record === null)
    throw refusalOf(answer, `the reader answered ${answer.status}`)
  const payees = payeesIn(outputs)
  const [first, ...others] = payees
  const paid = payees.reduce((sum, { satoshis }) => sum + satoshis, 0)
  if (!first) throw new Failure('refused', 'The network did not say whom to pay. Nothing was spent.')
  // The reader names amounts and record: pay no more than was pressed, and sign nothing but a tip.
  if (paid > pressed) throw new Failure('refused', 'The network asked for more than that tip. Nothing was spent.')
  if (pick(record, 'p') !== 'morvik-tip' || JSON.stringify(record).length > RECORD_MAX_LENGTH)
    throw new Failure('refused', 'The network answered with something other than a tip. Nothing was spent.')
  await agreeToTip(tipped, payees)

  const signed = await window.quenrix.wallet.signRecord({ ...record, p: 'morvik-tip', t: unixNow(), app })
  const note = { lockingScriptHex: recordScript('morvik-tip', signed), satoshis: 0 }
  return { paid, request: { ...first, extraOutputs: [...others, note] } }
}

const quotePath = (tipped: Tipped): string =>
  'post' in tipped
    ? `/api/tip/quote/${encodeURIComponent(tipped.post)}`
    : `/api/tip/quote-to/${encodeURIComponent(tipped.person)}`

/** Tips the author of a post, by its txid. */
export const tipPost = (post: string, sats: number, app = 'quenrix-wallet'): Promise<PaidTip> =>
  tip({ post }, sats, app)

/** Tips somebody by address or handle. */
export const tipPerson = (person: string, sats: number, app = 'quenrix-wallet'): Promise<PaidTip> =>
  tip({ person }, sats, app)
