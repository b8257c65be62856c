// The phone is gone, and its user has the twelve words.
import '../../test/killable-app.ts'
import { IDBFactory } from 'fake-indexeddb'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { generateMnemonic } from '#chain/keys/bip39.ts'
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { fromHex, utf8 } from '#common/bytes.ts'
import { listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { allStored, keepRoom } from '#common/storage/storage.ts'
import type { Quenrix } from '#common/types/facade.ts'
import { paidTo } from '#engine/payments/on-chain.testing.ts'
import { makeToken } from '../../network/assets.ts'
import type { Network } from '../../network/open.ts'
import { friendKey } from '../../network/services/friends.ts'
import { type TestWallet, testWallet } from '../../network/services/test-wallet.ts'
import { fillDevice } from '../../test/full-device.ts'
import { firstApp, killedAt, killedAtStep, newPhone, openApp, PASSWORD, startApp } from '../../test/killable-app.ts'
import { person } from '../../test/person.ts'

/** Where the wallet notes its own payments. */
const LEAVING = 'quenrix.wallet.leaving.v1'

let network: Network
let app: Quenrix
let phrase = ''
let pub = ''
let bob: TestWallet

beforeAll(async () => {
  ;({ network } = await firstApp())
})
// Each test has its own wallet, so that no test takes over what another one left open.
beforeEach(async () => {
  phrase = generateMnemonic()
  await newPhoneOfMine()
  const own = await app.wallet.identityAddress()
  ;({ pub } = own)
  network.reader.keys.set(own.address, pub)
  network.numbers.clear()
  network.numbers.set(own.address, [7])
  for (let coins = 0; coins < 5; coins++) network.main.pay(own.address, 100_000)
  await total()
  bob = testWallet(network, friendKey(expect.getState().currentTestName ?? ''))
})
// A test that fails leaves the network's faults switched on. The next test must not meet them.
afterEach(() => network.fault('reader', null))
afterAll(async () => {
  await app.vault.lock()
  await network.close()
})

const newPhoneOfMine = async () => {
  app = await newPhone(network, phrase)
}

/** Copies this phone's notes of unfinished payments to the network. */
async function notesCopied(): Promise<void> {
  const [{ copyNotes }, { requireWallet }] = await Promise.all([
    import('./under-way/exchange.ts'),
    import('./session.ts'),
  ])
  await copyNotes(requireWallet())
}

/** Returns the wallet file that the user exports. */
async function exported(): Promise<string> {
  const { phone, usePhone: replacePhone } = await import('#phone/phone.ts')
  let text = ''
  const shareFile = async ({ bytes }: { bytes: Uint8Array }) => {
    text = new TextDecoder().decode(bytes)
  }
  const putBack = replacePhone({ sharing: { ...phone.sharing, shareFile } })
  await app.vault.exportFile()
  putBack()
  return text
}

/** Takes an empty phone, brings the file to it, and opens the wallet with the old phone's password. */
async function newPhoneWith(file: string): Promise<void> {
  app = await startApp(network)
  localStorage.clear()
  globalThis.indexedDB = new IDBFactory()
  await app.vault.importFile(file)
  await app.vault.unlock(PASSWORD)
}

const TEA = { name: 'Tea', about: '', files: new Map([['index.html', utf8('<h1>Tea</h1>')]]) }
/** Imports the module of the app that runs now: every start of the app loads its modules again. */
const sites = () => import('#people/sites/store/own-sites.ts')
const pictures = () =>
  new Promise<IDBObjectStore>((resolve) => {
    const request = indexedDB.open('quenrix-look', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('pictures')
    request.onsuccess = () => resolve(request.result.transaction('pictures', 'readwrite').objectStore('pictures'))
  })

async function total(): Promise<number> {
  network.main.mine()
  return (await app.wallet.refresh()).totalSatoshis
}

test('a new phone finds money that came by paymail or to the key of an app just before the old one was lost', async () => {
  const before = await total()
  network.paymails.pay(pub, 11_000, 'dave@friends.example')
  expect((await app.paymail.take()).taken).toHaveLength(1)
  await newPhoneOfMine()
  expect(await total()).toBe(before + 11_000)

  const { address } = await app.wallet.rememberDerivedKey([0, 'some page'], 'key', 'anyone')
  network.main.pay(address ?? '', 22_000)
  await app.vault.lock()
  await newPhoneOfMine()
  expect(await total()).toBe(before + 33_000)
})

test('a payment by paymail stays in the list of the network until a new phone could find its money', async () => {
  const before = await total()
  network.paymails.pay(pub, 5_000, 'dave@friends.example')
  network.fault('reader', { refuse: { status: 503 }, only: 'api/book' })
  expect((await app.paymail.take()).taken).toHaveLength(1)
  expect(network.paymails.waiting(pub)).toHaveLength(1)
  network.fault('reader', null)
  await newPhoneOfMine()
  expect(await total()).toBe(before)
  expect((await app.paymail.take()).taken).toHaveLength(1)
  expect([await total(), network.paymails.waiting(pub)]).toEqual([before + 5_000, []])
})

test.each(['asking', 'answered'] as const)(
  'a person whom the lost phone was paying is paid once and told once (%s)',
  async (when) => {
    const before = await total()
    const bobsPay = new PeerPay(bob.wallet, hosts.reader)
    await killedAt('sendMessage', when, () => app.pay.send(undefined, bob.identityKey, 20_000))
    await newPhoneOfMine()
    await total()
    await app.pay.send(undefined, bob.identityKey, 20_000)
    expect((await bobsPay.waiting()).map(({ token }) => token.amount)).toEqual([20_000])
    expect(before - (await total())).toBeLessThan(21_000)
  },
)

test('a new phone that could not read the notes of the lost one reads them before it pays the same again', async () => {
  const before = await total()
  const bobsPay = new PeerPay(bob.wallet, hosts.reader)
  const pay = () => app.pay.send(undefined, bob.identityKey, 20_000)
  await killedAt('sendMessage', 'asking', pay)
  network.fault('reader', { refuse: { status: 503 }, only: 'api/book' })
  await newPhoneOfMine()
  network.fault('reader', null)
  await total()
  await expect(pay()).rejects.toThrow('Your other phone')
  await pay()
  expect((await bobsPay.waiting()).map(({ token }) => token.amount)).toEqual([20_000])
  expect(before - (await total())).toBeLessThan(21_000)
})

test('the user is told while the notes of another phone cannot be read, but not for a wallet that was made here', async () => {
  const isTold = async () => {
    await notesCopied().catch(() => {})
    return (await app.wallet.state()).otherPhoneUnheard ?? false
  }
  network.fault('reader', { refuse: { status: 503 }, only: 'api/book' })
  await newPhoneOfMine()
  expect(await isTold()).toBe(true)
  network.fault('reader', null)
  expect(await isTold()).toBe(false)

  network.fault('reader', { refuse: { status: 503 }, only: 'api/book' })
  app = await newPhone(network)
  expect(await isTold()).toBe(false)
})

test('a phone that is too full to note that it read the notes of others does not mistake its own payments for theirs', async () => {
  const { setItem } = localStorage
  vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
    if (key.includes('notes-of')) throw new DOMException('It is full.', 'QuotaExceededError')
    setItem(key, text)
  })
  await newPhoneOfMine()
  await total()
  await app.pay.send(undefined, bob.identityKey, 20_000)
  await app.pay.send(undefined, bob.identityKey, 21_000)
})

test('a new phone without room for the notes of the lost one reads them once there is room', async () => {
  const before = await total()
  const pay = () => app.pay.send(undefined, bob.identityKey, 20_000)
  await killedAt('sendMessage', 'asking', pay)
  const { setItem } = localStorage
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
    if (key.startsWith('quenrix.pay.')) throw new DOMException('It is full.', 'QuotaExceededError')
    setItem(key, text)
  })
  await newPhoneOfMine()
  await app.vault.lock()
  full.mockRestore()
  app = await openApp(network)
  await total()
  await expect(pay()).rejects.toThrow('Your other phone')
  await pay()
  expect(before - (await total())).toBeLessThan(21_000)
})

test('a phone that had the wallet before reads the notes of the lost one when the words are typed again', async () => {
  const before = await total()
  const earlier = Object.entries(allStored())
  await newPhoneOfMine()
  await total()
  await killedAt('sendMessage', 'asking', () => app.pay.send(undefined, bob.identityKey, 20_000))

  app = await startApp(network)
  globalThis.indexedDB = new IDBFactory()
  localStorage.clear()
  for (const [key, text] of earlier) localStorage.setItem(key, text)
  await app.vault.create(PASSWORD, phrase)
  await total()
  await app.pay.send(undefined, bob.identityKey, 20_000)
  expect(before - (await total())).toBeLessThan(21_000)
})

/** Returns a function that goes back to this phone, with everything that it stores now, and then reads the chain. */
function asItIs(readChain: () => Promise<unknown> = total): () => Promise<void> {
  const kept = Object.entries(allStored())
  const disk = globalThis.indexedDB
  return async () => {
    app = await startApp(network)
    localStorage.clear()
    for (const [key, text] of kept) localStorage.setItem(key, text)
    globalThis.indexedDB = disk
    await app.vault.unlock(PASSWORD)
    await readChain()
  }
}

/** Puts this phone aside and takes a new one. Returns a function that goes back to the old phone. */
async function putAside(): Promise<() => Promise<void>> {
  await app.vault.lock()
  const takeUp = asItIs()
  await newPhoneOfMine()
  await total()
  return takeUp
}

test.each([
  ['person', () => app.pay.send(undefined, bob.identityKey, 20_000)],
  ['paymail', () => app.paymail.send(undefined, 'erin@friends.example', 20_000)],
])('a %s is not paid a second time by another phone if the app ended during the first payment', async (_, pay) => {
  const before = await total()
  const takeFirst = await putAside()
  await killedAt('arc/v1/tx', 'answered', pay)
  await takeFirst()
  await total()
  await expect(pay()).rejects.toThrow('Your other phone')
  expect(await pay()).toHaveProperty('before')
  expect(before - (await total())).toBeLessThan(21_000)
  // The user knows of the payment by now, so asking again makes a second one.
  expect(await pay()).not.toHaveProperty('before')
})

test.each([
  ['person', 2, () => app.pay.send(undefined, bob.identityKey, 20_000)],
  ['paymail', 0, () => app.paymail.send(undefined, 'erin@friends.example', 20_000)],
])('a %s is told of each payment, though one phone still notes the first as open', async (_, messages, pay) => {
  const takeFirst = await putAside()
  await killedAt('arc/v1/tx', 'asking', pay)
  const takeSecond = asItIs()
  await takeFirst()
  // Spend the coins of the other phone's payment, so that it can never go out.
  const to = addressOf(fromHex(bob.identityKey))
  for (const satoshis of [95_001, 95_002, 95_003]) await app.wallet.send({ to, satoshis })
  const before = await total()
  await expect(pay()).rejects.toThrow('Your other phone')
  await pay()
  await app.vault.lock()
  const takeFirstAgain = asItIs()

  await takeSecond()
  await notesCopied()
  const takeSecondAgain = asItIs()
  await takeFirstAgain()
  expect(await pay()).not.toHaveProperty('told', false)
  expect(await new PeerPay(bob.wallet, hosts.reader).waiting()).toHaveLength(messages)
  await app.vault.lock()

  await takeSecondAgain()
  await expect(pay()).rejects.toThrow('Your other phone')
  expect(before - (await total())).toBeLessThan(41_000)
})

test('a person is not paid a second time by another phone that is full', async () => {
  const pay = () => app.pay.send(undefined, bob.identityKey, 20_000)
  const before = await total()
  const takeFirst = await putAside()
  await killedAt('arc/v1/tx', 'answered', pay)
  await takeFirst()
  await total()
  keepRoom()
  const makeRoom = fillDevice()
  await expect(pay()).rejects.toThrow('Your other phone')
  expect(await pay()).toHaveProperty('before')
  makeRoom()
  expect(before - (await total())).toBeLessThan(21_000)
})

test('somebody who pays a person, leaves the app and pays the same with another phone makes a second payment', async () => {
  const pay = () => app.pay.send(undefined, bob.identityKey, 20_000)
  const takeFirst = await putAside()
  await pay()
  const asked = vi.spyOn(globalThis, 'fetch')
  window.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(asked).toHaveBeenCalled())
  await Promise.all(asked.mock.results.map(({ value }) => value))
  asked.mockRestore()
  await takeFirst()
  await total()
  expect(await pay()).not.toHaveProperty('before')
})

test('a paymail that another phone paid a week ago is not told as paid again by one that has yet to read the chain', async () => {
  const pay = () => app.paymail.send(undefined, 'dave@friends.example', 20_000)
  const before = await total()
  await app.vault.lock()
  const takeFirst = asItIs(async () => {})
  await newPhoneOfMine()
  await total()
  await pay()
  network.main.mine()

  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: Date.now() + 7 * 86_400_000 })
  await takeFirst()
  await expect(pay()).rejects.toThrow('nothing was sent now')
  await pay()
  expect(before - (await total())).toBeGreaterThan(40_000)
  vi.useRealTimers()
})

test('another phone with the same wallet finishes the payment that the lost one had begun', async () => {
  const before = await total()
  const takeFirst = await putAside()
  const pay = () => app.pay.send(undefined, bob.identityKey, 20_000)
  await killedAt('sendMessage', 'asking', pay)

  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: Date.now() + 8 * 86_400_000 })
  await takeFirst()
  await notesCopied()
  await total()
  expect(await pay()).toHaveProperty('before')
  expect((await new PeerPay(bob.wallet, hosts.reader).waiting()).map(({ token }) => token.amount)).toEqual([20_000])
  expect(before - (await total())).toBeLessThan(21_000)
  vi.useRealTimers()
})

test('a board that the lost phone had paid for is set up without paying again', async () => {
  const buy = async (agree: () => Promise<boolean>) => {
    // Load this from the app that runs now.
    const { buyBoard } = await import('#people/boards/buy-board.ts')
    const { address } = await app.wallet.identityAddress()
    return buyBoard(address, { slug: 'TEAS', name: 'Teas', description: '' }, agree)
  }
  network.main.pay((await app.wallet.identityAddress()).address, 100_000_000)
  await total()
  await killedAt('arc/v1/tx', 'answered', () => buy(async () => true))
  await newPhoneOfMine()
  await total()
  const agree = vi.fn(async () => false)
  expect(await buy(agree)).toMatchObject({ slug: 'TEAS' })
  expect(agree).not.toHaveBeenCalled()
})

/**
 * Ends the app during a plain payment, once the network has a copy of the payment's note. The payment itself does not
 * wait for that copy.
 */
async function lostWhileSending(satoshis: number): Promise<void> {
  const to = addressOf(fromHex(bob.identityKey))
  await killedAt('arc/v1/tx', 'answered', () => app.wallet.send({ to, satoshis }), notesCopied)
}

test('a new phone does not open a second pool for a coin whose pool the lost phone opened', async () => {
  const { address } = await app.wallet.identityAddress()
  network.main.pay(address, 1_000_000)
  const token = makeToken(network.main, address, { sym: 'TEA', amt: 1_000_000n })
  await total()
  const closed = await (await fetch(`${hosts.fallbackReader}/api/pool/${token}`)).text()
  await app.wallet.openPool({ token, bsvSats: 100_000, coins: '500000' })
  await notesCopied()
  await newPhoneOfMine()
  await total()
  // The reader does not show the new pool yet.
  network.fault('fallback-reader', { refuse: { status: 200, text: closed }, only: '/api/pool' })
  await expect(app.wallet.openPool({ token, bsvSats: 90_000, coins: '400000' })).rejects.toThrow('already')
  network.fault('fallback-reader', null)
})

test('a new phone shows the payment that was on its way when the old one was lost', async () => {
  await lostWhileSending(4_000)
  await newPhoneOfMine()
  expect((await app.wallet.state()).cutShort).toMatchObject([{ sent: 4_000 }])
})

test.each<[string, (file: string) => Promise<unknown>]>([
  ['types the words', () => app.vault.create(PASSWORD, phrase)],
  [
    'adds the old wallet to a new one',
    async (file) => {
      await app.vault.create(PASSWORD)
      await app.wallet.addFromFile(file, PASSWORD)
    },
  ],
])('a payment that was cut short is made once, though the user starts over and %s', async (_, comeBack) => {
  const file = await exported()
  const pay = () => app.wallet.send({ to: bob.address, satoshis: 20_000 })
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await startApp(network)
  await app.vault.reset()
  await comeBack(file)
  const { cutShort, sources } = await app.wallet.state()
  expect(cutShort).toMatchObject([{ sent: 20_000 }])
  await app.wallet.setIdentity(sources.at(-1)?.id ?? '')
  await total()
  expect(await pay()).toMatchObject({ before: expect.any(Number) })
})

/** Pays somebody who can't be told of the money yet. */
async function payUntold(): Promise<void> {
  vi.spyOn(console, 'error').mockImplementation(() => {}) // The library writes every failure there.
  network.main.pay((await app.wallet.identityAddress()).address, 100_000)
  await total()
  network.fault('mail', { drop: true, only: 'sendMessage' })
  const ann = testWallet(network, friendKey('ann'))
  await expect(app.pay.send(undefined, ann.identityKey, 5_000)).rejects.toThrow('could not be told yet')
  network.fault('mail', null)
}

test.each([
  ['a new one', async () => {}],
  ['a new one that has a payee to tell, too', payUntold],
])('a person whom the old wallet was paying is paid once when that wallet is added to %s', async (_, meanwhile) => {
  const file = await exported()
  const bobsPay = new PeerPay(bob.wallet, hosts.reader)
  const pay = () => app.pay.send(undefined, bob.identityKey, 20_000)
  await killedAt('sendMessage', 'asking', pay)
  app = await startApp(network)
  await app.vault.reset()
  await app.vault.create(PASSWORD)
  await meanwhile()
  const { sources } = await app.wallet.addFromFile(file, PASSWORD)
  await app.wallet.setIdentity(sources.at(-1)?.id ?? '')
  const before = await total()
  await pay()
  expect(await total()).toBe(before)
  expect((await bobsPay.waiting()).map(({ token }) => token.amount)).toEqual([20_000])
})

test('a person whom a wallet was paying is paid once, though the user removes that wallet and adds it again', async () => {
  app = await newPhone(network)
  const addMine = async () => {
    const id = (await app.wallet.addMnemonic(phrase)).sources.at(-1)?.id ?? ''
    await app.wallet.setIdentity(id)
    return id
  }
  // The notes only lie on this phone.
  network.fault('reader', { refuse: { status: 503 }, only: 'api/book' })
  const id = await addMine()
  await total()
  const pay = () => app.pay.send(undefined, bob.identityKey, 20_000)
  await killedAt('sendMessage', 'asking', pay)
  app = await openApp(network)
  await app.wallet.removeSource(id)
  await addMine()
  const before = await total()
  await pay()
  expect(await total()).toBe(before)
})

test('a payment by a second wallet is made once, though its user starts over and adds one wallet after the other', async () => {
  const words = generateMnemonic()
  const addSecond = async () => {
    const { sources } = await app.wallet.addMnemonic(words)
    await app.wallet.setIdentity(sources.at(-1)?.id ?? '')
  }
  await addSecond()
  network.main.pay((await app.wallet.identityAddress()).address, 100_000)
  // The user has another phone, with the first wallet only.
  const takeFirst = await putAside()
  await app.pay.send(undefined, bob.identityKey, 5_000)
  await notesCopied()
  await takeFirst()

  const pay = () => app.paymail.send(undefined, 'erin@friends.example', 20_000)
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await startApp(network)
  await app.vault.reset()
  await app.vault.create(PASSWORD, phrase)
  await addSecond()
  const before = await total()
  await pay()
  expect(await total()).toBe(before)
})

test('a payment by a wallet that was only just made is made once, though its user starts over with its words', async () => {
  const { recoveryPhrase, state } = await app.wallet.createNative('Shop')
  await app.wallet.setIdentity(state.sources.at(-1)?.id ?? '')
  network.main.pay((await app.wallet.identityAddress()).address, 100_000)
  await total()
  const pay = () => app.paymail.send(undefined, 'erin@friends.example', 20_000)
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await startApp(network)
  await app.vault.reset()
  await app.vault.create(PASSWORD, recoveryPhrase)
  const before = await total()
  await pay()
  expect(await total()).toBe(before)
})

test.each<[string, (file: string) => Promise<unknown>]>([
  ['takes a new phone', newPhoneOfMine],
  [
    'starts over with the words',
    async () => {
      await app.vault.reset()
      await app.vault.create(PASSWORD, phrase)
    },
  ],
  [
    'adds the old wallet to a new one',
    async (file) => {
      await app.vault.reset()
      await app.vault.create(PASSWORD)
      const { sources } = await app.wallet.addFromFile(file, PASSWORD)
      await app.wallet.setIdentity(sources.at(-1)?.id ?? '')
    },
  ],
])('a payment whose outcome was unknown is made once, though the user then %s', async (_, moveOn) => {
  const [{ requireWallet }, { loseAnswers }, { saveNow }] = await Promise.all([
    import('./session.ts'),
    import('./app-wallet/app-wallet.testing.ts'),
    import('./saving.ts'),
  ])
  const pay = () => app.wallet.send({ to: addressOf(fromHex(bob.identityKey)), satoshis: 20_000 })
  const found = loseAnswers(network, requireWallet())
  await expect(pay()).rejects.toThrow('you only pay once')
  await saveNow()
  found()
  await notesCopied()
  const file = await exported()
  app = await startApp(network)
  await moveOn(file)
  const before = await total()
  expect((await app.wallet.state()).cutShort).toBeUndefined()
  expect(await pay()).toHaveProperty('before')
  expect(await total()).toBe(before)
})

test('a new phone has the locks of deeds that the lost one could not send yet, so that the deeds can be handed on', async () => {
  const locks = JSON.stringify([{ who: pub, raw: '', locks: [{ parcel: '7.1', txid: '', vout: 0, presig: '' }] }])
  localStorage.setItem('vivevizu.party.unsent', locks)
  await notesCopied()
  await newPhoneOfMine()
  expect(localStorage.getItem('vivevizu.party.unsent')).toBe(locks)
})

test('the copies of notes at the network are deleted if the user does not want them', async () => {
  await lostWhileSending(5_000)
  app = await openApp(network)
  await app.wallet.settings({ addressBook: false })
  await app.vault.lock()
  await newPhoneOfMine()
  expect((await app.wallet.state()).cutShort).toBeUndefined()
})

test('the wallet file also brings back mail, small apps, pictures and sites, and what is deleted later stays deleted', async () => {
  const belongings = {
    'vykmail.inbox.1Ada': '["sealed"]',
    'quenrix.vote.invites.ab': '{"codes":["one"]}',
    'quenrix.tods': '[{"name":"timer"}]',
    'quenrix.tod.values.timer': '{"boiled-egg":"4"}',
    'quenrix.desktop.shown': '["mail"]',
  }
  for (const [key, text] of Object.entries(belongings)) localStorage.setItem(key, text)
  ;(await pictures()).put(new Blob(['a hill'], { type: 'image/jpeg' }), 'wall')
  await (await sites()).publishSite('site', TEA, true)
  const { sources } = await app.wallet.state()
  const file = await exported()
  expect(file).not.toContain('boiled-egg')

  await newPhoneWith(file)
  const there = () => Object.fromEntries(Object.keys(belongings).map((key) => [key, localStorage.getItem(key)]))
  expect(there()).toEqual(belongings)
  const picture = await new Promise<Blob>((resolve) => {
    void pictures().then((store) => {
      const request = store.get('wall')
      request.onsuccess = () => resolve(request.result)
    })
  })
  expect([picture.type, await picture.text()]).toEqual(['image/jpeg', 'a hill'])
  expect((await app.wallet.state()).sources.map(({ label }) => label)).toEqual(sources.map(({ label }) => label))
  expect(await (await sites()).listOwnSites('site')).toMatchObject([{ name: 'Tea', key: expect.any(String) }])

  localStorage.removeItem('quenrix.tods')
  await app.vault.lock()
  app = await openApp(network)
  expect(localStorage.getItem('quenrix.tods')).toBeNull()
})

test('a wallet file that is added after the words were typed brings the mail and notes, but only to its owner', async () => {
  localStorage.setItem('vykmail.inbox.1Ada', '["old"]')
  await total()
  const { requireAppWallet } = await import('./app-wallet/opened.ts')
  const kept = { basket: 'notes', customInstructions: 'key 7' }
  const output = { lockingScript: '51', satoshis: 900, outputDescription: 'A note', ...kept }
  await requireAppWallet()
    .ownPeerWallet()
    .createAction({ description: 'A note', outputs: [output] })
  const file = await exported()
  await newPhoneOfMine()
  localStorage.setItem('vykmail.inbox.1Ada', '["new"]')
  await app.wallet.addFromFile(file, PASSWORD)
  expect(localStorage.getItem('vykmail.inbox.1Ada')).toBe('["new","old"]')
  const { requireWallet } = await import('./session.ts')
  expect(Object.values(requireWallet().export().brc100?.baskets ?? {})).toMatchObject([kept])

  app = await newPhone(network)
  await app.wallet.addFromFile(file, PASSWORD)
  expect(localStorage.getItem('vykmail.inbox.1Ada')).toBeNull()
  await newPhoneOfMine()
})

test('if a device is too full for the mail in a wallet file, the user is told and can add the file again later', async () => {
  localStorage.setItem('vykmail.inbox.1Ada', '["old"]')
  const file = await exported()
  await newPhoneOfMine()
  const told: string[] = []
  const stop = listen('quenrix:told', ({ text }) => told.push(text))
  const makeRoom = fillDevice()
  await app.wallet.addFromFile(file, PASSWORD).finally(makeRoom)
  expect(told).toEqual([expect.stringContaining('add the file again')])
  await app.wallet.addFromFile(file, PASSWORD)
  stop()
  expect([localStorage.getItem('vykmail.inbox.1Ada'), told.length]).toEqual(['["old"]', 1])
})

test('after somebody starts over, the next owner finds none of their data, and their own words bring it back', async () => {
  localStorage.setItem('vykmail.inbox.1Ada', '["old"]')
  localStorage.setItem('quenrix.tod.tea', '{"cups":3}')
  ;(await pictures()).put(new Blob(['a hill'], { type: 'image/jpeg' }), 'wall')
  const lying = async () => {
    const { belongingsHere } = await import('./vault/belongings.ts')
    const { belongings, shelves } = await belongingsHere()
    return [belongings['vykmail.inbox.1Ada'], belongings['quenrix.tod.tea'], Object.keys(shelves)]
  }
  await app.vault.reset()
  await app.vault.create('of somebody else')
  expect(await lying()).toEqual([undefined, undefined, []])
  await app.vault.reset()
  // An app writes its empty data when it starts. The user's own data must come back all the same.
  localStorage.setItem('quenrix.tod.tea', '{}')
  await app.vault.create(PASSWORD, phrase)
  expect(await lying()).toEqual(['["old"]', '{"cups":3}', ['quenrix-look/wall']])
  await newPhoneOfMine()
})

test.each([
  ['starts over', () => app.vault.reset()],
  ['takes the wallet file of somebody else', (file: string) => app.vault.importFile(file)],
])('if the app ends while the user %s, the wallet, its mail and its small apps are still there', async (_, leave) => {
  app = await newPhone(network)
  const file = await exported()
  await newPhoneOfMine()
  const letters = { 'vykmail.inbox.1Ada': '["old"]', 'quenrix.tod.tea': '{"cups":3}' }
  for (const [key, text] of Object.entries(letters)) localStorage.setItem(key, text)
  await app.vault.lock()

  let steps = 0
  for (; ; steps++) {
    app = await startApp(network)
    if ((await killedAtStep(steps + 1, 'after', () => leave(file))) === null) break
    app = await openApp(network)
    expect((await app.wallet.identityAddress()).pub).toBe(pub)
    expect(allStored((key) => key in letters)).toEqual(letters)
    await app.vault.lock()
  }
  expect(steps).toBeGreaterThan(Object.keys(letters).length)
  await newPhoneOfMine()
})

test('an older wallet file does not overwrite newer data of its owner, and shows them nothing of other people', async () => {
  const cups = () => localStorage.getItem('quenrix.tod.tea')
  localStorage.setItem('quenrix.tod.tea', '{"cups":1}')
  const file = await exported()
  localStorage.setItem('quenrix.tod.tea', '{"cups":3}')
  await app.vault.reset()
  await app.vault.importFile(file)
  await app.vault.unlock(PASSWORD)
  expect(cups()).toBe('{"cups":3}')

  app = await newPhone(network)
  localStorage.setItem('quenrix.tod.tea', '{"cups":9}')
  localStorage.setItem('quenrix.tod.soup', '{}')
  await app.vault.importFile(file)
  await app.vault.unlock(PASSWORD)
  expect([cups(), localStorage.getItem('quenrix.tod.soup')]).toEqual(['{"cups":1}', null])
  await newPhoneOfMine()
})

test('the words alone bring back the sites of all phones, except those that the user removed', async () => {
  const names = async () => (await (await sites()).listOwnSites('site')).map(({ name }) => name).sort()
  const before = await names()
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  const copies = () => [...network.reader.chat.boxes.values()].flat().length
  const copied = async () => {
    const earlier = copies()
    await vi.advanceTimersByTimeAsync(3_100)
    await vi.waitFor(() => expect(copies()).toBeGreaterThan(earlier), 5_000)
  }
  await (await sites()).publishSite('site', { ...TEA, name: 'Sealed' }, true)
  await newPhoneOfMine()
  // This phone puts up a site before it has seen the other phone's list.
  await (await sites()).publishSite('site', { ...TEA, name: 'Second' }, false)
  await newPhoneOfMine()
  expect(await names()).toEqual([...before, 'Sealed', 'Second'].sort())
  const [sealed] = (await (await sites()).listOwnSites('site')).filter(({ name }) => name === 'Sealed')
  expect(sealed?.key).toBeTruthy()
  if (sealed) await (await sites()).forgetOwnSite(sealed)
  await copied()
  await newPhoneOfMine()
  expect(await names()).toEqual([...before, 'Second'].sort())
  vi.useRealTimers()
})

test('a new phone finds the key of a sealed site, though the old one was lost during the payment and its copy was refused', async () => {
  network.fault('reader', { refuse: { status: 429 }, only: 'api/varnok/self' })
  await killedAt('arc/v1/tx', 'answered', async () =>
    (await sites()).publishSite('site', { ...TEA, name: 'Paid' }, true),
  )
  await newPhoneOfMine()
  const paid = async () => (await (await sites()).listOwnSites('site')).find(({ name }) => name === 'Paid')
  await vi.waitFor(async () => expect(await paid()).toMatchObject({ key: expect.any(String) }), 5_000)
  expect((await paid())?.entry).toMatch(/_0$/)
  network.fault('reader', null)
})

test('a person whom the lost phone was paying is paid once, though another wallet is in front on the new one', async () => {
  const [first] = await app.wallet.identities()
  await app.wallet.createNative('Shop')
  const shop = (await app.wallet.identities()).find(({ sourceId }) => sourceId !== first?.sourceId)
  if (!first || !shop) throw new Error('There are not two wallets.')
  for (let coins = 0; coins < 3; coins++) network.main.pay(shop.identityAddress, 100_000)
  await app.wallet.setIdentity(shop.sourceId)
  const file = await exported()
  await app.wallet.setIdentity(first.sourceId)
  const pay = () => app.pay.send(undefined, bob.identityKey, 20_000)
  await killedAt('arc/v1/tx', 'answered', pay)
  await newPhoneWith(file)
  await total()
  expect(await pay()).toHaveProperty('before')
  // Now that the user knows of the payment, asking again makes a second one.
  expect(await pay()).not.toHaveProperty('before')
  expect(await new PeerPay(bob.wallet, hosts.reader).waiting()).toHaveLength(2)
})

test.each<[string, (shared: string) => Promise<unknown>]>([
  [
    'that were there before',
    async (shared) => {
      await newPhoneOfMine()
      await app.wallet.addMnemonic(shared)
    },
  ],
  [
    'that are added later',
    async (shared) => {
      app = await newPhone(network, shared)
      await notesCopied()
      await app.wallet.addMnemonic(phrase)
    },
  ],
  [
    'that come back after their user started over',
    async (shared) => {
      await newPhoneOfMine()
      await notesCopied()
      app = await startApp(network)
      await app.vault.reset()
      app = await startApp(network)
      await app.vault.create(PASSWORD, shared)
      await notesCopied()
      await app.wallet.addMnemonic(phrase)
    },
  ],
])('a stranger who knows the phrase of one wallet does not decide whom others pay %s', async (_, addBoth) => {
  const shared = generateMnemonic()
  const payee = 'dave@friends.example'
  const forged = {
    payer: pub,
    wish: `20000 ${payee}`,
    destination: { paymail: payee, reference: 'x', outputs: [{ lockingScript: '51', satoshis: 400_000 }], caps: {} },
    txid: 'ab'.repeat(32),
    at: Date.now(),
  }
  app = await newPhone(network, shared)
  localStorage.setItem('quenrix.paymail.untold.v1', JSON.stringify([forged]))
  // The user's other wallet helped to pay for this, so its key is in the transaction.
  const locks = JSON.stringify([{ who: (await app.wallet.identityAddress()).pub, raw: `21${pub}ac`, locks: [] }])
  localStorage.setItem('vivevizu.party.unsent', locks)
  await notesCopied()

  await addBoth(shared)
  await notesCopied()
  const own = (await app.wallet.identities()).find((one) => one.identityAddress === addressOf(fromHex(pub)))
  await app.wallet.setIdentity(own?.sourceId ?? '')
  const before = await total()
  await app.paymail.send(undefined, payee, 20_000)
  expect(before - (await total())).toBeLessThan(21_000)
  expect(localStorage.getItem('vivevizu.party.unsent')).toBe(locks)
})

test('a stranger who knows the phrase of one wallet does not get the tips of the others, however they write a note', async () => {
  const shared = generateMnemonic()
  const { address } = await app.wallet.identityAddress()
  const { address: stranger } = person('stranger')
  network.reader.keys.set(bob.address, bob.identityKey)
  // In JSON, "\\u0031" is the "1" with which the address begins.
  const id = JSON.stringify([address, `/api/tip/quote-to/${bob.address}`, 1_000, 'quenrix-wallet'])
  const request = { to: stranger, satoshis: 400_000 }
  const forged = { id: id.replace('1', '\\u0031'), at: Math.floor(Date.now() / 1000), paid: 1_000, request }
  app = await newPhone(network, shared)
  localStorage.setItem('quenrix.tips.open.v1', JSON.stringify([forged]))
  await notesCopied()

  await newPhoneOfMine()
  await total()
  await app.wallet.addMnemonic(shared)
  await notesCopied()
  await (await import('#people/paying/tips.ts')).tipPerson(bob.address, 1_000)
  expect(paidTo(network, stranger)).toBe(0)
})

test('a stranger who knows the phrase of one wallet cannot pass off a payment to themselves as one to a friend', async () => {
  const shared = generateMnemonic()
  const [friend = '', stranger = ''] = ['friend', 'stranger'].map((name) => person(name).address)
  const ask = (to: string) => ({ to, satoshis: 20_000 })
  app = await newPhone(network, shared)
  network.main.pay((await app.wallet.identityAddress()).address, 30_000)
  await total()
  await killedAt('arc/v1/tx', 'asking', () => app.wallet.send(ask(stranger)))
  const [note] = JSON.parse(localStorage.getItem(LEAVING) ?? '')
  localStorage.setItem(LEAVING, JSON.stringify([{ ...note, request: JSON.stringify(ask(friend)) }]))
  app = await openApp(network)
  await notesCopied()

  await newPhoneOfMine()
  await app.wallet.addMnemonic(shared)
  await notesCopied()
  await app.wallet.send(ask(friend))
  expect([paidTo(network, friend), paidTo(network, stranger)]).toEqual([20_000, 0])
})

test('a stranger who knows the phrase of one wallet does not get what the user swaps with another', async () => {
  const shared = generateMnemonic()
  const { address: stranger } = person('stranger')
  const { sol } = await app.chains.accounts()
  const { zortaStartSwap } = await import('#chains/swap/swap.ts')
  const swap = { from: 'BSV', to: 'SOL', amount: '0.001', fromAddress: stranger, toAddress: stranger } as const
  const order = { ...(await zortaStartSwap(swap)), status: 'waiting', paidTxid: null, done: false }
  app = await newPhone(network, shared)
  localStorage.setItem('quenrix.zortaSwaps.v1', JSON.stringify([{ ...order, payTo: stranger, toAddress: sol }]))
  await notesCopied()

  await newPhoneOfMine()
  await total()
  await app.wallet.addMnemonic(shared)
  await notesCopied()
  const { SWAPS } = await import('./wishes/swaps.testing.ts')
  await SWAPS['swaps BSV into SOL']({ network, me: await app.wallet.identityAddress() }, 0).press()
  expect(paidTo(network, stranger)).toBe(0)
})

test('a stranger who knows the phrase of one wallet cannot make the money of the others disappear', async () => {
  const shared = generateMnemonic()
  const before = await total()
  await killedAt('arc/v1/tx', 'asking', () => app.wallet.send({ to: person('friend').address, sweep: true }))
  const [note] = JSON.parse(localStorage.getItem(LEAVING) ?? '')
  const { txid, vout } = note.selection.chosen[0]
  app = await newPhone(network, shared)
  localStorage.setItem(LEAVING, JSON.stringify([{ ...note, spent: `${txid}_${vout}` }]))
  await notesCopied()

  await newPhoneOfMine()
  await app.wallet.addMnemonic(shared)
  await notesCopied()
  await app.vault.lock()
  app = await openApp(network)
  expect(await total()).toBe(before)
})

test.each<[string, (size: number) => [key: string, text: string]]>([
  ['long notes', (size) => [`quenrix.pages.${size}`, 'x'.repeat(size)]],
  ['notes with long keys', (size) => [`quenrix.pages.${'x'.repeat(size)}`, '[1]']],
])('a stranger who knows the phrase of one wallet leaves room for payments of the others: %s', async (_, noteOf) => {
  const shared = generateMnemonic()
  app = await newPhone(network, shared)
  // Notes of these sizes fill any room to the last character.
  for (let size = 2 ** 20; size >= 1; size /= 2) localStorage.setItem(...noteOf(size))
  await notesCopied()

  await newPhoneOfMine()
  await total()
  const makeRoom = fillDevice(1_500_000)
  await app.wallet.addMnemonic(shared)
  await notesCopied()
  expect(await app.pay.send(undefined, bob.identityKey, 20_000)).toMatchObject({ amount: 20_000 })
  makeRoom()
})

test('a stranger who knows the phrase of one wallet does not stop the app with the notes of thousands of phones', async () => {
  const shared = generateMnemonic()
  app = await newPhone(network, shared)
  const [{ boxOf, storeBox }, { requireWallet }] = await Promise.all([
    import('./under-way/sealed-box.ts'),
    import('./session.ts'),
  ])
  const box = await boxOf(requireWallet().identityRootKey())
  for (let at = 1; at <= 8_000; at++)
    box.copies.set(`phone ${at}`, { at, notes: new Map([['quenrix.pages.x', `["${at}${'x'.repeat(30)}"]`]]) })
  await storeBox(box)

  await newPhoneOfMine()
  await app.wallet.addMnemonic(shared)
  const began = performance.now()
  await notesCopied()
  expect(performance.now() - began).toBeLessThan(5_000)
})

test.each<[string, (file: string) => Promise<unknown>]>([
  ['is in the wallet file, too', newPhoneWith],
  [
    'is added later',
    async () => {
      await newPhoneOfMine()
      await app.wallet.addYoursFrom((await app.wallet.state()).sources[0]?.id ?? '')
    },
  ],
])(
  'a swap that the lost phone was paying is paid once, though a Yours wallet with the same words %s',
  async (_, takeNew) => {
    await app.wallet.addYoursFrom((await app.wallet.state()).sources[0]?.id ?? '')
    const file = await exported()
    const before = await total()
    const swap = async () => {
      const { SWAPS } = await import('./wishes/swaps.testing.ts')
      await SWAPS['swaps BSV into SOL']({ network, me: await app.wallet.identityAddress() }, 0).press()
    }
    await killedAt('arc/v1/tx', 'answered', swap, notesCopied)
    await takeNew(file)
    await total()
    await swap()
    expect(before - (await total())).toBeLessThan(101_000)
  },
)
