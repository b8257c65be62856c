import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { bookFrom, keysFromBook, openBook, sealBook } from '#chain/discovery/address-book.ts'
import { deriveWindow, templateById } from '#chain/keys/templates.ts'
import { wifOf } from '#chain/keys/wif.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { PHRASE, sharedBooks } from '../holdings.testing.ts'
import { MasterWallet } from '../master-wallet.ts'
import type { BookStore } from '../records.ts'

const OTHER = 'legal winner thank year wave sausage worth useful legal winner thank yellow'

async function device(store: BookStore, phrase = PHRASE): Promise<{ wallet: MasterWallet; source: WalletSource }> {
  const wallet = new MasterWallet(null)
  const { source } = await wallet.createNativeWallet('Quenrix', phrase)
  wallet.setBookStore(store)
  return { wallet, source }
}

/** Adds keys to a wallet, as if a search of the chain had found them. */
function find(wallet: MasterWallet, source: WalletSource, start: number, count: number): void {
  const root = wallet.material.get(source.id)?.root
  const template = templateById('bip44-btc')
  if (!root || !template) throw new Error('no phrase')
  const keys = deriveWindow(root, template, 0, start, count)
  source.keys = [...source.keys, ...keys.map((key) => ({ ...key, templateId: template.id, sourceId: source.id }))]
  source.activeTemplates = [...source.activeTemplates, template.id]
  wallet.invalidateKeys()
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('two devices that found different keys end up with all of them, and the second hears which wallet has new keys', async () => {
  vi.useRealTimers()
  const { store, puts } = sharedBooks()
  const first = await device(store)
  const second = await device(store)
  find(first.wallet, first.source, 0, 3)
  find(second.wallet, second.source, 10, 2)
  const learned = vi.fn()
  second.wallet.onBookLearned = learned

  await first.wallet.syncBooks()
  await second.wallet.syncBooks()
  for (const record of first.wallet.books.values()) record.pulledAt = 0
  await first.wallet.syncBooks()

  const addresses = ({ source }: typeof first) => source.keys.map(({ address }) => address).sort()
  expect(addresses(first)).toHaveLength(14 + 5)
  expect(addresses(second)).toEqual(addresses(first))
  expect(learned).toHaveBeenCalledExactlyOnceWith([second.source.id])
  expect(puts).toHaveLength(2)
  expect(second.wallet.lookupKey(first.source.keys.at(-1)?.address ?? '')?.sourceId).toBe(second.source.id)
  for (const { wallet } of [first, second]) wallet.setBookStore(null)
})

test('a private key that is removed from the app and added again gets back the keys that were derived from it', async () => {
  vi.useRealTimers()
  const { wallet } = await device(sharedBooks().store)
  const key = wifOf(new Uint8Array(32).fill(5))
  wallet.woc.history = async () => []
  const paper = await wallet.addWif(key, 'Paper')
  wallet.setIdentitySource(paper.id)
  wallet.rememberDerivedKey([0, 'some page'], 'key', 'anyone')
  const derived = paper.keys.at(-1)?.address ?? ''
  await wallet.syncBeforeLeaving(paper.id)
  wallet.removeSource(paper.id)
  expect(wallet.lookupKey(derived)).toBeUndefined()

  const again = await wallet.addWif(key, 'Paper')
  await wallet.syncBooks()
  expect(wallet.lookupKey(derived)?.sourceId).toBe(again.id)
  // If the store fails, `syncBeforeLeaving` doesn't throw.
  wallet.setBookStore({ ...sharedBooks().store, get: () => Promise.reject(new Error('no answer')) })
  wallet.books.clear()
  await wallet.syncBeforeLeaving(again.id)
  wallet.setBookStore(null)
})

test('keys in a book that its phrase does not make are left out, and nobody else can open the book', async () => {
  vi.useRealTimers()
  const own = await device(sharedBooks().store)
  const stranger = await device(sharedBooks().store, OTHER)
  const material = own.wallet.material.get(own.source.id)
  if (!material?.identity) throw new Error('no identity')
  const planted = { ...stranger.source.keys[0], templateId: 'bip44-bsv', sourceId: own.source.id } as never
  const sealed = await sealBook(material.identity, bookFrom([planted, ...own.source.keys], []))

  const book = await openBook(material.identity, sealed)
  expect(await openBook(stranger.wallet.identityRootKey(), sealed)).toBeNull()
  expect(await keysFromBook(material, own.source.id, book ?? { keys: [] })).toMatchObject({
    dropped: 1,
    keys: own.source.keys.map(({ address }) => ({ address })),
  })
  for (const { wallet } of [own, stranger]) wallet.setBookStore(null)
})

test('books are synced 3 seconds after their store is set and 15 seconds after keys change, but not without a store', async () => {
  const { wallet } = await device(sharedBooks().store)
  const run = vi.fn(async () => {})
  wallet.syncBooks = run
  vi.advanceTimersByTime(2_999)
  expect(run).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  wallet.invalidateKeys()
  wallet.invalidateKeys()
  vi.advanceTimersByTime(15_000)
  expect(run).toHaveBeenCalledTimes(2)

  wallet.invalidateKeys()
  wallet.setBookStore(null)
  wallet.invalidateKeys()
  vi.advanceTimersByTime(60_000)
  expect(run).toHaveBeenCalledTimes(2)
})

test('a new key reaches the user’s other open device by itself, even if the store fails at first', async () => {
  const { store } = sharedBooks()
  let isAway = true
  const get: BookStore['get'] = async (name) => {
    if (isAway) throw new Error('the reader answered 503')
    return store.get(name)
  }
  const first = await device({ ...store, get })
  const second = await device(store)
  first.wallet.rememberDerivedKey([0, 'some page'], 'key', 'anyone')
  const derived = first.source.keys.at(-1)?.address ?? ''
  const passMinutes = async (minutes: number) => {
    await vi.advanceTimersByTimeAsync(minutes * 60_000)
    // Encrypting a book takes real time, which the fake timers don't cover.
    await Promise.all([first.wallet.bookRun, second.wallet.bookRun])
  }
  await passMinutes(1)
  isAway = false
  await passMinutes(3)
  expect(second.wallet.lookupKey(derived)).toBeUndefined()
  await passMinutes(31)
  expect(second.wallet.lookupKey(derived)).toBeDefined()
  for (const { wallet } of [first, second]) wallet.setBookStore(null)
})

test('notes in the log name neither books nor addresses', async () => {
  const note = vi.fn()
  const { wallet } = await device({ ...sharedBooks().store, note })
  wallet.bookNote('book: not kept', `${'ab'.repeat(32)} of 1BitcoinEaterAddressDontSendf59kuE ${'x'.repeat(200)}`)
  expect(note).toHaveBeenCalledWith('book: not kept', expect.stringMatching(/^<name> of <address> x{140}$/))
})
