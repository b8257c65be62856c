/*
 * Buys listed pieces with real wallets on one test network and compares what `buyListings` reports
 * with what the ledger holds. `listed` puts pieces up for sale through the seller's wallet, while
 * `put` writes unusual outputs straight to the chain. To make something happen at an exact moment,
 * such as a rival's purchase, a test replaces one method of the buyer's wallet and calls the
 * original from within. All tests share the network, so those that set faults clear them again
 * before they end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { outpointOf } from '#chain/payments/spendable.ts'
import { inscriptionBefore } from '#chain/scripts/inscriptions/write.ts'
import { listOrdinalsFor, relistOrdinalFor, unlistOrdinalsFor } from '#chain/scripts/listings/listing-ordinals.ts'
import { lockAddressFor } from '#chain/scripts/listings/lock-key.ts'
import { ordLockScript } from '#chain/scripts/listings/ordlock-v1.ts'
import { lockV2Hex } from '#chain/scripts/listings/ordlock-v2.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import type { Network } from '../../../../network/open.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import {
  fund,
  heldBy,
  inWallet,
  onLedger,
  openChain,
  paidTo,
  stranger,
  twoInOne,
  walletWith,
} from '../../payments/on-chain.testing.ts'
import { holdPieces, originAt } from '../on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

/**
 * Pays to any script without the checks of a wallet, so it can also make listings that a buyer
 * must turn down. The transaction is asked for one output, hence `_0`.
 */
const put = (script: Uint8Array, satoshis = 1): string => `${network.main.pay([{ script, satoshis }]).txid}_0`

/** Puts new pieces of the seller up for sale, one at each price. */
async function listed(seller: MasterWallet, ...prices: number[]) {
  // The tests match listings to prices by position, so the order must stay the same from here to
  // the result. `lock` is the outpoint of the listing, `coin` that of the piece before it was
  // listed.
  const pieces = await holdPieces(network, seller, prices.length)
  const priced = pieces.map((outpoint, i) => ({ outpoint, priceSats: prices[i] ?? 0 }))
  return (await listOrdinalsFor(seller, priced)).listed
}

test('listings of both kinds are bought at their price, and the result says why others were not bought', async () => {
  const seller = await walletWith(network, 20_000)
  const buyer = await walletWith(network, 60_000, 30_000, 9_000)
  const { cancel, seller: payee } = lockAddressFor(seller)
  const three = await listed(seller, 2_000, 3_000, 4_000)
  const [own] = await listed(buyer, 700)
  // The newer lock lets pieces share a transaction, but this older one wants its piece in output
  // 0, so it is bought alone.
  const older = put(ordLockScript(cancel, payee, 5_000))
  const heavy = put(ordLockScript(cancel, payee, 5_000), 2)
  const plain = put(network.main.lockOf(payee))
  const transfer = JSON.stringify({ p: 'bsv-20', op: 'transfer', id: `${'cd'.repeat(32)}_0`, amt: '5' })
  const payTo = toHex(network.main.lockOf(payee))
  // A token transfer under a lock that is otherwise for sale at 900. The buyer must look at the
  // inscription as well as at the lock.
  const token = put(inscriptionBefore(fromHex(lockV2Hex(cancel, payTo, 900)), 'application/bsv-20', utf8(transfer)))
  // Read after the set-up, so that the difference later is just what the purchase paid the seller.
  const paidBefore = paidTo(network, payee)

  const [first, second, third] = three
  const told: string[] = []
  // Eleven requests leave nine listings: `x` is no outpoint and is dropped without a word, and the
  // second request for `second` is a duplicate, so the first one's price of 3,000 counts. An
  // outpoint may also be written with a dot. `third` is asked for at 3,999 but costs 4,000, so it
  // is skipped.
  const result = await buyer.buyListings(
    [
      { outpoint: older, price: 5_000 },
      { outpoint: first?.lock.replace('_', '.') ?? '' },
      { outpoint: second?.lock ?? '', price: 3_000 },
      { outpoint: second?.lock ?? '' },
      { outpoint: third?.lock ?? '', price: 3_999 },
      { outpoint: own?.lock ?? '' },
      { outpoint: heavy },
      { outpoint: plain },
      { outpoint: token },
      { outpoint: `${plain.slice(0, 64)}_9` },
      { outpoint: 'x' },
    ],
    { onProgress: ({ said }) => told.push(said) },
  )
  // 5,000 for `older`, 2,000 for `first` and 3,000 for `second`. Fees are counted apart, in `fee`.
  expect(result).toMatchObject({ bought: 3, paid: 10_000 })
  expect(result.stopped).toBeUndefined()
  // `first` and `second` share one transaction, and `older` has its own.
  expect(result.txids).toHaveLength(2)
  expect(paidTo(network, payee) - paidBefore).toBe(10_000)
  // Reasons come in the order of the requests, because the offers of a batch are checked one after
  // another before anything is bought.
  expect(result.skipped).toEqual([
    `${third?.lock}: its price is now 4,000 sats`,
    `${own?.lock}: your own listing`,
    `${heavy}: holds 2 satoshis; buy it on its own`,
    `${plain}: not a listing this wallet can read`,
    `${token}: a token; buy it where its coin is sold`,
    `${plain.slice(0, 64)}_9: its transaction does not hold it`,
  ])
  // The first message, about reading the listings, is left out. `older` was asked for first but is
  // bought last, since the pieces that go together are paid for before the others.
  expect(told.slice(1)).toEqual(['Buying 2 in transaction 1 of 1', 'Bought 2 of 9', 'Buying 3 of 9', 'Bought 3 of 9'])

  // Pieces that were paid for are never burned as junk, whichever contract sold them.
  network.main.mine()
  await buyer.refresh()
  const bought = buyer.utxos.filter(({ txid, satoshis }) => satoshis === 1 && result.txids.includes(txid))
  expect(bought).toHaveLength(3)
  for (const coin of bought) await expect(buyer.burnOutpoints([outpointOf(coin)])).rejects.toThrow('You bought that')
  expect(await buyer.boughtPieces(bought.map(outpointOf))).toHaveLength(bought.length)

  // Each piece lies where the result says, at the buyer's own address.
  const home = toHex(network.main.lockOf(lockAddressFor(buyer).seller))
  // Leads from each listing back to the piece that was put up for sale. A wrong `firstPiece` in
  // `book` would pair a listing with another one's piece, which the loop below would notice.
  const origins = new Map(three.map(({ lock, coin }) => [lock, coin]))
  for (const { listing, outpoint } of result.got) {
    const [txid = '', vout] = outpoint.split('_')
    const output = network.main.tx(txid)?.outputs[Number(vout)]
    expect([output?.satoshis, toHex(output?.script ?? new Uint8Array())]).toEqual([1, home])
    expect(await originAt(network, outpoint)).toBe(origins.get(listing))
  }
  await buyer.refresh()
  expect(inWallet(buyer)).toEqual(onLedger(network, buyer))
})

test('a buyer cannot burn a bought piece as junk, even after moving it, but a friend who was sent it can', async () => {
  const { wallet: buyer, other } = await twoInOne(network)
  const friend = await walletWith(network, 20_000)
  const [sale] = await listed(await walletWith(network, 20_000), 1_000)
  network.main.pay(lockAddressFor(buyer).seller, 9_000)
  network.main.mine()
  await buyer.refresh()
  const { got } = await buyer.buyListings([{ outpoint: sale?.lock ?? '' }])
  let place = got[0]?.outpoint ?? ''
  // Sends the piece on and keeps `place` pointing at it: it lies in output 0 of the new
  // transaction. The refresh before lets the sender see the piece, the one after lets the receiver
  // see it.
  const move = async (from: MasterWallet, to: MasterWallet, address: string) => {
    network.main.mine()
    await from.refresh()
    place = `${(await from.sendAsset(place, address)).txid}_0`
    network.main.mine()
    await to.refresh()
  }
  // Moves the piece to the buyer's other source and then to the first one. Each move gives it a
  // new outpoint, so remembering just the outpoint that was bought would not be enough.
  for (const source of [other, buyer.sources[0]?.id ?? '']) {
    await move(buyer, buyer, buyer.identityAddressOf(source) ?? '')
    await expect(buyer.burnOutpoints([place])).rejects.toThrow('You bought that')
  }
  await move(buyer, friend, lockAddressFor(friend).seller)
  // The friend's wallet was sent the piece and did not buy it, so there the burn goes through.
  expect(await friend.burnOutpoints([place])).toMatchObject({ burned: 1 })
})

test('if somebody else buys one of several pieces first, the others are still bought', async () => {
  const seller = await walletWith(network, 20_000)
  const buyer = await walletWith(network, 60_000, 9_000)
  const rival = await walletWith(network, 60_000, 9_000)
  const locks = (await listed(seller, 1_000, 1_100, 1_200)).map(({ lock }) => lock)
  const { spentAlready } = buyer
  let asked = 0
  // The rival buys after the answer was fetched, so the buyer goes on with a stale one that shows
  // all three as open. This happens on the first call only: the next one, made after the payment
  // failed, has to show that the middle piece is gone.
  buyer.spentAlready = async (outpoints) => {
    const spent = await spentAlready.call(buyer, outpoints)
    if (asked++ === 0) await rival.buyListings([{ outpoint: locks[1] ?? '' }])
    return spent
  }
  const result = await buyer.buyListings(locks.map((outpoint) => ({ outpoint })))
  // The second try buys the other two: 1,000 + 1,200 = 2,200.
  expect(result).toMatchObject({ bought: 2, paid: 2_200, skipped: [`${locks[1]}: bought by someone else first`] })
  expect(result.got.map(({ listing }) => listing)).toEqual([locks[0], locks[2]])
})

test('a buyer who is beaten to a piece at the last moment hears so, and is not told that they may have paid', async () => {
  const [{ lock = '' } = {}] = await listed(await walletWith(network, 20_000), 1_000)
  const buyer = await walletWith(network, 60_000, 9_000)
  const rival = await walletWith(network, 60_000, 9_000)
  const { broadcastTx } = buyer
  // Here the rival comes even later, when the buyer's transaction is built and about to go out. No
  // offer is left after that, so there is no second try.
  buyer.broadcastTx = async (tx) => {
    await rival.buyListings([{ outpoint: lock }])
    return broadcastTx.call(buyer, tx)
  }
  const result = await buyer.buyListings([{ outpoint: lock }])
  expect(result).toMatchObject({ bought: 0, skipped: [`${lock}: bought by someone else first`] })
  // `stopped` would mean that an error ended the run. Losing the piece to a rival must count as
  // skipped instead.
  expect(result.stopped).toBeUndefined()
})

test('a piece that its seller repriced or took back is not reported as bought by someone else', async () => {
  const seller = await walletWith(network, 20_000, 9_000)
  const buyer = await walletWith(network, 60_000)
  const [dearer, back] = await listed(seller, 1_000, 1_100)
  if (!dearer || !back) throw new Error('Nothing is listed.')
  const note = { p: 'morvik-list', coin: dearer.lock, price: 5_000, t: 1, ...lockAddressFor(seller) } as const
  // Both repricing and taking back spend the listing's outpoint, just as a sale does. Only
  // `salesOver` can tell the buyer which of them it was.
  await relistOrdinalFor(seller, { lock: dearer.lock, priceSats: 5_000, note: { ...note, pub: '02', sig: '30' } })
  await unlistOrdinalsFor(seller, [back.lock])
  const { bought, skipped } = await buyer.buyListings([dearer, back].map(({ lock }) => ({ outpoint: lock })))
  expect([bought, skipped]).toEqual([
    0,
    [`${dearer.lock}: it has another price now`, `${back.lock}: its seller took it back`],
  ])
})

test('a purchase whose answer was lost is not tried again', async () => {
  const seller = await walletWith(network, 20_000)
  const buyer = await walletWith(network, 60_000, 9_000)
  const locks = (await listed(seller, 1_000, 1_100)).map(({ lock }) => lock)
  // With all these down, the buyer can neither hear that its transaction arrived nor look it up.
  for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, { drop: true })
  network.fault('explorer', { drop: true, only: '/tx/' })
  const result = await buyer.buyListings(locks.map((outpoint) => ({ outpoint })))
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
  // Only `refused` and `coins-gone` lead to a second try. An unknown outcome ends the run with
  // `unsure`, and nothing is listed as skipped, since the pieces may have been bought.
  expect(result).toMatchObject({ bought: 0, txids: [], skipped: [], unsure: true })
  expect(result.stopped).toContain('It may have gone out all the same')
})

test('a buyer whose payment got the piece, though its answer was lost, is not told that someone else bought it', async () => {
  const seller = await walletWith(network, 20_000)
  const buyer = await walletWith(network, 60_000, 9_000)
  const [{ lock = '' } = {}] = await listed(seller, 1_000)
  // Unlike in the test before, the transaction does get through here, and just the answer to it is
  // lost.
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  network.fault('explorer', { drop: true, only: '/tx/' })
  const lost = await buyer.buyListings([{ outpoint: lock, price: 1_000 }])
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
  expect(lost.stopped).toContain('It may have gone out all the same')
  // The listing is now spent, and by the buyer's own payment. `skip` sets `unsure` for this
  // reason, although this second call pays nothing.
  expect(await buyer.buyListings([{ outpoint: lock, price: 1_000 }])).toMatchObject({
    skipped: [`${lock}: you bought it a moment ago`],
    unsure: true,
  })
})

test('a user with a single coin can buy a piece while that coin pays for something else', async () => {
  const [{ lock = '' } = {}] = await listed(await walletWith(network, 20_000), 30_000)
  const buyer = await walletWith(network, 100_000)
  const lockingScript = toHex(network.main.lockOf(await stranger()))
  // The prepared payment holds the buyer's only coin, so the purchase finds nothing to pay with at
  // first.
  const { reference } = await buyer.prepareToScripts([{ lockingScript, satoshis: 1_000 }], { untilSent: true })
  const { othersCouldPay } = buyer
  let sending: Promise<unknown> | undefined
  // Sends the prepared payment just when the purchase runs short, and only once, thanks to `??=`.
  // It isn't awaited here, so the purchase meets a payment that is still under way. Its change,
  // 99,000 less the fee, is enough for the 30,000.
  buyer.othersCouldPay = (...shortage) => {
    sending ??= buyer.commitPrepared(reference)
    return othersCouldPay.call(buyer, ...shortage)
  }
  expect(await buyer.buyListings([{ outpoint: lock }])).toMatchObject({ bought: 1, paid: 30_000 })
  // Awaited so that a failure of the other payment fails this test too.
  await sending
})

test('if one purchase used up the second coin that purchases need, a new one is made for the next purchase', async () => {
  const locks = await listed(await walletWith(network, 20_000), 2_000, 2_000)
  const buyer = await walletWith(network, 2_000, 60_000)
  const wanted = locks.map(({ lock }) => ({ outpoint: lock }))
  // `per: 1` puts each piece in a batch of its own, so the second purchase has to manage with the
  // coins that the first one left.
  const result = await buyer.buyListings(wanted, { per: 1 })
  expect(result).toMatchObject({ bought: 2, paid: 4_000 })
  expect(result.stopped).toBeUndefined()
})

test('the wallet that was asked pays for all pieces of a purchase, even if the user switches to another one', async () => {
  const locks = await listed(await walletWith(network, 20_000), 1_000, 1_100)
  const { wallet, other } = await twoInOne(network)
  await fund(network, wallet, 30_000, 20_000)
  // Switches at the first message, before anything is paid. `askedNow` has noted the payers by
  // then, and both transactions must keep to them.
  const onProgress = () => wallet.setIdentitySource(other)
  expect(
    await wallet.buyListings(
      locks.map(({ lock }) => ({ outpoint: lock })),
      { per: 1, onProgress },
    ),
  ).toMatchObject({ bought: 2 })
  // The wallet that the user switched to still has its one coin, untouched.
  expect(heldBy(wallet, other)).toEqual([100_000])
})
