// Buys a board: the network names the price, the wallet pays, and the payment's txid opens the board.
import { unixNow } from '#common/clock.ts'
import { Failure, unsureTxidOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { readStoredJson, writeStoredJson } from '#common/storage.ts'
import { jsonPost, type ReaderAnswer, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import { type PriceAnswer, payNetwork } from '#ui/pay-network.ts'

/** Payments whose board was not granted yet, by slug: paid money is never paid again. */
const PAID_KEY = 'quenrix.boards.paid.v1'

export interface BoardOrder {
  /** In capitals. */
  slug: string
  name: string
  description: string
}

/** The payment made for a board; one that the network never kept is none. */
async function paidFor(slug: string): Promise<string | null> {
  const txid = pick(readStoredJson(PAID_KEY), slug)
  if (typeof txid !== 'string') return null
  const { unsent = [] } = await window.quenrix.wallet.state()
  return unsent.some((payment) => payment.txid === txid) ? null : txid
}

function keepPaid(slug: string, txid: string | undefined): void {
  const { [slug]: _, ...others } = (readStoredJson(PAID_KEY) ?? {}) as Record<string, string>
  writeStoredJson(PAID_KEY, txid ? { ...others, [slug]: txid } : others)
}

async function order(address: string, { slug, name, description }: BoardOrder, pay: string): Promise<ReaderAnswer> {
  const signed = await window.quenrix.wallet.signRecord({ p: 'morvik-board-buy', slug, a: address, pay, t: unixNow() })
  const { pub, sig, t } = signed
  const body = { pub, sig, t, a: address, slug, name: name.trim(), description: description.trim(), pay }
  return readAnswer(await readerFetchOnce('/api/boards/buy', jsonPost(body)))
}

const refused = (answer: ReaderAnswer): Failure => refusalOf(answer, 'the board was not created')

/** Asks `agree` before anything is paid; gives false when the answer was no. */
export async function buyBoard(
  address: string,
  board: BoardOrder,
  agree: (satoshis: number) => Promise<boolean>,
): Promise<boolean> {
  const { slug } = board
  let txid = await paidFor(slug)
  if (!txid) {
    const answer = await order(address, board, 'balance')
    if (answer.ok) return true
    const { payTo, priceSats } = answer.body
    if (!payTo || priceSats === undefined) throw refused(answer)
    if (!Number.isSafeInteger(priceSats) || Number(priceSats) <= 0)
      throw new Failure('refused', 'The network named no price that can be paid. Nothing was spent.')
    if (!(await agree(Number(priceSats)))) return false
    const paid = await payNetwork(answer.body as PriceAnswer, Number(priceSats)).catch((error) => {
      // It may have gone out all the same.
      const unsure = unsureTxidOf(error)
      if (unsure) keepPaid(slug, unsure)
      throw error
    })
    txid = paid.txid
    keepPaid(slug, txid)
  }
  const granted = await order(address, board, txid)
  if (!granted.ok) {
    const { message } = refused(granted)
    throw new Failure('refused', `${message} Your payment is kept: press Buy again for /${slug.toLowerCase()}/.`)
  }
  keepPaid(slug, undefined)
  return true
}
