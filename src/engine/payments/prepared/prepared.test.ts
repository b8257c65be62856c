/*
 * Runs payments to arbitrary scripts, and purchases of listings, against a chain that is opened
 * once and shared by every test here. A test usually funds a wallet with coins of chosen sizes,
 * sends or prepares a payment, then checks what the payee got and whether the wallet's own list of
 * coins equals the ledger's. Some tests make the network's services refuse, drop or lose answers,
 * or let a second wallet spend the same coin. Coin sizes and amounts are picked so that one
 * particular choice of coins has to come out; changing a number can make a test pass without
 * covering its case.
 */
import { Transaction } from '@bsv/sdk'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { outpointOf } from '#chain/payments/spendable.ts'
import { inscriptionBefore, inscriptionScriptHex } from '#chain/scripts/inscriptions/write.ts'
import { lockAddressFor, lockKeyOf } from '#chain/scripts/listings/lock-key.ts'
import { ordLockPayout, ordLockScript } from '#chain/scripts/listings/ordlock-v1.ts'
import { lockV2Hex } from '#chain/scripts/listings/ordlock-v2.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { writeScript } from '#chain/scripts/write.ts'
import type { TokenWallet } from '#chain/wallet.ts'
import { fromHex, joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import type { Network } from '../../../../network/open.ts'
import { hold, piece } from '../../holdings.testing.ts'
import { MasterWallet } from '../../master-wallet.ts'
import {
  heldBy,
  inWallet,
  onLedger,
  openChain,
  paidTo,
  stranger,
  switchedMeanwhile,
  twinOf,
  twoInOne,
  walletWith,
} from '../on-chain.testing.ts'
import { unsurePayments } from '../sending/journal.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
// The network outlives each test, so a fault that a failed test leaves behind would otherwise
// break the tests after it.
afterEach(() => {
  for (const name of ['explorer', 'arc', 'reader', 'fallback-reader']) network.fault(name, null)
})

const lockTo = (address: string): string => toHex(p2pkhScript(address))
/**
 * Every call asks for a new payee. The tests compare `paidTo` with absolute amounts, which works
 * only if no earlier payment went to the same address.
 */
const pay = async (satoshis = 1_000) => {
  const to = await stranger()
  return { to, outputs: [{ lockingScript: lockTo(to), satoshis }] }
}

/** Makes every way to the miners refuse payments. */
const refuseAll = () => {
  // The explorer's fault is narrowed to `/tx/raw`, so its other routes are not made to refuse. The
  // other three services get an empty `only`.
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer'])
    network.fault(name, { refuse: { status: 400, text: 'fee too low' }, only: name === 'explorer' ? '/tx/raw' : '' })
}

test('a payment kept back holds its coins until it is sent or forgotten', async () => {
  const wallet = await walletWith(network, 10_000, 20_000)
  const { to, outputs } = await pay()
  const payer: TokenWallet = wallet
  // With `sign: false` the payment is built and kept under its reference, but not broadcast. Its
  // coin stays set aside from here on.
  const held = await payer.sendToScripts(outputs, { sign: false })
  expect(held.broadcast).toBe(false)
  expect(paidTo(network, to)).toBe(0)
  const other = await wallet.prepareToScripts(outputs)
  expect(other.tx.inputs[0]?.sourceTXID).not.toBe(wallet.prepared.get(held.reference)?.tx.inputs[0]?.sourceTXID)
  // Both coins now belong to kept payments. `choiceFor` runs short, sees that the coins would do
  // if nothing were set aside, and tries again with just the recent reservations. Both are younger
  // than 15 minutes, so it gives up with this message instead of saying that money is missing.
  await expect(wallet.prepareToScripts(outputs)).rejects.toThrow('set aside for another payment')
  expect(wallet.discardPrepared(other.reference)).toBe(true)
  expect(wallet.discardPrepared(other.reference)).toBe(false)

  expect(await wallet.commitPrepared(held.reference)).toEqual({ txid: held.txid, rawTx: held.rawTx })
  // A successful commit uses up the reference, so the same payment can't be committed a second
  // time.
  await expect(wallet.commitPrepared(held.reference)).rejects.toThrow('No prepared transaction under that reference.')
  expect(paidTo(network, to)).toBe(1_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a payment that its named coins pay for is noted with its amount, and only for the wallet that made it', async () => {
  const wallet = await walletWith(network, 10_000, 20_000)
  const [coin] = wallet.utxos
  if (!coin) throw new Error('It has no coin.')
  // Leaves 1,000 satoshis for the fee, so that the named coin can pay alone. `paysForItself`
  // compares them with the fee for `extraBytes`: one output of 34 bytes counts as 36, plus 150 for
  // the input and 300 spare, which makes 486 bytes.
  const { outputs } = await pay(coin.satoshis - 1_000)
  // No service answers, so the wallet can't tell whether the payment arrived. That must end as an
  // unknown outcome and not as a refusal.
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, { drop: true })
  const inputs = [{ outpoint: outpointOf(coin), parent: Transaction.fromHex(await wallet.woc.rawTx(coin.txid)) }]
  await expect(wallet.sendToScripts(outputs, { inputs })).rejects.toMatchObject({ code: 'outcome-unknown' })
  expect(unsurePayments(wallet)).toMatchObject([{ sent: coin.satoshis - 1_000 }])
  // The journal recognises a wallet's payments by the coins they spend. `build` therefore records
  // the named coins when no others were chosen; a wallet without those coins must see nothing.
  expect(unsurePayments(new MasterWallet(null))).toEqual([])
})

test('payments prepared at the same moment take different coins', async () => {
  const wallet = await walletWith(network, 10_000, 20_000)
  const { to, outputs } = await pay()
  // Four payments need four different coins, but there are two. At least two of the payments
  // therefore have to spend change from the others.
  await Promise.all([1, 2, 3, 4].map(() => wallet.sendToScripts(outputs)))
  expect(paidTo(network, to)).toBe(4_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a payment that is handed on spends the change of a large file only if no other coin can pay', async () => {
  const wallet = await walletWith(network, 400_000, 900_000)
  const file = { bytes: new Uint8Array(1_100_000), contentType: 'application/octet-stream', sealed: true }
  const { txid } = await wallet.inscribe(file)
  // The coin that isn't the file's change holds at most 900,000 satoshis. That is plenty for
  // 1,000, so the change is left alone, but it can't cover 1,000,000, so there the change has to
  // be used.
  for (const [satoshis, isSpent] of [
    [1_000, false],
    [1_000_000, true],
  ] as const) {
    const { reference, tx } = await wallet.prepareToScripts((await pay(satoshis)).outputs)
    expect(tx.inputs.some(({ sourceTXID }) => sourceTXID === txid)).toBe(isSpent)
    // Frees the coins for the next round, which would otherwise find them set aside.
    wallet.discardPrepared(reference)
  }
})

test('a payment that is handed on spends money that is in no block yet only if no other coin can pay', async () => {
  const wallet = await walletWith(network, 400_000)
  // This money comes from outside the wallet and is in no block. It is neither pending change nor
  // in `ourPays`, which is what makes `lightChoice` avoid it.
  const { txid } = network.main.pay((await wallet.receiveAddress()).address, 6_000)
  await wallet.refresh()
  // The older coin of 400,000 pays 1,000 alone. For 402,000 it is too small, and the two coins
  // together, 406,000, leave 4,000 for the fee.
  for (const [satoshis, isSpent] of [
    [1_000, false],
    [402_000, true],
  ] as const) {
    const { reference, tx } = await wallet.prepareToScripts((await pay(satoshis)).outputs)
    expect(tx.inputs.some(({ sourceTXID }) => sourceTXID === txid)).toBe(isSpent)
    wallet.discardPrepared(reference)
  }
})

test('a payment that waits for change is paid by the wallet that was open when the user asked for it', async () => {
  const both = await twoInOne(network)
  const { wallet, asked, other } = both
  const { to, outputs } = await pay(10_000)
  // `asked` records who pays and whose address gets the change. Switching wallets while the
  // payment waits must alter neither, whichever of the three methods was called.
  await switchedMeanwhile(both, () => wallet.sendToScripts(outputs))
  await switchedMeanwhile(both, () => wallet.send({ to, satoshis: 10_000 }))
  await switchedMeanwhile(both, () => wallet.payMany([outputs, outputs]))
  // One payment of 10,000 from each of the first two calls and two from `payMany` make 40,000.
  expect(paidTo(network, to)).toBe(40_000)
  // The wallet that was switched to still has its single coin, so it neither paid nor received
  // change.
  expect(heldBy(wallet, other)).toEqual([100_000])
  expect(heldBy(wallet, asked).reduce((sum, satoshis) => sum + satoshis, 0)).toBeGreaterThan(29_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('an error about missing money names the wallet that was open when the user asked for the payment', async () => {
  const { to, outputs } = await pay(10_000)
  const payments: ((wallet: MasterWallet) => Promise<unknown>)[] = [
    (wallet) => wallet.sendToScripts(outputs),
    (wallet) => wallet.send({ to, satoshis: 10_000 }),
    (wallet) => wallet.payMany([outputs, outputs]),
  ]
  // Each way to pay gets a fresh pair of wallets. The 0.001 BSV in the message are the other
  // wallet's 100,000 satoshis: they are mentioned, but not spent.
  for (const payNext of payments) {
    const both = await twoInOne(network)
    await expect(switchedMeanwhile(both, () => payNext(both.wallet), 95_000)).rejects.toThrow(
      "Only the wallet you're on pays: Quenrix. Your other wallets hold 0.001 BSV",
    )
  }
})

test('a payment that could not be sent is only kept for callers who prepared it themselves', async () => {
  const wallet = await walletWith(network, 10_000)
  const before = inWallet(wallet)
  const { to, outputs } = await pay()
  refuseAll()
  await expect(wallet.sendToScripts(outputs)).rejects.toThrow('Both broadcast routes refused')
  // `sendToScripts` failed, so its caller has no reference to commit or discard. An entry left
  // here would hold its coins for nothing.
  expect(wallet.prepared.size).toBe(0)
  const { reference } = await wallet.prepareToScripts(outputs)
  // Unlike above, the caller holds the reference. The refused payment stays under it, and the
  // commits below send that same payment once the services work again.
  await expect(wallet.commitPrepared(reference)).rejects.toThrow('Both broadcast routes refused')
  expect(inWallet(wallet)).toEqual(before)
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
  // Two commits of one reference run at once. Both must succeed, yet the payee may be paid only
  // once.
  const commits = [wallet.commitPrepared(reference), wallet.commitPrepared(reference)]
  // It is too late to discard the payment: it is sent and booked all the same.
  wallet.discardPrepared(reference)
  await Promise.all(commits)
  expect(paidTo(network, to)).toBe(1_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a prepared payment whose coin was spent does not count as refused, because it may still be mined', async () => {
  const wallet = await walletWith(network, 10_000, 20_000)
  const { reference } = await wallet.prepareToScripts((await pay()).outputs)
  const twin = twinOf(wallet)
  // The twin can spend the same coins. Leaving it just the coin of 10,000 makes its sweep spend
  // the very coin that the prepared payment uses.
  hold(twin, { utxos: wallet.utxos.filter(({ satoshis }) => satoshis === 10_000) })
  await twin.send({ to: await stranger(), sweep: true })
  await expect(wallet.commitPrepared(reference)).rejects.toMatchObject({ code: 'outcome-unknown' })
})

test('a payment to scripts whose coin was spent is paid with another coin after the next block', async () => {
  const wallet = await walletWith(network, 10_000, 20_000)
  const { to, outputs } = await pay()
  const twin = twinOf(wallet)
  hold(twin, { utxos: wallet.utxos.filter(({ satoshis }) => satoshis === 10_000) })
  await twin.send({ to: await stranger(), sweep: true })
  // Asking again must not fall back on the coin of 20,000. The first payment could still be mined,
  // and then the payee would be paid twice.
  for (let presses = 0; presses < 2; presses++)
    await expect(wallet.sendToScripts(outputs)).rejects.toMatchObject({
      code: 'outcome-unknown',
      message: expect.stringContaining('in about ten minutes'),
    })
  expect(paidTo(network, to)).toBe(0)
  // The block settles that the twin's payment spent the coin. The first payment can't go out any
  // more, so paying with another coin is now possible.
  network.main.mine()
  await wallet.sendToScripts(outputs)
  expect(paidTo(network, to)).toBe(1_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a payment to scripts whose answer was lost is the same payment when it is asked for again', async () => {
  const wallet = await walletWith(network, 10_000, 20_000)
  const { to, outputs } = await pay()
  const { woc } = wallet
  const { txKnown, broadcast } = woc
  // Here the payment does reach the miners and just the answer is lost, as the payee's 1,000
  // satoshis show further down. The replaced `txKnown` and `broadcast` keep the wallet from
  // finding that out.
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  woc.txKnown = async () => null
  woc.broadcast = async () => {
    throw new TypeError('fetch failed')
  }
  for (let tries = 0; tries < 2; tries++)
    await expect(wallet.sendToScripts(outputs)).rejects.toMatchObject({
      code: 'outcome-unknown',
      message: expect.stringContaining('Look at your activity before you pay again.'),
    })
  Object.assign(woc, { txKnown, broadcast })
  for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, null)
  expect(paidTo(network, to)).toBe(1_000)
  // With the services back, the wallet recognises the earlier payment and returns it, so the
  // payee's total stays at 1,000.
  const { txid } = await wallet.sendToScripts(outputs)
  expect(network.main.tx(txid)).not.toBeNull()
  expect(paidTo(network, to)).toBe(1_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  // The earlier payment is settled now, so the same request counts as a new one and pays another
  // 1,000.
  await wallet.sendToScripts(outputs)
  expect(paidTo(network, to)).toBe(2_000)
})

test('a signed payment to an address can reach the miners through somebody else', async () => {
  const wallet = await walletWith(network, 10_000)
  const { to } = await pay()
  const { rawTx, reference, txid } = await wallet.radioPayment(to, 500)
  // Hands the transaction to the miners without the wallet. The commit that follows meets a
  // payment that they already have, and must report it as sent.
  network.main.accept(rawTx)
  expect(await wallet.commitPrepared(reference)).toEqual({ txid, rawTx })
  expect(paidTo(network, to)).toBe(500)
  await expect(wallet.radioPayment(to, 0.5)).rejects.toThrow('Send at least one satoshi, in whole satoshis.')
})

// Each row is valid apart from one thing, so that the expected check is the one that fires. For
// example, `6` has an odd number of digits and so is no hex, while `6a` is.
test.each([
  [[], {}, 'Nothing to pay.'],
  [[{ lockingScript: '6a', satoshis: 0.5 }], {}, 'Output amounts must be whole, non-negative satoshi values.'],
  [[{ lockingScript: '6', satoshis: 0 }], {}, 'An output locking script is not valid hex.'],
  [[{ lockingScript: '6a', satoshis: 0 }], { fromSourceIds: [] }, 'No wallet has been made available to applications.'],
  [[{ lockingScript: '6a', satoshis: 0 }], { inputs: [{ outpoint: 'x' }] }, 'x is not a valid outpoint.'],
])('a payment of %o with %o is refused', async (outputs, options, message) => {
  const wallet = await walletWith(network, 1_000)
  await expect(wallet.prepareToScripts(outputs, options)).rejects.toThrow(message)
})

test('a piece is spent by the key that holds it, and only from wallets that the caller may use', async () => {
  const wallet = await walletWith(network, 10_000)
  const { address, sourceId } = await wallet.receiveAddress()
  const picture = inscriptionScriptHex(address, 'image/png', utf8('a picture'))
  const { txid } = await wallet.sendToScripts([{ lockingScript: picture, satoshis: 1 }])
  const { outputs } = await pay(1)
  const { source } = await wallet.createNativeWallet('Other')
  // Names the piece by its outpoint alone, so the wallet has to find the transaction and the key
  // itself. The outpoint may be written with a dot, as here, or with an underscore.
  const inputs = [{ outpoint: `${txid}.0` }]
  await expect(wallet.prepareToScripts(outputs, { inputs, inputSourceIds: [source.id] })).rejects.toThrow(
    'That is in your wallet "Quenrix", and apps use only the wallet you\'re on.',
  )
  // The piece brings 1 satoshi and the output takes 1, so the target is 0 and the paying wallet
  // adds just the fee.
  await wallet.sendToScripts(outputs, { inputs, fromSourceIds: [sourceId] })
  expect(network.main.tx(txid)?.outputs[0]?.spentBy).not.toBeNull()
  await expect(wallet.sendToScripts(outputs, { inputs })).rejects.toThrow('That was spent a moment ago')
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a Sigil is spent by its owner, who reveals its collection', async () => {
  const wallet = await walletWith(network, 10_000)
  const { address } = await wallet.receiveAddress()
  const collection = utf8('a collection')
  const about = writeScript(OP.RETURN, JSON.stringify({ name: 'Taco #1' }))
  // The script first hashes the topmost item and compares it with the collection's hash; an
  // ordinary payment lock then checks the signature and key beneath. The spender must therefore
  // supply the collection's bytes as well.
  const lock = joinBytes(writeScript(OP.HASH160, hash160(collection), OP.EQUALVERIFY), p2pkhScript(address), about)
  const { txid } = network.main.pay([{ script: lock, satoshis: 1 }])
  const { outputs } = await pay(1)
  const input = { outpoint: `${txid}_0` }
  // The lock holds nothing but the collection's hash, from which the bytes can't be derived.
  // Without an `opening` the wallet has to stop.
  await expect(wallet.prepareToScripts(outputs, { inputs: [input] })).rejects.toThrow('nowhere this wallet can see')
  await wallet.sendToScripts(outputs, { inputs: [{ ...input, opening: ['00', toHex(collection)] }] })
  expect(network.main.tx(txid)?.outputs[0]?.spentBy).not.toBeNull()
})

/** Puts a listing on the chain; returns its outpoint. */
const listed = (script: string): string => {
  const { txid } = network.main.pay([{ script: fromHex(script), satoshis: 1 }])
  return `${txid}_0`
}
/**
 * Makes the script of a v2 listing. With a body, a token inscription goes in front of the lock, so
 * that the listing sells those tokens.
 */
const priced = (seller: MasterWallet, price: number, body?: string): string => {
  const { cancel, seller: payee } = lockAddressFor(seller)
  const lock = lockV2Hex(cancel, lockTo(payee), price)
  return body ? toHex(inscriptionBefore(fromHex(lock), 'application/bsv-20', utf8(body))) : lock
}

test('listings are bought at their price, never twice, and taken back by their seller', async () => {
  const seller = await walletWith(network, 5_000)
  const buyer = await walletWith(network, 30_000, 9_000)
  const { seller: payee } = lockAddressFor(seller)
  const { address } = await buyer.receiveAddress()
  const prices = [2_000, 3_000]
  const inputs = prices.map((price) => ({ outpoint: listed(priced(seller, price)), buyListing: true }))
  const receive = { lockingScript: lockTo(address), satoshis: 1 }
  // A v2 purchase names its outputs in two groups: first the payments, in the order of the
  // listings, then as many 1-satoshi outputs that receive the pieces.
  const payments = prices.map((satoshis) => ({ lockingScript: lockTo(payee), satoshis }))
  const paidBefore = paidTo(network, payee)

  const [first, second] = payments
  if (!first || !second) throw new Error('Two prices.')
  const cheap = [{ ...first, satoshis: 1_999 }, second, receive, receive]
  await expect(buyer.sendToScripts(cheap, { inputs })).rejects.toThrow('The payment for listing 1 must be output 1')
  // With two listings, the piece for the second one belongs at index 2 + 1, which is output 4.
  // Just three outputs are given.
  await expect(buyer.sendToScripts([...payments, receive], { inputs })).rejects.toThrow('Output 4 must be the 1-sat')

  // The coin of 9,000 is the smallest that covers both prices, 5,000 together, so it goes in front
  // of the listings. Its remaining 4,000 return in the first output, which moves each payment to
  // the same place as its listing. The coin of 30,000 pays the fee.
  await buyer.sendToScripts([...payments, receive, receive], { inputs })
  expect(paidTo(network, payee) - paidBefore).toBe(5_000)
  await buyer.refresh()
  expect(inWallet(buyer)).toEqual(onLedger(network, buyer))
  await expect(buyer.sendToScripts([...payments, receive, receive], { inputs })).rejects.toThrow(
    'You bought those a moment ago; it shows as sold once the market has read the purchase.',
  )
  const late = await walletWith(network, 30_000)
  await expect(late.sendToScripts([...payments, receive, receive], { inputs })).rejects.toThrow(
    /^Those were bought by someone else first \(transaction [0-9a-f]{12}…\)\. Nothing was paid/,
  )

  const own = { outpoint: listed(priced(seller, 9_999)), buyListing: true }
  const back = { lockingScript: lockTo((await seller.receiveAddress()).address), satoshis: 1 }
  await expect(buyer.prepareToScripts([back], { inputs: [{ ...own, cancelKey: lockKeyOf(buyer) }] })).rejects.toThrow(
    'That listing was made by another key',
  )
  // For the seller, the same `buyListing` input takes the listing back. It can't count as a
  // purchase, because `purchaseIn` would then demand an output of 9,999 satoshis.
  await seller.sendToScripts([back], { inputs: [own] })
  expect(network.main.tx(own.outpoint.slice(0, 64))?.outputs[0]?.spentBy).not.toBeNull()
})

test('a buyer of one listing is not told that they also bought the one that somebody else did', async () => {
  const seller = await walletWith(network)
  const buyer = await walletWith(network, 30_000, 9_000)
  const { seller: payee } = lockAddressFor(seller)
  const locks = Array.from({ length: 3 }, () => listed(priced(seller, 2_000)))
  // Builds the outputs in the order that `paymentsOfV2` checks. The price is fixed, so this fits
  // just the listings of 2,000 made above.
  const buy = async (by: MasterWallet, ...outpoints: string[]) => {
    const { address } = await by.receiveAddress()
    const payments = outpoints.map(() => ({ lockingScript: lockTo(payee), satoshis: 2_000 }))
    const pieces = outpoints.map(() => ({ lockingScript: lockTo(address), satoshis: 1 }))
    const inputs = outpoints.map((outpoint) => ({ outpoint, buyListing: true }))
    return by.sendToScripts([...payments, ...pieces], { inputs })
  }
  const [first = '', second = ''] = locks
  await buy(await walletWith(network, 30_000, 9_000), first)
  const { txid } = await buy(buyer, second)
  // In the first half hour, the wallet would refuse this because of `spentByUs`.
  buyer.spentByUs.clear()
  // Of the three listings, one went to another buyer, one to this buyer, and one is still for
  // sale. The message must count 1, not the 2 that are gone.
  await expect(buy(buyer, ...locks)).rejects.toThrow(
    `You bought 1 of those a moment ago (transaction ${txid.slice(0, 12)}…)`,
  )
})

test('a v1 listing is bought if its payment is the second output, exactly as it asks', async () => {
  const seller = await walletWith(network)
  const buyer = await walletWith(network, 30_000)
  const { cancel, seller: payee } = lockAddressFor(seller)
  const lock = toHex(ordLockScript(cancel, payee, 4_000))
  const inputs = [{ outpoint: listed(lock), purchase: true }]
  const payout = ordLockPayout(lock)
  const receive = { lockingScript: lockTo((await buyer.receiveAddress()).address), satoshis: 1 }
  if (!payout) throw new Error('A listing.')
  // A v1 contract wants its payment as the second output, so `purchaseIn` looks at index 1 alone.
  // The right payment in first place is refused.
  await expect(buyer.sendToScripts([payout, receive], { inputs })).rejects.toThrow('second output, exactly as')
  // One payment would satisfy the contracts of both listings, and their seller would get only half of the money.
  const both = [...inputs, { outpoint: listed(lock), purchase: true }]
  await expect(buyer.sendToScripts([receive, payout], { inputs: both })).rejects.toThrow('One listing per purchase.')
  await buyer.sendToScripts([receive, payout], { inputs })
  expect(paidTo(network, payee)).toBe(4_000)
})

test('tokens can be bought with a single coin, and never lost to a wrong offer', async () => {
  const seller = await walletWith(network)
  const buyer = await walletWith(network, 30_000)
  const { seller: payee } = lockAddressFor(seller)
  const { address } = await buyer.receiveAddress()
  const id = `${'cd'.repeat(32)}_0`
  const transfer = (amt: string) => JSON.stringify({ p: 'bsv-20', op: 'transfer', id, amt })
  const inputs = [{ outpoint: listed(priced(seller, 7_000, transfer('50'))), buyListing: true }]
  const buy = (script: string, from = inputs) =>
    buyer.sendToScripts(
      [
        { lockingScript: lockTo(payee), satoshis: 7_000 },
        { lockingScript: script, satoshis: 1 },
      ],
      { inputs: from },
    )
  const receive = (amt: string) => inscriptionScriptHex(address, 'application/bsv-20', utf8(transfer(amt)))
  // One offer asks for 60 tokens where 50 are for sale; the other is a plain output that names no
  // token. `receivesToken` wants the same id and the same amount on both sides.
  for (const wrong of [receive('60'), lockTo(address)])
    await expect(buy(wrong)).rejects.toThrow('the token and amount that this listing holds')
  // The market says that tokens are for sale, but the listing on the chain has none.
  const empty = [{ outpoint: listed(priced(seller, 7_000)), buyListing: true }]
  await expect(buy(receive('50'), empty)).rejects.toThrow('the token and amount that this listing holds')
  // The single coin pays the seller, and nothing is left to select for the fee. For tokens this is
  // allowed: `rest` is null and the fee comes out of the first output.
  const { fee } = await buy(receive('50'))
  expect(paidTo(network, payee)).toBe(7_000)
  // The inputs are 30,000 and the listing's 1 satoshi; the seller takes 7,000 and the token output
  // 1. The first output keeps 23,000 less the fee, and it is the buyer's only coin.
  expect(inWallet(buyer)).toEqual({ [`${[...buyer.ourPays.keys()][0]}_0`]: 30_000 - 7_000 - fee })

  const poor = await walletWith(network, 7_100)
  // This listing sells no tokens, so a single coin isn't enough, although 7,100 covers the price.
  // The fee would need a coin of its own.
  const piece = [{ outpoint: listed(priced(seller, 7_000)), buyListing: true }]
  const outputs = [
    { lockingScript: lockTo(payee), satoshis: 7_000 },
    { lockingScript: lockTo(address), satoshis: 1 },
  ]
  await expect(poor.sendToScripts(outputs, { inputs: piece })).rejects.toThrow('This purchase needs a second coin')
})

test('the change of a large file pays for tokens, too, if the other coin covers their price but not the fee', async () => {
  const seller = await walletWith(network)
  const buyer = await walletWith(network, 7_050, 30_000)
  const change = buyer.utxos.find(({ satoshis }) => satoshis === 30_000)
  // Presents the coin of 30,000 as change of a large file, by listing a piece of 2,000,000 bytes
  // from the same transaction.
  hold(buyer, { ordinals: [piece(1, { origin: `${change?.txid}_1`, size: 2_000_000 })] })
  const { address } = await buyer.receiveAddress()
  const tokens = JSON.stringify({ p: 'bsv-20', op: 'transfer', id: `${'cd'.repeat(32)}_0`, amt: '50' })
  const outputs = [
    { lockingScript: lockTo(lockAddressFor(seller).seller), satoshis: 7_000 },
    { lockingScript: inscriptionScriptHex(address, 'application/bsv-20', utf8(tokens)), satoshis: 1 },
  ]
  const inputs = [{ outpoint: listed(priced(seller, 7_000, tokens)), buyListing: true }]
  const { tx } = await buyer.prepareToScripts(outputs, { inputs })
  // The coin of 7,050 pays the seller and the change pays the fee. Avoiding the change would leave
  // 50 satoshis for the fee and no `rest`; `lightChoice` rejects such a replacement and keeps its
  // first choice.
  expect(tx.inputs.some(({ sourceTXID }) => sourceTXID === change?.txid)).toBe(true)
})
