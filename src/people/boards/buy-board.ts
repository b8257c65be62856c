// Buys a board (the chat calls it a server): the network names the price, the wallet pays, and the payment's txid opens it.
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { now, pause, unixNow } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { listIn, pick } from '#common/json.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'
import { ordersOf, type Paid } from '#common/paying/orders.ts'
import { count, maybe, type Read, record, text, words } from '#common/shape.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { type PriceAnswer, payNetwork } from '#people/paying/pay-network.ts'
import { checkStillInFront } from '#people/signer.ts'
import { jsonPost, networkAnswerError, type ReaderAnswer, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'

/** The network needs a while to see a payment: it is asked again after 2.5, 5, 7.5 seconds and so on. */
const TRIES = 8
const AGAIN_MS = 2_500

interface BoardOrder {
  /** In capitals. */
  slug: string
  name: string
  description: string
}

/** What to order once it is paid, also after the app's end, and the payment itself to hand it over once more. */
const Wish = record({ address: text, name: text, description: text, price: maybe(count), rawTx: maybe(words) })
type Payment = Paid<Read<typeof Wish>>

/** By slug: paid money is never paid again. */
const boards = ordersOf('boards', 'your payment', Wish)

/** The payment made for a board; one that the network never kept is none. */
async function paidFor(slug: string): Promise<Payment | undefined> {
  const paid = boards.paid(slug)
  if (paid.length === 0) return undefined
  const { unsent = [] } = await window.quenrix.wallet.state()
  return paid.find(({ txid }) => !unsent.some((lost) => lost.txid === txid))
}

/** One payment opens one board, whichever it was noted for; and what else was noted for that board is of no use. */
const noteCame = (came: Payment): void =>
  boards
    .paid()
    .filter(({ id, txid }) => id === came.id || txid === came.txid)
    .forEach(boards.drop)

async function order(address: string, { slug, name, description }: BoardOrder, pay: string): Promise<ReaderAnswer> {
  const signed = await window.quenrix.wallet.signRecord({ p: 'morvik-board-buy', slug, a: address, pay, t: unixNow() })
  await checkStillInFront(address, pay === 'balance' ? 'nothing was paid' : 'your board has yet to be ordered')
  const { pub, sig, t } = signed
  const body = { pub, sig, t, a: address, slug, name: name.trim(), description: description.trim(), pay }
  const answer = await readAnswer(await readerFetchOnce('/api/boards/buy', jsonPost(body)))
  // Whatever stands in front of the network may answer everything with a success; and the network may list a new board later.
  const isPlain = !answer.ok || answer.body.ok === true || answer.body.slug === slug
  if (!isPlain && !(await isOwn(address, slug))) return { ok: false, status: 409, body: {} }
  if (answer.ok) announce('quenrix:boards')
  return answer
}

const refused = (answer: ReaderAnswer): Failure => refusalOf(answer, 'The board was not created.')

/** A board of somebody else must not be paid for, whatever the price list says. */
async function checkAvailable(slug: string): Promise<void> {
  const answer = await readerAnswer(`/api/boards/${slug}/available`)
  if (!answer.ok) throw networkAnswerError(answer)
  if (answer.body.available !== true) throw new Failure('refused', String(answer.body.reason || `/${slug}/ is taken`))
}

/** Orders with a payment that is on its way, until the network has seen it. */
async function orderPaid(address: string, board: BoardOrder, payment: Payment): Promise<void> {
  const { txid, said } = payment
  let isRefused = false
  for (let tried = 1; ; tried++) {
    const answer = await order(address, board, txid)
    if (answer.ok) return
    if (answer.status !== 409) {
      // The board may have come meanwhile, and its payment is taken once.
      const owner = await ownerOf(board.slug)
      if (owner === address) return
      const next =
        owner && said.price
          ? 'the network is asked to take it for the next board of that price'
          : `press Buy again for /${board.slug.toLowerCase()}/`
      throw new Failure('refused', `${refused(answer).message} Your payment is kept: ${next}.`)
    }
    // The app ended before it left, and its coins paid for something else since then.
    if (tried === TRIES && isRefused && (await rawTransaction(txid).catch(() => undefined)) === null) {
      boards.drop(payment)
      throw new Failure('refused', 'Your earlier payment never went out, so nothing is paid yet. Press Buy again.')
    }
    if (tried === TRIES)
      throw new Failure(
        'busy',
        'The network has not seen your payment yet. It is safe: try again in a minute with the same tag.',
      )
    // The app may have ended before it left. However often it is handed over, it pays once.
    if (tried === 1 && said.rawTx)
      isRefused = await window.quenrix.wallet.radioBroadcast(said.rawTx).then(
        () => false,
        (error) => codeOf(error) === 'refused',
      )
    await pause(AGAIN_MS * tried)
  }
}

interface Offer {
  answer: PriceAnswer
  price: number
}

/** Nothing while it has none, or nobody says. */
async function ownerOf(slug: string): Promise<unknown> {
  const answer = await readerAnswer('/api/boards').catch(() => null)
  const board = listIn(answer?.body.boards).find((one) => pick(one, 'slug') === slug)
  return pick(board, 'owner')
}

/** Whoever paid and did not hear of their board may have it since the app's last start: it is not somebody else's. */
const isOwn = async (address: string, slug: string): Promise<boolean> => (await ownerOf(slug)) === address

/** From four letters on, boards cost the same. */
const lettersOf = (slug: string): number => Math.min(4, slug.length)

/** Whether two boards cost the same dollars. The price of BSV may have moved since the first one was paid. */
const costAlike = (one: Offered, other: Offered): boolean =>
  isSameMoney(one.price, other.price) ||
  (lettersOf(one.slug) === lettersOf(other.slug) && one.price < other.price * 2 && other.price < one.price * 2)

interface Offered {
  slug: string
  price: number
}

/** What was paid for other boards of that price, which somebody else was first to get. */
async function sparesFor(address: string, wanted: Offered): Promise<Payment[]> {
  const spares: Payment[] = []
  for (const { id, said } of boards.paid()) {
    if (said.address !== address || !said.price || !costAlike({ slug: id, price: said.price }, wanted)) continue
    const owner = await ownerOf(id)
    if (!owner || owner === address) continue
    const payment = await paidFor(id)
    const isKnown = spares.some(({ txid }) => txid === payment?.txid)
    if (payment?.said.address === address && !isKnown) spares.push(payment)
  }
  return spares
}

/** What a free board costs; null when it is the user's already, or the network gave it for nothing. */
async function offerOf(address: string, board: BoardOrder): Promise<Offer | null> {
  const answer = await order(address, board, 'balance')
  if (answer.ok) return null
  const { payTo, priceSats } = answer.body
  if (!payTo || priceSats === undefined) {
    if (await isOwn(address, board.slug)) return null
    throw refused(answer)
  }
  const price = Number(priceSats)
  if (!Number.isSafeInteger(priceSats) || price <= 0)
    throw new Failure('refused', 'The network did not name a valid price. Nothing was spent.')
  await checkAvailable(board.slug)
  return { answer: answer.body as PriceAnswer, price }
}

interface BoughtBoard {
  slug: string
  /** Absent when nothing had to be paid. */
  txid?: string
}

/**
 * Asks `agree` with the price before anything is paid; gives null when the answer was no. A payment whose board did not come is
 * kept, and the next call for the same slug takes it in place of a new one.
 */
export async function buyBoard(
  address: string,
  board: BoardOrder,
  agree: (satoshis: number) => Promise<boolean>,
): Promise<BoughtBoard | null> {
  const { slug } = board
  let agreed = 0
  for (;;) {
    const before = await paidFor(slug)
    const finished = before && (await payAndOrder(address, board, before))
    if (finished) return finished
    const offer = await offerOf(address, board)
    if (!offer) return { slug }
    if (offer.price <= agreed) {
      const bought = await payAndOrder(address, board, offer)
      if (bought) return bought
      continue
    }
    if (!(await agree(offer.price))) return null
    // The question may have stood open for long: all is asked again before anything is paid.
    agreed = offer.price
  }
}

const payAndOrder = onePurchase(finish, ([, { slug }]) => slug)

/** With what was paid before, or for an offer. Gives null when the payment of before turns out never to have left. */
async function finish(address: string, board: BoardOrder, by: Payment | Offer): Promise<BoughtBoard | null> {
  const { slug } = board
  let payment = await paidFor(slug)
  if (!payment) {
    // Its note was struck meanwhile: the board is here, or nothing was paid.
    if ('txid' in by) return (await order(address, board, by.txid)).ok ? { slug, txid: by.txid } : null
    for (const spare of await sparesFor(address, { slug, price: by.price })) {
      if (!(await order(address, board, spare.txid)).ok) continue
      noteCame(spare)
      return { slug, txid: spare.txid }
    }
    payment = await pay(address, board, by)
  }
  await orderPaid(address, board, payment)
  noteCame(payment)
  return { slug, txid: payment.txid }
}

const pay = (address: string, { slug, name, description }: BoardOrder, { answer, price }: Offer): Promise<Payment> => {
  const said: Payment['said'] = { address, name, description, price }
  return boards.buy({ id: slug, at: now(), said }, (onSigned) =>
    payNetwork(answer, price, { kind: 'board', of: slug, by: address }, [], (payment) => {
      // What is said is written down as soon as it is signed.
      said.rawTx = payment.rawTx
      onSigned(payment)
    }),
  )
}

/** Orders the boards that the identity in front has paid for and never got, because the app ended or the network was silent. */
export async function finishBoards(): Promise<void> {
  try {
    for (const { id: slug } of boards.paid()) {
      const payment = await paidFor(slug)
      const { address } = await window.quenrix.wallet.identityAddress()
      if (payment?.said.address !== address) continue
      const answer = await order(address, { slug, ...payment.said }, payment.txid)
      if (answer.ok) noteCame(payment)
    }
  } catch {
    // They stay noted, and Buy for the same tag takes them, too.
  }
}
