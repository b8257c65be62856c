// Buys a board (the chat calls it a server): the network names the price, the wallet pays, and the payment's txid opens it.
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { now, pause, unixNow } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { listIn, pick } from '#common/json.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'
import { ordersOf, type Paid } from '#common/paying/orders.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { count, maybe, type Read, record, text, words } from '#common/shape.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { type PriceAnswer, payNetwork } from '#people/paying/pay-network.ts'
import { checkStillInFront } from '#people/signer.ts'
import { jsonPost, networkAnswerError, type ReaderAnswer, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'

/** The network needs a while to see a payment, so ask it again after 2.5, 5, 7.5 seconds and so on. */
const TRIES = 8
const AGAIN_MS = 2_500

interface BoardOrder {
  /** In capitals. */
  slug: string
  name: string
  description: string
}

/**
 * What is noted with a payment, in case the app is closed before the board is ordered: which board to order, and the payment's bytes, to
 * send them again.
 */
const Wish = record({ address: text, name: text, description: text, price: maybe(count), rawTx: maybe(words) })
type Payment = Paid<Read<typeof Wish>>

/**
 * The orders of boards that are paid, or may be; an order's id is the board's slug. They keep the user from paying for the same board
 * again.
 */
const boards = ordersOf('boards', 'your payment', Wish)

/** The payments made for all boards, or for the board with this slug, without those that the wallet knows to be lost. */
async function payments(slug?: string): Promise<readonly Payment[]> {
  const paid = boards.paid(slug)
  if (paid.length === 0) return []
  const { unsent = [] } = await window.quenrix.wallet.state()
  return paid.filter(({ txid }) => !unsent.some((lost) => lost.txid === txid))
}

const paidFor = async (slug: string): Promise<Payment | undefined> => (await payments(slug))[0]

/**
 * Drops the notes about a payment that has opened a board, and about lost payments for the same board. Other payments for that board, such
 * as one from another phone, are kept: they can still open another board.
 */
async function noteCame({ id, txid }: Payment): Promise<void> {
  boards
    .paid()
    .filter((one) => one.txid === txid)
    .forEach(boards.drop)
  const others = boards.paid(id)
  // The board is here, even if the wallet was locked just now and cannot say which payments were lost.
  const unused = await payments(id).catch(() => others)
  others.filter((one) => !unused.some((other) => other.txid === one.txid)).forEach(boards.drop)
}

async function order(address: string, { slug, name, description }: BoardOrder, pay: string): Promise<ReaderAnswer> {
  const signed = await window.quenrix.wallet.signRecord({ p: 'morvik-board-buy', slug, a: address, pay, t: unixNow() })
  await checkStillInFront(address, pay === 'balance' ? 'nothing was paid' : 'your board has not been ordered yet')
  const { pub, sig, t } = signed
  const body = { pub, sig, t, a: address, slug, name: name.trim(), description: description.trim(), pay }
  const answer = await readAnswer(await readerFetchOnce('/api/boards/buy', jsonPost(body)))
  // A host in front of the network may call anything a success. So unless the answer is clear, look whether the board is there. If not,
  // 409 makes the caller ask again, since the network may list a new board a little later.
  const isPlain = !answer.ok || answer.body.ok === true || answer.body.slug === slug
  if (!isPlain && !(await isOwn(address, slug))) return { ok: false, status: 409, body: {} }
  if (answer.ok) announce('quenrix:boards')
  return answer
}

const refused = (answer: ReaderAnswer): Failure => refusalOf(answer, 'The board was not created.')

/** Why a board cannot be bought any more; null if it can. */
async function whyTaken(slug: string): Promise<string | null> {
  const answer = await readerAnswer(`/api/boards/${slug}/available`)
  if (!answer.ok) throw networkAnswerError(answer)
  return answer.body.available === true ? null : String(answer.body.reason || `/${slug}/ is taken`)
}

/** Orders a board with a payment that was already made, and asks again until the network has seen that payment. */
async function orderPaid(address: string, board: BoardOrder, payment: Payment): Promise<ReaderAnswer> {
  const { txid, said } = payment
  let isRefused = false
  for (let tried = 1; ; tried++) {
    const answer = await order(address, board, txid)
    if (answer.status !== 409) return answer
    // The app was closed before the payment left, and its coins have paid for something else since.
    if (tried === TRIES && isRefused && (await rawTransaction(txid).catch(() => undefined)) === null) {
      boards.drop(payment)
      throw new Failure('refused', 'Your earlier payment never went out, so nothing is paid yet. Press Buy again.')
    }
    if (tried === TRIES)
      throw new Failure(
        'busy',
        'The network has not seen your payment yet. It is safe: try again in a minute with the same tag.',
      )
    // The app may have been closed before the payment left. Sending it again is safe: it is the same payment.
    if (tried === 1 && said.rawTx)
      isRefused = await window.quenrix.wallet.radioBroadcast(said.rawTx).then(
        () => false,
        (error) => codeOf(error) === 'refused',
      )
    await pause(AGAIN_MS * tried)
  }
}

/** Opens a board with the payment made for it. Throws if the board does not come; the payment is kept then. */
async function openPaid(address: string, board: BoardOrder, payment: Payment): Promise<void> {
  const answer = await orderPaid(address, board, payment)
  if (answer.ok) return noteCame(payment)
  const owner = await ownerOf(board.slug)
  // The user got the board in the meantime, perhaps through a payment from another phone. This payment can then open another board.
  if (owner === address) return
  const next =
    owner && payment.said.price
      ? 'Quenrix offers it for the next board you buy at that price'
      : `press Buy again for /${board.slug.toLowerCase()}/`
  throw new Failure('refused', `${refused(answer).message} Your payment is kept: ${next}.`)
}

/** Opens a board with a payment that was made for another one; returns whether the network took it. */
async function openSpare(address: string, board: BoardOrder, spare: Payment): Promise<boolean> {
  // The network may not have seen a new payment yet, so wait for it. Don't wait for a payment that is more than a day old.
  const isNew = !isPastWish(spare.at)
  const answer = await (isNew ? orderPaid(address, board, spare) : order(address, board, spare.txid))
  if (answer.ok) await noteCame(spare)
  else if (isNew && refused(answer).code === 'busy')
    throw new Failure(
      'busy',
      'The network did not say whether your earlier payment opens this board. Nothing was paid now: try again in a minute.',
    )
  return answer.ok
}

interface Offer {
  answer: PriceAnswer
  price: number
}

/** The address of a board's owner; undefined if it has none, or if the network does not say. */
async function ownerOf(slug: string): Promise<unknown> {
  const answer = await readerAnswer('/api/boards').catch(() => null)
  const board = listIn(answer?.body.boards).find((one) => pick(one, 'slug') === slug)
  return pick(board, 'owner')
}

/** Whether the user has this board already. After a payment without an answer, the app's next start may have opened it. */
const isOwn = async (address: string, slug: string): Promise<boolean> => (await ownerOf(slug)) === address

/** From four letters on, boards cost the same. */
const lettersOf = (slug: string): number => Math.min(4, slug.length)

/** Whether two boards probably cost the same in dollars. The price of BSV may have moved since the first one was paid. */
const costAlike = (one: Offered, other: Offered): boolean =>
  isSameMoney(one.price, other.price) ||
  (lettersOf(one.slug) === lettersOf(other.slug) && one.price < other.price * 2 && other.price < one.price * 2)

interface Offered {
  slug: string
  price: number
}

/** Finds payments that can pay for this board: the user made them for boards of the same price, which are taken by now. */
async function sparesFor(address: string, wanted: Offered): Promise<Payment[]> {
  const spares: Payment[] = []
  for (const payment of await payments()) {
    const { id, said } = payment
    if (said.address !== address || !said.price || !costAlike({ slug: id, price: said.price }, wanted)) continue
    // Ask whether the board is taken, because the list of boards may show its new owner only later.
    if (await whyTaken(id)) spares.push(payment)
  }
  return spares
}

/** What an available board costs; null if the user has it already, or the network has just given it to them for nothing. */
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
  // A board that is taken must not be paid for, even if the network names a price.
  const taken = await whyTaken(board.slug)
  if (taken) throw new Failure('refused', taken)
  return { answer: answer.body as PriceAnswer, price }
}

interface BoughtBoard {
  slug: string
  /** Missing if nothing had to be paid. */
  txid?: string
}

/**
 * Buys a board. Calls `agree` with the price before anything is paid, and returns null if the answer is no. If the board does not come, its
 * payment is kept, and the next call for the same slug uses that payment instead of paying again.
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
    // The question may have been open for a long time, so everything is checked again before anything is paid.
    agreed = offer.price
  }
}

const payAndOrder = onePurchase(finish, ([, { slug }]) => slug)

/** Buys with an earlier payment, or pays what an offer asks. Returns null if the earlier payment turns out never to have left. */
async function finish(address: string, board: BoardOrder, by: Payment | Offer): Promise<BoughtBoard | null> {
  const { slug } = board
  let payment = await paidFor(slug)
  if (!payment) {
    // The payment's note was dropped in the meantime: either the board is here, or nothing was paid.
    if ('txid' in by) return (await order(address, board, by.txid)).ok ? { slug, txid: by.txid } : null
    for (const spare of await sparesFor(address, { slug, price: by.price }))
      if (await openSpare(address, board, spare)) return { slug, txid: spare.txid }
    payment = await pay(address, board, by)
  }
  await openPaid(address, board, payment)
  return { slug, txid: payment.txid }
}

const pay = (address: string, { slug, name, description }: BoardOrder, { answer, price }: Offer): Promise<Payment> => {
  const said: Payment['said'] = { address, name, description, price }
  return boards.buy({ id: slug, at: now(), said }, (onSigned) =>
    payNetwork(answer, price, { kind: 'board', of: slug, by: address }, [], (payment) => {
      // Set this first: `onSigned` writes the order down.
      said.rawTx = payment.rawTx
      onSigned(payment)
    }),
  )
}

/** Orders the boards that the identity in front has paid for but never got, because the app was closed or the network did not answer. */
export async function finishBoards(): Promise<void> {
  try {
    for (const payment of await payments()) {
      const { address } = await window.quenrix.wallet.identityAddress()
      if (payment.said.address !== address) continue
      const answer = await order(address, { slug: payment.id, ...payment.said }, payment.txid)
      if (answer.ok) await noteCame(payment)
    }
  } catch {
    // The notes of these payments stay, so pressing Buy for the same tag uses them, too.
  }
}
