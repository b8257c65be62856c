/*
 * Sends real payments from a wallet to a test network and compares what payees received with what
 * the wallet believes it holds. Faults make single services slow, silent or wrong; with
 * `loseAnswer`, the miners take a payment but the wallet does not hear so. After
 * `outcome-unknown`, a repeated request must not pay twice, which the tests prove by the sum at
 * the payee's address. A restart is played by a second wallet, made by `twinOf` or from an earlier
 * export. Such wallets share one browser store, so notes written by the first can reach the
 * second.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { txidOf } from '#chain/tx/read.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { codeOf, Failure, txidOfBefore } from '#common/errors.ts'
import { dropLarge, keepLarge, largeNote } from '#common/storage/large-notes.ts'
import { keepRoom, readStored } from '#common/storage/storage.ts'
import type { SendRequest } from '#common/types/payments.ts'
import type { Network } from '../../../../network/open.ts'
import { fillDevice } from '../../../../test/full-device.ts'
import { hold } from '../../holdings.testing.ts'
import { MasterWallet } from '../../master-wallet.ts'
import { openWallet } from '../../open-wallet.ts'
import { fund, inWallet, onLedger, openChain, paidTo, stranger, twinOf, walletWith } from '../on-chain.testing.ts'

let network: Network
// The tests share one ledger, and payments to an address add up there. A test therefore asks for a
// new `stranger` before it checks a sum.
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
// Faults, the clock and the stubbed `document` outlive a test, even one that failed halfway.
// Without this reset, the next test would run on a broken network or at a wrong time.
afterEach(() => {
  for (const name of ['explorer', 'arc', 'reader', 'fallback-reader', 'junglebus']) network.fault(name, null)
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a send pays exactly, and the wallet holds what the ledger holds', async () => {
  const wallet = await walletWith(network, 30_000, 500_000)
  const to = await stranger()
  const steps: string[] = []
  const { step } = wallet
  // The replacement still calls the original with the wallet as `this`, so the wallet keeps track
  // of its step as usual while the words are recorded.
  wallet.step = (words) => {
    steps.push(words)
    step.call(wallet, words)
  }
  const sent = await wallet.send({ to: ` ${to} `, satoshis: 100_000, extraOutputs: [{ to, satoshis: 777 }] })
  expect(paidTo(network, to)).toBe(100_777)
  expect(sent).toMatchObject({ satoshisSent: 100_000, inputsUsed: 1, changeOutputs: 1, fee: 27 })
  // The change is 500,000 - 100,777 - 27 = 399,196. `satoshisSent` leaves out the extra output of
  // 777, but the change has to account for it.
  expect(sent.change).toBe(500_000 - 100_777 - sent.fee)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  expect(wallet.ourPays.get(sent.txid)).toMatchObject({ taken: 0, inputs: [expect.any(String)] })
  // Two coins remain: the untouched one of 30,000 and the change.
  expect(wallet.contents.snapshot?.utxos).toHaveLength(2)
  expect(wallet.justSent.get(sent.txid)).toMatchObject({ sent: 100_777, counterparty: to })
  expect(wallet.sendStep).toBeNull()
  expect(steps).toEqual([
    'choosing the coins',
    'finding the address the change goes back to',
    'reading the coin it spends',
    'signing',
    'handing it to the miners',
  ])
  // The change can be spent before any block or explorer has it.
  network.fault('explorer', { lag: 60_000 })
  // The first payment's change of 399,196 has to take part here, because the other coin has just
  // 30,000.
  await wallet.send({ to, satoshis: 380_000 })
  expect(paidTo(network, to)).toBe(480_777)
})

const payingTo = (to: string, satoshis: number) => [{ lockingScript: toHex(p2pkhScript(to)), satoshis }]

// The number in each row is what the payee receives in total. Three clicks with a tip of 2,000
// each make 6,000, and a piece arrives as an output of 1 satoshi.
test.each<[string, number, (wallet: MasterWallet, to: string, piece: string) => Promise<unknown>]>([
  ['an address', 100_000, (wallet, to) => wallet.send({ to, satoshis: 100_000 })],
  ['a script', 100_000, (wallet, to) => wallet.sendToScripts(payingTo(to, 100_000))],
  ['tips for clicks', 6_000, (wallet, to) => wallet.splitForClicks(3, 1_000, [], payingTo(to, 2_000))],
  ['the fee of a piece', 1, (wallet, to, piece) => wallet.sendAsset(piece, to)],
])('after a restart, the change of a large file pays %s without the file being fetched again', async (...row) => {
  const [, satoshis, pay] = row
  const wallet = await walletWith(network, 500_000)
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  const { outpoint: piece } = await wallet.inscribe({ bytes: new Uint8Array(50), contentType: 'image/png', map })
  // The wallet started with a single coin, so after both inscriptions its money is the change of
  // this transaction. Whatever pays later has to spend that change.
  const { txid } = await wallet.inscribe({ bytes: new Uint8Array(50_000), contentType: 'video/mp4', map })
  network.main.mine()

  const opened = twinOf(wallet)
  const to = await stranger()
  // The explorer refuses just the raw transaction of the large file, and the second source of raw
  // transactions refuses everything. A payment that needed the file would fail here.
  network.fault('explorer', { only: `${txid}/hex`, refuse: { status: 500 } })
  network.fault('junglebus', { refuse: { status: 500 } })
  await opened.refresh()
  await pay(opened, to, piece)
  // The second value shows that the file did not arrive by some other way either.
  expect([paidTo(network, to), opened.woc.hasTx(txid)]).toEqual([satoshis, false])
})

test('after a restart, the change of a large file pays without the file although no block has it yet', async () => {
  const wallet = await walletWith(network, 500_000)
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  const { txid } = await wallet.inscribe({ bytes: new Uint8Array(50_000), contentType: 'video/mp4', map })
  const opened = twinOf(wallet)
  const to = await stranger()
  // Here the explorer refuses raw transactions in general, not just that of the file, and no block
  // was mined after the inscription.
  network.fault('explorer', { only: '/hex', refuse: { status: 500 } })
  network.fault('junglebus', { refuse: { status: 500 } })
  await opened.send({ to, satoshis: 100_000 })
  expect([paidTo(network, to), opened.woc.hasTx(txid)]).toEqual([100_000, false])
})

test('after a restart, a payment that is handed on does not wait for a sold file that never comes', async () => {
  const wallet = await walletWith(network, 500_000)
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  const { txid } = await wallet.inscribe({ bytes: new Uint8Array(50_000), contentType: 'video/mp4', map })
  network.main.mine()
  const opened = twinOf(wallet)
  // The read neither succeeds nor fails, so whoever waits for it has to give up by a timer of its
  // own.
  opened.woc.rawTx = () => new Promise(() => {})
  network.fault('junglebus', { refuse: { status: 500 } })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // This is not awaited yet: it can only finish once the loop below has moved the faked timers on.
  const signed = opened.prepareToScripts(payingTo(await stranger(), 100_000), { isUsers: true })
  // Turns a rejection into true, and does so before the loop, so that the rejection has a handler
  // when it happens.
  const isProofGivenUp = opened
    .chainForProof(false)
    .rawTx(txid)
    .then(
      () => false,
      () => true,
    )
  // `setImmediate` is not faked, so each round first lets real input and output go on, and then
  // moves the timers by one second. Both the payment and the proof must stop waiting within ten
  // faked seconds, or the awaits below would hang.
  for (let seconds = 0; seconds < 10; seconds++) {
    await new Promise(setImmediate)
    await vi.advanceTimersByTimeAsync(1_000)
  }
  // The payment has a single input, and it comes from the file's transaction, although that was
  // not read.
  expect((await signed).tx.inputs.map(({ sourceTXID }) => sourceTXID)).toEqual([txid])
  expect(await isProofGivenUp).toBe(true)
})

test('the transaction that moved a large file can prove a payment, because it does not carry the file itself', async () => {
  const wallet = await walletWith(network, 500_000)
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  const { outpoint } = await wallet.inscribe({ bytes: new Uint8Array(1_100_000), contentType: 'video/mp4', map })
  network.main.mine()
  await wallet.refresh()
  // The piece moves to an address of the same wallet. This makes a second, small transaction,
  // while the file's bytes stay in the first.
  const { txid } = await wallet.sendAsset(outpoint, (await wallet.receiveAddress()).address)
  await wallet.refresh()
  expect(wallet.ordinals).toMatchObject([{ txid, size: 1_100_000 }])
  expect(txidOf(await wallet.chainForProof(false).rawTx(txid))).toBe(txid)
  // The first 64 characters of an outpoint are the txid. This is the transaction that carries the
  // 1,100,000 bytes, and it is refused as a proof.
  await expect(wallet.chainForProof(false).rawTx(outpoint.slice(0, 64))).rejects.toThrow('large file')
})

test('a payment after a restart is not made of the change of a large file that the miners lost', async () => {
  const wallet = await walletWith(network, 500_000, 60_000)
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  const { txid } = await wallet.inscribe({ bytes: new Uint8Array(50_000), contentType: 'video/mp4', map })
  // The twin below knows the change from the wallet it was made from, but the ledger no longer has
  // the transaction behind it. The other coin, of 60,000, can still pay.
  network.main.drop(txid)
  // Miners keep a payment for a while if its coins are missing. If the file turned up again, both payments would count.
  const signed: string[] = []
  await twinOf(wallet).send({
    to: await stranger(),
    satoshis: 30_000,
    onSigned: (payment) => signed.push(payment.txid),
  })
  // Two entries would mean that a payment with the lost change had been signed first and was then
  // replaced by one with the other coin. Both might count later.
  expect(signed).toHaveLength(1)
})

test.each<[string, (wallet: MasterWallet) => unknown]>([
  ['its change, although a block had it', () => network.main.mine()],
  [
    'what another payment left of its change',
    async (wallet) => wallet.send({ to: await stranger(), satoshis: 10_000 }),
  ],
])('after a restart, a payment from a large file that the miners lost is made once, with %s', async (_, next) => {
  const wallet = await walletWith(network, 60_000)
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  const { txid } = await wallet.inscribe({ bytes: new Uint8Array(50_000), contentType: 'video/mp4', map })
  await next(wallet)
  // This coin has nothing to do with the file. It gives the wallet something to pay with after it
  // has given up the file and its change.
  network.main.pay((await wallet.receiveAddress()).address, 500_000)
  await wallet.refresh()
  const opened = twinOf(wallet)
  await opened.refresh()
  // In the first case a block already holds the file, so that block has to be undone before the
  // transaction can be dropped. In the second case there is no such block.
  if (network.main.tx(txid)?.block) network.main.reorganise()
  network.main.drop(txid)
  network.main.mine()
  // The request is kept in a variable because the later try must ask for exactly the same payment.
  // If both tries counted, the payee would have 60,000.
  const request = { to: await stranger(), satoshis: 30_000 }
  await expect(opened.send(request)).rejects.toThrow('It may have gone out')

  // An hour later, the file counts as never sent, and other coins can pay.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  // The order matters: first the wallet checks its own payments and finds the file lost, then it
  // reads the chain in full, and only then does it send again.
  await opened.checkOurPays(300)
  await opened.refresh(undefined, undefined, { full: true })
  await opened.send(request).finally(() => vi.useRealTimers())
  expect(paidTo(network, request.to)).toBe(30_000)
})

test('money that is shown while its coins are still being read can be sent', async () => {
  const wallet = await walletWith(network)
  network.main.pay((await wallet.receiveAddress()).address, 50_000)
  // Only the lists of coins are slow. The balance arrives earlier, which opens a gap in which the
  // wallet shows 50,000 but has no coin to spend.
  network.fault('explorer', { delay: 300, only: '/unspent' })
  const read = wallet.refresh()
  await expect.poll(() => wallet.balances()[0]).toMatchObject({ confirmed: 0, unconfirmed: 50_000, spendable: 0 })
  const to = await stranger()
  // The send starts inside that gap, so it has to wait for the coins instead of failing with too
  // little money.
  await wallet.send({ to, satoshis: 30_000 })
  expect(paidTo(network, to)).toBe(30_000)
  // Waiting for the read keeps it from running on into the next test.
  await read
})

test('what is spent while the chain is being read is gone from the balance at once', async () => {
  const wallet = await walletWith(network, 50_000)
  network.main.pay((await wallet.receiveAddress()).address, 5_000)
  network.fault('explorer', { delay: 500, only: '/unspent' })
  // The read starts before the payment. Its answers may therefore still describe the coins as they
  // were before.
  const read = wallet.refresh()
  const total = () => wallet.state().totalSatoshis
  await expect.poll(total).toBe(55_000)
  const { fee } = await wallet.send({ to: await stranger(), satoshis: 10_000 })
  // The total goes from 55,000 to 45,000 less the fee. It is compared again after the read has
  // ended, because a late answer must not bring the spent coin back.
  expect(total()).toBe(45_000 - fee)
  await read
  expect(total()).toBe(45_000 - fee)
})

test('a payment does not wait for coins that would not be enough, or for pieces that are read after the coins', async () => {
  const wallet = await walletWith(network)
  network.main.pay((await wallet.receiveAddress()).address, 50_000)
  network.fault('explorer', { delay: 300, only: '/unspent' })
  let end = () => {}
  // The stage for pieces does not end until the test calls `end`. The payment of 30,000 has to
  // succeed while this stage is still open.
  wallet.assetStage = () =>
    new Promise((resolve) => {
      end = resolve
    })
  const read = wallet.refresh()
  await expect.poll(() => wallet.balances()[0]).toMatchObject({ unconfirmed: 50_000, spendable: 0 })
  const to = await stranger()
  // Even with the 50,000 that are on their way, 60,000 cannot be paid. The empty `utxos` on the
  // next line show that the refusal came before the coins were read.
  await expect(wallet.send({ to, satoshis: 60_000 })).rejects.toMatchObject({ code: 'short-of-coins' })
  expect(wallet.utxos).toEqual([])
  await wallet.send({ to, satoshis: 30_000 })
  end()
  await read
})

test('a sweep leaves nothing behind', async () => {
  const wallet = await walletWith(network, 30_000, 20_000, 500)
  const to = await stranger()
  const sent = await wallet.send({ to, sweep: true })
  expect(sent).toMatchObject({ inputsUsed: 3, change: 0, changeOutputs: 0 })
  // The three coins hold 50,500 together. In a sweep the fee comes out of what the payee gets, as
  // there is no change to take it from.
  expect(paidTo(network, to)).toBe(50_500 - sent.fee)
  expect(inWallet(wallet)).toEqual({})
})

test('a payment of many small coins covers its fee, and exactly the sum that is reported arrives', async () => {
  const wallet = await walletWith(network, ...Array.from({ length: 40 }, () => 1_000))
  const to = await stranger()
  const rest = await stranger()
  // 30 coins would only be enough if each signature were a byte shorter.
  await wallet.send({ to, satoshis: 29_548 })
  // The sweep takes the coins that are left and the change. The sum it reports is already without
  // the fee and must match the ledger to the satoshi.
  const { satoshisSent } = await wallet.send({ to: rest, sweep: true })
  expect([to, rest].map((payee) => paidTo(network, payee))).toEqual([29_548, satoshisSent])
})

test('money that moves to another wallet of the app is counted all the time', async () => {
  const wallet = await walletWith(network, 30_000)
  const { source } = await wallet.createNativeWallet('Savings')
  const { address: to } = await wallet.receiveAddress(source.id)
  await wallet.send({ to, satoshis: 10_000 })
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  // Now both sources of the wallet are emptied into one of them. The payee is the wallet itself,
  // so these outputs must count as its own coins at once.
  await wallet.send({ to, sweep: true })
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  // The wallet began with 30,000, so the two payments together may cost less than 100 in fees.
  // Money missing between the two sources would show as a much larger loss.
  expect(wallet.state().totalSatoshis).toBeGreaterThan(29_900)
})

test.each([
  [{ satoshis: 0 }, 'Enter an amount greater than zero.'],
  [{ satoshis: 1.5 }, 'Amounts must be a whole number of satoshis.'],
  [{ satoshis: 5, to: 'mnE1' }, 'That is not a valid Bitcoin SV address.'],
  [{ satoshis: 1_001 }, /^Not enough spendable balance\. You have 1000 satoshis available/],
])('a payment with %o is refused, and nothing changes', async (part, message) => {
  // The values of `part` replace the payee or add the amount. In the last row, 1,001 is one
  // satoshi more than the wallet has, even before a fee.
  const wallet = await walletWith(network, 1_000)
  const before = inWallet(wallet)
  await expect(wallet.send({ to: await stranger(), ...part })).rejects.toThrow(message)
  expect(inWallet(wallet)).toEqual(before)
  expect(wallet.sendStep).toBeNull()
})

test('sends started together take different coins, or wait for the change', async () => {
  const wallet = await walletWith(network, 90_000)
  const to = await stranger()
  // There is one coin for three payments, so at least two of them have to wait until an earlier
  // one has returned its change.
  const sends = await Promise.all([1_000, 2_000, 3_000].map((satoshis) => wallet.send({ to, satoshis })))
  expect(new Set(sends.map(({ txid }) => txid)).size).toBe(3)
  expect(paidTo(network, to)).toBe(6_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  // A coin that stayed marked as busy would be lost to later payments until a restart.
  expect(wallet.busyCoins.size).toBe(0)
  // Somebody who asks for more than there is does not have to wait.
  const [big, small] = await Promise.allSettled([
    wallet.send({ to, satoshis: 500_000 }),
    wallet.send({ to, satoshis: 1_000 }),
  ])
  // The payment of 500,000 can't be covered by any change that might come back, so it is refused,
  // and it must not take the small one down with it.
  expect([big.status, small.status]).toEqual(['rejected', 'fulfilled'])
})

test('a payment whose coin was spent elsewhere is made with another coin after the next block', async () => {
  const wallet = await walletWith(network, 40_000, 90_000)
  const to = await stranger()
  const twin = twinOf(wallet)
  // The twin is left with the coin of 40,000, so its sweep spends that one. A sweep leaves no
  // change, so the wallet gets no coin of the rival with which it could make its own first payment
  // impossible.
  hold(twin, { utxos: wallet.utxos.filter(({ satoshis }) => satoshis === 40_000) })
  await twin.send({ to: await stranger(), sweep: true })

  // A miner may still choose the first payment, so no other coin pays until there is a new block.
  await expect(wallet.send({ to, satoshis: 10_000 })).rejects.toMatchObject({ code: 'outcome-unknown' })
  await expect(wallet.send({ to, satoshis: 10_000 })).rejects.toMatchObject({ code: 'outcome-unknown' })
  expect(paidTo(network, to)).toBe(0)
  network.main.mine()
  const sent = await wallet.send({ to, satoshis: 10_000 })
  // The coin of 90,000 paid this time: 90,000 - 10,000 leaves 80,000 less the fee.
  expect(sent.change).toBe(80_000 - sent.fee)
  expect(paidTo(network, to)).toBe(10_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a payment whose coin another phone spent is made again with that phone’s change, so that it is paid once', async () => {
  const wallet = await walletWith(network, 40_000, 90_000)
  const to = await stranger()
  const twin = twinOf(wallet)
  const { txid } = await twin.send({ to: await stranger(), satoshis: 30_000 })
  const sent = await wallet.send({ to, satoshis: 20_000 })
  // The new payment spends an output of the twin's payment, so it can only be mined together with
  // that one. The twin's payment in turn rules out the wallet's first try, as both spend the same
  // coin. So at most one of the two tries can count.
  expect(network.main.tx(sent.txid)?.spends.map((spent) => spent.tx.txid)).toContain(txid)
  expect(paidTo(network, to)).toBe(20_000)
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a user who locks the wallet is told how each payment ended', async () => {
  const wallet = await walletWith(network, 90_000)
  // The only coin goes to the twin's payment, so what the wallet can pay with next is the change
  // that the twin got back.
  await twinOf(wallet).send({ to: await stranger(), satoshis: 30_000 })
  wallet.locking = true
  // This payment's coin is gone, so the wallet makes it again with another coin.
  await wallet.send({ to: await stranger(), satoshis: 20_000 })
  expect(wallet.state().behindLock).toMatchObject([{ sent: 20_000, isOut: true }])

  const under = wallet.send({ to: await stranger(), satoshis: 10_000 })
  // Once a coin is busy, the payment of 10,000 has chosen it. The next payment finds no free coin
  // and waits, which is the state in which `close` must meet it.
  await vi.waitFor(() => expect(wallet.busyCoins.size).toBe(1))
  const waiting = wallet.send({ to: await stranger(), satoshis: 5_000 })
  wallet.close()
  await expect(waiting).rejects.toMatchObject({ code: 'locked' })
  // The payment that already had its coin goes on to its end in spite of the lock, while the
  // waiting one is rejected.
  await under
  // The order of the two reports is left open, because one payment ends at the lock and the other
  // when the miners have answered.
  expect(wallet.state().behindLock?.map(({ sent, isOut }) => [sent, isOut])).toEqual(
    expect.arrayContaining([
      [5_000, false],
      [10_000, true],
    ]),
  )
})

test('a user who locks the wallet right after a payment is told of it later, unless they had time to read it', async () => {
  const wallet = await walletWith(network, 90_000)
  // With `shouldAdvanceTime`, the faked clock also runs along with the real one. Otherwise waits
  // inside the wallet would stand still while the network answers.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  await wallet.send({ to: await stranger(), satoshis: 20_000 })
  // Five seconds on the screen count as time to read the result, so the lock reports nothing. The
  // second payment is followed by the lock at once, and is reported.
  vi.advanceTimersByTime(5_000)
  wallet.beginLocking()
  expect(wallet.state().behindLock).toBeUndefined()
  wallet.locking = false
  await wallet.send({ to: await stranger(), satoshis: 10_000 })
  wallet.beginLocking()
  expect(wallet.state().behindLock).toMatchObject([{ sent: 10_000, isOut: true }])
})

test('the user is told at the next start of a payment that went out in the background, unless they saw the app again', async () => {
  const wallet = await walletWith(network, 90_000)
  // The tests run without a page, so a plain `EventTarget` with a `hidden` flag stands for the
  // document. It has to be in place before the payments are made.
  const page = Object.assign(new EventTarget(), { hidden: true })
  vi.stubGlobal('document', page)
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  await wallet.send({ to: await stranger(), satoshis: 20_000 })
  vi.advanceTimersByTime(5_000)
  page.hidden = false
  // Showing the page once is enough for the first payment to count as seen. The second goes out
  // after the page was hidden again, so five more seconds do not help it.
  page.dispatchEvent(new Event('visibilitychange'))
  page.hidden = true
  await wallet.send({ to: await stranger(), satoshis: 10_000 })
  vi.advanceTimersByTime(5_000)
  wallet.beginLocking()
  expect(wallet.state().behindLock).toMatchObject([{ sent: 10_000, isOut: true }])
})

test('a user who locks the wallet while an unanswered payment is sent again is told that it went out', async () => {
  const wallet = await walletWith(network, 90_000, 90_000)
  const request = { to: await stranger(), satoshis: 20_000 }
  // The miners take the payment, but neither the broadcaster nor the other services tell the
  // wallet. From here on the request has a first try that is really out.
  network.fault('arc', { loseAnswer: true })
  for (const name of ['explorer', 'reader', 'fallback-reader']) network.fault(name, { drop: true })
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  for (const name of ['arc', 'explorer', 'reader', 'fallback-reader']) network.fault(name, null)
  wallet.locking = true
  const { sendNow } = wallet
  // This try ends before anything is sent. The wallet can't claim an outcome for it, so
  // `behindLock` has to stay empty until the real repeat below.
  wallet.sendNow = () => Promise.reject(new Failure('locked', 'The wallet is locked.'))
  await expect(wallet.send(request)).rejects.toThrow('locked')
  expect(wallet.state().behindLock).toBeUndefined()
  wallet.sendNow = sendNow
  await wallet.send(request)
  expect(wallet.state().behindLock).toMatchObject([{ sent: 20_000, isOut: true }])
  // Both coins could pay, so a repeat that did not recognise the first try would show up as
  // 40,000.
  expect(paidTo(network, request.to)).toBe(20_000)
})

/** Keeps the wallet from reading the transactions of its coins until the returned function is called. */
function signSlowly({ woc, utxos }: MasterWallet): () => void {
  // Without this, signing could use transactions that the wallet has already read, and would not
  // wait for `rawTx`.
  woc.forgetTxs(utxos.map(({ txid }) => txid))
  let answer = () => {}
  const silence = new Promise<void>((resolve) => {
    answer = resolve
  })
  const { rawTx } = woc
  woc.rawTx = (...asked) => silence.then(() => rawTx(...asked))
  return answer
}

test('a payment that was being signed at the lock does not leave, because the user may have made it again', async () => {
  const wallet = await walletWith(network, 50_000)
  const request = { to: await stranger(), satoshis: 5_000 }
  const answer = signSlowly(wallet)
  const late = wallet.send(request)
  // A busy coin shows that the payment has chosen its coins. It now waits for their transactions,
  // which is the moment just before signing.
  await vi.waitFor(() => expect(wallet.busyCoins.size).toBe(1))
  wallet.locking = true
  wallet.end()

  const opened = twinOf(wallet)
  // The payment now spends another coin, which makes it another transaction.
  await fund(network, opened, 30_000)
  await opened.send(request)
  // The late payment can go on only now, after the same request has been paid from the other
  // wallet. If it still left, the payee would have 10,000.
  answer()
  await expect(late).rejects.toThrow('The wallet is locked.')
  expect(paidTo(network, request.to)).toBe(5_000)
  // The report reaches the wallet that was opened next, although the payment was called off in the
  // earlier one. `isOut: false` tells the user that this try did not go out.
  expect(opened.state().behindLock).toMatchObject([{ sent: 5_000, isOut: false }])
})

test('a payment stays open if there are not enough coins to replace it', async () => {
  const wallet = await walletWith(network, 40_000, 6_000)
  const request = { to: await stranger(), satoshis: 35_000 }
  // Only the coin of 40,000 can cover 30,000, so both payments want it. What remains, the twin's
  // change and the 6,000, is less than 16,000 and can't replace a payment of 35,000.
  await twinOf(wallet).send({ to: await stranger(), satoshis: 30_000 })
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  network.main.pay((await wallet.receiveAddress()).address, 50_000)
  await wallet.refresh()
  // The new coin of 50,000 would be enough, but a payment from it alone would leave the first one
  // possible. Both could then be mined, so the wallet still waits for a block.
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  expect(paidTo(network, request.to)).toBe(0)
  network.main.mine()
  await wallet.send(request)
  expect(paidTo(network, request.to)).toBe(35_000)
})

test('a payment that stays open is remembered even if the app ends before the wallet file has it', async () => {
  const wallet = await walletWith(network, 40_000, 6_000)
  const request = { to: await stranger(), satoshis: 35_000 }
  // The copy is taken before either payment. The reopened wallet can therefore learn of the open
  // payment only from the stored note.
  const file = structuredClone(wallet.export())
  const twin = twinOf(wallet)
  await twin.send({ to: await stranger(), satoshis: 30_000 })
  // The twin's own device no longer needs a note of that payment.
  const { snapshot } = twin.export()
  if (snapshot) twin.strikeSaved(snapshot)
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  const reopened = await openWallet(file)
  network.main.pay((await reopened.receiveAddress()).address, 50_000)
  await reopened.refresh()
  await expect(reopened.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
})

test('if the replacement of a payment loses its coin, too, the wallet only pays again after a block', async () => {
  const wallet = await walletWith(network, 40_000, 90_000)
  const to = await stranger()
  const twin = twinOf(wallet)
  hold(twin, { utxos: wallet.utxos.filter(({ satoshis }) => satoshis === 40_000) })
  // The second send spends the change of the first. So the wallet's first try loses its coin to
  // the twin's first payment, and a replacement made with that change loses it to the second.
  for (let sends = 0; sends < 2; sends++) await twin.send({ to: await stranger(), satoshis: 5_000 })
  // After the second loss, `afterContest` gets `isFirst: false` and offers no further coins.
  // Pressing again must not get round this, so the result is checked twice.
  for (let presses = 0; presses < 2; presses++)
    await expect(wallet.send({ to, satoshis: 10_000 })).rejects.toMatchObject({ code: 'outcome-unknown' })
  network.main.mine()
  await wallet.send({ to, satoshis: 10_000 })
  expect(paidTo(network, to)).toBe(10_000)
})

test('before a payment of many coins, the wallet checks that they are still there', async () => {
  const amounts = Array.from({ length: 22 }, () => 1_000)
  const wallet = await walletWith(network, ...amounts)
  const to = await stranger()
  // A copy of a real coin under a txid that no transaction has. To the wallet it looks like money,
  // but the ledger has no such output.
  const ghost = { ...(wallet.utxos[0] as (typeof wallet.utxos)[0]), txid: 'ab'.repeat(32) }
  hold(wallet, { utxos: [ghost, ...wallet.utxos] })
  const sent = await wallet.send({ to, sweep: true })
  // The sweep began with 23 listed coins. The ghost was left out and the other 22 paid.
  expect(sent.inputsUsed).toBe(22)
  // The wallet reads the chain again now, which would remove this coin, too.
  await wallet.settled()
  // Now the ghost is all there is. There is nothing to pay with after the check, so the payment
  // fails with a message about the listed coins.
  hold(wallet, { utxos: [ghost] })
  await expect(wallet.send({ to, sweep: true })).rejects.toThrow(
    /^1 of the coins this wallet had listed were already spent/,
  )
})

test('a payment that was taken counts as sent, even if the answer was lost', async () => {
  const wallet = await walletWith(network, 50_000)
  const to = await stranger()
  // The wallet gets no success from the broadcaster, so it has to find out by another way that the
  // payment was taken. Treating the lost answer as a failure would leave spent coins in its books.
  network.fault('arc', { loseAnswer: true })
  await wallet.send({ to, satoshis: 10_000 })
  expect(paidTo(network, to)).toBe(10_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a refusal that says "already" of something else does not count as sent', async () => {
  const wallet = await walletWith(network, 50_000)
  const to = await stranger()
  // A service may also say "already" of a payment that it has, which would mean success. Here the
  // word is about a coin, so it must be read as a refusal.
  const refuse = { status: 467, text: JSON.stringify({ detail: 'UTXO already locked by another transaction' }) }
  network.fault('arc', { refuse })
  await wallet.send({ to, satoshis: 10_000 })
  expect(paidTo(network, to)).toBe(10_000)

  // In the first payment another service could still take it. Now the remaining ways refuse as
  // well, so the payment as a whole is refused and its coins stay in the wallet.
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { refuse })
  network.fault('explorer', { refuse, only: '/tx/raw' })
  await expect(wallet.send({ to, satoshis: 20_000 })).rejects.toMatchObject({ code: 'refused' })
  expect(paidTo(network, to)).toBe(10_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('if nobody can say whether a payment went out, sending it again does not pay twice', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const to = await stranger()
  const { woc } = wallet
  const { txKnown, broadcast } = woc
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  // `null` means that the explorer can't say, which is not the same as `false`. With this and the
  // failing broadcast, nothing confirms or denies the payment that the miners already have.
  woc.txKnown = async () => null
  woc.broadcast = async () => {
    throw new TypeError('fetch failed')
  }
  const request = { to, satoshis: 10_000 }
  await expect(wallet.send(request)).rejects.toMatchObject({
    code: 'outcome-unknown',
    message: expect.stringContaining('you only pay once'),
  })
  expect(paidTo(network, to)).toBe(10_000)

  // The services refuse the second try, but the first one may still have gone out.
  const refuse = { status: 465, text: JSON.stringify({ error: 'Fee too low' }) }
  for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, { refuse })
  woc.broadcast = async () => {
    throw new Failure('refused', 'Fee too low')
  }
  // A clear refusal belongs to the second try alone. It proves nothing about the first, so the
  // error must not turn into `refused`, which would invite the user to pay anew.
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })

  for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, null)
  Object.assign(woc, { txKnown, broadcast })
  // The repeat succeeds without paying again: the sum stays at 10,000. With that the payment is
  // settled, and the same request then means a new one, which makes 20,000.
  await wallet.send(request)
  expect(paidTo(network, to)).toBe(10_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  // If the same payment is asked for once more after that, it is a new one.
  await wallet.send(request)
  expect(paidTo(network, to)).toBe(20_000)

  woc.txKnown = async () => null
  woc.broadcast = async () => {
    throw new TypeError('fetch failed')
  }
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  Object.assign(woc, { txKnown, broadcast })
  for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, null)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 })
  // Soon after the first try, such a repeat simply succeeded. Eleven minutes later it throws
  // instead, to tell the user what became of the old payment. Nothing new is paid by this press,
  // so the sum is 30,000, and only the next press makes it 40,000.
  await expect(wallet.send(request)).rejects.toThrow('went out after all')
  expect(paidTo(network, to)).toBe(30_000)
  await wallet.send(request)
  expect(paidTo(network, to)).toBe(40_000)
})

// Each row gives two forms of one request. They differ in fields that don't change who is paid or
// how much, such as an empty list of extra outputs, so both must lead to the same journal entry.
test.each<[string, (id: string) => Partial<SendRequest>, (id: string) => Partial<SendRequest>]>([
  ['by another screen', (id) => ({ fromSourceIds: [id], sweep: false }), () => ({ extraOutputs: [] })],
  ['with no wallet in focus', (id) => ({ fromSourceIds: [id], changeSourceId: id }), (id) => ({ fromSourceIds: [id] })],
])('a payment without an answer is still the same one when it is asked for %s', async (_, first, again) => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const id = wallet.identitySource()?.id ?? ''
  const request = { to: await stranger(), satoshis: 10_000 }
  network.fault('arc', { loseAnswer: true })
  for (const name of ['explorer', 'reader', 'fallback-reader']) network.fault(name, { drop: true })
  await expect(wallet.send({ ...request, ...first(id) })).rejects.toMatchObject({ code: 'outcome-unknown' })
  for (const name of ['arc', 'explorer', 'reader', 'fallback-reader']) network.fault(name, null)
  await wallet.refresh()
  // `before` marks a result that belongs to an earlier payment. The second coin could have paid
  // anew, so the sum at the payee is checked as well.
  expect(await wallet.send({ ...request, ...again(id) })).toHaveProperty('before')
  expect(paidTo(network, request.to)).toBe(10_000)
})

test.each([1, 2])(
  'a payment is made once, although services did not know its coin at %i tries, and a miner kept it',
  async (times) => {
    const wallet = await walletWith(network, 50_000, 60_000)
    await wallet.send({ to: await stranger(), satoshis: 10_000 })
    const request = { to: await stranger(), satoshis: 20_000 }
    const refuse = { status: 460, text: JSON.stringify({ detail: 'Missing inputs' }) }
    // After `times` refusals a service answers normally again. With one refusal, a further attempt
    // within the same send succeeds; with two, the send ends without a known outcome.
    for (const name of ['arc', 'reader', 'fallback-reader']) network.fault(name, { refuse, times })
    const { broadcast } = wallet.woc
    wallet.woc.broadcast = async () => {
      throw new Failure('refused', '25: Missing inputs')
    }
    // The explorer's lists do not show the change yet.
    network.fault('explorer', { lag: 60_000 })
    const kept: string[] = []
    // Keeps each signed transaction in the form in which a miner could have stored it.
    const onSigned = ({ rawTx }: { rawTx: string }) => void kept.push(rawTx)
    const code = await wallet.send({ ...request, onSigned }).then(() => null, codeOf)
    expect(code).toBe(times === 1 ? null : 'outcome-unknown')

    for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
    wallet.woc.broadcast = broadcast
    if (code) {
      // Plays the miner that kept the payment although the services had refused it. The extra
      // 25,000 could then cover another payment of 20,000, so a second one would be possible if
      // the wallet did not recognise the first.
      for (const rawTx of kept) network.main.accept(rawTx)
      await fund(network, wallet, 25_000)
      await wallet.send(request)
    }
    expect(paidTo(network, request.to)).toBe(20_000)
  },
)

test('change that an unanswered payment has spent is not counted together with the new change', async () => {
  const wallet = await walletWith(network, 50_000)
  await wallet.send({ to: await stranger(), satoshis: 1_000 })
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  network.fault('explorer', { drop: true, only: '/tx/' })
  // The wallet has one coin, the change of the payment of 1,000, so this payment must spend it.
  const lost = wallet.send({ to: await stranger(), satoshis: 2_000 })
  await expect(lost).rejects.toMatchObject({ code: 'outcome-unknown' })
  network.main.mine()
  // The chain now shows the new change. The wallet has to drop the old change at the same time, or
  // it would count the same money twice.
  await wallet.refresh()
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a payment that waits for the network can be stopped, and another one takes its coins', async () => {
  const wallet = await walletWith(network, 50_000)
  const to = await stranger()
  const { changeAddressFor } = wallet
  // The send hangs while it looks for its change address, so nothing is signed yet and it can
  // still be stopped.
  wallet.changeAddressFor = () => new Promise(() => {})
  const stuck = expect(wallet.send({ to, satoshis: 10_000 })).rejects.toThrow('Nothing was sent.')
  await vi.waitFor(() => expect(wallet.stopSend).not.toBeNull())
  wallet.stopSend?.()
  await stuck
  wallet.changeAddressFor = changeAddressFor
  // The wallet has just one coin, so this succeeds only if the stopped payment has given it back.
  // The payee gets 12,000 and nothing of the stopped 10,000.
  await wallet.send({ to, satoshis: 12_000 })
  expect([paidTo(network, to), wallet.stopSend]).toEqual([12_000, null])
})

/** Lets the miners take payments, but keeps every answer from the wallet until the returned function is called. */
function hearNothing(): () => void {
  const services = ['explorer', 'reader', 'fallback-reader', 'junglebus']
  for (const name of services) network.fault(name, { drop: true })
  // The broadcaster is the one service that still takes payments. The others are cut off, so they
  // can't give the wallet the answer that is lost here.
  network.fault('arc', { loseAnswer: true })
  return () => {
    for (const name of ['arc', ...services]) network.fault(name, null)
  }
}

const refuse = () => Promise.reject(new Failure('refused', 'Fee too low'))

/**
 * Each row prepares a payment and returns what a press of the button does. In the last row the
 * payment is prepared once, so every press commits the same reference.
 */
const PRESSES: [string, (wallet: MasterWallet, to: string) => Promise<() => Promise<unknown>>][] = [
  ['an address', async (wallet, to) => () => wallet.send({ to, satoshis: 5_000 })],
  [
    'a script',
    async (wallet, to) => () => wallet.sendToScripts([{ lockingScript: toHex(p2pkhScript(to)), satoshis: 5_000 }]),
  ],
  [
    'a payee that a page names',
    async (wallet, to) => {
      const { reference } = await wallet.prepareToScripts([{ lockingScript: toHex(p2pkhScript(to)), satoshis: 5_000 }])
      return () => wallet.commitPrepared(reference)
    },
  ],
]

test.each(PRESSES)(
  'a payment without an answer, to %s, stays open if the next try is refused at once',
  async (_, begin) => {
    const wallet = await walletWith(network, 50_000)
    const to = await stranger()
    const press = await begin(wallet, to)
    const hearAgain = hearNothing()
    await expect(press()).rejects.toMatchObject({ code: 'outcome-unknown' })
    hearAgain()
    // Another coin could pay now, and the services lag behind the miners.
    await fund(network, wallet, 20_000)
    const { networkHas, broadcastTx } = wallet
    // The services claim not to have the payment, and the new try is refused at once. Together
    // this looks like a payment that failed, though the miners have had it since the first press.
    wallet.networkHas = async () => false
    wallet.broadcastTx = refuse
    await expect(press()).rejects.toMatchObject({ code: 'outcome-unknown' })
    Object.assign(wallet, { networkHas, broadcastTx })
    // With working services the same press resolves, and the payee still has 5,000, although the
    // new coin of 20,000 could have paid once more.
    await press()
    expect(paidTo(network, to)).toBe(5_000)
  },
)

test.each(PRESSES)(
  'a payment to %s stays open if only its second try went out, and the services do not know of that yet',
  async (_, begin) => {
    vi.useFakeTimers({ toFake: ['Date'] })
    const wallet = await walletWith(network, 50_000)
    const to = await stranger()
    const press = await begin(wallet, to)
    const hearAgain = hearNothing()
    // This replaces the `loseAnswer` of `hearNothing`, so the first try does not reach the miners
    // at all.
    network.fault('arc', { drop: true })
    await expect(press()).rejects.toMatchObject({ code: 'outcome-unknown' })
    vi.setSystemTime(Date.now() + 15 * 60_000)
    // From here the broadcaster takes payments again but loses its answers, so the second press
    // really goes out.
    hearNothing()
    await expect(press()).rejects.toMatchObject({ code: 'outcome-unknown' })
    hearAgain()
    // Fifteen minutes have passed since the first try, but hardly any since the second. The doubt
    // has to last for the second one, so neither the missing payment nor the refusal may end it.
    wallet.networkHas = async () => false
    wallet.broadcastTx = refuse
    await expect(press()).rejects.toMatchObject({ code: 'outcome-unknown' })
    expect(paidTo(network, to)).toBe(5_000)
  },
)

test('a payment whose second try was refused is not reported as cut short, even if a wallet was added meanwhile', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const wallet = await walletWith(network, 50_000)
  const request = { to: await stranger(), satoshis: 5_000 }
  const hearAgain = hearNothing()
  network.fault('arc', { drop: true })
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  hearAgain()
  const { snapshot } = wallet.export()
  // Acts as if the wallet file had just been written. `strikeSaved` then marks the note as heard,
  // since the user already knows that this outcome is open.
  if (snapshot) wallet.strikeSaved(snapshot)
  vi.setSystemTime(Date.now() + 15 * 60_000)
  wallet.broadcastTx = () => {
    // Reads the stored notes again while the second try is under way. The journal must recognise
    // the payment as the one it is sending right now, and not mark it as cut short.
    wallet.restoreCutShort()
    return refuse()
  }
  // Unlike in the tests above, the first try really did not go out, and the services say so
  // correctly after fifteen minutes. The refusal can therefore be passed on as it is.
  await expect(wallet.send(request)).rejects.toThrow('Fee too low')
  expect(wallet.state().cutShort).toBeUndefined()
})

test('a payment that is sent again during a lock is reported with the time of its first try', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const wallet = await walletWith(network, 50_000)
  const request = { to: await stranger(), satoshis: 5_000 }
  const hearAgain = hearNothing()
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  hearAgain()
  const first = Date.now()
  vi.setSystemTime(first + 5 * 60_000)
  wallet.locking = true
  await wallet.send(request)
  // `first` is read after the first try has failed. The time of the second try would be about five
  // minutes later and would not pass.
  expect(wallet.state().behindLock?.[0]?.at).toBeLessThanOrEqual(first)
})

test('a payment stays open if the app ended during its second try, and the services lag behind', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const wallet = await walletWith(network, 50_000)
  const request = { to: await stranger(), satoshis: 5_000 }
  const hearAgain = hearNothing()
  network.fault('arc', { drop: true })
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  hearAgain()
  const file = structuredClone(wallet.export())
  vi.setSystemTime(Date.now() + 15 * 60_000)
  const { broadcastTx } = wallet
  // The payment goes out, but the call does not return, as if the app had ended at that moment.
  // The send that waits for it is therefore not awaited.
  wallet.broadcastTx = async (tx) => {
    await broadcastTx.call(wallet, tx)
    return new Promise(() => {})
  }
  void wallet.send(request)
  await expect.poll(() => paidTo(network, request.to)).toBe(5_000)

  // The file was exported before the second try, so only the stored note can tell the new wallet
  // that this payment was sent again.
  const reopened = await openWallet(file)
  reopened.networkHas = async () => false
  reopened.broadcastTx = refuse
  await expect(reopened.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
})

test('a user who learnt late that a payment went out is also told if the miners lose it', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const wallet = await walletWith(network, 50_000)
  const request = { to: await stranger(), satoshis: 5_000 }
  const hearAgain = hearNothing()
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  hearAgain()
  await wallet.refresh()
  vi.setSystemTime(Date.now() + 11 * 60_000)
  // Eleven minutes after the first try the repeat ends with an error, and that error carries the
  // txid of the payment that went out.
  const { txid } = await wallet.send(request).catch((error) => error)
  network.main.drop(txid)
  vi.setSystemTime(Date.now() + 11 * 60_000)
  await wallet.checkOurPays()
  // The wallet must go on watching a payment that it learnt of late. Otherwise the user would
  // believe it paid after the miners had lost it.
  expect(wallet.state().unsent).toMatchObject([{ txid, sent: 5_000 }])
})

test('a payment that went out is not reported as refused just because an earlier try lost its coin', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const wallet = await walletWith(network, 50_000)
  const request = { to: await stranger(), satoshis: 5_000 }
  const hearAgain = hearNothing()
  network.fault('arc', { drop: true })
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  hearAgain()
  // This spends the wallet's only coin, so the first try can no longer be mined. A repeat has to
  // be a different transaction.
  await wallet.send({ to: await stranger(), satoshis: 7_000 })
  await fund(network, wallet, 20_000)
  // The repeat goes out, but its answer is lost. The journal now has to tell two tries of one
  // request apart: one that is impossible and one that the miners have.
  hearNothing()
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  hearAgain()
  vi.setSystemTime(Date.now() + 40 * 60_000)
  // The lost coin of the first try is no reason to call the request refused. The later try
  // decides, and it was taken.
  await expect(wallet.send(request)).rejects.toThrow('went out after all')
  expect(paidTo(network, request.to)).toBe(5_000)
})

test('payments can be stopped while several are being signed', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const payees = [await stranger(), await stranger()]
  wallet.changeAddressFor = () => new Promise(() => {})
  // The expectations are attached right away, so that both rejections have a handler when one call
  // of `stopSend` ends both payments.
  const sends = payees.map((to) => expect(wallet.send({ to, satoshis: 10_000 })).rejects.toThrow('Nothing was sent.'))
  await vi.waitFor(() => expect(wallet.signing.size).toBe(2))
  wallet.stopSend?.()
  await Promise.all(sends)
  expect(wallet.stopSend).toBeNull()
})

test('a coin does not count as gone if this very payment spent it', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const to = await stranger()
  const { woc } = wallet
  // The broadcaster has the payment, but its answer is lost. The explorer does not know the coin yet, and can't say
  // whether it has the payment.
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  woc.broadcast = async () => {
    // This answer usually means that a coin is gone. Here it is gone because the miners already
    // have this payment, so the wallet must not switch to its other coin.
    throw new Failure('refused', '25: Missing inputs')
  }
  woc.txKnown = async () => null
  await wallet.send({ to, satoshis: 10_000 })
  expect(paidTo(network, to)).toBe(10_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test.each<[string, number]>([
  ['the app was open all the time', 0],
  ['the app was opened again without reading the chain', 1],
  ['the app was opened again twice', 2],
])('a day after an unanswered payment, the same payment counts as a new one: %s', async (_, starts) => {
  let wallet = await walletWith(network, 50_000, 60_000)
  const request = { to: await stranger(), satoshis: 10_000 }
  const services = ['explorer', 'reader', 'fallback-reader', 'junglebus']
  for (const name of services) network.fault(name, { drop: true })
  network.fault('arc', { loseAnswer: true })
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  for (const name of ['arc', ...services]) network.fault(name, null)
  // Twenty-five hours is just past the day in which a repeated request means the same payment.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 25 * 3_600_000 })
  for (let start = 0; start < starts; start++) {
    wallet.snapshot()
    const file = structuredClone(wallet.export())
    // Each start first goes through a save, which is also when old notes are dropped. The age of
    // the payment has to survive this in the file, however often the app starts.
    if (file.snapshot) wallet.strikeSaved(file.snapshot)
    wallet = await openWallet(file)
  }
  expect(await wallet.send(request)).not.toHaveProperty('before')
  expect(paidTo(network, request.to)).toBe(20_000)
  // The coins of the first payment are spent, so the journal can forget that payment.
  const { snapshot } = wallet.export()
  if (snapshot) wallet.strikeSaved(snapshot)
  // `strikePast` forgets an open payment when it is too old to be meant and none of its coins is
  // left in the saved state.
  expect(wallet.journal.size).toBe(0)
})

test('a payment that was not saved before the app was closed is the same one when it is sent again', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const request = { to: await stranger(), satoshis: 10_000 }
  // The twin is made before the payment, so it still lists the coins that the payment is about to
  // spend.
  const reopened = twinOf(wallet)
  const { txid } = await wallet.send(request)
  network.main.mine()
  // Its repeat ends up with the very same txid, and the ledger shows one payment. The next press
  // is a new payment.
  expect((await reopened.send(request)).txid).toBe(txid)
  expect(paidTo(network, request.to)).toBe(10_000)
  await reopened.send(request)
  expect(paidTo(network, request.to)).toBe(20_000)
})

test.each([
  ['has not read the chain since', false],
  ['could not read the chain just now', true],
])(
  'if another phone made the same payment a week ago, one that %s first says that nothing was sent now, and then pays',
  async (_, isReadFailing) => {
    const wallet = await walletWith(network, 50_000, 60_000)
    const other = twinOf(wallet)
    const request = { to: await stranger(), satoshis: 10_000 }
    await wallet.send(request)
    network.main.mine()
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 7 * 86_400_000 })
    if (isReadFailing) {
      // A failed read must not count as a look at the chain: the other phone's coins are still out
      // of date afterwards.
      network.fault('explorer', { drop: true })
      await other.refresh()
      network.fault('explorer', null)
    }
    // The other phone knows nothing of the week-old payment until it tries to make the same one.
    // It stops there and leaves the decision to the user.
    const refusal = await other.send(request).catch((error) => error)
    expect(refusal.message).toContain('nothing was sent now')
    // The week-old payment may have been for something else, so no app may take it for the payment of its order.
    expect(txidOfBefore(refusal)).toBeNull()
    // The second press counts as a new payment, so `before` is absent and the sum grows to 20,000.
    expect(await other.send(request)).not.toHaveProperty('before')
    expect(paidTo(network, request.to)).toBe(20_000)
    expect(inWallet(other)).toEqual(onLedger(network, other))
  },
)

test('if another phone has sent everything and the explorer is down, nobody reads that everything was sent now', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const other = twinOf(wallet)
  const request = { to: await stranger(), sweep: true }
  await wallet.send(request)
  network.main.mine()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 7 * 86_400_000 })
  // The explorer can't tell this phone that its coins are gone. The sweep must still not be
  // reported as done just now because an equal one went out a week ago.
  network.fault('explorer', { refuse: { status: 503 } })
  await expect(other.send(request)).rejects.toThrow('nothing was sent now')
})

test.each([
  ['before', true],
  ['after', false],
])(
  'a payment that was sent again is over, even if the app opens with an older file, written %s it was sent again',
  async (_, isWritten) => {
    const wallet = await walletWith(network, 50_000, 60_000)
    const request = { to: await stranger(), satoshis: 10_000 }
    const services = ['explorer', 'reader', 'fallback-reader', 'junglebus']
    for (const name of services) network.fault(name, { drop: true })
    network.fault('arc', { loseAnswer: true })
    await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
    for (const name of ['arc', ...services]) network.fault(name, null)
    // The export is made while the payment is open, so this file does not say that it was taken. A
    // wallet opened from it needs the stored note to learn that.
    const file = structuredClone(wallet.export())
    const written = () => file.snapshot && wallet.strikeSaved(file.snapshot)
    if (isWritten) written()
    await wallet.send(request)
    // In this order the journal has already let go of the payment while the file still lists it as
    // open. `openIn` answers no for such a note, so `strikeSaved` keeps it.
    if (!isWritten) written()

    const reopened = await openWallet(file)
    expect(inWallet(reopened)).toEqual(onLedger(network, reopened))
    expect(await reopened.send(request)).not.toHaveProperty('before')
    expect(paidTo(network, request.to)).toBe(20_000)
  },
)

test.each([
  ['the network knows them', null],
  ['nobody can say what became of them', { drop: true, only: '/tx/' }],
])('after the phone cut payments short, another one can be made at once: %s', async (_, fault) => {
  const wallet = await walletWith(network, 40_000, 50_000, 60_000)
  const file = structuredClone(wallet.export())
  const { broadcastTx } = wallet
  wallet.broadcastTx = async (tx) => {
    await broadcastTx.call(wallet, tx)
    return new Promise(() => {})
  }
  const cut = [await stranger(), await stranger()].map((to) => ({ to, satoshis: 20_000 }))
  for (const request of cut) {
    void wallet.send(request)
    // The sends themselves stay pending for good, so the ledger is the one place that shows when
    // the miners have a payment.
    await expect.poll(() => paidTo(network, request.to)).toBe(20_000)
  }
  // This wallet is built from the older file and does not read the chain first. Its file still has
  // all three coins, so it depends on the notes to avoid the two that are spent.
  const reopened = new MasterWallet(file)
  const to = await stranger()
  for (const name of ['explorer', 'junglebus']) network.fault(name, fault)
  await reopened.sendToScripts([{ lockingScript: toHex(p2pkhScript(to)), satoshis: 5_000 }])
  for (const name of ['explorer', 'junglebus']) network.fault(name, null)
  expect(paidTo(network, to)).toBe(5_000)

  // Repeating the two cut payments now finds them as earlier ones, after a third payment was
  // already made between.
  for (const request of cut) expect(await reopened.send(request)).toHaveProperty('before')
  expect(cut.map((request) => paidTo(network, request.to))).toEqual([20_000, 20_000])
  expect(inWallet(reopened)).toEqual(onLedger(network, reopened))
})

const states = ({ journal }: MasterWallet) => [...journal.values()].map(({ state }) => state)

/** Makes a payment that the miners take, but the app ends before it hears so. */
async function cutShortByEnd(wallet: MasterWallet, asked?: SendRequest): Promise<SendRequest> {
  const { broadcastTx } = wallet
  // The wallet keeps this replacement, so later sends from it would hang as well. The tests go on
  // with a newly opened wallet.
  wallet.broadcastTx = async (tx) => {
    await broadcastTx.call(wallet, tx)
    return new Promise(() => {})
  }
  const request = asked ?? { to: await stranger(), satoshis: 10_000 }
  void wallet.send(request)
  // Waits for exactly 10,000. A request that is passed in has to pay that sum, to a payee that has
  // received nothing before.
  await expect.poll(() => paidTo(network, request.to)).toBe(10_000)
  return request
}

test('repeating a payment that the phone cut short does not count as a new one, even if nobody knows whether it went out', async () => {
  const wallet = await walletWith(network, 50_000)
  const file = structuredClone(wallet.export())
  const request = await cutShortByEnd(wallet)
  const reopened = await openWallet(file)
  // `null` leaves the outcome open. The repeat still has to be recognised by its note, and it may
  // send the same transaction again without paying twice.
  reopened.networkHas = async () => null
  expect(await reopened.send(request)).toHaveProperty('before')
  expect(paidTo(network, request.to)).toBe(10_000)
})

test('a payment that the phone cut short is still known if the app ends once more before its file is written', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const file = structuredClone(wallet.export())
  const request = await cutShortByEnd(wallet)

  const reopened = async (saved = file) => {
    // Each start gets a copy, so that one wallet cannot change the file that the next one opens.
    const app = await openWallet(structuredClone(saved))
    await app.refresh()
    return app
  }
  const ended = await reopened()
  // This wallet finds the payment on the chain, but its file is not saved afterwards. The note has
  // to stay, or the next start from the old file would know nothing.
  await expect.poll(() => states(ended)).toEqual(['seen'])
  const app = await reopened()
  expect(app.state().cutShort).toHaveLength(1)
  await expect.poll(() => states(app)).toEqual(['seen'])
  const { snapshot } = app.export()
  // Only now does a file with the payment count as written. From then on the user is no longer
  // told of it.
  if (snapshot) app.strikeSaved(snapshot)
  const last = await reopened(app.export())
  expect(last.state().cutShort).toBeUndefined()
  // A payment that was seen on the chain is not reported as paid just now, even if nobody answers at that moment.
  for (const phone of [last, app]) {
    phone.networkHas = async () => null
    expect(await phone.send(request)).toHaveProperty('before')
  }
  expect(paidTo(network, request.to)).toBe(10_000)
})

test('the note of a payment that ended during a lock is removed once the wallet that was opened has seen it', async () => {
  const wallet = await walletWith(network, 50_000)
  const file = structuredClone(wallet.export())
  const request = { to: await stranger(), satoshis: 10_000 }
  const { broadcastTx } = wallet
  let answer = () => {}
  const late = new Promise<void>((resolve) => {
    answer = resolve
  })
  wallet.broadcastTx = async (tx) => {
    const txid = await broadcastTx.call(wallet, tx)
    // The miners have the payment before the wait begins. Only the answer to the locked wallet is
    // late.
    await late
    return txid
  }
  const paid = wallet.send(request)
  await expect.poll(() => paidTo(network, request.to)).toBe(10_000)
  const opened = await openWallet(file)
  await opened.refresh()
  await expect.poll(() => states(opened)).toEqual(['seen'])
  answer()
  // The first wallet books its payment after the second has already found it on the chain. Both
  // work on the same stored note, so the save below must still remove it.
  await paid
  const { snapshot } = opened.export()
  if (snapshot) opened.strikeSaved(snapshot)
  expect(readStored('quenrix.wallet.leaving.v1')).not.toContain(request.to)
})

test('a payment that a lock stopped is not made again if the wallet that was opened next has sent it', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const file = structuredClone(wallet.export())
  let goOn = () => {}
  const late = new Promise<void>((resolve) => {
    goOn = resolve
  })
  const { broadcastTx } = wallet
  wallet.broadcastTx = async (tx) => {
    // Here the wait comes before the broadcast, unlike in the test above. At the lock nothing has
    // left yet, so the payment can still be called off.
    await late
    return broadcastTx.call(wallet, tx)
  }
  const request = { to: await stranger(), satoshis: 10_000 }
  const calledOff = expect(wallet.send(request)).rejects.toThrow('The wallet is locked.')
  await expect.poll(() => states(wallet)).toEqual(['leaving'])
  wallet.end()

  const opened = await openWallet(structuredClone(file))
  await cutShortByEnd(opened, request)
  // The first wallet now gives up its try and strikes it. `strike` compares the time of a note as
  // well as its txid, so that the other wallet's try of the same payment keeps its note.
  goOn()
  await calledOff
  const reopened = await openWallet(file)
  await reopened.refresh()
  expect(await reopened.send(request)).toHaveProperty('before')
  expect(paidTo(network, request.to)).toBe(10_000)
})

test('the notes of payments that may have gone out do not fill the device once the wallet file has them', async () => {
  const wallet = await walletWith(network, 60_000, 60_000, 60_000)
  const hearAgain = hearNothing()
  for (const byte of ['01', '02', '03']) {
    // The output carries 45,000 bytes of one value. That makes the note large, and lets the test
    // find it again in the store by its content.
    const lockingScript = toHex(writeScript(0, 0x6a, fromHex(byte.repeat(45_000))))
    const sending = wallet.sendToScripts([{ lockingScript, satoshis: 0 }])
    await expect(sending).rejects.toMatchObject({ code: 'outcome-unknown' })
  }
  hearAgain()
  const { snapshot } = wallet.export()
  if (snapshot) wallet.strikeSaved(snapshot)
  const stored = readStored('quenrix.wallet.leaving.v1') ?? ''
  // `notesInDoubt` keeps notes while there is room, and each of these takes a little over 45,000
  // bytes. Two fit and the third does not, so the note of the first payment goes.
  expect(['01', '02', '03'].map((byte) => stored.includes(byte.repeat(1_000)))).toEqual([false, true, true])
})

test('a payment that a fault of the app interrupted is made once, even if the user repeats it after a restart', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const request = { to: await stranger(), satoshis: 10_000 }
  const { broadcastTx } = wallet
  wallet.broadcastTx = async (tx) => {
    await broadcastTx.call(wallet, tx)
    // The error comes after the miners have taken the payment, and it is not one of the wallet's
    // own failures. It must reach the caller, but the payment has to stay known.
    throw new TypeError('a fault of the app')
  }
  await expect(wallet.send(request)).rejects.toThrow('a fault of the app')
  const reopened = twinOf(wallet)
  network.main.mine()
  await reopened.refresh()
  // The repeat may end in a payment that is already in a block. What counts is that the second
  // coin has not paid the same request again.
  await reopened.send(request)
  expect(paidTo(network, request.to)).toBe(10_000)
})

test('a payment that a fault of the app interrupted is not made twice, though another coin could pay by then', async () => {
  const wallet = await walletWith(network, 50_000)
  const request = { to: await stranger(), satoshis: 10_000 }
  const { broadcastTx } = wallet
  wallet.broadcastTx = async (tx) => {
    await broadcastTx.call(wallet, tx)
    throw new TypeError('a fault of the app')
  }
  await expect(wallet.send(request)).rejects.toThrow('a fault of the app')
  wallet.broadcastTx = broadcastTx
  // The new coin could cover 10,000 by itself. The same wallet goes on without a restart, so its
  // journal has to hold back a second payment.
  await fund(network, wallet, 12_000)
  await wallet.send(request)
  expect(paidTo(network, request.to)).toBe(10_000)
})

test('a payment is made once if the phone cut it short, though a full device had no room for its whole note', async () => {
  // With coins of 300, a payment of 10,000 needs at least 34 of them. So many inputs make a long
  // transaction, and with it a whole note that a full device can't take.
  const wallet = await walletWith(network, ...Array.from({ length: 40 }, () => 300))
  const file = structuredClone(wallet.export())
  keepRoom()
  const makeRoom = fillDevice()
  const request = await cutShortByEnd(wallet)
  // Room is made before the wallet is opened again, so the device was full just while the payment
  // was written down.
  makeRoom()
  const reopened = await openWallet(file)
  await reopened.refresh()
  expect(await reopened.send(request)).toHaveProperty('before')
  expect(paidTo(network, request.to)).toBe(10_000)
})

test('after a large payment, the next one is a new payment, though the app ended before it had saved the first', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const closed = structuredClone(wallet.export())
  // A script of 150,000 bytes is too long for the ordinary notes. The store gets a short note, and
  // the whole one goes into the database.
  const outputs = [{ lockingScript: `006a${'51'.repeat(150_000)}`, satoshis: 10_000 }]
  const { txid } = await wallet.sendToScripts(outputs)
  const reopened = await openWallet(closed)
  // The closed file knows nothing of the first payment. If the new wallet did not book it from the
  // notes, it could choose the same coins and build the same transaction.
  expect((await reopened.sendToScripts(outputs)).txid).not.toBe(txid)
  const { snapshot } = reopened.export()
  if (snapshot) reopened.strikeSaved(snapshot)
  expect(largeNote(txid)).toBeUndefined()
})

test('the large note of a payment that is over does not stay, though the app ended before it had removed it', async () => {
  const wallet = await walletWith(network)
  // No entry in the list of notes belongs to this large one, as after an end of the app between
  // the two removals. `dropNotes` clears such leftovers at each save.
  keepLarge('ab', {})
  const { snapshot } = wallet.export()
  if (snapshot) wallet.strikeSaved(snapshot)
  expect(largeNote('ab')).toBeUndefined()
})

test.each([
  ['has lost its whole note', false],
  ['reads its whole note too late', true],
])('the user hears of a large payment that the phone cut short, though the browser %s', async (_, isLate) => {
  const wallet = await walletWith(network, 50_000)
  const closed = structuredClone(wallet.export())
  // Nothing goes out here at all. The wallet can't know that after a restart, so it still has to
  // report the payment.
  wallet.broadcastTx = () => new Promise(() => {})
  void wallet.sendToScripts([{ lockingScript: `006a${'51'.repeat(150_000)}`, satoshis: 10_000 }])
  await expect.poll(() => states(wallet)).toEqual(['leaving'])
  const [txid = ''] = wallet.journal.keys()
  const whole = Object(largeNote(txid))
  // Tells the database to keep nothing, so the wallet opens with the short note alone. In the late
  // case the whole note returns only after the opening.
  dropLarge(() => false)
  const opened = await openWallet(closed)
  if (isLate) keepLarge(txid, whole)
  // The sum comes from the short note, which holds its own copy of what was sent.
  expect(opened.state().cutShort).toMatchObject([{ sent: 10_000 }])
})

test('a payment that may be out is never reported as refused, whatever a service that lags behind says', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const to = await stranger()
  const { woc } = wallet
  const { txKnown, spentBy, broadcast } = woc
  // The broadcaster has the payment, but its answer is lost. The explorer knows neither the payment nor the transaction
  // of its coin.
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader', 'junglebus']) network.fault(name, { drop: true })
  network.fault('explorer', { lag: 60_000 })
  woc.broadcast = async () => {
    throw new Failure('refused', '25: Missing inputs')
  }
  // `false` is a plain denial, stronger than the `null` of a service that can't say. Together with
  // the missing inputs it suggests that nothing went out, while the miners do have the payment.
  woc.txKnown = async () => false
  woc.spentBy = async () => null
  const request = { to, satoshis: 10_000 }
  await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  Object.assign(woc, { txKnown, spentBy, broadcast })
  for (const name of ['explorer', 'arc', 'reader', 'fallback-reader', 'junglebus']) network.fault(name, null)
  await wallet.send(request)
  expect(paidTo(network, to)).toBe(10_000)
})

test('payments that the miners lost go out again before one that spends their change', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const first = await stranger()
  const second = await stranger()
  const lost = [await wallet.send({ to: first, satoshis: 10_000 }), await wallet.send({ to: first, satoshis: 55_000 })]
  // The coins hold 110,000, and 65,000 of that is already paid. What is left is change, so these
  // 43,000 spend outputs of the two payments before.
  await wallet.send({ to: first, satoshis: 43_000 })
  for (const { txid } of lost) network.main.drop(txid)
  // Dropping the two earlier payments also takes away the third, which was built on them.
  expect(paidTo(network, first)).toBe(0)
  // After 108,000 from 110,000, less than 2,000 remains, all of it change at the end of the chain.
  // The lost payments have to go out again, earlier ones first, or this one would have no valid
  // coin.
  await wallet.send({ to: second, satoshis: 1_000 })
  expect([first, second].map((to) => paidTo(network, to))).toEqual([108_000, 1_000])
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('coins that turn out to be tokens are kept, and others pay', async () => {
  const wallet = await walletWith(network)
  const { address } = await wallet.receiveAddress()
  // The coin of 5,000 looks like plain money. What makes it a token is this other output of the
  // same transaction, so the wallet has to read the transaction to find out.
  const marker = writeScript(0, 0x6a, 'run', Uint8Array.of(5), 'app', JSON.stringify({ out: ['x'], exec: [] }))
  const { txid } = network.main.pay([
    { script: marker, satoshis: 0 },
    { script: network.main.lockOf(address), satoshis: 5_000 },
  ])
  await fund(network, wallet, 9_000)
  const to = await stranger()
  const outputs = [{ lockingScript: toHex(network.main.lockOf(to)), satoshis: 1_000 }]
  await wallet.send({ to, satoshis: 1_000 })
  expect(wallet.utxos.find((coin) => coin.txid === txid)).toMatchObject({ holds: 'token', protected: true })
  await wallet.sendToScripts(outputs)
  await wallet.payMany([outputs, outputs])
  // One send, one payment to scripts and two through `payMany`, each of 1,000, make 4,000. The
  // 9,000 covered them all.
  expect(paidTo(network, to)).toBe(4_000)
  expect(network.main.tx(txid)?.outputs[1]?.spentBy).toBeNull()
})

test('large change is split into a few coins, unless the wallet has enough of them', async () => {
  const wallet = await walletWith(network, 100_000_000)
  const sent = await wallet.send({ to: await stranger(), satoshis: 1_000 })
  expect(sent.changeOutputs).toBe(5)
  const piece = 10_000_000
  // The wallet now holds the five coins of its change. A further change of 20,000,000 would not be
  // split, 30,000,000 would give two pieces and 60,000,000 four.
  expect([2 * piece, 3 * piece, 6 * piece].map((change) => wallet.changePlan(change).pieces)).toEqual([0, 2, 4])
  await fund(network, wallet, piece, piece, piece)
  // With three more coins of 10,000,000, the plan for both larger sums falls to one piece.
  expect([3 * piece, 6 * piece].map((change) => wallet.changePlan(change).pieces)).toEqual([1, 1])
})
