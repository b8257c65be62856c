// Answers requests that sites on chain send to the market. Nothing is written on chain or paid until the user has
// agreed.
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { Failure } from '#common/errors.ts'
import { readListingsOf } from '../reading.ts'
import { type Answering, type Args, type AskUser, myAddress, textIn } from './asking.ts'
import { acceptForSite, bidForSite, buyForSite, offerForSite } from './buy-for-site.ts'
import { shippingForSite, stepForSite } from './orders-for-site.ts'
import { delistForSite, sellForSite, shopForSite } from './sell-for-site.ts'

/**
 * Counted per listing in the answer, not for the whole answer.
 */
const PICTURES_MAX = 4

/**
 * Answers without asking the user, since it only reads a seller's listings.
 */
const itemsForSite: Answering = async (args) => {
  const seller = textIn(args, 'seller').trim()
  if (!looksLikeAddress(seller)) throw new Failure('invalid', 'That is not a seller.')
  const listings = (await readListingsOf(seller)).filter(({ active }) => active)
  // `left` defaults to null, so a listing without a count still has the field in its answer.
  return {
    listings: listings.map(({ txid, title, price, currency, kind, imgs, left = null }) => ({
      txid,
      title,
      price,
      currency,
      kind,
      imgs: imgs.slice(0, PICTURES_MAX),
      left,
    })),
  }
}

/**
 * The keys are the request types that sites send, so renaming one breaks the sites that use it.
 * The handlers for `market-me`, `market-items` and `market-shipping` don't use `ask`; the others
 * call `requireYes` before they write or pay.
 */
const ANSWERS: Readonly<Record<string, Answering>> = {
  'market-me': async () => ({ address: await myAddress() }),
  'market-sell': sellForSite,
  'market-buy': buyForSite,
  'market-offer': offerForSite,
  'market-accept': acceptForSite,
  'market-bid': bidForSite,
  'market-delist': delistForSite,
  'market-step': stepForSite,
  'market-shop': shopForSite,
  'market-items': itemsForSite,
  'market-shipping': shippingForSite,
}

export async function marketAsk(request: Args, ask: AskUser): Promise<object> {
  const type = textIn(request, 'type')
  // A plain lookup would also find inherited names: "constructor" would give a function that is no
  // handler. `hasOwn` turns such a type into the same failure as an unknown one.
  const answer = Object.hasOwn(ANSWERS, type) ? ANSWERS[type] : undefined
  if (!answer) throw new Failure('invalid', 'The Market asked for something Quenrix does not do.')
  return answer(request, ask)
}
