// The phone kills the app in the middle of a payment, and the user opens the app again.
import '../../test/killable-app.ts'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { paymentBoxes } from '#chains/mail/message-box.ts'
import { PAYMENT_BOX } from '#chains/mail/payment-token.ts'
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { fromHex, toBase64, toHex, utf8 } from '#common/bytes.ts'
import { yieldToPage } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import type { Quenrix } from '#common/types/facade.ts'
import type { WaitingPayment } from '#common/types/facade-services.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import type { Network } from '../../network/open.ts'
import { friendKey } from '../../network/services/friends.ts'
import { type TestWallet, testWallet } from '../../network/services/test-wallet.ts'
import { fillDevice } from '../../test/full-device.ts'
import {
  firstApp,
  killedAt,
  killedAtStep,
  lockedAt,
  metAt,
  newPhone,
  openApp,
  PASSWORD,
  startApp,
} from '../../test/killable-app.ts'

/**
 * Ends the app or locks the wallet in the middle of a payment, opens it again, and checks that
 * money moved once, that payees hear of it, and what the user is told. The tests share one
 * network, but each begins with a new phone and five coins. `app` is replaced after a restart;
 * closures such as `pay` read it when they are called, so the same press works before and after.
 * Many tests compare results of `total`, with a limit that one payment and its fees stay below and
 * two would pass.
 */
let network: Network
let app: Quenrix
let own = { address: '', pub: '' }
let bob: TestWallet

beforeAll(async () => {
  ;({ network } = await firstApp())
})
beforeEach(async () => {
  app = await newPhone(network)
  own = await app.wallet.identityAddress()
  network.reader.keys.set(own.address, own.pub)
  network.numbers.set(own.address, [7])
  // Five coins of 100_000 make 500_000 satoshis. With several coins, a repeated payment could be
  // made of other ones, and then the network would take both.
  for (let coins = 0; coins < 5; coins++) network.main.pay(own.address, 100_000)
  await total()
  // The key comes from the name of the test, so each test, and each row of a table, has a Bob
  // whose message box is still empty.
  bob = testWallet(network, friendKey(expect.getState().currentTestName ?? ''))
})
// A test that fails leaves the network's faults switched on. The next test must not meet them.
afterEach(() => {
  for (const name of ['arc', 'explorer', 'reader', 'fallback-reader']) network.fault(name, null)
})
afterAll(async () => {
  // Lock first, while the network still answers.
  await app.vault.lock()
  await network.close()
})

/**
 * Made anew at each use, so that it lists what is in the box at that moment.
 */
const bobsPay = () => new PeerPay(bob.wallet, hosts.reader)
/** Mines a block, lets the wallet read the chain and save, and returns its total in satoshis. */
async function total(): Promise<number> {
  // The order matters: the block has to be there before the wallet reads, and the wallet has to
  // settle before it is saved. Tests also call this just to have the wallet file written. The
  // modules are imported here, at each call, because a restart of the app loads new ones.
  network.main.mine()
  const { totalSatoshis } = await app.wallet.refresh()
  const [{ requireWallet }, { saveNow }] = await Promise.all([import('./session.ts'), import('./saving.ts')])
  await requireWallet().settled()
  await saveNow()
  return totalSatoshis
}

test('a payment that was on its way when the app ended is made once if the user asks again', async () => {
  const to = addressOf(fromHex(bob.identityKey))
  // Counts the outputs with Bob's lock in the whole chain, so it shows a second payment even if
  // the wallet knows nothing of it.
  const paid = () => [...network.main.transactions()].flatMap(({ outputs }) => outputs).filter(isTheirs).length
  const lock = toHex(network.main.lockOf(to))
  const isTheirs = ({ script }: { script: Uint8Array }) => toHex(script) === lock
  const pay = () => app.wallet.send({ to, satoshis: 4_000 })
  // The network has taken the payment, but the app ends before it can act on the answer.
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await openApp(network)
  expect(await app.wallet.state()).toMatchObject({ cutShort: [{ sent: 4_000 }] })
  // The wallet reads the payment from the chain. Without the payment's note, the wallet would now choose other coins
  // and pay twice.
  await total()
  // `before` tells users who wanted a second payment that this is the earlier one.
  expect(await pay()).toMatchObject({ before: expect.any(Number) })
  expect(paid()).toBe(1)
  // The repeated press has told the user how the first one ended, so the notice is gone. From here
  // on, the same request is a new payment, and the count goes from 1 to 2.
  expect((await app.wallet.state()).cutShort).toBeUndefined()
  expect(await pay()).not.toHaveProperty('before')
  expect(paid()).toBe(2)
})

test('a large sealed file is paid for once, though the app ended before its user heard so', async () => {
  const file = { bytesBase64: toBase64(new Uint8Array(150_000)), contentType: 'application/octet-stream', sealed: true }
  await killedAt('arc/v1/tx', 'answered', () => app.wallet.inscribe(file))
  app = await openApp(network)
  expect(await app.wallet.state()).toMatchObject({ cutShort: [{ sent: 1 }] })
  await total()
  // Counted after the block was mined, so that nothing but the second `inscribe` could add a
  // transaction.
  const made = [...network.main.transactions()].length
  await app.wallet.inscribe(file)
  expect([...network.main.transactions()]).toHaveLength(made)
})

test('of a very large file that was cut short, only the first start tells, and it is paid for once', async () => {
  const bytesBase64 = toBase64(new Uint8Array(1_100_000))
  const file = { bytesBase64, contentType: 'application/octet-stream', sealed: true }
  await killedAt('arc/v1/tx', 'answered', () => app.wallet.inscribe(file))
  app = await openApp(network)
  expect(await app.wallet.state()).toMatchObject({ cutShort: [{ sent: 1 }] })
  await total()
  // That the user has seen the notice is stored a little after it was shown. Without this wait,
  // the app might end before that, and the next start would tell it again.
  await vi.waitFor(() => expect(localStorage.getItem('quenrix.wallet.leaving.v1')).toContain('"seen":true'))
  app = await openApp(network)
  expect((await app.wallet.state()).cutShort).toBeUndefined()
  const made = [...network.main.transactions()].length
  // The notice is gone, but the note of the payment has to remain: it is what keeps the same file
  // from being paid for twice.
  await app.wallet.inscribe(file)
  expect([...network.main.transactions()]).toHaveLength(made)
})

test.each([
  ['change to an address that does not exist', { change: { address: 'nowhere' } }],
  ['a coin that is missing', { selection: { chosen: [null], total: 0 } }],
  ['a transaction but no coins', { selection: null, address: '', sent: 1 }],
])('the wallet opens, and pays, although it finds the note of a payment with %s', async (_, broken) => {
  // The note is written before the request goes out, so ending the app at 'asking' leaves a note
  // of a payment that the network never got. Each row then overwrites some fields of that note.
  const to = addressOf(fromHex(bob.identityKey))
  await killedAt('arc/v1/tx', 'asking', () => app.wallet.send({ to, satoshis: 4_000 }))
  const notes = 'quenrix.wallet.leaving.v1'
  const [note] = JSON.parse(localStorage.getItem(notes) ?? '')
  localStorage.setItem(notes, JSON.stringify([{ ...note, ...broken }]))
  app = await openApp(network)
  // Another amount than the 4_000 of the note, so that this is a new payment and no repetition.
  expect(await app.wallet.send({ to, satoshis: 4_100 })).toMatchObject({ txid: expect.any(String) })
  await app.vault.lock()
  app = await openApp(network)
  expect((await app.wallet.state()).cutShort).toBeUndefined()
})

test('land whose payment was never signed, because the app ended, can be bought ten minutes later', async () => {
  let parcel = ''
  // Kill the app one step later each time, until it dies just after noting the payment. Coins are chosen after that.
  for (let nth = 1, at: string | null = ''; at !== 'quenrix.land.paid.v1'; nth++) {
    // Each round takes another parcel, so that the notes of earlier rounds do not stand in the
    // way.
    parcel = `1.${nth}`
    at = await killedAtStep(nth, 'after', () => app.wallet.foundParcel(parcel))
    // Null would mean that the purchase ran to its end before that step came. Then the note was
    // never written under this name, and the loop must not go on.
    expect(at).not.toBeNull()
    app = await openApp(network)
  }
  // One minute more than the ten that the land stays held. The clock is moved, and nothing waits.
  const later = Date.now() + 11 * 60_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  const founded = await app.wallet.foundParcel(parcel).finally(() => clock.mockRestore())
  expect(founded).toMatchObject({ parcel })
})

test('a payment by radio is still there after a crash, and cannot be discarded once it is on the chain', async () => {
  const to = addressOf(fromHex(bob.identityKey))
  const { rawTx, reference } = await app.wallet.radioPrepare(to, 4_200)
  app = await openApp(network)
  expect(await app.wallet.radioKept()).toMatchObject([{ rawTx, satoshis: 4_200 }])
  // The payment gets to the chain without this wallet, as it does when whoever received it by
  // radio passes it on.
  network.main.accept(rawTx)
  await expect(app.wallet.radioDiscard(reference)).rejects.toThrow('it is paid')
})

test('a payment by radio is not handed out if the device cannot store it', async () => {
  const { dataFiles } = await import('#phone/phone.ts')
  // The write fails as on a full device. The error has to reach the caller, since a payment that
  // was handed out but not stored would be unknown after a restart.
  const full = vi.spyOn(dataFiles, 'write').mockRejectedValue(new Error('no room left'))
  await expect(app.wallet.radioPrepare(addressOf(fromHex(bob.identityKey)), 4_200)).rejects.toThrow('no room left')
  full.mockRestore()
  expect(await app.wallet.radioKept()).toEqual([])
})

test('at its start, the app does not mention a payment that is in the history, or that the user was told of', async () => {
  const pay = () => app.wallet.send({ to: addressOf(fromHex(bob.identityKey)), satoshis: 4_500 })
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await openApp(network)
  await total()
  // Once the wallet has read the payment from the chain, its note is dropped from this list. The
  // app is restarted only after that, or it would still have something to mention.
  await vi.waitFor(() => expect(localStorage.getItem('quenrix.wallet.leaving.v1')).toBe('[]'))
  app = await openApp(network)
  expect((await app.wallet.state()).cutShort).toBeUndefined()
  // The wallet still knows the payment: users who ask for it again pay only once.
  await pay()

  const [{ requireWallet }, { loseAnswers }, { saveNow }] = await Promise.all([
    import('./session.ts'),
    import('./app-wallet/app-wallet.testing.ts'),
    import('./saving.ts'),
  ])
  // The payment goes out and its answer is lost, until `found` is called. This time the user does
  // get an error, which says that it may have gone out, so the next start has nothing new to tell.
  const found = loseAnswers(network, requireWallet())
  await expect(pay()).rejects.toThrow('may have gone out')
  await saveNow()
  found()
  app = await openApp(network)
  expect((await app.wallet.state()).cutShort).toBeUndefined()
  // Must not fail: the answers are back, so the wallet can find out what became of the payment.
  await pay()
})

test.each([
  ['went out', {}, { behindLock: [{ sent: 4_100, isOut: true }] }],
  [
    'was refused',
    { refuse: { status: 465, text: '{"title":"Fee too low"}' } },
    { behindLock: [{ sent: 4_100, isOut: false }] },
  ],
  ['had no answer', { drop: true }, { cutShort: [{ sent: 4_100 }] }],
])('if the wallet is locked during a payment, the next unlock says that it %s', async (_, trouble, told) => {
  await total()
  // The delay leaves time to lock the wallet between the request and its answer.
  network.fault('arc', { delay: 300, ...trouble })
  // The other services get the same trouble, so that the wallet cannot learn from them what the
  // first one withholds. In the first row the trouble is empty, and they answer as usual.
  for (const name of ['explorer', 'reader', 'fallback-reader']) network.fault(name, trouble)
  const paid = app.wallet.send({ to: addressOf(fromHex(bob.identityKey)), satoshis: 4_100 }).catch(() => null)
  // Lock only when the note of the 4_100 satoshis is stored. Before that, the payment would not
  // have begun.
  await vi.waitFor(() => expect(localStorage.getItem('quenrix.wallet.leaving.v1')).toContain('4100'))
  await app.vault.lock()
  // The faults stay on until the payment has ended, with or without an error. If they were lifted
  // earlier, it could still get a good answer.
  await paid
  for (const name of ['arc', 'explorer', 'reader', 'fallback-reader']) network.fault(name, null)
  await app.vault.unlock(PASSWORD)
  expect(await app.wallet.state()).toMatchObject(told)
})

test('a payment to a person is listed as unsure while nobody can say whether it went out', async () => {
  const [{ requireWallet }, { loseAnswers }] = await Promise.all([
    import('./session.ts'),
    import('./app-wallet/app-wallet.testing.ts'),
  ])
  const found = loseAnswers(network, requireWallet())
  await expect(app.pay.send(undefined, bob.identityKey, 4_300)).rejects.toThrow('may have gone out')
  // Nothing was cut short here. The app is still running, so the payment stands under `unsure` and
  // not under `cutShort`.
  expect((await app.wallet.state()).unsure).toMatchObject([{ sent: 4_300 }])
  found()
})

test.each<[string, at: string, () => Promise<unknown>, () => object]>([
  ...['arc/v1/tx', 'sendMessage'].map((at): [string, string, () => Promise<unknown>, () => object] => [
    'a person',
    at,
    () => app.pay.send(undefined, bob.identityKey, 4_250),
    () => ({ address: addressOf(fromHex(bob.identityKey)) }),
  ]),
  [
    'a paymail',
    'arc/v1/tx',
    () => app.paymail.send(undefined, 'lena@friends.example', 4_250),
    () => ({ name: 'lena@friends.example' }),
  ],
])('the activity says that %s was paid, though the app was closed at %s', async (_, at, pay, who) => {
  // At 'sendMessage' the money has already left and the payee is about to be told, so 'asking' is
  // late enough. At the miners' service, only an answer shows that the payment went out.
  await killedAt(at, at === 'sendMessage' ? 'asking' : 'answered', pay)
  app = await openApp(network)
  // The app calls this by itself once the wallet is open. The call also tells the payee.
  await app.pay.waiting()
  await total()
  const sent = (await app.wallet.activityPage()).entries.find(({ kind }) => kind === 'sent')
  expect(sent).toMatchObject({ who: who() })
})

test('if the app ends after a person was paid but could not be told, the next start says that the payment went out', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {}) // The library writes every failure there.
  // Only the message is lost. The payment itself goes out, which is why the error has to name who
  // was paid and must not sound as if nothing had happened.
  network.fault('mail', { drop: true, only: 'sendMessage' })
  const untold = { code: 'payee-untold', paid: bob.identityKey }
  await expect(app.pay.send(undefined, bob.identityKey, 4_400)).rejects.toMatchObject(untold)
  network.fault('mail', null)
  app = await openApp(network)
  expect((await app.wallet.state()).behindLock).toMatchObject([{ sent: 4_400, isOut: true }])
})

test('the notice that nothing was paid is gone once the user pays again, though the app was closed in between', async () => {
  await total()
  const pay = () => app.wallet.send({ to: addressOf(fromHex(bob.identityKey)), satoshis: 4_200 })
  const services = ['arc', 'explorer', 'reader', 'fallback-reader']
  // Each service that could take the payment refuses it, so the wallet can be sure that nothing
  // was paid.
  for (const name of services) network.fault(name, { refuse: { status: 465, text: '{"title":"Fee too low"}' } })
  const paid = pay().catch(() => null)
  // The payment is not awaited before the lock, so its refusal comes when nobody can be shown it.
  // It is kept for the next start.
  await app.vault.lock()
  await paid
  for (const name of services) network.fault(name, null)
  app = await openApp(network)
  expect((await app.wallet.state()).behindLock).toMatchObject([{ sent: 4_200, isOut: false }])
  await pay()
  expect((await app.wallet.state()).behindLock).toBeUndefined()
})

test.each<[string, () => Promise<unknown>, isFull?: true]>([
  ['an address', () => app.wallet.send({ to: addressOf(fromHex(bob.identityKey)), satoshis: 4_700 })],
  ['a person', () => app.pay.send(undefined, bob.identityKey, 4_700)],
  ['a person from a full device', () => app.pay.send(undefined, bob.identityKey, 4_700), true],
])('if the app ends right after a payment to %s, the next start says that it went out', async (_, pay, isFull) => {
  // In the last row the device stays full until the app has opened again, so the news has to
  // survive without new room for it.
  const makeRoom = isFull ? fillDevice() : () => {}
  await pay()
  // While the app runs, its user has the answer to the press, and there is nothing to report. The
  // same payment is reported at the next start.
  expect((await app.wallet.state()).behindLock).toBeUndefined()
  app = await openApp(network)
  makeRoom()
  expect((await app.wallet.state()).behindLock).toMatchObject([{ sent: 4_700, isOut: true }])
})

/**
 * The outputs that a friend's paymail got, on the whole chain. One payment makes two of them, so
 * callers halve the count.
 */
const outputsTo = (name: string) => {
  const lock = toHex(network.main.lockOf(addressOf(publicKeyOf(friendKey(name)))))
  return [...network.main.transactions()]
    .flatMap(({ outputs }) => outputs)
    .filter(({ script }) => toHex(script) === lock)
}

// In these payments, the payee is told, or another chain takes the money, long after the wallet has done its part.
test.each([
  {
    whom: 'a person',
    slow: ['mail', 'sendMessage'],
    press: () => app.pay.send(undefined, bob.identityKey, 4_321),
    // The amount 4_321 is used nowhere else in these tests, so it is enough to find the payments
    // to a person. `is4321`, `SOL_PAYEE` and `notes` are declared further down; that works because
    // they are read inside functions that run later.
    paid: () => [...network.main.transactions()].flatMap(({ outputs }) => outputs).filter(is4321).length,
  },
  {
    whom: 'a paymail',
    slow: ['friends', 'beef'],
    press: () => app.paymail.send(undefined, 'lena@friends.example', 4_300),
    paid: () => outputsTo('lena').length / 2,
  },
  {
    whom: 'an address on another chain',
    slow: ['solana', ''],
    press: () => app.chains.send('sol', SOL_PAYEE, '0.5'),
    // One press sends 0.5 SOL, which is 500_000_000 of the smallest unit. A balance of
    // 1_000_000_000 would be two payments.
    paid: () => Number(network.chains.coins.sol.balance(SOL_PAYEE)) / 500_000_000,
  },
] as const)('$whom is paid once, though the wallet is locked meanwhile and the user asks again', async (payment) => {
  const { press, paid, slow } = payment
  network.chains.coins.sol.pay((await app.chains.accounts()).sol ?? '', 20_000_000_000n)
  // The first round asks again while the first press is still waiting for the slow service, the
  // second round after that press has ended. Both have to give the earlier payment.
  for (const isOver of [false, true]) {
    const before = paid()
    network.fault(slow[0], { delay: 1_500, only: slow[1] })
    const noted = notes()
    const first = press()
    // The notes change before the money leaves. Waiting for that puts the lock in the middle of
    // the payment and not before it.
    await vi.waitUntil(() => notes() !== noted)
    await app.vault.lock()
    await app.vault.unlock(PASSWORD)
    if (isOver) await first
    const again = await press()
    network.fault(slow[0], null)
    // One payment more than before the round, and the second press says that it is the earlier
    // one.
    expect([paid() - before, again]).toEqual([1, expect.objectContaining({ before: expect.any(Number) })])
    // In the first round, the first press may still be running. It has to end here, so that it
    // cannot add to the count of the next round.
    await first
  }
  // Both presses of the last round are answered, so this one is meant as another payment and has
  // to be made.
  const before = paid()
  expect(await press()).not.toHaveProperty('before')
  expect(paid() - before).toBe(1)
})

test.each([
  ['a person', () => app.pay.send(undefined, bob.identityKey, 4_600)],
  ['a paymail', () => app.paymail.send(undefined, 'lena@friends.example', 4_600)],
])('%s is paid once, though a lock hid the answer and the app ended before the user asked again', async (_, pay) => {
  const before = await total()
  let ended: Promise<unknown> = Promise.resolve()
  // Keeps the promise of the press, so that the test can wait for its end after `lockedAt` has
  // returned.
  const press = () => {
    ended = pay()
    return ended
  }
  await lockedAt('arc/v1/tx', press)
  // Has to resolve: the lock came after the network took the payment, so the press may not report
  // a failure.
  await ended
  app = await openApp(network)
  expect(await pay()).toMatchObject({ before: expect.any(Number) })
  // One payment of 4_600 and its fees stay below 5_000; two would take at least 9_200.
  expect(before - (await total())).toBeLessThan(5_000)
  expect(await pay()).not.toHaveProperty('before')
})

test.each([
  ['a person', 'mail/lookup', () => app.pay.send(undefined, '#8', 4_600)],
  ['a paymail', 'destination', () => app.paymail.send(undefined, 'lena@friends.example', 4_600)],
])(
  'if the wallet is locked while %s is looked up, the app says that nothing was paid, until the user pays',
  async (_, at, pay) => {
    // Makes '#8' lead to the Bob of this test, whose key is new.
    const address = addressOf(fromHex(bob.identityKey))
    network.reader.keys.set(address, bob.identityKey)
    network.numbers.set(address, [8])
    // `late` holds the answer back until `answer` is called, so the answer comes when the wallet
    // is already locked. The empty function is replaced as soon as the promise is made.
    let answer = () => {}
    const late = new Promise<void>((resolve) => {
      answer = resolve
    })
    let ended: Promise<unknown> = Promise.resolve()
    const press = () => {
      ended = pay()
      return ended
    }
    await lockedAt(at, press, late)
    answer()
    // The lookup ends after the lock, when no key is there to sign with. So nothing can have been
    // paid, which the next unlock says with `isOut: false`.
    await expect(ended).rejects.toThrow('locked')
    await app.vault.unlock(PASSWORD)
    expect((await app.wallet.state()).behindLock).toMatchObject([{ sent: 4_600, isOut: false }])
    await pay()
    expect((await app.wallet.state()).behindLock).toBeUndefined()
  },
)

test.each<[string, () => Promise<unknown>]>([
  ['a person', () => app.pay.send(undefined, bob.identityKey, 4_700)],
  ['a paymail', () => app.paymail.send(undefined, 'dave@friends.example', 4_700)],
])('%s is paid once, though the user heard nothing of it and asks again hours later', async (_, pay) => {
  const hoursLater = Date.now() + 3 * 3_600_000
  // Two ways in which the user never hears of the payment: a lock hides the answer, or the app
  // ends. Each is tried with a payment of its own.
  const cutOff = {
    lock: async () => {
      let ended: Promise<unknown> = Promise.resolve()
      await lockedAt('arc/v1/tx', () => {
        ended = pay()
        return ended
      })
      await ended
      await app.vault.unlock(PASSWORD)
    },
    end: async () => {
      await killedAt('arc/v1/tx', 'answered', pay)
      app = await openApp(network)
    },
  }
  for (const begin of Object.values(cutOff)) {
    const before = await total()
    await begin()
    // The payee is told while the user is not. Having told the payee must not make the wallet
    // forget that the user may still ask again.
    await tellPayees()
    const clock = vi.spyOn(Date, 'now').mockImplementation(() => hoursLater)
    const again = await pay()
    clock.mockRestore()
    expect(again).toMatchObject({ before: expect.any(Number) })
    // Each round is measured from its own start: 4_700 once, and not 9_400.
    expect(before - (await total())).toBeLessThan(5_000)
  }
})

const SOL_PAYEE = 'US517G5965aydkZ46HS38QLi7UQiSojurfbQfKCELFr'
const is4321 = ({ satoshis }: { satoshis: number }) => satoshis === 4_321
/** The stored notes of payments to people, to paymails and on other chains. They change before the money leaves. */
const notes = () =>
  ['quenrix.pay.undelivered.v1', 'quenrix.paymail.untold.v1', 'quenrix.chains.begun.v1']
    .map((key) => localStorage.getItem(key))
    .join()

test('a payment that was reported as sent still counts if the app ends before the wallet file is written', async () => {
  const to = addressOf(fromHex(bob.identityKey))
  await total()
  await app.wallet.send({ to, satoshis: 3_000 })
  const { txid, state } = await app.wallet.send({ to, satoshis: 4_000 })
  app = await openApp(network)
  const opened = await app.wallet.state()
  // Before anything was read from the chain, the total has to be the one that the last payment
  // returned. Otherwise, spent coins would count again or change would be missing.
  expect(opened.totalSatoshis).toBe(state.totalSatoshis)
  expect(opened.cutShort).toBeUndefined()
  // Reading the chain must not alter it either, so neither payment is subtracted twice.
  expect(await total()).toBe(state.totalSatoshis)
  // By now, the wallet file has both payments.
  expect(localStorage.getItem('quenrix.wallet.leaving.v1')).toBe('[]')
  // Asking again now makes another payment.
  expect((await app.wallet.send({ to, satoshis: 4_000 })).txid).not.toBe(txid)
})

test.each<[string, () => Promise<unknown>, line: () => object]>([
  ['who was paid', () => app.pay.send(undefined, bob.identityKey, 4_000), () => ({ who: { address: bob.address } })],
  [
    'the paymail that was paid',
    () => app.paymail.send(undefined, 'dave@friends.example', 4_000),
    () => ({ who: { name: 'dave@friends.example' } }),
  ],
  [
    'what a payment to an address was for',
    () => app.wallet.send({ to: bob.address, satoshis: 4_000, called: 'tea' }),
    () => ({ what: 'Paid for tea' }),
  ],
  [
    'what a payment to scripts was for',
    () => {
      // The same address as in the row above, but given as a script, so the wallet has no address
      // to show and the activity depends on `called`.
      const lockingScript = toHex(network.main.lockOf(bob.address))
      return app.wallet.payScripts([{ lockingScript, satoshis: 4_000 }], { called: 'chips' })
    },
    () => ({ what: 'Paid for chips' }),
  ],
])('the activity names %s, though the app ended before the wallet file was written', async (_, pay, line) => {
  const { dataFiles } = await import('#phone/phone.ts')
  // A write that never ends: the wallet file stays as it was, as if the app had ended first. The
  // name can then come only from what was stored elsewhere before the payment.
  vi.spyOn(dataFiles, 'write').mockReturnValue(new Promise(() => {}))
  await pay()
  app = await openApp(network)
  await total()
  // By now, the wallet file has the name, too.
  app = await openApp(network)
  // The newest entry stands first. After two restarts it is still this payment.
  expect((await app.wallet.activityPage()).entries[0]).toMatchObject(line())
})

test.each<[string, () => Promise<unknown>]>([
  ['an address', () => app.wallet.send({ to: addressOf(fromHex(bob.identityKey)), satoshis: 4_000 })],
  ['a person', () => app.pay.send(undefined, bob.identityKey, 4_000)],
  ['a paymail', () => app.paymail.send(undefined, 'dave@friends.example', 4_000)],
])('%s can be paid the same again the next day, though the app ended right after the first time', async (_, pay) => {
  const before = await total()
  await pay()
  // 25 hours, so that a day has passed by any count. The app opens with this clock, and has to
  // take the first payment as done.
  const tomorrow = Date.now() + 25 * 3_600_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => tomorrow)
  app = await openApp(network)
  // This pays before anything was read.
  expect(await pay()).not.toHaveProperty('before')
  clock.mockRestore()
  // Both payments of 4_000 have left, which makes at least 8_000 with the fees.
  expect(before - (await total())).toBeGreaterThanOrEqual(8_000)
})

test('users who were told that their payment of yesterday went out can pay again, though the app has restarted since', async () => {
  const pay = () => app.wallet.send({ to: addressOf(fromHex(bob.identityKey)), satoshis: 4_000 })
  const before = await total()
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await openApp(network)
  const today = Date.now()
  // Still within the day, so the wallet links this press to the first payment. It refuses with the
  // news that the first one went out, and from then on the user knows.
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => today + 23 * 3_600_000)
  await app.wallet.refresh()
  await expect(pay()).rejects.toThrow('went out after all')
  // Now more than a day has passed since the first payment. The app is opened again, so the
  // knowledge that the user was told has to come from storage.
  clock.mockImplementation(() => today + 25 * 3_600_000)
  app = await openApp(network)
  await pay()
  clock.mockRestore()
  expect(before - (await total())).toBeGreaterThanOrEqual(8_000)
})

test.each([
  ['registerName', 'morvik-domain'],
  ['renewName', 'morvik-renew'],
] as const)('a year of a name is paid once if the app ends during the payment: %s', async (pay, kind) => {
  // A record's kind stands in quotes within the transaction, so a search of its text finds it.
  const records = () => [...network.main.transactions()].filter(({ raw }) => utf8Of(raw).includes(`"${kind}"`))
  await killedAt('arc/v1/tx', 'answered', () => app.wallet[pay]('sam.vyk'))
  app = await openApp(network)
  await total()
  const { record } = await app.wallet[pay]('sam.vyk')
  // There is one record on the chain, and the second press returned its txid and not that of a new
  // one.
  expect(records().map(({ txid }) => txid)).toEqual([record])
})

const utf8Of = (bytes: Uint8Array) => new TextDecoder().decode(bytes)

test.each([
  ['arc/v1/tx', 'answered'],
  ['sendMessage', 'asking'],
] as const)('a person is paid once and finds the money when the app ended at %s', async (part, when) => {
  const before = await total()
  await killedAt(part, when, () => app.pay.send(undefined, bob.identityKey, 20_000))
  app = await openApp(network)
  // The user never heard that the payment went out, and asks again.
  expect(await app.pay.send(undefined, bob.identityKey, 20_000)).toMatchObject({ before: expect.any(Number) })
  // The first message is accepted below, and `others` has to be empty: a second message would mean
  // that Bob was told twice.
  const [payment, ...others] = await bobsPay().waiting()
  if (!payment) throw new Error('Nothing waits.')
  await bobsPay().accept(payment)
  expect([bob.taken, others]).toEqual([[20_000], []])
  // 20_000 and its fees, but not twice.
  expect(before - (await total())).toBeLessThan(21_000)

  // This time, the user does not ask again.
  await killedAt(part, when, () => app.pay.send(undefined, bob.identityKey, 30_000))
  app = await openApp(network)
  // Does at once what the app does by itself some time after it was opened.
  await tellPayees()
  expect((await bobsPay().waiting()).map(({ token }) => token.amount)).toEqual([30_000])
  // Bob has been told by now. Asking again must add neither a payment nor a message, so one still
  // waits.
  await app.pay.send(undefined, bob.identityKey, 30_000)
  expect(await bobsPay().waiting()).toHaveLength(1)
})

/**
 * Imports at the call, so that it works with the modules and the wallet of the app that is running
 * now, also after a restart.
 */
async function tellPayees() {
  const [{ tellPayees }, { requireWallet }] = await Promise.all([
    import('./services/tell-payees.ts'),
    import('./session.ts'),
  ])
  await tellPayees(requireWallet())
}

test('payees are told of their money even weeks later, and even if the user has switched to another wallet', async () => {
  // Two payees stay untold: Bob, whose message was never sent, and Dave's host, which never got
  // the transaction.
  await killedAt('sendMessage', 'asking', () => app.pay.send(undefined, bob.identityKey, 20_000))
  app = await openApp(network)
  await total()
  await killedAt('/beef', 'asking', () => app.paymail.send(undefined, 'dave@friends.example', 7_000))
  app = await openApp(network)
  const { state } = await app.wallet.createNative('Shop')
  // The identity that both payments came from. The test switches away from it, so the notes have
  // to be carried out although another wallet is in front.
  const front = state.settings.identitySourceId ?? ''
  await app.wallet.setIdentity(state.sources.at(-1)?.id ?? '')
  const later = Date.now() + 20 * 86_400_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  // The telling is itself cut short. What was already told must not be told again at the next
  // start, and Bob must have his message in spite of it.
  await killedAt('/raw', 'answered', tellPayees)
  clock.mockRestore()
  app = await openApp(network)
  // Exactly one message for Bob, though telling was begun more than once.
  expect((await bobsPay().waiting()).map(({ token }) => token.amount)).toEqual([20_000])
  await app.wallet.setIdentity(front)
})

test('a paymail host is told of its payment later if the app ended before it was told', async () => {
  const before = await total()
  const pay = (satoshis: number) => app.paymail.send(undefined, 'dave@friends.example', satoshis)
  await killedAt('arc/v1/tx', 'answered', () => pay(5_000))
  app = await openApp(network)
  await total()
  // This press both finds the earlier payment and tells the host of it, so the user needs no third
  // one.
  expect(await pay(5_000)).toMatchObject({ told: true, before: expect.any(Number) })
  await killedAt('/beef', 'asking', () => pay(6_000))
  app = await openApp(network)
  await tellPayees()
  // The user asks again, and the wallet knows that the payment went out.
  expect(await pay(6_000)).toMatchObject({ told: true })
  // 5_000 and 6_000 make 11_000, and fees fit below 12_000. If either were paid twice, it would be
  // 16_000 or more.
  expect(before - (await total())).toBeLessThan(12_000)
})

test('a paymail that one wallet could not pay is paid by another a quarter of an hour later', async () => {
  const pay = () => app.paymail.send(undefined, 'dave@friends.example', 8_000)
  await killedAt('arc/v1/tx', 'asking', pay)
  app = await openApp(network)
  // The new wallet is the last in the list. It has no coins of its own yet, so it gets 50_000
  // below.
  const shop = (await app.wallet.createNative('Shop')).state.sources.at(-1)?.id ?? ''
  await app.wallet.setIdentity(shop)
  network.main.pay((await app.wallet.receiveAddress(shop)).address, 50_000)
  await total()
  // The first wallet's note holds back the second wallet, too, since both pay from the same phone
  // and user. At 20 minutes, the quarter of an hour is over.
  await expect(pay()).rejects.toThrow('in 15 minutes')
  const later = Date.now() + 20 * 60_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  expect(await pay().finally(() => clock.mockRestore())).toMatchObject({ told: true })
})

test('the change of a payment that was cut short can be spent, and does not count as money after that', async () => {
  const pay = (satoshis: number) => app.paymail.send(undefined, 'dave@friends.example', satoshis)
  // Takes all five coins, since four hold only 400_000. Less than 80_000 comes back as change, and
  // the next payment has nothing else to spend.
  await killedAt('arc/v1/tx', 'answered', () => pay(420_000))
  app = await openApp(network)
  await pay(20_000)
  await app.wallet.refresh()
  await (await import('./saving.ts')).saveNow()
  // 420_000, 20_000 and 50_000 make 490_000 of the 500_000. With the fees, less than 10_000 is
  // left, so a higher total would mean that spent change still counts.
  await killedAt('arc/v1/tx', 'answered', () => pay(50_000))
  app = await openApp(network)
  expect(await total()).toBeLessThan(10_000)
})

test.each([
  ['the chain was read', total],
  ['nothing was read', async () => {}],
])('a paymail host that names one script for all payments can be paid again after a crash (%s)', async (_, read) => {
  const pay = () => app.paymail.send(undefined, 'dave@friends.example', 5_000)
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await openApp(network)
  // In the second row the wallet has learnt nothing from the chain, so it has to know from its own
  // note which coins are spent.
  await read()
  const first = await pay()
  expect(first).toHaveProperty('before')
  // If the second payment were made of the same coins, it would be the very same transaction.
  expect((await pay()).txid).not.toBe(first.txid)
})

test('a day after a crash, paying the same again makes a new payment, even before the chain was read', async () => {
  const pay = () => app.wallet.send({ to: addressOf(fromHex(bob.identityKey)), satoshis: 4_900 })
  await killedAt('arc/v1/tx', 'answered', pay)
  const tomorrow = Date.now() + 25 * 3_600_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => tomorrow)
  app = await openApp(network)
  const { txid } = await pay()
  clock.mockRestore()
  // The payment is the first output, and no other test uses 4_900, so this finds the payments of
  // this test. There have to be two, and the later one is what the second press returned.
  const paid = [...network.main.transactions()].filter(({ outputs }) => outputs[0]?.satoshis === 4_900)
  expect([paid.length, paid.at(-1)?.txid]).toEqual([2, txid])
})

test('a day after a crash, paying a paymail the same again makes a new payment, though a lock came in between', async () => {
  const pay = () => app.paymail.send(undefined, 'dave@friends.example', 5_000)
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await openApp(network)
  const first = await pay()
  const tomorrow = Date.now() + 86_400_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => tomorrow)
  // A press that ends before the host has named where to pay. It makes no payment, but leaves a
  // trace, which must not lead the next press back to yesterday's.
  await lockedAt('/destination', () => pay().catch(() => {}))
  await app.vault.unlock(PASSWORD)
  expect((await pay()).txid).not.toBe(first.txid)
  clock.mockRestore()
})

test.each([
  ['a person', () => app.pay.send(undefined, bob.identityKey, 20_000)],
  ['a paymail', () => app.paymail.send(undefined, 'dave@friends.example', 20_000)],
])('%s is told of both payments if the first one never left and was made again with another coin', async (_, pay) => {
  await killedAt('arc/v1/tx', 'asking', pay)
  app = await openApp(network)
  // This coin alone covers the 20_000, so the payment can be made again from another coin than the
  // first time. Then both transactions are valid, and both can reach the chain.
  network.main.pay(own.address, 25_000)
  const before = await total()
  const answers = [await pay(), await pay()]
  // More than 40_000 has left, so both payments were made.
  expect(before - (await total())).toBeGreaterThan(40_000)
  const told = answers.filter((answer) => 'told' in answer && answer.told).length
  // A paymail's host is told at once and the answer says `told`; a person's payment waits in Bob's
  // box instead. Adding the two gives 2 in either row.
  expect(told + (await bobsPay().waiting()).length).toBe(2)
})

test.each([
  ['a person', () => app.pay.send(undefined, bob.identityKey, 4_000)],
  ['a paymail', () => app.paymail.send(undefined, 'dave@friends.example', 4_000)],
])('%s is not paid again while the network is too busy to say whether the first payment went out', async (_, pay) => {
  const before = await total()
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await openApp(network)
  await total()
  // One service says that it does not know the transaction, while the others are too busy to say.
  // That is no proof that it never went out, so the wallet must not pay again.
  network.fault('explorer', { refuse: { status: 404 }, only: '/hex' })
  for (const status of [429, 503]) {
    for (const name of ['reader', 'fallback-reader']) network.fault(name, { refuse: { status }, only: '/api/rawtx/' })
    await expect(pay()).rejects.toMatchObject({ code: 'outcome-unknown' })
  }
  // The explorer answers again and knows the payment. One service that knows it outweighs another
  // that does not.
  for (const name of ['explorer', 'fallback-reader']) network.fault(name, null)
  // The reader lags behind the chain.
  network.fault('reader', { refuse: { status: 404 }, only: '/api/rawtx/' })
  await pay()
  network.fault('reader', null)
  expect(before - (await total())).toBeLessThan(5_000)
})

test.each<[string, () => Promise<unknown>]>([
  ['a person', () => app.pay.send(undefined, bob.identityKey, 4_000)],
  ['a paymail', () => app.paymail.send(undefined, 'dave@friends.example', 4_000)],
])('%s can be paid again after a day if nobody can say whether the first payment went out', async (_, pay) => {
  await total()
  await killedAt('arc/v1/tx', 'asking', pay)
  app = await openApp(network)
  // The explorer can neither confirm nor deny, and goes on failing after the day has passed. So it
  // is the time alone that lets the second payment through.
  network.fault('explorer', { refuse: { status: 503 }, only: '/hex' })
  await expect(pay()).rejects.toMatchObject({ code: 'outcome-unknown' })
  const tomorrow = Date.now() + 25 * 3_600_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => tomorrow)
  expect(await pay().finally(() => clock.mockRestore())).not.toHaveProperty('before')
})

test('another wallet can pay a person again after a day if nobody can say whether the first payment went out', async () => {
  const pay = () => app.pay.send(undefined, bob.identityKey, 4_000)
  await killedAt('arc/v1/tx', 'asking', pay)
  app = await openApp(network)
  const shop = (await app.wallet.createNative('Shop')).state.sources.at(-1)?.id ?? ''
  await app.wallet.setIdentity(shop)
  // The new wallet needs money of its own, so that it fails because of the open question and not
  // for lack of coins.
  network.main.pay((await app.wallet.receiveAddress(shop)).address, 50_000)
  await total()
  network.fault('explorer', { refuse: { status: 503 }, only: '/hex' })
  // The doubt belongs to the payee and not to one wallet: the second wallet has to wait for the
  // same day.
  await expect(pay()).rejects.toMatchObject({ code: 'outcome-unknown' })
  const tomorrow = Date.now() + 25 * 3_600_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => tomorrow)
  expect(await pay().finally(() => clock.mockRestore())).not.toHaveProperty('before')
})

test.each([
  ['a person', () => app.pay.send(undefined, bob.identityKey, 4_000)],
  ['a paymail', () => app.paymail.send(undefined, 'dave@friends.example', 4_000)],
])('%s is not paid again by the first wallet if another one has paid them since', async (_, pay) => {
  const first = (await app.wallet.state()).sources[0]?.id ?? ''
  await killedAt('arc/v1/tx', 'asking', pay)
  app = await openApp(network)
  const shop = (await app.wallet.createNative('Shop')).state.sources.at(-1)?.id ?? ''
  await app.wallet.setIdentity(shop)
  network.main.pay((await app.wallet.receiveAddress(shop)).address, 50_000)
  await total()
  // Later than the 15 minutes in which one wallet waits for another, so the second one really
  // pays.
  const later = Date.now() + 20 * 60_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await openApp(network)
  await app.wallet.setIdentity(first)
  // The first wallet still has its own note of a payment that never left. It has to see that the
  // other wallet's payment came after it, and not carry out its own.
  expect(await pay().finally(() => clock.mockRestore())).toHaveProperty('before')
})

test.each<[string, (satoshis: number) => Promise<unknown>]>([
  ['a person', (satoshis) => app.pay.send(undefined, bob.identityKey, satoshis)],
  ['a paymail', (satoshis) => app.paymail.send(undefined, 'dave@friends.example', satoshis)],
])('%s is not paid again days later if the first payment went out as the app ended', async (_, pay) => {
  const before = await total()
  await killedAt('arc/v1/tx', 'answered', () => pay(20_000))
  const later = Date.now() + 3 * 86_400_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  app = await openApp(network)
  // The same dollars, at another price.
  expect(await pay(20_200).finally(() => clock.mockRestore())).toMatchObject({ before: expect.any(Number) })
  expect(before - (await total())).toBeLessThan(21_000)
})

test.each<[string, (satoshis: number) => Promise<unknown>]>([
  ['a person', (satoshis) => app.pay.send(undefined, bob.identityKey, satoshis, { isExact: true })],
  ['a paymail', (satoshis) => app.paymail.send(undefined, 'dave@friends.example', satoshis, { isExact: true })],
])('a slightly larger amount in BSV for %s is a new payment, not the one that was cut short', async (_, pay) => {
  const before = await total()
  await killedAt('arc/v1/tx', 'answered', () => pay(20_000))
  app = await openApp(network)
  // With `isExact` the amount has to agree to the satoshi, so 20_200 is paid. The note of the
  // 20_000 stays, and the next press still finds it. Together they take more than 40_200.
  expect(await pay(20_200)).not.toHaveProperty('before')
  expect(await pay(20_000)).toHaveProperty('before')
  expect(before - (await total())).toBeGreaterThan(40_200)
})

test.each<[string, string, () => Promise<unknown>]>([
  ['a person', 'quenrix.pay.undelivered.v1', () => app.pay.send(undefined, bob.identityKey, 20_000)],
  ['a paymail', 'quenrix.paymail.untold.v1', () => app.paymail.send(undefined, 'dave@friends.example', 20_000)],
])('%s is told of the money, though no service knew it when the app opened weeks later', async (_, notes, pay) => {
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await openApp(network)
  const later = Date.now() + 20 * 86_400_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  // Here the services answer that they do not know the transaction, weeks after it was made. The
  // first round of telling therefore tells nobody, and must keep the note for the next one.
  network.fault('explorer', { refuse: { status: 404 }, only: '/hex' })
  for (const name of ['reader', 'fallback-reader'])
    network.fault(name, { refuse: { status: 404 }, only: '/api/rawtx/' })
  await tellPayees()
  for (const name of ['explorer', 'reader', 'fallback-reader']) network.fault(name, null)
  expect(localStorage.getItem(notes)).not.toBe('[]')
  await tellPayees()
  clock.mockRestore()
  // A person's message can be seen in Bob's box. For a paymail, the note itself says that its host
  // was told.
  if (notes.startsWith('quenrix.pay.')) expect(await bobsPay().waiting()).toHaveLength(1)
  else expect(localStorage.getItem(notes)).toContain('"told')
})

test('money that was accepted stays in the wallet, with its sender, if the app ends while its message is deleted', async () => {
  const before = await total()
  const latest = async () => (await app.wallet.activityPage()).entries[0]
  await bobsPay().send(own.pub, 7_000)
  const [payment] = await app.pay.waiting()
  if (!payment) throw new Error('Nothing waits.')
  // The network has deleted the message by the time the app ends, so it cannot be read a second
  // time. Money and sender must already be stored.
  await killedAt('acknowledgeMessage', 'answered', () => app.pay.accept(undefined, payment))
  app = await openApp(network)
  expect(await total()).toBe(before + 7_000)
  expect(await latest()).toMatchObject({ delta: 7_000, who: { address: bob.address } })

  network.paymails.pay(own.pub, 8_000, 'dave@friends.example')
  await killedAt('paymail/taken', 'answered', () => app.paymail.take())
  app = await openApp(network)
  // 7_000 from Bob and 8_000 from the paymail, each counted once.
  expect(await total()).toBe(before + 15_000)
  expect(await latest()).toMatchObject({ delta: 8_000, who: { name: 'dave@friends.example' } })
})

test('the activity names who sent a payment that its user declined, though the app ended right after it went back', async () => {
  await bobsPay().send(own.pub, 7_000)
  const [payment] = await app.pay.waiting()
  if (!payment) throw new Error('Nothing waits.')
  const { dataFiles } = await import('#phone/phone.ts')
  // From the moment the miners are asked, no file is written any more. Who sent the money has to
  // be known from what was stored before.
  const stopWriting = async () => vi.spyOn(dataFiles, 'write').mockReturnValue(new Promise(() => {}))
  await metAt('arc/v1/tx', stopWriting, () => app.pay.decline(undefined, payment))
  app = await openApp(network)
  await total()
  const { entries } = await app.wallet.activityPage()
  // A declined payment comes in before it goes back, so the activity has a line for each way. This
  // looks for the one that came in.
  expect(entries.find(({ delta }) => delta === 7_000)).toMatchObject({ who: { address: bob.address } })
})

async function acceptFirst(): Promise<void> {
  // When nothing waits, this does nothing: after a lock, the first try may already have taken the
  // payment.
  const [payment] = await app.pay.waiting()
  if (payment) await app.pay.accept(undefined, payment)
}

test.each([
  ['a person', () => bobsPay().send(own.pub, 7_000), acceptFirst],
  ['a paymail', async () => network.paymails.pay(own.pub, 7_000, 'dave@friends.example'), () => app.paymail.take()],
])('money from %s is not lost if the wallet is locked while it is looked up', async (_, send, take) => {
  const before = await total()
  await send()
  let answer = () => {}
  const late = new Promise<void>((resolve) => {
    answer = resolve
  })
  let ended: Promise<unknown> = Promise.resolve()
  const press = () => {
    ended = take().catch(() => {})
    return ended
  }
  await lockedAt('/tx/hash/', press, late)
  answer()
  await ended
  await app.vault.unlock(PASSWORD)
  await take()
  // Exactly 7_000 more: the second try neither loses the money nor counts it twice.
  expect(await total()).toBe(before + 7_000)
})

test('the activity names who paid by paymail, at whichever step the wallet was locked while the payment was taken', async () => {
  // Round n locks the wallet at step n of the taking, with a new payment each time. The loop ends
  // when `lockedAt` returns null, because the taking has fewer steps than that.
  for (let nth = 1, at: string | null = ''; at !== null; nth++) {
    network.paymails.pay(own.pub, 7_000, 'dave@friends.example')
    let answer = () => {}
    const late = new Promise<void>((resolve) => {
      answer = resolve
    })
    let ended: Promise<unknown> = Promise.resolve()
    const take = () => {
      ended = app.paymail.take().catch(() => {})
      return ended
    }
    at = await lockedAt(nth, take, late)
    answer()
    await ended
    await app.vault.unlock(PASSWORD)
    await take()
  }
  await total()
  const { entries } = await app.wallet.activityPage()
  // Looks at the payments of all rounds together, so one round that lost the name is enough to
  // fail.
  const unnamed = entries.filter(({ delta, who }) => delta === 7_000 && who?.name !== 'dave@friends.example')
  expect(unnamed).toEqual([])
})

test.each([
  // The app first asks the miners whether they take the payment that came.
  ['arc/v1/tx', 'asking'],
  // By now, the money is on its way back.
  ['/proof/bump', 'asking'],
  ['acknowledgeMessage', 'asking'],
] as const)('a declined payment goes back once when the app ended at %s, %s', async (part, when) => {
  const before = await total()
  await bobsPay().send(own.pub, 10_000)
  const decline = async () => {
    const [payment] = await app.pay.waiting()
    if (payment) await app.pay.decline(undefined, payment)
  }
  await killedAt(part, when, decline)
  app = await openApp(network)
  // May fail or find nothing to decline, depending on how far the first try got. What counts is
  // the outcome below.
  await decline().catch(() => {})
  const back = await bobsPay().waiting()
  // 1_000 of the 10_000 is kept back for the way, so 9_000 arrives. One entry means that it went
  // back once.
  expect(back.map(({ token }) => token.amount)).toEqual([9_000])
  // The user neither gains nor loses the payment; the difference stays within the 1_000 that was
  // kept back.
  expect(Math.abs((await total()) - before)).toBeLessThan(1_000)
  expect(await app.pay.waiting()).toEqual([])
})

test('if a user locked the wallet before a declined payment went back, they can decline it again or keep it', async () => {
  const decline = async () => {
    const [payment] = await app.pay.waiting()
    if (payment) await app.pay.decline(undefined, payment)
  }
  // Locks while the miners are asked, waits until that try has ended, and unlocks. The payment has
  // come in by then, but has not gone back.
  const lockWhileDeclining = async () => {
    let ended = Promise.resolve()
    await lockedAt('arc/v1/tx', () => {
      ended = decline().catch(() => {})
      return ended
    })
    await ended
    await app.vault.unlock(PASSWORD)
  }
  await bobsPay().send(own.pub, 10_000)
  await lockWhileDeclining()
  await decline()
  expect((await bobsPay().waiting()).map(({ token }) => token.amount)).toEqual([9_000])
  expect(await app.pay.waiting()).toEqual([])

  await bobsPay().send(own.pub, 20_000)
  await lockWhileDeclining()
  const [payment] = await app.pay.waiting()
  if (!payment) throw new Error('Nothing waits.')
  // The first try already took the money in, so accepting adds nothing, and the user reads so. It
  // does count as keeping it: the next line shows that declining the same message sends nothing
  // back.
  await expect(app.pay.accept(undefined, payment)).rejects.toThrow('nothing new came in')
  // Its sender may put the same message into the box again.
  await expect(app.pay.decline(undefined, payment)).rejects.toThrow('nothing was sent back')
})

test('a payment that its user declined just before a lock goes on waiting if no service knew it yet', async () => {
  await bobsPay().send(own.pub, 10_000)
  const [payment] = await app.pay.waiting()
  if (!payment) throw new Error('Nothing waits.')
  // No service knows the payment, so the wallet cannot take it in. It must then go on waiting, and
  // not vanish from the list because the user once declined it.
  network.fault('explorer', { refuse: { status: 404 }, only: '/hex' })
  for (const name of ['reader', 'fallback-reader'])
    network.fault(name, { refuse: { status: 404 }, only: '/api/rawtx/' })
  let ended: Promise<unknown> = Promise.resolve()
  await lockedAt('listMessages', () => {
    ended = app.pay.decline(undefined, payment).catch(() => {})
    return ended
  })
  await ended
  for (const name of ['explorer', 'reader', 'fallback-reader']) network.fault(name, null)
  await app.vault.unlock(PASSWORD)
  expect(await app.pay.waiting()).toHaveLength(1)
  await app.pay.decline(undefined, payment)
  expect((await bobsPay().waiting()).map(({ token }) => token.amount)).toEqual([9_000])
})

test('a payment goes back if its user declines it again after a lock, before the first try has ended', async () => {
  await bobsPay().send(own.pub, 10_000)
  const [payment] = await app.pay.waiting()
  if (!payment) throw new Error('Nothing waits.')
  const decline = () => app.pay.decline(undefined, payment)
  let answer = () => {}
  const late = new Promise<void>((resolve) => {
    answer = resolve
  })
  // Holds the answer back, so the first try is still open when the wallet is unlocked and the
  // second begins. Both then work on the same payment, and it has to go back once.
  await lockedAt('arc/v1/tx', () => decline().catch(() => {}), late)
  await app.vault.unlock(PASSWORD)
  const again = decline()
  answer()
  await again
  expect((await bobsPay().waiting()).map(({ token }) => token.amount)).toEqual([9_000])
})

/** Lets Bob put the message about a payment into the box once more, as a cheat would. Returns the payment as it is listed then. */
async function announcedAgain({ token }: WaitingPayment): Promise<WaitingPayment> {
  const box = paymentBoxes(bob.wallet)(hosts.mail)
  const body = JSON.stringify(token)
  // The same token under another message id, so the box takes it as a new message, although it
  // speaks of money that came long ago.
  await box.sendMessage({ recipient: own.pub, messageBox: PAYMENT_BOX, body, messageId: 'again' })
  const [again] = await app.pay.waiting()
  if (!again) throw new Error('Nothing waits.')
  return again
}

test('an accepted payment does not go back if its payer announces it again and the user declines that while services are busy', async () => {
  await bobsPay().send(own.pub, 10_000)
  const [payment] = await app.pay.waiting()
  if (!payment) throw new Error('Nothing waits.')
  await app.pay.accept(undefined, payment)
  const again = await announcedAgain(payment)
  // No service can say what became of the payment. The wallet has to rely on its own knowledge
  // that it accepted the money, and may not send back what it kept.
  network.fault('explorer', { refuse: { status: 503 }, only: '/hex' })
  for (const name of ['reader', 'fallback-reader'])
    network.fault(name, { refuse: { status: 503 }, only: '/api/rawtx/' })
  await app.pay.decline(undefined, again).catch(() => {})
  for (const name of ['explorer', 'reader', 'fallback-reader']) network.fault(name, null)
  // Once more with the services back, since a good answer must not change the outcome.
  await app.pay.decline(undefined, again).catch(() => {})
  expect(await bobsPay().waiting()).toEqual([])
})

test('a payment that was declined before a lock and accepted after it does not go back if its payer announces it again', async () => {
  await bobsPay().send(own.pub, 10_000)
  const [payment] = await app.pay.waiting()
  if (!payment) throw new Error('Nothing waits.')
  let answer = () => {}
  const late = new Promise<void>((resolve) => {
    answer = resolve
  })
  let ended: Promise<unknown> = Promise.resolve()
  const decline = () => {
    ended = app.pay.decline(undefined, payment).catch(() => {})
    return ended
  }
  // The first try hangs at the reading of the box, and goes on only after the user has unlocked
  // and accepted. It must notice that the money is now kept.
  await lockedAt('listMessages', decline, late)
  await app.vault.unlock(PASSWORD)
  await app.pay.accept(undefined, payment)
  answer()
  await ended
  // Announcing it again must not revive the declining from before the lock either.
  await app.pay.decline(undefined, await announcedAgain(payment)).catch(() => {})
  expect(await bobsPay().waiting()).toEqual([])
})

test.each([
  ['a person', () => app.pay.send(undefined, bob.identityKey, 350_000)],
  ['a paymail', () => app.paymail.send(undefined, 'lena@friends.example', 350_000)],
])('after a restart, the change of a video pays %s, though the video cannot be fetched', async (_, pay) => {
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  await app.wallet.inscribe({ bytesBase64: toBase64(new Uint8Array(1_100_000)), contentType: 'video/mp4', map })
  network.main.mine()
  await total()
  await app.vault.lock()
  app = await openApp(network)
  const before = await total()
  // Neither service hands out the transaction that holds the video. To spend its change, the
  // wallet has to have kept what it needs from before the restart.
  network.fault('explorer', { refuse: { status: 500 }, only: '/hex' })
  network.fault('junglebus', { refuse: { status: 500 } })
  await pay()
  for (const name of ['explorer', 'junglebus']) network.fault(name, null)
  // The 350_000 left once, with less than 1_000 for fees.
  expect(before - (await total())).toBeLessThan(351_000)
})

test('a payment to a person takes no piece along, though a stranger’s wallet file has noted one for it', async () => {
  const map = { libraryId: 'mine', name: 'A mug', app: 'quenrix', type: 'ord' }
  const { outpoint } = await app.wallet.inscribe({
    bytesBase64: toBase64(utf8('a mug')),
    contentType: 'text/plain',
    map,
  })
  await total()
  const [txid, outputIndex] = outpoint.split('_')
  // The note claims that Bob is still owed a payment that takes along the output with the mug. It
  // has the same payee and amount as the payment below, so the wallet could take it for that
  // payment.
  const customInstructions = { derivationPrefix: 'eve', derivationSuffix: 'eve' }
  const body = JSON.stringify({
    customInstructions,
    amount: 5_000,
    returned: { txid, outputIndex: Number(outputIndex) },
  })
  const unsure = { txid: 'ab'.repeat(32), at: Date.now() }
  const note = { sender: own.pub, recipient: bob.identityKey, body, unsure }
  localStorage.setItem('quenrix.pay.undelivered.v1', JSON.stringify([note]))
  await app.pay.send(undefined, bob.identityKey, 5_000)
  await total()
  // The mug is still there, so the output named in the note was not spent.
  expect((await app.wallet.state()).ordinals).toMatchObject([{ outpoint }])
})

test('users who have spent a payment since they first declined it read why it does not go back', async () => {
  await bobsPay().send(own.pub, 10_000)
  const [payment] = await app.pay.waiting()
  if (!payment) throw new Error('Nothing waits.')
  // The first try has taken the payment in, and the app ends before the money goes back.
  await killedAt('arc/v1/tx', 'asking', () => app.pay.decline(undefined, payment))
  app = await openApp(network)
  // 9_500 fits into the coin of 10_000 that came from Bob. Once that coin is spent, it cannot go
  // back, and the user has to read the reason.
  await app.wallet.send({ to: addressOf(fromHex(bob.identityKey)), satoshis: 9_500 })
  await expect(app.pay.decline(undefined, payment)).rejects.toThrow(
    'was spent a moment ago by a payment from this wallet',
  )
  expect(await bobsPay().waiting()).toEqual([])
})

test('if two equal payments are declined, both go back, though the app ended during the first one', async () => {
  for (let i = 0; i < 2; i++) await bobsPay().send(own.pub, 12_000)
  const [first, second] = await app.pay.waiting()
  if (!first || !second) throw new Error('Not two of them wait.')
  // The money of the first payment is on its way back when the app ends. The second has the same
  // amount and sender, so the wallet must not take one for the other.
  await killedAt('/proof/bump', 'asking', () => app.pay.decline(undefined, first))
  app = await openApp(network)
  await total()
  await app.pay.decline(undefined, second)
  await app.pay.decline(undefined, first)
  const back = (await bobsPay().waiting()).map(({ token }) => token.amount)
  // 12_000 less 1_000 each, and two of them: neither was left out, and neither went back twice.
  expect(back.filter((amount) => amount === 11_000)).toHaveLength(2)
  expect(await app.pay.waiting()).toEqual([])
})

test('an output that an app made is in the wallet after a crash, with the note of how to spend it', async () => {
  const { requireAppWallet } = await import('./app-wallet/opened.ts')
  // The basket and the instructions are not on the chain. If they were not stored before the app
  // ended, the output could not be found or spent later.
  const kept = { basket: 'notes', customInstructions: 'key 7' }
  const output = { lockingScript: '51', satoshis: 900, outputDescription: 'A note', ...kept }
  const make = () =>
    requireAppWallet()
      .ownPeerWallet()
      .createAction({ description: 'A note', outputs: [output] })
  await killedAt('arc/v1/tx', 'answered', make)
  app = await openApp(network)
  const { requireWallet } = await import('./session.ts')
  // One output in all, with both parts of the note.
  expect(Object.values(requireWallet().export().brc100?.baskets ?? {})).toMatchObject([kept])
})

test('a first wallet is created completely or not at all, and its words are shown until the user has written them down', async () => {
  app = await startApp(network)
  await app.vault.reset()
  // The app ends while the new wallet first asks the explorer. No half-made wallet may be left, so
  // the status says that none exists, and `create` works again below.
  await killedAt('explorer', 'asking', () => app.vault.create(PASSWORD, PHRASE))
  app = await startApp(network)
  expect(await app.vault.status()).toMatchObject({ exists: false })

  const { newRecoveryPhrase } = await app.vault.create(PASSWORD)
  expect(newRecoveryPhrase).toBeTruthy()
  const opened = async () => {
    app = await startApp(network)
    return app.vault.unlock(PASSWORD)
  }
  expect(await opened()).toMatchObject({ newRecoveryPhrase })
  // Users who say that they wrote the words down, and leave at once, are not asked again.
  void app.vault.phraseWritten(newRecoveryPhrase ?? '').catch(() => {})
  // Gives the page one turn. What has to be stored must be stored by then, since the app is
  // started anew right after.
  await yieldToPage()
  expect((await opened()).newRecoveryPhrase).toBeUndefined()
})
