// Two people pay each other, one after the other on this device, each with a wallet of their own.
import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { fromHex } from '#common/bytes.ts'
import { setHosts } from '#common/hosts.ts'
import type { WaitingPayment } from '#common/types/facade-services.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { loseAnswers } from '../app-wallet/app-wallet.testing.ts'
import { installMobileFacade } from '../frame.ts'
import { requireWallet } from '../session.ts'

const ANN = PHRASE
const BOB = `${'zoo '.repeat(11)}wrong`
let network: Network
/**
 * The test tables below read this through a function, since they are built before `beforeAll` has
 * filled it.
 */
let annKey = ''

beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  installMobileFacade()
  // Make both known to the network before they write to each other.
  for (const [phrase, number] of [
    [BOB, 8],
    [ANN, 7],
  ] as const) {
    // `become` wipes the device, so Ann has to come last: her wallet stays open after the loop,
    // and `annKey` ends up with her key. Bob's key is overwritten in the second round.
    const { address, pub } = await become(phrase)
    annKey = pub
    network.reader.keys.set(address, pub)
    network.numbers.set(address, [number])
    network.main.pay(address, 100_000)
  }
  // One block confirms the starting money of both. The refresh after it concerns Ann alone, whose
  // wallet is open now.
  network.main.mine()
  await window.quenrix.wallet.refresh()
})
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

/** Starts over on this device with somebody else's phrase. */
async function become(phrase: string) {
  // The vault is emptied before a new one is made from the other phrase, so nothing the last
  // person's vault held carries over. The refresh then fetches what the network has for this
  // person, including money that came while somebody else used the device. Callers can read
  // `total` right afterwards.
  const { vault, wallet } = window.quenrix
  await vault.reset()
  await vault.create('correct horse battery', phrase)
  await wallet.refresh()
  return wallet.identityAddress()
}

const total = async () => (await window.quenrix.wallet.state()).totalSatoshis

/** The waiting payment of this amount. Throws if there are none or several. */
async function theOne(satoshis: number): Promise<WaitingPayment> {
  // Payments are told apart by their amount alone. A test therefore needs an amount that no other
  // waiting payment to the same person has, or this throws.
  const [payment, ...others] = (await window.quenrix.pay.waiting()).filter(({ token }) => token.amount === satoshis)
  if (!payment || others.length > 0) throw new Error('Not one such payment waits.')
  return payment
}

test('a payment from one person to another can be accepted or sent back', async () => {
  const { pay } = window.quenrix
  await become(BOB)
  const bobHad = await total()
  await become(ANN)
  const annHad = await total()
  // `#8` is the number that `beforeAll` gave to Bob's address, and `#7` is Ann's.
  expect(await pay.send(undefined, '#8', 20_000)).toMatchObject({ to: { number: 8 }, amount: 20_000 })
  // Strictly less, because the sender pays the miner's fee on top of the 20,000.
  expect(await total()).toBeLessThan(annHad - 20_000)
  await expect(pay.send(undefined, '#8', 0)).rejects.toThrow('Choose an amount above zero.')

  await become(BOB)
  await pay.accept(undefined, await theOne(20_000))
  // The payee gets the full amount, as the fee came out of Ann's coins. Once accepted, the payment
  // must also be gone from the waiting list.
  expect(await total()).toBe(bobHad + 20_000)
  await expect(theOne(20_000)).rejects.toThrow()
  await pay.send(undefined, '#7', 10_000)

  await become(ANN)
  // Taken while the 10,000 still waits, so it does not include them. They must not count as Ann's
  // before she decides.
  const before = await total()
  const payment = await theOne(10_000)
  await pay.decline(undefined, payment)
  const { entries } = await window.quenrix.wallet.activityPage()
  const bob = addressOf(fromHex(payment.sender))
  const withBob = entries.filter(({ who }) => who?.address === bob)
  // The refund shows up as two entries with Bob, one for the money that came and one for the money
  // that went back. Sorting makes the check independent of their order in the history.
  expect(withBob.map(({ kind }) => kind).sort()).toEqual(['received', 'sent'])
  // The payment's sender may put the same message into the box again.
  await expect(pay.decline(undefined, payment)).rejects.toThrow('nothing was sent back')
  // Sending back must cost Ann next to nothing of her own: 10,000 came in and 9,000 went out, so
  // her total may move by less than the 1,000 between them. A second refund would have cost her
  // another 9,000.
  expect(Math.abs((await total()) - before)).toBeLessThan(1_000)

  await become(BOB)
  // A refund is 1,000 smaller than the payment: 10,000 comes back as 9,000. The later tests count
  // on the same difference, with 5,000 and 4,000, and with 30,000 and 29,000.
  expect(await theOne(9_000)).toBeDefined()
}, 60_000)

test('a payment that was sent back on one device cannot be accepted on another that still shows it', async () => {
  const { pay } = window.quenrix
  await become(ANN)
  await pay.send(undefined, '#8', 5_000)
  await become(BOB)
  const payment = await theOne(5_000)
  await pay.decline(undefined, payment)
  // Starting Bob over plays the second device: its storage knows nothing of the refund, while
  // `payment` is still at hand from before. The refusal can't rest on notes that the first device
  // kept in its vault.
  await become(BOB)
  const before = await total()
  await expect(pay.accept(undefined, payment)).rejects.toThrow('already dealt with that payment')
  expect(await total()).toBe(before)
  await become(ANN)
  // The refund arrived and can be accepted like a usual payment: 5,000 less 1,000.
  await pay.accept(undefined, await theOne(4_000))
}, 60_000)

test('a payment is sent back with its own coins, so that nobody gets real money for a payment that no miner takes', async () => {
  const { pay, wallet } = window.quenrix
  // The parsed transaction links its inputs to the transactions that they spend, as far as those
  // came along. The check at the end reads the origin of the refund's coins from there.
  const txOf = ({ token }: WaitingPayment) => Transaction.fromAtomicBEEF(token.transaction as number[])
  await become(ANN)
  await pay.send(undefined, '#8', 30_000)
  const { address } = await become(BOB)
  // The wallet would rather pay with this coin.
  network.main.pay(address, 29_500)
  await wallet.refresh()
  const payment = await theOne(30_000)
  await pay.decline(undefined, payment)
  await become(ANN)
  // The refund has to spend one coin, and that coin must come from the payment itself. Bob's new
  // coin of 29,500 would have covered the 29,000 too, so a wallet that picked freely could fail
  // here. If the payment turned out to be worthless, the refund would be as well.
  const spent = txOf(await theOne(29_000)).inputs.map(({ sourceTransaction }) => sourceTransaction?.id('hex'))
  expect(spent).toEqual([txOf(payment).id('hex')])
}, 60_000)

// The columns are the size of the data in the source transaction, whether that transaction reaches
// the payee, and whether the mailbox refuses the first message as too long.
test.each([
  ['comes along, so that other wallets can check the money', 600_000, true, false],
  ['stays behind if it is as large as a video', 800_000, false, false],
  ['stays behind if the message to the payee is too long with it', 600_000, false, true],
])(
  'the transaction that a payment’s money comes from %s',
  async (_, bytes, isBrought, isTooLong) => {
    const { pay, wallet } = window.quenrix
    await become(BOB)
    const bobHad = await total()
    const { address } = await become(ANN)
    const money = { script: network.main.lockOf(address), satoshis: 200_000 }
    // The coin and the big data output sit in the same transaction, so proving the coin means
    // handing over all of that data. Ann had no more than 100,000 before the first row, so 150,000
    // can't be paid without this coin.
    network.main.pay([money, { script: writeScript(OP.FALSE, OP.RETURN, new Uint8Array(bytes)), satoshis: 0 }])
    await wallet.refresh()
    // With `times: 1`, the mailbox refuses a single message. The payment must then be told again
    // without the large part, and `send` must still succeed.
    if (isTooLong) network.fault('mail', { refuse: { status: 413 }, only: 'sendMessage', times: 1 })
    await pay.send(undefined, '#8', 150_000)
    await become(BOB)
    const payment = await theOne(150_000)
    // Every byte takes at least one character in JSON, so the text is longer than `bytes` if the
    // source transaction is in it. Without it, the payment is far shorter.
    expect(JSON.stringify(payment).length > bytes).toBe(isBrought)
    await pay.accept(undefined, payment)
    expect(await total()).toBe(bobHad + 150_000)
  },
  60_000,
)

test('payments by paymail are received once, and can be sent', async () => {
  const { paymail, wallet } = window.quenrix
  await become(BOB)
  const { pub } = await wallet.identityAddress()
  const { txid, satoshis } = network.paymails.pay(pub, 7_000, 'dave@friends.example')
  const before = await total()
  // The reader does not hear that the payment was taken, so it will offer it again. The user must
  // still get the money now, and no failure is reported.
  network.fault('reader', { refuse: { status: 500 }, only: 'paymail/taken' })
  const { taken, failed } = await paymail.take()
  expect([taken, failed]).toEqual([[{ txid, vout: 0, satoshis, sender: 'dave@friends.example', note: '' }], []])
  // If the same payment is brought again, it does not count twice, and the user hears nothing.
  network.fault('reader', null)
  // The second round books nothing, but this time the reader hears of it, which empties its list.
  expect(await paymail.take()).toEqual({ taken: [], failed: [] })
  expect(network.paymails.waiting(pub)).toEqual([])
  expect((await total()) - before).toBe(7_000)
  expect(await paymail.mine()).toEqual(['8@home.example'])
  // Payers can't call themselves whatever they like.
  network.paymails.pay(pub, 600, 'Quenrix')
  // A sender that does not have the form of a paymail is shown as `null`, though the money is
  // taken.
  expect((await paymail.take()).taken).toMatchObject([{ satoshis: 600, sender: null }])

  network.fault('reader', { refuse: { status: 500 }, only: 'paymail/of' })
  // The user's own paymail can't be looked up now, which must not hold up a payment.
  expect(await paymail.send(undefined, 'dave@friends.example', 5_000)).toMatchObject({ told: true, satoshis: 5_000 })
  network.fault('reader', null)
})

test.each([
  ['a person', 'pay', (): string => annKey],
  // The paymail's host gives a new reference each time it is asked where to pay.
  ['a paymail', 'paymail', (): string => 'dave@friends.example'],
] as const)('%s is paid once when the answer is lost and the payment asked for again', async (_, group, to) => {
  await become(BOB)
  const engine = requireWallet()
  const before = await total()
  const found = loseAnswers(network, engine)
  const pay = (): Promise<unknown> => window.quenrix[group].send(undefined, to(), 5_500)
  // The first try ends in doubt: the wallet can't tell whether the payment went out. Asking again
  // has to settle the first payment instead of making a second.
  await expect(pay()).rejects.toMatchObject({ code: 'outcome-unknown' })
  found()
  await pay()
  network.main.mine()
  await window.quenrix.wallet.refresh()
  // One payment of 5,500 and its fee stay below 6,000, while two would take at least 11,000.
  expect(before - (await total())).toBeLessThan(6_000)
})

test.each([
  ['a person', 'pay', (): string => annKey],
  ['a paymail', 'paymail', (): string => 'dave@friends.example'],
] as const)('%s is not paid while the device has no room to note what they must be told', async (_, group, to) => {
  await become(BOB)
  const before = await total()
  // Nearly the whole balance, with 2,000 left for the fee. If the refused try kept its coins
  // reserved, the second could not be paid.
  const pay = (): Promise<unknown> => window.quenrix[group].send(undefined, to(), before - 2_000)
  const isFull = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  // The payment must fail before it goes out, since a payee who can't be told might never find the
  // money.
  await expect(pay()).rejects.toThrow('no room left')
  isFull.mockRestore()
  expect(await total()).toBe(before)
  // The coins of the refused payment are free again.
  await pay()
  // The second try spent almost everything, so Bob needs new money for the next row.
  network.main.pay((await window.quenrix.wallet.identityAddress()).address, 100_000)
  network.main.mine()
  await window.quenrix.wallet.refresh()
})

test('a locked wallet pays nobody', async () => {
  const { pay, paymail, mnee, mail, vault } = window.quenrix
  await vault.lock()
  // `mnee.send` is wrapped because it needs arguments. With good arguments, the refusal can come
  // from the lock alone.
  for (const call of [pay.waiting, paymail.take, () => mnee.send('1', 1), mail.list])
    await expect(call()).rejects.toThrow('unlock first')
})
