// Buys a board, which the chat calls a server. The network names a price, the wallet pays, and the payment's txid then
// opens the board.
import { wentOut } from '#chain/tx/raw-transaction.ts'
import { now, pause, unixNow } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { listIn, pick } from '#common/json.ts'
import { ordersOf, type Paid, signedAt } from '#common/paying/orders.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { maybe, type Read, record, text, words } from '#common/shape.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { type PriceAnswer, payNetwork } from '#people/paying/pay-network.ts'
import { checkStillInFront } from '#people/signer.ts'
import {
  jsonPost,
  networkAnswerError,
  type ReaderAnswer,
  readAnswer,
  readerAnswer,
  reasonIn,
  refusalOf,
} from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'

/**
 * How many times to ask whether the network has seen a payment. Each wait is 2.5 seconds longer than the one before.
 */
const TRIES = 8
const AGAIN_MS = 2_500

interface BoardOrder {
  /** The board's short name, in capitals. */
  slug: string
  name: string
  description: string
}

/** What to store with a payment, so that the app can still finish the purchase if it was closed too early. */
const Wish = record({ address: text, name: text, description: text, rawTx: maybe(words) })
type Payment = Paid<Read<typeof Wish>>

/**
 * Stores the payments for boards, so that the user never pays for the same board twice. The id of an order is the
 * board's short name.
 */
const boards = ordersOf('boards', 'your payment', Wish)

/** Returns the stored payments, for all boards or for one. Leaves out payments that never went out. */
async function payments(slug?: string): Promise<readonly Payment[]> {
  const paid = boards.paid(slug)
  if (paid.length === 0) return []
  const { unsent = [] } = await window.quenrix.wallet.state()
  return paid.filter(({ txid }) => !unsent.some((lost) => lost.txid === txid))
}

/** Returns the payments that this address made for a board. */
const paidFor = async (address: string, slug: string): Promise<readonly Payment[]> =>
  (await payments(slug)).filter(({ said }) => said.address === address)

/** Forgets the payments for a board that the user has now. */
const noteCame = ({ id }: Payment): void => boards.paid(id).forEach(boards.drop)

async function order(address: string, { slug, name, description }: BoardOrder, pay: string): Promise<ReaderAnswer> {
  const signed = await window.quenrix.wallet.signRecord({ p: 'morvik-board-buy', slug, a: address, pay, t: unixNow() })
  await checkStillInFront(address, pay === 'balance' ? 'nothing was paid' : 'your board has not been ordered yet')
  const { pub, sig, t } = signed
  const body = { pub, sig, t, a: address, slug, name: name.trim(), description: description.trim(), pay }
  const answer = await readAnswer(await readerFetchOnce('/api/boards/buy', jsonPost(body)))
  // A server between the app and the network may call anything a success. If the answer is unclear, check whether the
  // user has the board. If not, return a 409, so that `orderPaid` asks again.
  const isPlain = !answer.ok || answer.body.ok === true || answer.body.slug === slug
  if (!isPlain && !(await isOwn(address, slug))) return { ok: false, status: 409, body: {} }
  if (answer.ok) announce('quenrix:boards')
  return answer
}

const refused = (answer: ReaderAnswer): Failure => refusalOf(answer, 'The board was not created.')

/** Returns why nobody can buy this board now, or null if it is free. */
async function whyTaken(slug: string): Promise<string | null> {
  const answer = await readerAnswer(`/api/boards/${slug}/available`)
  if (!answer.ok) throw networkAnswerError(answer)
  return answer.body.available === true ? null : String(answer.body.reason || `/${slug}/ is taken`)
}

/**
 * Orders a board with a payment that was already made. Asks up to eight times, until the network has seen the payment.
 */
async function orderPaid(address: string, board: BoardOrder, payment: Payment): Promise<ReaderAnswer> {
  const { txid, said } = payment
  let isRefused = false
  for (let tried = 1; ; tried++) {
    const answer = await order(address, board, txid)
    if (answer.status !== 409) return answer
    // The payment never went out, and now it is refused: its coins were probably spent on something else.
    if (tried === TRIES && isRefused && (await wentOut(txid, signedAt(payment))) === false) {
      boards.drop(payment)
      throw new Failure('refused', 'Your earlier payment never went out, so nothing is paid yet. Press Buy again.')
    }
    if (tried === TRIES)
      throw new Failure(
        'busy',
        'The network has not seen your payment yet. It is safe: try again in a minute with the same tag.',
      )
    // If the app was closed too early, the payment may never have gone out. Send it again: it is the same payment, so
    // nothing is paid twice.
    if (tried === 1 && said.rawTx)
      isRefused = await window.quenrix.wallet.radioBroadcast(said.rawTx).then(
        () => false,
        (error) => codeOf(error) === 'refused',
      )
    await pause(AGAIN_MS * tried)
  }
}

/**
 * Whether the network itself says that this payment does not buy the board: it gives a reason, or asks for the price
 * again. A server that is down or busy, or a host in front of the network, does neither.
 */
const isTurnedDown = (answer: ReaderAnswer): boolean =>
  refused(answer).code === 'refused' && (reasonIn(answer) !== '' || answer.body.priceSats !== undefined)

/**
 * Orders a board with the payment that was made for it. Returns false if the network turned that payment down at least
 * a day after it was made, and nobody has the board: the user may then pay again. Throws if the user does not have the
 * board for another reason. The payment is kept in both cases, unless it never went out.
 */
async function openPaid(address: string, board: BoardOrder, payment: Payment): Promise<boolean> {
  const answer = await orderPaid(address, board, payment)
  const owner = answer.ok ? address : await ownerOf(board.slug)
  if (owner === address) {
    noteCame(payment)
    return true
  }
  if (!owner && isPastWish(payment.at) && isTurnedDown(answer)) return false
  const next = owner
    ? 'Somebody else was first. If your activity shows your payment, ask the people who run the network to send it back.'
    : `Your payment is kept: press Buy again for /${board.slug.toLowerCase()}/.`
  throw new Failure('refused', `${refused(answer).message} ${next}`)
}

interface Offer {
  answer: PriceAnswer
  price: number
  /** The txids of earlier payments that were turned down. The user knows of them, and pays again. */
  turnedDown: readonly string[]
}

/** The address of a board's owner; null or undefined if it has none, or if the network does not say. */
async function ownerOf(slug: string): Promise<unknown> {
  const answer = await readerAnswer('/api/boards').catch(() => null)
  const board = listIn(answer?.body.boards).find((one) => pick(one, 'slug') === slug)
  return pick(board, 'owner')
}

/** Whether the board belongs to this address. */
const isOwn = async (address: string, slug: string): Promise<boolean> => (await ownerOf(slug)) === address

/** Returns the price of a board; null if the user has it already, or got it for free just now. */
async function offerOf(address: string, board: BoardOrder): Promise<Omit<Offer, 'turnedDown'> | null> {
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
  // The network may name a price for a board that is taken. Don't pay it.
  const taken = await whyTaken(board.slug)
  if (taken && (await isOwn(address, board.slug))) return null
  if (taken) throw new Failure('refused', taken)
  // The other wallet's payment can still open the board, so don't let the user pay twice. After a day, this one may
  // pay.
  if ((await payments(board.slug)).some(({ at, said }) => said.address !== address && !isPastWish(at)))
    throw new Failure(
      'refused',
      `Another of your wallets may have paid for /${board.slug.toLowerCase()}/ already, so nothing was paid now. Switch to that wallet and press Buy again.`,
    )
  return { answer: answer.body as PriceAnswer, price }
}

interface BoughtBoard {
  slug: string
  /** The payment's txid; not set if nothing had to be paid. */
  txid?: string
}

const PAID_IN_VAIN = 'The network did not accept your earlier payment for this board. If you go on, you pay again.'

/**
 * Buys a board. If it is not paid for yet, calls `agree` with the price first, and returns null if the user declines.
 * If the purchase fails after the payment, the next call uses that payment, instead of paying again. If the network
 * still turns it down a day later, `agree` also gets a sentence that says so. Show it next to the price.
 */
export async function buyBoard(
  address: string,
  board: BoardOrder,
  agree: (satoshis: number, warning: string) => Promise<boolean>,
): Promise<BoughtBoard | null> {
  const { slug } = board
  let agreed: Pick<Offer, 'price' | 'turnedDown'> = { price: 0, turnedDown: [] }
  for (;;) {
    const [before] = await paidFor(address, slug)
    const finished = before && (await payAndOrder(address, board, before))
    if (finished) return finished
    const left = await paidFor(address, slug)
    const turnedDown = left.filter(({ at }) => isPastWish(at)).map(({ txid }) => txid)
    const offer = await offerOf(address, board)
    if (!offer) return { slug }
    if (offer.price <= agreed.price && turnedDown.every((txid) => agreed.turnedDown.includes(txid))) {
      const bought = await payAndOrder(address, board, { ...offer, turnedDown })
      if (bought) return bought
      continue
    }
    if (!(await agree(offer.price, turnedDown.length > 0 ? PAID_IN_VAIN : ''))) return null
    // The user may have taken long to answer. Check everything again, and only then pay.
    agreed = { price: offer.price, turnedDown }
  }
}

const payAndOrder = onePurchase(finish, ([, { slug }]) => slug)

/**
 * Buys a board with an earlier payment, or with a new one. Returns null if no earlier payment can buy it any more, and
 * the user has not agreed to pay again.
 */
async function finish(address: string, board: BoardOrder, by: Payment | Offer): Promise<BoughtBoard | null> {
  const { slug } = board
  const before = await paidFor(address, slug)
  for (const payment of before) if (await openPaid(address, board, payment)) return { slug, txid: payment.txid }
  if ('txid' in by) {
    if (before.some(({ txid }) => txid === by.txid)) return null
    // The earlier payment no longer counts. Either it has bought the board by now, or it never went out.
    return (await order(address, board, by.txid)).ok ? { slug, txid: by.txid } : null
  }
  const isKnown = ({ txid }: Payment) => by.turnedDown.includes(txid)
  if (!before.every(isKnown)) return null
  // An earlier press may have bought the board since the last look. By now, no payment is noted for it any more.
  if (await whyTaken(slug)) return null
  let payment = await pay(address, board, by)
  // The wallet may only have said that an earlier, equal payment went out. After that, it pays again.
  if (isKnown(payment)) payment = await pay(address, board, by)
  if (isKnown(payment))
    throw new Failure(
      'busy',
      'Your wallet is still busy with an earlier payment. Nothing was paid now: try again soon.',
    )
  return (await openPaid(address, board, payment)) ? { slug, txid: payment.txid } : null
}

const pay = (address: string, { slug, name, description }: BoardOrder, { answer, price }: Offer): Promise<Payment> => {
  const said: Payment['said'] = { address, name, description }
  const called = `the board /${slug.toLowerCase()}/`
  return boards.buy({ id: slug, at: now(), said }, (onSigned) =>
    payNetwork(answer, price, { kind: 'board', of: slug, by: address, called }, [], (payment) => {
      // Set this before the call below, which stores the order.
      said.rawTx = payment.rawTx
      onSigned(payment)
    }),
  )
}

/** Finishes purchases of the active identity that were paid for, but then interrupted. */
export async function finishBoards(): Promise<void> {
  try {
    for (const payment of await payments()) {
      const { address } = await window.quenrix.wallet.identityAddress()
      if (payment.said.address !== address) continue
      const answer = await order(address, { slug: payment.id, ...payment.said }, payment.txid)
      if (answer.ok) noteCame(payment)
    }
  } catch {
    // The payments stay stored. They are used when the wallet is next opened, or when the user presses "Buy" again.
  }
}
