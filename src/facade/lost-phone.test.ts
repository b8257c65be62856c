// The phone is gone, or its user starts over: what the twelve words and a wallet file bring back.
import '../../test/killable-app.ts'
import { IDBFactory } from 'fake-indexeddb'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { generateMnemonic } from '#chain/keys/bip39.ts'
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { fromHex, utf8 } from '#common/bytes.ts'
import { listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { allStored } from '#common/storage/storage.ts'
import type { Quenrix } from '#common/types/facade.ts'
import type { Network } from '../../network/open.ts'
import { friendKey } from '../../network/services/friends.ts'
import { type TestWallet, testWallet } from '../../network/services/test-wallet.ts'
import { fillDevice } from '../../test/full-device.ts'
import { firstApp, killedAt, killedAtStep, newPhone, openApp, PASSWORD, startApp } from '../../test/killable-app.ts'

/**
 * The network lives through the whole run, while `app` is replaced at each start. Helpers must
 * read the variable when they run and not keep an app from before.
 */
let network: Network
let app: Quenrix
let phrase = ''
let pub = ''
let bob: TestWallet

beforeAll(async () => {
  ;({ network } = await firstApp())
})
// Each test has its own wallet, so that no test finds what another one left at the network.
beforeEach(async () => {
  // The wallet starts with five separate coins, 500,000 satoshis together. The refresh at the end
  // makes sure that it knows them before the test begins.
  phrase = generateMnemonic()
  await newPhoneOfMine()
  const own = await app.wallet.identityAddress()
  ;({ pub } = own)
  for (let coins = 0; coins < 5; coins++) network.main.pay(own.address, 100_000)
  await total()
  // The key is made from the test's name, so what other tests paid to their Bob is not counted
  // here.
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

/** Returns the wallet file that the user exports. */
async function exported(): Promise<string> {
  // Catches the file on its way to the phone's share dialog. Only `shareFile` is replaced, the
  // rest of the sharing stays, and the real phone is put back afterwards.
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
  // Both stores are emptied before the import, so whatever the wallet has afterwards came from the
  // file or the network.
  app = await startApp(network)
  localStorage.clear()
  globalThis.indexedDB = new IDBFactory()
  await app.vault.importFile(file)
  await app.vault.unlock(PASSWORD)
}

const TEA = { name: 'Tea', about: '', files: new Map([['index.html', utf8('<h1>Tea</h1>')]]) }
/** Imports the module of the app that runs now: every start of the app loads its modules again. */
const sites = () => import('#people/sites/store/own-sites.ts')
/**
 * Opens the database anew for each call and creates the store if it is missing. The caller must
 * make its request at once, because an IndexedDB transaction closes by itself when nothing is
 * asked of it.
 */
const pictures = () =>
  new Promise<IDBObjectStore>((resolve) => {
    const request = indexedDB.open('quenrix-look', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('pictures')
    request.onsuccess = () => resolve(request.result.transaction('pictures', 'readwrite').objectStore('pictures'))
  })

/**
 * Mines a block first, so that payments which were just made are confirmed when the wallet reads
 * the chain.
 */
async function total(): Promise<number> {
  network.main.mine()
  return (await app.wallet.refresh()).totalSatoshis
}

test('a new phone finds money that came by paymail or to the key of an app just before the old one was lost', async () => {
  const before = await total()
  network.paymails.pay(pub, 11_000, 'dave@friends.example')
  // The old phone has to take the payment before it is lost. The next test shows what happens if
  // its entry in the book fails.
  expect((await app.paymail.take()).taken).toHaveLength(1)
  await newPhoneOfMine()
  expect(await total()).toBe(before + 11_000)

  // The second way in: the money goes to a key derived for an app. The new phone gets nothing but
  // the words, and must find 11,000 + 22,000 = 33,000 satoshis more than at the start.
  const { address } = await app.wallet.rememberDerivedKey([0, 'some page'], 'key', 'anyone')
  network.main.pay(address ?? '', 22_000)
  await app.vault.lock()
  await newPhoneOfMine()
  expect(await total()).toBe(before + 33_000)
})

test('a payment by paymail stays in the list of the network until a new phone could find its money', async () => {
  const before = await total()
  network.paymails.pay(pub, 5_000, 'dave@friends.example')
  // Refuses requests to the book and nothing else, so taking the payment works while the entry for
  // later phones fails.
  network.fault('reader', { refuse: { status: 503 }, only: 'api/book' })
  expect((await app.paymail.take()).taken).toHaveLength(1)
  expect(network.paymails.waiting(pub)).toHaveLength(1)
  network.fault('reader', null)
  await newPhoneOfMine()
  // Without the entry the new phone can't see the money. It is not lost, because the network still
  // lists the payment and it can be taken a second time.
  expect(await total()).toBe(before)
  expect((await app.paymail.take()).taken).toHaveLength(1)
  // The payment leaves the list once the entry is made, and its 5,000 satoshis are counted once.
  expect([await total(), network.paymails.waiting(pub)]).toEqual([before + 5_000, []])
})

test('a paymail that another phone paid a week ago is not told as paid again by one that has yet to read the chain', async () => {
  const pay = () => app.paymail.send(undefined, 'dave@friends.example', 20_000)
  const before = await total()
  await app.vault.lock()
  // Sets aside both stores of the first phone, locked, so that it can return later with its old
  // knowledge.
  const kept = Object.entries(allStored())
  const disk = globalThis.indexedDB
  await newPhoneOfMine()
  await total()
  await pay()
  network.main.mine()

  // Only the date is faked. Timers stay real, so requests and waits go on as usual while the app
  // believes that a week has passed.
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: Date.now() + 7 * 86_400_000 })
  app = await startApp(network)
  localStorage.clear()
  for (const [key, text] of kept) localStorage.setItem(key, text)
  globalThis.indexedDB = disk
  await app.vault.unlock(PASSWORD)
  // The first press must neither pay nor claim that the old payment was this one. It fails with a
  // message, and the press after it pays.
  await expect(pay()).rejects.toThrow('nothing was sent now')
  await pay()
  // Two payments of 20,000 satoshis, one by each phone, come to more than 40,000 with the fees.
  expect(before - (await total())).toBeGreaterThan(40_000)
  vi.useRealTimers()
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
  // Exported before the payment, so the file knows nothing of it. What the app remembers must have
  // outlived the reset on the device.
  const file = await exported()
  const pay = () => app.wallet.send({ to: bob.address, satoshis: 20_000 })
  // The app ends when the miners have answered, so the money is gone but the app had no chance to
  // finish its own work.
  await killedAt('arc/v1/tx', 'answered', pay)
  app = await startApp(network)
  await app.vault.reset()
  await comeBack(file)
  const { cutShort, sources } = await app.wallet.state()
  expect(cutShort).toMatchObject([{ sent: 20_000 }])
  // The old wallet is the last source, whether it is the only one or was added to a new one. The
  // payment has to be repeated from it, not from the new wallet.
  await app.wallet.setIdentity(sources.at(-1)?.id ?? '')
  await total()
  // A number in `before` says that the payment went out earlier, so this press sent nothing.
  expect(await pay()).toMatchObject({ before: expect.any(Number) })
})

/** Pays somebody who can't be told of the money yet. */
async function payUntold(): Promise<void> {
  vi.spyOn(console, 'error').mockImplementation(() => {}) // The library writes every failure there.
  // The wallet that calls this is new and empty, so it needs coins before it can pay anybody.
  network.main.pay((await app.wallet.identityAddress()).address, 100_000)
  await total()
  network.fault('mail', { drop: true, only: 'sendMessage' })
  const ann = testWallet(network, friendKey('ann'))
  // The call fails but leaves a payee to be told. The old wallet's unfinished payment must get
  // along with this one when it is added.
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
  // Here the app ends at the message to Bob, not at the miners. He must still hear of the payment
  // from the second press.
  await killedAt('sendMessage', 'asking', pay)
  app = await startApp(network)
  await app.vault.reset()
  await app.vault.create(PASSWORD)
  await meanwhile()
  const { sources } = await app.wallet.addFromFile(file, PASSWORD)
  await app.wallet.setIdentity(sources.at(-1)?.id ?? '')
  // Measured after the old wallet is back, so the first payment is already missing from this
  // total. If the second press paid again, the total would fall by 20,000 and a fee.
  const before = await total()
  await pay()
  expect(await total()).toBe(before)
  // Bob has one message with 20,000 satoshis: the second press told him of the first payment.
  expect((await bobsPay.waiting()).map(({ token }) => token.amount)).toEqual([20_000])
})

test('a person whom a wallet was paying is paid once, though the user removes that wallet and adds it again', async () => {
  // This phone has other words of its own. The wallet under test is only an added source, and so
  // can be removed.
  app = await newPhone(network)
  const addMine = async () => {
    const id = (await app.wallet.addMnemonic(phrase)).sources.at(-1)?.id ?? ''
    await app.wallet.setIdentity(id)
    return id
  }
  const id = await addMine()
  await total()
  const pay = () => app.pay.send(undefined, bob.identityKey, 20_000)
  await killedAt('sendMessage', 'asking', pay)
  app = await openApp(network)
  // Removing the wallet must not take along the knowledge of its unfinished payment, which is
  // needed as soon as the same words return.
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
  // The payment comes from this second wallet. After the reset the first wallet returns alone, and
  // the unfinished payment must wait until the second one is added too.
  await addSecond()
  network.main.pay((await app.wallet.identityAddress()).address, 100_000)
  await total()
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
  // In the old vault this wallet was an added source with its own words. Later the same words make
  // the main wallet of a new vault, and the payment must be recognised there as well.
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

const paySmall = () => app.wallet.send({ to: addressOf(fromHex(bob.identityKey)), satoshis: 20_000 })
/**
 * The script has 2 + 150,000 bytes, so the record of this payment is large. The second row checks
 * that it outlives a reset like a small one.
 */
const payLarge = () => app.wallet.payScripts([{ lockingScript: `006a${'51'.repeat(150_000)}`, satoshis: 1_000 }])
const startOver = async () => {
  await app.vault.reset()
  await app.vault.create(PASSWORD, phrase)
}

test.each<[string, pay: () => Promise<unknown>, (file: string) => Promise<unknown>]>([
  ['starts over with the words', paySmall, startOver],
  ['starts over with the words, and the payment was a large one', payLarge, startOver],
  [
    'adds the old wallet to a new one',
    paySmall,
    async (file) => {
      await app.vault.reset()
      await app.vault.create(PASSWORD)
      const { sources } = await app.wallet.addFromFile(file, PASSWORD)
      await app.wallet.setIdentity(sources.at(-1)?.id ?? '')
    },
  ],
])('a payment whose outcome was unknown is made once, though the user then %s', async (_, pay, moveOn) => {
  // Imported here and not at the top, because these modules hold the state of the app that runs
  // now.
  const [{ requireWallet }, { loseAnswers }, { saveNow }] = await Promise.all([
    import('./session.ts'),
    import('./app-wallet/app-wallet.testing.ts'),
    import('./saving.ts'),
  ])
  const found = loseAnswers(network, requireWallet())
  await expect(pay()).rejects.toMatchObject({ code: 'outcome-unknown' })
  // Saved while the outcome is still unknown, and before the answers come back. Otherwise the app
  // could learn the outcome first, and the test would check an easier case.
  await saveNow()
  found()
  // Unlike in the tests above, the file is made after the payment.
  const file = await exported()
  app = await startApp(network)
  await moveOn(file)
  const before = await total()
  // This payment was not cut short by a crash, so it is not listed as such, but a second press
  // must still recognise it.
  expect((await app.wallet.state()).cutShort).toBeUndefined()
  expect(await pay()).toHaveProperty('before')
  expect(await total()).toBe(before)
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
  // The name of a stored value must not be readable in the file.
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
  // The site was published with a key, and the key has to come back with it, not just the name.
  expect(await (await sites()).listOwnSites('site')).toMatchObject([{ name: 'Tea', key: expect.any(String) }])

  // The file's data is brought in once. If opening the wallet did that again, things which the
  // user deleted since would return.
  localStorage.removeItem('quenrix.tods')
  await app.vault.lock()
  app = await openApp(network)
  expect(localStorage.getItem('quenrix.tods')).toBeNull()
})

test('a wallet file that is added after the words were typed brings the mail and notes, but only to its owner', async () => {
  localStorage.setItem('vykmail.inbox.1Ada', '["old"]')
  await total()
  const { requireAppWallet } = await import('./app-wallet/opened.ts')
  // What an app noted with an output is kept in the wallet and not on the chain, so the words
  // alone would not bring it back.
  const kept = { basket: 'notes', customInstructions: 'key 7' }
  const output = { lockingScript: '51', satoshis: 900, outputDescription: 'A note', ...kept }
  await requireAppWallet()
    .ownPeerWallet()
    .createAction({ description: 'A note', outputs: [output] })
  const file = await exported()
  await newPhoneOfMine()
  localStorage.setItem('vykmail.inbox.1Ada', '["new"]')
  await app.wallet.addFromFile(file, PASSWORD)
  // The two inboxes are joined, with the newer letters first. Neither list replaces the other.
  expect(localStorage.getItem('vykmail.inbox.1Ada')).toBe('["new","old"]')
  const { requireWallet } = await import('./session.ts')
  expect(Object.values(requireWallet().export().brc100?.baskets ?? {})).toMatchObject([kept])

  // A phone with other words can add the wallet and its money, but the letters belong to the owner
  // of the file's main wallet and stay out.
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
  // Room is made even if adding fails, so that the second try runs on a device with space.
  await app.wallet.addFromFile(file, PASSWORD).finally(makeRoom)
  expect(told).toEqual([expect.stringContaining('add the file again')])
  await app.wallet.addFromFile(file, PASSWORD)
  stop()
  // Still one message: the second try worked and had nothing to complain about.
  expect([localStorage.getItem('vykmail.inbox.1Ada'), told.length]).toEqual(['["old"]', 1])
})

test('after somebody starts over, the next owner finds none of their data, and their own words bring it back', async () => {
  localStorage.setItem('vykmail.inbox.1Ada', '["old"]')
  localStorage.setItem('quenrix.tod.tea', '{"cups":3}')
  ;(await pictures()).put(new Blob(['a hill'], { type: 'image/jpeg' }), 'wall')
  // Lists what lies open on the device now. Pictures appear under the name of their database and
  // their own key, as "quenrix-look/wall".
  const lying = async () => {
    const { belongingsHere } = await import('./vault/belongings/belongings.ts')
    const { belongings, shelves } = await belongingsHere()
    return [belongings['vykmail.inbox.1Ada'], belongings['quenrix.tod.tea'], Object.keys(shelves)]
  }
  await app.vault.reset()
  // Made without words, so this is a wallet of its own, with nothing in common with the first
  // owner.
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
  // The file of the second row must belong to somebody else, so it is made on a phone with other
  // words before the user's own phone is set up.
  app = await newPhone(network)
  const file = await exported()
  await newPhoneOfMine()
  const letters = { 'vykmail.inbox.1Ada': '["old"]', 'quenrix.tod.tea': '{"cups":3}' }
  for (const [key, text] of Object.entries(letters)) localStorage.setItem(key, text)
  await app.vault.lock()

  // Ends the app after its first step, then after its second, and so on, until `leave` gets
  // through without being ended. After each end, the wallet must open with the same key and both
  // entries.
  let steps = 0
  for (; ; steps++) {
    app = await startApp(network)
    if ((await killedAtStep(steps + 1, 'after', () => leave(file))) === null) break
    app = await openApp(network)
    expect((await app.wallet.identityAddress()).pub).toBe(pub)
    expect(allStored((key) => key in letters)).toEqual(letters)
    await app.vault.lock()
  }
  // Makes sure that the loop really ended the app at several points. With two entries, at least
  // three are needed.
  expect(steps).toBeGreaterThan(Object.keys(letters).length)
  await newPhoneOfMine()
})

test('an older wallet file does not overwrite newer data of its owner, and shows them nothing of other people', async () => {
  const cups = () => localStorage.getItem('quenrix.tod.tea')
  localStorage.setItem('quenrix.tod.tea', '{"cups":1}')
  const file = await exported()
  localStorage.setItem('quenrix.tod.tea', '{"cups":3}')
  // The reset puts the newer value, 3 cups, out of sight. When the same owner returns with the
  // older file, 3 must win over the file's 1.
  await app.vault.reset()
  await app.vault.importFile(file)
  await app.vault.unlock(PASSWORD)
  expect(cups()).toBe('{"cups":3}')

  app = await newPhone(network)
  // Now the device holds data of another owner. The file's owner gets their own 1 cup instead of
  // 9, and the soup, which the file does not have, must be gone from view.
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
  // Timers are faked here too, so the delay before the app copies its list to the network can be
  // skipped.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  const copies = () => [...network.reader.chat.boxes.values()].flat().length
  // Counts the copies in the network's boxes, moves the clock on by 3.1 seconds and waits until
  // there are more. Without this, the phone could be replaced before the removal reached the
  // network.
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
  // Both phones' sites are there: the list of the second phone was merged with the first one's and
  // did not replace it.
  expect(await names()).toEqual([...before, 'Sealed', 'Second'].sort())
  const [sealed] = (await (await sites()).listOwnSites('site')).filter(({ name }) => name === 'Sealed')
  expect(sealed?.key).toBeTruthy()
  if (sealed) await (await sites()).forgetOwnSite(sealed)
  await copied()
  await newPhoneOfMine()
  // A new phone must learn of the removal as well. If lists were merely joined, the older copy
  // would bring "Sealed" back.
  expect(await names()).toEqual([...before, 'Second'].sort())
  vi.useRealTimers()
})
