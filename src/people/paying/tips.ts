// Sends tips. Most of the money goes to the person, and a small part to the network.
import { recordScript } from '#chain/scripts/records/write.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { requestSum } from '#common/paying/noted-sum.ts'
import { ordersOf } from '#common/paying/orders.ts'
import { anything, readAs, record, type Shape } from '#common/shape.ts'
import type { SendRequest } from '#common/types/payments.ts'
import { readerAnswer, refusalOf } from '#reader/answer.ts'
import { checkStillInFront } from '../signer.ts'
import { oneOrder, type Press } from './one-purchase.ts'
import { type PaidOnce, payOnce } from './pay-once.ts'

/** Who gets the tip: the author of a post, by its txid, or a person by address, number or name. */
type Tipped = { post: string } | { person: string }

/** The amounts that the user can choose from, in satoshis. */
export const TIP_AMOUNTS = [1_000, 5_000, 25_000, 100_000] as const

/** The maximum size of a tip's record, in characters. The miners' fee depends on it. */
const RECORD_MAX_LENGTH = 5_000

interface PaidTip extends PaidOnce {
  paid: number
}

function payeesIn(outputs: readonly unknown[]): { to: string; satoshis: number }[] {
  return outputs.flatMap((output) => {
    const to = pick(output, 'to')
    const sats = pick(output, 'sats')
    return typeof to === 'string' && to !== '' && typeof sats === 'number' && sats > 0 ? [{ to, satoshis: sats }] : []
  })
}

interface Signed {
  request: SendRequest
}

/**
 * Signed tips that may or may not have been paid. Another try sends the same one, since a newly signed tip would be
 * another payment.
 */
const tips = ordersOf<Signed>('tips', 'your tip', record({ request: anything as Shape<SendRequest> }))

type Wish = [tipped: Tipped, sats: number, app: string]

const tip = oneOrder(pay, ([tipped, ...rest]) => [quotePath(tipped), ...rest])

async function pay({ id, by }: Press, ...wish: Wish): Promise<PaidTip> {
  const open = await tips.of(id, () => signTip(...wish))
  await checkStillInFront(by)
  const { request } = open.said
  const [, pressed] = wish
  // The reader names the amounts. If the tip was noted before, a stranger's wallet file may have brought the note.
  const paid = readAs(requestSum, request)
  if (paid === null || paid > pressed)
    throw new Failure('refused', 'The network asked for more than that tip. Nothing was spent.')
  return { ...(await tips.pay(open, () => payOnce(request))), paid }
}

/**
 * Asks the reader who gets the money, and signs the tip. Nobody checks whom it names: a tip is worth two cents at most.
 */
async function signTip(tipped: Tipped, pressed: number, app: string): Promise<Signed> {
  const answer = await readerAnswer(`${quotePath(tipped)}?sats=${pressed}`)
  const { outputs, record } = answer.body
  if (!answer.ok || !Array.isArray(outputs) || typeof record !== 'object' || record === null)
    throw refusalOf(answer, `the reader answered ${answer.status}`)
  const [first, ...others] = payeesIn(outputs)
  if (!first) throw new Failure('refused', 'The network did not say whom to pay. Nothing was spent.')
  // The reader sends the record. Don't sign anything except a tip.
  if (pick(record, 'p') !== 'morvik-tip' || JSON.stringify(record).length > RECORD_MAX_LENGTH)
    throw new Failure('refused', 'The network answered with something other than a tip. Nothing was spent.')

  const signed = await window.quenrix.wallet.signRecord({ ...record, p: 'morvik-tip', t: unixNow(), app })
  const note = { lockingScriptHex: recordScript('morvik-tip', signed), satoshis: 0 }
  return { request: { ...first, extraOutputs: [...others, note] } }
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
