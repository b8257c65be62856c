/*
 * Tests the store for address books, and the syncing built on it, against a test network that is
 * opened once. The first test calls `readersBooks` directly. The others connect it to wallets with
 * `keepAddressBooks` and then run `syncBooks` themselves, so they decide when a book is written or
 * read. The network's faults, the session's engine and the faked globals are shared state, so a
 * test that changes them sets them back at its end.
 */
import '../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { listen } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { coin, hold, phraseWallet } from '#engine/holdings.testing.ts'
import { type Network, openNetwork } from '../../network/open.ts'
import { keepAddressBooks, readersBooks } from './address-books.ts'
import { session } from './session.ts'

const NAME = 'ab'.repeat(32)
let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())

test('an address book is only replaced by a device that has read its newest version', async () => {
  expect(await readersBooks.get(NAME)).toBeNull()
  const first = await readersBooks.put(NAME, 'sealed', null)
  // `put` answers with a version or a conflict. After a conflict, `ver` would be empty and the
  // next check would fail, because `get` takes a book without a version for a broken answer.
  const ver = 'ver' in first ? first.ver : ''
  expect(await readersBooks.get(NAME)).toEqual({ sealed: 'sealed', ver })
  // A previous version of null claims that there is no book yet. The refusal comes back as a value
  // with the stored book in it, not as an error, so that the caller can merge.
  expect(await readersBooks.put(NAME, 'other', null)).toEqual({ conflict: { sealed: 'sealed', ver } })
  expect(await readersBooks.put(NAME, 'other', ver)).toHaveProperty('ver')
  await readersBooks.drop(NAME)
  expect(await readersBooks.get(NAME)).toBeNull()
  // This text is the reader's own `error`, which `put` prefers. `get` passes no such text on, so
  // its message below has the status.
  await expect(readersBooks.put('no name', 'x', null)).rejects.toThrow('That is no sealed book.')
  network.fault('reader', { refuse: { status: 503 } })
  await expect(readersBooks.get(NAME)).rejects.toThrow('the reader answered 503')
  network.fault('reader', null)
  // A broken answer must not count as "no book": a new phone would then miss the money at the keys in it.
  const putBack = answerRequests(async () => Response.json({}))
  await expect(readersBooks.get(NAME).finally(putBack)).rejects.toMatchObject({ code: 'busy' })
})

test('keys found on one device are read on the other', async () => {
  const first = await phraseWallet()
  const second = await phraseWallet()
  await first.wallet.adoptPath(first.id, { templateId: 'bip44-bsv', branch: 0, index: 3 })
  const stop = keepAddressBooks(first.wallet)
  await first.wallet.syncBooks()
  stop()

  // A learned book leads to a background read only while its engine is still open in the session.
  session.engine = second.wallet
  // Stands in for the real refresh and hands over the source ids that the background read asks
  // for. Without such a read, the test would time out.
  const read = new Promise((resolve) => {
    second.wallet.refresh = async (_tell, ids) => resolve(ids)
  })
  const stopSecond = keepAddressBooks(second.wallet)
  await second.wallet.syncBooks()
  expect(await read).toEqual([second.id])
  expect(second.wallet.sources[0]?.keys.map(({ path }) => path)).toContain("m/44'/236'/0'/0/3")
  stopSecond()
  session.engine = null
})

test('a full refresh shows money that was paid at a key which another device of the same wallet made', async () => {
  const first = (await phraseWallet()).wallet
  const second = (await phraseWallet()).wallet
  session.engine = second
  for (const wallet of [first, second]) {
    keepAddressBooks(wallet)
    await wallet.syncBooks()
  }
  // The key is made after both wallets have synced, so the second can learn of it only from the
  // book that the first stores next.
  first.rememberDerivedKey([0, 'some page'], 'key', 'anyone')
  const derived = first.sources[0]?.keys.at(-1)?.address ?? ''
  network.main.pay(derived, 5_000)
  await first.syncBooks()
  await second.refresh(undefined, undefined, { full: true, coins: 'moved' })
  await vi.waitFor(() => expect(second.utxos).toMatchObject([{ address: derived, satoshis: 5_000 }]), 30_000)
  for (const wallet of [first, second]) wallet.close()
  session.engine = null
})

test('if the network stores no addresses for a week, users hear that their phrase alone would not find all their money', async () => {
  const told: string[] = []
  const stop = listen('quenrix:told', ({ text }) => told.push(text))
  const { wallet, id } = await phraseWallet()
  const stopBooks = keepAddressBooks(wallet)
  const sync = async (day: number) => {
    // Only the date is faked, so real timers go on running. The result counts the messages so far,
    // not just the new ones.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2027, 0, day) })
    await wallet.syncBooks()
    return told.length
  }
  wallet.rememberDerivedKey([0, 'some page'], 'a later key', 'anyone')
  const address = wallet.sources[0]?.keys.at(-1)?.address ?? ''
  network.fault('reader', { refuse: { status: 503 } })
  // Day 1 starts the count. Day 9 is past the week, but no money needs the file yet, so nothing is
  // said and the count starts again from day 9.
  expect([await sync(1), await sync(9)]).toEqual([0, 0])
  hold(wallet, { utxos: [coin(1, { address, sourceId: id })] })
  // Six days after day 9, still under a week.
  expect(await sync(15)).toBe(0)
  // Whoever opens the wallet on two flights must not hear this.
  vi.stubGlobal('navigator', { onLine: false })
  // Day 16 completes the week, but being offline returns before the stored time is looked at or
  // changed. So day 17 can still tell, and day 18 is then silent for a week's sake.
  expect(await sync(16)).toBe(0)
  vi.unstubAllGlobals()
  expect([await sync(17), await sync(18)]).toEqual([1, 1])
  network.fault('reader', null)
  // A successful sync clears the stored time. Day 28 therefore starts a new count; without the
  // clearing, it would be 11 days after day 17 and bring a second message.
  await sync(20)
  network.fault('reader', { refuse: { status: 503 } })
  expect([await sync(28), await sync(29)]).toEqual([1, 1])
  network.fault('reader', null)
  vi.useRealTimers()
  stopBooks()
  stop()
})
