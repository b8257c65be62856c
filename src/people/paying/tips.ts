// Tips: most goes to the author or person, a little to the network.
import { recordScript } from '#chain/scripts/records/write.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { type Order, ordersOf } from '#common/paying/orders.ts'
import { anything, count, record, type Shape } from '#common/shape.ts'
import type { SendRequest } from '#common/types/payments.ts'
import { readerAnswer, refusalOf } from '#reader/answer.ts'
import { checkStillInFront } from '../signer.ts'
import { oneOrder, orderId, type Press } from './one-purchase.ts'
import { type KeptPaid, payKept } from './pay-kept.ts'
import { agreeToTip, type TipPayee, type Tipped } from './tip-payees.ts'

/** The amounts offered, in satoshis. */
export const TIP_AMOUNTS = [1_000, 5_000, 25_000, 100_000] as const

/** In characters. The user pays the miners for the size of the record, on top of the tip. */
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

interface Signed {
  paid: number
  request: SendRequest
}

/**
 * Tips that were begun, and may or may not have gone out. Signing a tip again would make another payment, so a second press sends the one
 * noted here.
 */
const tips = ordersOf<Signed>('tips', 'your tip', record({ paid: count, request: anything as Shape<SendRequest> }))

type Wish = [tipped: Tipped, sats: number, app: string]

const nameOf = ([tipped, ...rest]: Wish): unknown => [quotePath(tipped), ...rest]

const tip = oneOrder(pay, nameOf)

async function pay({ id, by }: Press, ...wish: Wish): Promise<PaidTip> {
  const open = (await begunByAnother(id, nameOf(wish))) ?? (await tips.of(id, () => signTip(...wish)))
  await checkStillInFront(by)
  const { paid, request } = open.said
  return { ...(await tips.pay(open, () => payKept(request))), paid }
}

/**
 * If another of the user's wallets began the same tip, and nobody knows how that ended, returns that tip. The wallet that signed it pays
 * for it.
 */
async function begunByAnother(own: string, wish: unknown): Promise<Order<Signed> | undefined> {
  if (tips.open().length === 0 || tips.open(own).length > 0) return undefined
  for (const { identityAddress, sourceId } of await window.quenrix.wallet.identities()) {
    const [known] = tips.open(orderId(identityAddress, wish))
    if (known)
      return { ...known, said: { ...known.said, request: { ...known.said.request, fromSourceIds: [sourceId] } } }
  }
  return undefined
}

/** Asks the reader whom the tip pays, checks that, and signs the tip's record. */
async function signTip(tipped: Tipped, pressed: number, app: string): Promise<Signed> {
  const answer = await readerAnswer(`${quotePath(tipped)}?sats=${pressed}`)
  const { outputs, record } = answer.body
  if (!answer.ok || !Array.isArray(outputs) || typeof record !== 'object' || record === null)
    throw refusalOf(answer, `the reader answered ${answer.status}`)
  const payees = payeesIn(outputs)
  const [first, ...others] = payees
  const paid = payees.reduce((sum, { satoshis }) => sum + satoshis, 0)
  if (!first) throw new Failure('refused', 'The network did not say whom to pay. Nothing was spent.')
  // The reader chooses the amounts and the record: pay no more than the user chose, and sign nothing but a tip.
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
  tip({ post }, Math.floor(sats), app)

/** Tips somebody by address, handle or number. */
export const tipPerson = (person: string, sats: number, app = 'quenrix-wallet'): Promise<PaidTip> =>
  tip({ person }, Math.floor(sats), app)
