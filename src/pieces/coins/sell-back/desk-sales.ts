// Sells coins back to the pot of their launch, which holds what the buyers paid. The user's coins first go to the
// house's desk, which then pays for them. Until the desk has paid, this device keeps a note of the sale, so that the
// user gets their money even if an answer is lost or the app is closed.
import { agreeToPayees } from '#chain/payments/known-payees.ts'
import { deadline, pause } from '#common/clock.ts'
import { Failure, isUnpaid, messageOf, unsureTxidOf } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { noRoomFor, writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { checkStillInFront, currentSigner } from '#people/signer.ts'
import { jsonPost, reasonIn } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import type { SellBackQuote } from './quote.ts'

export interface DeskSale {
  /** The coin's token id, or the txid of its launch. */
  launch: string
  /** The coin's token id. */
  token: string
  /** The transaction that took the coins to the desk. */
  transfer: string
  /** That transaction in hex. */
  raw?: string
  payTo: string
  slices: number
  sym: string
  /** The number of coins, in the token's smallest unit. */
  amt: string
  dec: number
  /** It is not certain whether the coins were sent. */
  unsure?: true
  /** The desk's reason if it refused to pay. */
  refused?: string
  /** The user knows that the desk refused. If they sell the same number of coins again, it is a new sale. */
  told?: true
}

const isSale = (value: unknown): value is DeskSale =>
  (['launch', 'token', 'transfer', 'payTo', 'sym', 'amt'] as const).every(
    (name) => typeof pick(value, name) === 'string',
  ) && typeof pick(value, 'slices') === 'number'

/** The sales that are not paid yet. */
export const deskSales = storedList('quenrix.deskSales.v1', isSale, writeNote)

/** Stores a sale, or a change to one that is stored already. Returns false if there is no room for a new one. */
function keep(sale: DeskSale): boolean {
  const isThis = ({ transfer }: DeskSale) => transfer === sale.transfer
  if (!deskSales.all().some(isThis)) return deskSales.add(sale)
  deskSales.replace(isThis, sale)
  return true
}

const ANSWER_MS = 30_000
const NOT_YET = /not confirmed|not on the network|try again/i

/**
 * Asks the desk to pay for a sale. Returns the satoshis that it paid, or null if it has to be asked again. Throws if it
 * refuses.
 */
async function askDesk({ launch, transfer, payTo, slices, raw }: DeskSale): Promise<number | null> {
  const answer = await readerFetchOnce(`/api/launch/${encodeURIComponent(launch)}/sell`, {
    ...jsonPost({ transfer, payTo, slices, ...(raw && { raw }) }),
    signal: deadline(ANSWER_MS),
  }).catch(() => null)
  const said = parseJson((await answer?.text().catch(() => '')) ?? '')
  // Only the desk itself can refuse. After a gateway's error or a broken connection, ask again: the coins are gone
  // already, and the desk may still pay.
  if (!answer || answer.status >= 500 || typeof said !== 'object' || said === null) return null
  if (answer.ok && pick(said, 'ok') === true) return Number(pick(said, 'paid')) || 0
  const error = reasonIn({ body: { ...said } })
  const isRefusal = error !== '' || (answer.ok && pick(said, 'ok') === false)
  if (!isRefusal || NOT_YET.test(error)) return null
  throw new Failure('refused', error || 'The sale did not go through.')
}

interface Patience {
  tries: number
  /** Milliseconds to wait after each try. */
  between: number
}

/**
 * Asks the desk to pay, at most `tries` times. Returns the satoshis that it paid, or null if it has not paid yet. If
 * the desk refuses, notes its reason with the sale and throws.
 */
export async function settle(sale: DeskSale, { tries, between }: Patience): Promise<number | null> {
  const isThis = ({ transfer }: DeskSale) => transfer === sale.transfer
  for (let tried = 0; tried < tries; tried++) {
    try {
      const paid = await askDesk(sale)
      if (paid !== null) {
        deskSales.drop(isThis)
        return paid
      }
    } catch (error) {
      keep({ ...sale, refused: messageOf(error) })
      throw error
    }
    await pause(between)
  }
  return null
}

interface SaleOrder {
  launch: string
  token: string
  sym: string
  dec: number
  quote: SellBackQuote
}

/** Sends the coins of a quote to the desk. Call `settle` next: it asks the desk to pay. */
export async function sendToDesk({ launch, token, sym, dec, quote }: SaleOrder): Promise<DeskSale> {
  const { wallet } = window.quenrix
  // The desk pays to this address. Get the address first: if that fails, no coins have left yet.
  const { address } = await wallet.receiveAddress()
  const { amt, deskAddress, asked } = quote
  await agreeToPayees({
    name: 'house desk',
    keys: [deskAddress],
    title: 'Send the coins to another desk?',
    message: `The network wants your ${sym} at a different address than when you last sold coins. If you have not heard of a change, do not sell yet.`,
  })
  const terms = { launch, token, payTo: address, slices: asked, sym, amt, dec }
  const forget = (transfer: string) => deskSales.drop((sale) => sale.transfer === transfer)
  let signed = ''
  const onSigned = ({ txid }: { txid: string }) => {
    // The wallet has signed the transfer again, so the first version never left.
    if (signed) forget(signed)
    signed = txid
    if (!keep({ ...terms, transfer: txid, unsure: true })) throw noRoomFor('your sale')
  }
  const { txid, rawTx } = await wallet.sendToken({ id: token, amt, dec, to: deskAddress, onSigned }).catch((error) => {
    const transfer = unsureTxidOf(error)
    if (transfer && transfer !== signed) keep({ ...terms, transfer, unsure: true })
    if (isUnpaid(error) && !transfer) forget(signed)
    throw error
  })
  if (!txid) throw new Failure('refused', 'The coins were not sent.')
  const sale = { ...terms, transfer: txid, ...(rawTx && { raw: rawTx }) }
  keep(sale)
  return sale
}

interface Telling {
  patience: Patience
  /** Called once the coins have been sent to the desk. */
  onSent: () => void
  /** What to tell the user once the sale is paid. */
  paidText: (sats: number) => string
  /** What to tell the user if the desk has not paid yet. */
  openText: (sale: DeskSale) => string
}

/**
 * Sells coins back, and returns a message for the user. Pressing the button again while the sale is under way does not
 * sell more. If the desk refuses to pay for coins that it has already got, the failure contains the txid of their
 * transfer (`txidOfBefore`), and the next press sells more coins.
 */
export const sellBackOnce = onePurchase(sellBack, ([{ token, quote }]) => [token, quote.amt])

async function sellBack(order: SaleOrder, { patience, onSent, paidText, openText }: Telling): Promise<string> {
  const { token, quote } = order
  const signer = await currentSigner()
  // If an earlier sale of the same number of coins got no answer, the desk may have those coins already. Ask it to pay
  // for them before sending more.
  const isBefore = (sale: DeskSale) => sale.unsure && !sale.told && sale.token === token && sale.amt === quote.amt
  const before = deskSales.all().find(isBefore)
  const paidBefore = before ? await settleSold(before, { tries: 1, between: 0 }) : null
  if (paidBefore !== null) return paidText(paidBefore)
  await checkStillInFront(signer?.address)
  const sale = await sendToDesk(order)
  onSent()
  const paid = await settleSold(sale, patience)
  return paid === null ? openText(sale) : paidText(paid)
}

/** `settle` for a user who has just pressed "Sell". If the desk refuses, the message says that the coins are gone. */
async function settleSold(sale: DeskSale, patience: Patience): Promise<number | null> {
  try {
    return await settle(sale, patience)
  } catch (cause) {
    keep({ ...sale, refused: messageOf(cause), told: true })
    const coins = `${formatTokenAmount(sale.amt, sale.dec)} ${sale.sym}`
    throw new Failure(
      'refused',
      `Your ${coins} reached the desk, but it did not pay for them (${withoutStop(messageOf(cause))}). Ask again under Wallet → Manage tokens before you sell more.`,
      { cause, txid: sale.transfer },
    )
  }
}

let finishing = false

/** Asks the desk again to pay for all unpaid sales. Runs when the wallet or the token tools are opened. */
export async function finishDeskSales(patience: Patience = { tries: 4, between: 20_000 }): Promise<void> {
  if (finishing) return
  finishing = true
  // Sales that the desk refuses stay on the list with the reason, where the user sees them.
  await Promise.allSettled(deskSales.all().map((sale) => settle(sale, patience)))
  finishing = false
}
