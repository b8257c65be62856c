// Lets a site change the state of the user's order, or read its shipping address.
import { Failure } from '#common/errors.ts'
import { phone } from '#phone/phone.ts'
import { shippingFor } from '../buying/shipping.ts'
import { isTxid } from '../listing.ts'
import { type Side, type Step, type StepTaken, takeStep } from '../orders.ts'
import { isEscrowed, type MarketOrder, readListing, readOrder } from '../reading.ts'
import { marketSite } from '../records.ts'
import { bsvText, oneLine, quotedBelow } from '../texts.ts'
import { type Answering, type Args, myAddress, numberIn, requireYes, textIn, titled } from './asking.ts'

/**
 * The longest texts that go into a record. Longer ones are cut, not refused.
 */
const MAX = { tracking: 80, dispute: 1000, review: 2000 } as const

/**
 * Checks only the form of the txid. Whether the order exists, and whose it is, is left to the
 * callers.
 */
async function orderCalled(args: Args): Promise<string> {
  const txid = textIn(args, 'order')
  if (!isTxid(txid)) throw new Failure('invalid', 'That is not an order.')
  return txid
}

/**
 * Names the order in a question. The title is a nicety: if the listing can't be read or has none,
 * the label says "your order", and the step can still go on. The amount and the first 8 characters
 * of the txid are there either way.
 */
async function labelOf({ txid, listing, total }: MarketOrder): Promise<string> {
  const title = listing
    ? await readListing(listing).then(
        (read) => read.listing?.title,
        () => null,
      )
    : null
  return `${title ? titled(title) : 'your order'} (${bsvText(total)}, order ${txid.slice(0, 8)}…)`
}

/**
 * `said` goes into the record, while `text` is only shown. The first paragraph of `text` becomes
 * the title of the question.
 */
interface Asked {
  said: Readonly<Record<string, unknown>>
  text: string
}

/** For each step in an order: the question to the user, and the fields of the record. */
const STEPS: Readonly<Record<Step, (args: Args, label: string, side: Side, inEscrow: boolean) => Asked>> = {
  // Tracking is optional. The question shows it on one line, but the record keeps it as the site
  // sent it, apart from the cut.
  fulfil: (args, label, side, inEscrow) => {
    if (side !== 'seller') throw new Failure('refused', 'Only the seller marks an order shipped.')
    const tracking = textIn(args, 'tracking').slice(0, MAX.tracking)
    const notes = [
      ...(tracking ? [`Tracking: ${oneLine(tracking)}`] : []),
      ...(inEscrow ? ['This signs your side of releasing the escrow to you.'] : []),
    ]
    return { said: { tracking }, text: [`Mark ${label} shipped?`, ...notes].join('\n\n') }
  },
  receive: (_, label, side, inEscrow) => {
    if (side !== 'buyer') throw new Failure('refused', 'Only the buyer says it arrived.')
    const note = inEscrow ? '\n\nThis releases the money in escrow to the seller.' : ''
    return { said: {}, text: `Say ${label} arrived?${note}` }
  },
  // Either side may do this, but only a buyer with money in escrow is told about signing a refund.
  // That sentence joins the last paragraph instead of starting a new one.
  dispute: (args, label, side, inEscrow) => {
    const body = textIn(args, 'body').slice(0, MAX.dispute)
    if (!body.trim()) throw new Failure('invalid', 'Say what went wrong.')
    const signs = inEscrow && side === 'buyer' ? ' It signs your side of refunding the escrow to you.' : ''
    const text = `Say something is wrong with ${label}?${quotedBelow(body)}\n\nThe other side and the arbiters see it.`
    return { said: { body }, text: text + signs }
  },
  // Takes no account of side or escrow, so buyer and seller can both leave one. The rating is
  // rounded before the check: 4.6 counts as 5 and 5.4 too, while 0.4 becomes 0 and is refused,
  // like NaN.
  review: (args, label) => {
    const rating = Math.round(numberIn(args, 'rating'))
    if (!(rating >= 1 && rating <= 5)) throw new Failure('invalid', 'One to five stars.')
    const body = textIn(args, 'body').slice(0, MAX.review)
    const stars = rating === 1 ? '1 star' : `${rating} stars`
    return { said: { rating, body }, text: `Leave ${stars} for ${label}?${quotedBelow(body)}` }
  },
}

/**
 * Looks at own keys only, so "toString" is no step. `stepForSite` relies on this before it calls
 * an entry of the table.
 */
const isStep = (name: string): name is Step => Object.hasOwn(STEPS, name)

/**
 * Tells the user if their signature for the escrow failed. The app does this itself, because it can't trust the site to
 * do so.
 */
function tellTrouble({ escrow }: StepTaken): void {
  // `escrow` may be missing, and only an outcome with a `trouble` field is a failure.
  if (!escrow || !('trouble' in escrow)) return
  // Not waited for, so the site's answer doesn't depend on when the user closes the dialog.
  void phone.dialogs.tell({
    title: 'The money is still in escrow.',
    message: `Your order was updated, but your signature for its money was not accepted: ${escrow.trouble} Open "My orders" in the Market: it is signed again there.`,
  })
}

export const stepForSite: Answering = async (args, ask) => {
  const txid = await orderCalled(args)
  // An order that can't be read and one that isn't known end in the same failure.
  const order = await readOrder(txid).catch(() => null)
  if (!order) throw new Failure('not-found', 'The network does not know that order yet.')
  const me = await myAddress()
  const side = order.buyer === me ? 'buyer' : order.seller === me ? 'seller' : null
  if (!side) throw new Failure('refused', 'That order is not yours.')
  const step = textIn(args, 'step')
  if (!isStep(step)) throw new Failure('invalid', 'That is not something to do with an order.')
  // The entry checks the side and the arguments, and throws before the user is asked anything.
  const { said, text } = STEPS[step](args, await labelOf(order), side, isEscrowed(order))
  await requireYes(ask, text, step === 'receive')
  const taken = await takeStep(order, side, step, said, marketSite)
  tellTrouble(taken)
  // The step has been taken by now, and the user has been told of the trouble. Only for `receive`
  // does the site get a failure instead of the txid, because that step is meant to release the
  // money.
  if (step === 'receive' && taken.escrow && 'trouble' in taken.escrow) throw new Failure('busy', taken.escrow.trouble)
  return { txid: taken.txid }
}

export const shippingForSite: Answering = async (args) => {
  const txid = await orderCalled(args)
  const order = await readOrder(txid)
  // An unknown order gets the same refusal as somebody else's, so the answer doesn't tell a site
  // which of the two it was.
  if (!order || order.seller !== (await myAddress()))
    throw new Failure('refused', 'Only the seller reads the shipping address.')
  return { address: await shippingFor({ txid, buyer: order.buyer }) }
}
