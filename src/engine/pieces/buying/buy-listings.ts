// Buys many listed pieces: together if they have the newer lock, or else one at a time.
import { chunk } from '#chain/explorer/apart.ts'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { lockKeyOf } from '#chain/scripts/listings/lock-key.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { isOutpoint, splitOutpoint } from '#chain/tx/outpoint.ts'
import { readTxHex } from '#chain/tx/read.ts'
import type { Asked } from '#chain/wallet.ts'
import { toHex } from '#common/bytes.ts'
import { codeOf, messageOf } from '#common/errors.ts'
import { hash160 } from '#common/hashes.ts'
import type { BoughtListings, SaleOver } from '#common/types/facade-assets.ts'
import type { MoveOptions, ScriptOutput, ScriptPayment } from '#common/types/payments.ts'
import { spentOutpoints } from '../../holdings/spend.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { openPayments } from '../../payments/sending/journal.ts'
import { askedNow } from '../../payments/with-coins.ts'
import { withParents } from '../moving/parents.ts'
import { keyOf } from '../moving/screen.ts'
import { type Tell, teller } from '../progress.ts'
import { type ListingRequest, type Offer, offerAt } from './read-listing.ts'
import { makeSecondCoin } from './second-coin.ts'

const PER_BATCH = 100

interface Run {
  wallet: MasterWallet
  asked: Asked
  ownSeller: string
  /** Where each piece goes: one satoshi at the identity address. */
  receive: ScriptOutput
  tell: Tell
  result: BoughtListings
  total: number
  batches: number
}

/** Buys listings at the price that their locks ask for. Those that fail a check cost nothing; `skipped` says why. */
export async function buyListings(
  wallet: MasterWallet,
  requests: readonly ListingRequest[],
  options: MoveOptions = {},
): Promise<BoughtListings> {
  const identity = addressOf(publicKeyOf(wallet.identityRootKey()))
  const wanted = new Map<string, ListingRequest>()
  for (const { outpoint, price } of requests) {
    const key = keyOf(outpoint)
    if (isOutpoint(key) && !wanted.has(key)) wanted.set(key, { outpoint: key, price: price ?? null })
  }
  const per = Math.min(PER_BATCH, Math.max(1, Math.floor(options.per ?? PER_BATCH)))
  const batches = chunk([...wanted.values()], per)
  const run: Run = {
    wallet,
    asked: askedNow(wallet),
    ownSeller: toHex(hash160(publicKeyOf(lockKeyOf(wallet)))),
    receive: { lockingScript: toHex(p2pkhScript(identity)), satoshis: 1 },
    tell: teller(options, wanted.size, batches.length),
    result: { txids: [], bought: 0, got: [], skipped: [], paid: 0, fee: 0 },
    total: wanted.size,
    batches: batches.length,
  }
  try {
    for (const [index, batch] of batches.entries()) await buyBatch(run, batch, index + 1)
  } catch (error) {
    run.result.stopped = messageOf(error)
    if (codeOf(error) === 'outcome-unknown') run.result.unsure = true
  }
  wallet.snapshot()
  return run.result
}

const TAKEN = 'bought by someone else first'
const OWN = 'you bought it a moment ago'

/** What the seller did with a listing that nobody bought. */
const BY_SELLER: Readonly<Partial<Record<SaleOver['end'], string>>> = {
  repriced: 'it has another price now',
  back: 'its seller took it back',
}

/** Why a listing is gone. A payment of ours whose answer was lost may have bought it after all. */
async function whySold({ wallet }: Run, outpoint: string): Promise<string> {
  if (wallet.spentByUs.has(outpoint)) return OWN
  if (openPayments(wallet).some(({ tx }) => spentOutpoints(tx).includes(outpoint))) {
    const { txid, vout } = splitOutpoint(outpoint)
    const spend = await wallet.woc.spentBy(txid, vout, 'now').catch(() => null)
    if (!spend || wallet.journal.has(spend.txid)) return OWN
  }
  const [over] = await wallet.salesOver([outpoint])
  return (over && BY_SELLER[over.end]) ?? TAKEN
}

function skip({ result }: Run, outpoint: string, why: string): void {
  result.skipped.push(`${outpoint}: ${why}`)
  if (why === OWN) result.unsure = true
}

async function buyBatch(run: Run, batch: readonly ListingRequest[], number: number): Promise<void> {
  const say = (said: string, txid?: string) =>
    run.tell({ done: run.result.bought, batch: number, said, ...(txid && { txid }) })
  const outpoints = batch.map(({ outpoint }) => outpoint)
  say(`Reading ${batch.length} listings from the chain`)
  const spent = await run.wallet.spentAlready(outpoints)
  await withParents(run.wallet, outpoints, async (parents) => {
    const offers: Offer[] = []
    for (const request of batch) {
      const offer = spent.has(request.outpoint)
        ? await whySold(run, request.outpoint)
        : offerAt(request, parents, run.ownSeller)
      if (typeof offer === 'string') skip(run, request.outpoint, offer)
      else offers.push(offer)
    }

    const together = offers.filter(({ v2 }) => v2)
    if (together.length > 0) {
      say(`Buying ${together.length} in transaction ${number} of ${run.batches}`)
      const payment = await buyTogether(run, together)
      if (payment) say(`Bought ${run.result.bought} of ${run.total}`, payment.txid)
    }
    for (const offer of offers.filter(({ v2 }) => !v2)) {
      say(`Buying ${run.result.bought + 1} of ${run.total}`)
      const payment = await buyAlone(run, offer)
      if (payment) say(`Bought ${run.result.bought} of ${run.total}`, payment.txid)
    }
  })
}

/** Buys in one transaction. If somebody was faster with some of the listings, tries once more with the others. */
async function buyTogether(run: Run, offers: readonly Offer[]): Promise<ScriptPayment | null> {
  const buy = async (these: readonly Offer[]) => {
    const outputs = [...these.map(({ payout }) => payout), ...these.map(() => run.receive)]
    const pay = () => run.wallet.sendToScripts(outputs, { inputs: these.map(({ input }) => input), asked: run.asked })
    const payment = await pay().catch(async (error) => {
      const price = these.reduce((sum, offer) => sum + offer.price, 0)
      run.result.fee += await makeSecondCoin(run.wallet, run.asked, price, error)
      return pay()
    })
    // The transaction begins with one output for each coin that pays the sellers. The sellers' payments come next, and
    // then the pieces.
    const first = readTxHex(payment.rawTx).inputs.findIndex(
      ({ txid, vout }) => `${txid}_${vout}` === these[0]?.outpoint,
    )
    book(run, these, payment, first + these.length)
    return payment
  }
  try {
    return await buy(offers)
  } catch (error) {
    const left = await withoutTaken(run, offers, error)
    return left.length > 0 ? buy(left) : null
  }
}

/** Buys a listing under the older lock, which wants the piece in output 0 and its payment in output 1. */
async function buyAlone(run: Run, offer: Offer): Promise<ScriptPayment | null> {
  try {
    const payment = await run.wallet.sendToScripts([run.receive, offer.payout], {
      inputs: [offer.input],
      asked: run.asked,
    })
    book(run, [offer], payment, 0)
    return payment
  } catch (error) {
    await withoutTaken(run, [offer], error)
    return null
  }
}

/**
 * Returns the offers that are still open after a payment was refused because others were gone. Throws any other error
 * again.
 */
async function withoutTaken(run: Run, offers: readonly Offer[], error: unknown): Promise<Offer[]> {
  const code = codeOf(error)
  if (code !== 'refused' && code !== 'coins-gone') throw error
  const spent = await run.wallet.spentAlready(offers.map(({ outpoint }) => outpoint))
  if (spent.size === 0) throw error
  for (const { outpoint } of offers) if (spent.has(outpoint)) skip(run, outpoint, await whySold(run, outpoint))
  return offers.filter(({ outpoint }) => !spent.has(outpoint))
}

function book({ result }: Run, offers: readonly Offer[], { txid, fee }: ScriptPayment, firstPiece: number): void {
  result.txids.push(txid)
  result.fee += fee
  result.bought += offers.length
  for (const [place, { outpoint, price }] of offers.entries()) {
    result.paid += price
    result.got.push({ listing: outpoint, outpoint: `${txid}_${firstPiece + place}` })
  }
}
