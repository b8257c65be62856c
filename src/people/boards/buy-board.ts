// Buys a board (the chat calls it a server): the network names the price, the wallet pays, and the payment's txid opens it.
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { pause, unixNow } from '#common/clock.ts'
import { codeOf, Failure, isUnpaid, unsureTxidOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { listIn, pick } from '#common/json.ts'
import { as, either, maybe, readAs, record, type Shape, text, words } from '#common/shape.ts'
import { noRoomFor, readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { type PriceAnswer, payNetwork } from '#people/paying/pay-network.ts'
import { checkStillInFront } from '#people/signer.ts'
import { jsonPost, networkAnswerError, type ReaderAnswer, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'

/** Payments whose board was not granted yet, by slug: paid money is never paid again. */
const PAID_KEY = 'quenrix.boards.paid.v1'
/** The network needs a while to see a payment: it is asked again after 2.5, 5, 7.5 seconds and so on. */
const TRIES = 8
const AGAIN_MS = 2_500

interface BoardOrder {
  /** In capitals. */
  slug: string
  name: string
  description: string
}

interface Payment {
  txid: string
  /** To hand it over once more; older notes have none. */
  rawTx?: string
  /** What it pays for, to order it after the app's end; older notes have none. */
  wish?: { address: string; name: string; description: string }
}
const Payment: Shape<Payment> = either(
  record({ txid: words, rawTx: maybe(words), wish: maybe(record({ address: words, name: text, description: text })) }),
  as(words, (txid) => ({ txid })),
)

const allPaid = () => Object.entries((readStoredJson(PAID_KEY) ?? {}) as Record<string, unknown>)

/** The payment made for a board; one that the network never kept is none. */
async function paidFor(slug: string): Promise<Payment | null> {
  const payment = readAs(Payment, new Map(allPaid()).get(slug))
  if (!payment) return null
  const { unsent = [] } = await window.quenrix.wallet.state()
  return unsent.some(({ txid }) => txid === payment.txid) ? null : payment
}

/** Answers whether it is kept. */
const keepPaid = (slug: string, payment: Payment): boolean =>
  writeStoredJson(PAID_KEY, { ...Object.fromEntries(allPaid()), [slug]: payment })

/** One payment opens one board, whichever it was noted for. */
const forgetPaid = (txid: string): boolean =>
  writeStoredJson(PAID_KEY, Object.fromEntries(allPaid().filter(([, paid]) => readAs(Payment, paid)?.txid !== txid)))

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
async function orderPaid(address: string, board: BoardOrder, { txid, rawTx }: Payment): Promise<void> {
  let isRefused = false
  for (let tried = 1; ; tried++) {
    const answer = await order(address, board, txid)
    if (answer.ok) return
    if (answer.status !== 409) {
      // The board may have come meanwhile, and its payment is taken once.
      if (await isOwn(address, board.slug)) return
      const { message } = refused(answer)
      const slug = board.slug.toLowerCase()
      throw new Failure('refused', `${message} Your payment is kept: press Buy again for /${slug}/.`)
    }
    // The app ended before it left, and its coins paid for something else since then.
    if (tried === TRIES && isRefused && (await rawTransaction(txid).catch(() => undefined)) === null) {
      forgetPaid(txid)
      throw new Failure('refused', 'Your payment of before never went out, so nothing is paid yet. Press Buy again.')
    }
    if (tried === TRIES)
      throw new Failure(
        'busy',
        'The network has not seen your payment yet. It is safe: try again in a minute with the same tag.',
      )
    // The app may have ended before it left. However often it is handed over, it pays once.
    if (tried === 1 && rawTx)
      isRefused = await window.quenrix.wallet.radioBroadcast(rawTx).then(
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

/** Whoever paid and did not hear of their board may have it since the app's last start: it is not somebody else's. */
async function isOwn(address: string, slug: string): Promise<boolean> {
  const answer = await readerAnswer('/api/boards').catch(() => null)
  return listIn(answer?.body.boards).some((board) => pick(board, 'slug') === slug && pick(board, 'owner') === address)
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
    throw new Failure('refused', 'The network named no price that can be paid. Nothing was spent.')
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
    payment = await pay(address, board, by.answer, by.price)
  }
  await orderPaid(address, board, payment)
  forgetPaid(payment.txid)
  return { slug, txid: payment.txid }
}

/** Pays; the payment is written down before it leaves, and struck out only when it surely did not. */
async function pay(address: string, board: BoardOrder, answer: PriceAnswer, price: number): Promise<Payment> {
  const { slug, name, description } = board
  const wish = { address, name, description }
  let signed = ''
  try {
    const { txid, rawTx } = await payNetwork(answer, price, { kind: 'board', of: slug, by: address }, [], (payment) => {
      signed = payment.txid
      if (!keepPaid(slug, { ...payment, wish })) throw noRoomFor('your payment')
    })
    const payment = { txid, ...(rawTx && { rawTx }), wish }
    keepPaid(slug, payment)
    return payment
  } catch (error) {
    const unsure = unsureTxidOf(error)
    if (unsure && unsure !== signed) keepPaid(slug, { txid: unsure, wish })
    if (!unsure && signed && isUnpaid(error)) forgetPaid(signed)
    throw error
  }
}

/** Orders the boards that the identity in front has paid for and never got, because the app ended or the network was silent. */
export async function finishBoards(): Promise<void> {
  try {
    for (const [slug] of allPaid()) {
      const payment = await paidFor(slug)
      const { address } = await window.quenrix.wallet.identityAddress()
      if (payment?.wish?.address !== address) continue
      const answer = await order(address, { slug, ...payment.wish }, payment.txid)
      if (answer.ok) forgetPaid(payment.txid)
    }
  } catch {
    // They stay noted, and Buy for the same tag takes them, too.
  }
}
