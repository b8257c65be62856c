/*
 * Tests how a wallet notices money without asking about every address each time: the search for
 * used addresses, the explanation of a single address, and the choice of addresses for a look.
 * Most tests with payments run against the one network opened below, while others replace a method
 * of `wallet.woc` to fix its answers. Tests set `lastDiscovery` or `lastFullWalk` to 0 to make a
 * search due at the next refresh.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { generateMnemonic } from '#chain/keys/bip39.ts'
import { deriveAt, templateById } from '#chain/keys/templates.ts'
import type { Network } from '../../../../network/open.ts'
import { coin, hold, phraseWallet } from '../../holdings.testing.ts'
import { PENDING_ASK_MAX } from '../../limits.ts'
import { MasterWallet } from '../../master-wallet.ts'
import { openChain, walletWith } from '../../payments/on-chain.testing.ts'
import { historyOnce } from './discover.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

test('money at an address that another device used is found by the next search for addresses', async () => {
  const wallet = await walletWith(network, 5_000)
  const [source] = wallet.sources
  const root = source && wallet.material.get(source.id)?.root
  const template = templateById('bip44-bsv')
  if (!root || !template) throw new Error('no keys')
  const { address, path } = deriveAt(root, template, 1, 7)
  network.main.pay(address, 70_000)
  // The last search for addresses was only a moment ago, so this read does not start another.
  await wallet.refresh()
  expect(wallet.state().totalSatoshis).toBe(5_000)
  wallet.lastDiscovery = 0
  await wallet.refresh()
  expect(wallet.discovered).toEqual([address])
  // The 5,000 from the start and the 70,000 found now make 75,000.
  expect(wallet.state()).toMatchObject({ totalSatoshis: 75_000, shortfall: [] })
  expect(await wallet.explainAddress(address)).toMatchObject({
    watched: true,
    path,
    chainUnconfirmed: 70_000,
    loaded: 70_000,
  })
})

test('a restored phrase finds money that comes to the last address which the lost phone gave out', async () => {
  const words = generateMnemonic()
  const restored = async () => {
    const wallet = new MasterWallet(null)
    await wallet.restoreFirst(words)
    await wallet.refresh()
    return wallet
  }
  const lost = await restored()
  const handedOut = async () => (await lost.receiveAddress(undefined, { fresh: true })).address
  network.main.pay(await handedOut(), 5_000)
  await lost.refresh()
  // The first address was paid and read by now, so this is a later one, still without any history.
  const last = await handedOut()
  // The phrase is restored before `last` is paid. A search for used addresses can't turn it up
  // then, so the wallet must already be watching it.
  const wallet = await restored()
  network.main.pay(last, 70_000)
  await wallet.refresh()
  expect(wallet.state().totalSatoshis).toBe(75_000)
})

test.each([
  ['{}', 'WhatsOnChain did not say what lies at this address.'],
  ['{"error":"try later"}', 'WhatsOnChain: try later'],
])('an address that the explorer could not read is not taken for an empty one: %s', async (row, chainError) => {
  const { wallet } = await phraseWallet()
  const [address = ''] = wallet.allAddresses()
  // The row has no `balance` in either case. With an `error`, that text is reported; without one,
  // `explainAddress` uses its own message. Both must give null, as 0 would mean an empty address.
  wallet.woc.balances = async () => [{ address, ...JSON.parse(row) }]
  const unknown = { chainConfirmed: null, chainUnconfirmed: null, chainError }
  expect(await wallet.explainAddress(address)).toMatchObject(unknown)
})

test('a search for addresses that fails does not count as a full one', async () => {
  const wallet = await walletWith(network, 5_000)
  wallet.lastFullWalk = 0
  wallet.lastDiscovery = 0
  // Only history requests fail. `discover` catches that for each wallet and reports it through
  // `onFailed`, so the refresh itself still ends normally.
  network.fault('explorer', { refuse: { status: 500 }, only: '/addresses/history' })
  await wallet.refresh()
  expect(wallet.lastFullWalk).toBe(0)
  network.fault('explorer', null)
  wallet.lastDiscovery = 0
  await wallet.refresh()
  expect(wallet.lastFullWalk).toBeGreaterThan(0)
})

test('the explorer is asked about the history of an address only once, even if several searches need it', async () => {
  const { wallet } = await phraseWallet()
  const history = vi.fn(async (addresses: readonly string[]) => addresses.map((address) => ({ address, history: [] })))
  wallet.woc.history = history
  const provider = historyOnce(wallet)
  // Both calls start before an answer is in. The second finds "b" already being asked for, so it
  // requests only "c" and waits for both requests.
  await Promise.all([provider.history(['a', 'b']), provider.history(['b', 'c'])])
  expect((await provider.history(['c', 'a'])).map(({ address }) => address)).toEqual(['c', 'a'])
  expect(history.mock.calls.map(([addresses]) => addresses)).toEqual([['a', 'b'], ['c']])
})

test('if too many addresses hold coins, the likeliest is asked about at every look, and the others in turn', async () => {
  const { wallet } = await phraseWallet()
  for (let i = 0; i < 14; i++) await wallet.createNativeWallet(`Wallet ${i}`)
  const all = wallet.allAddresses()
  // A coin at every address makes them all busy, and therefore hot.
  hold(wallet, { utxos: all.map((address, i) => coin(i, { address })) })
  const { address: last } = await wallet.receiveAddress()
  // `true` moves the turn on, so each look continues where the last one stopped.
  const looks = Array.from({ length: 7 }, () => wallet.pendingWanted(true))
  for (const look of looks) {
    expect(new Set(look).size).toBe(PENDING_ASK_MAX)
    // `likeliest` begins with `lastReceive`, so the address given out above must lead every look.
    expect(look[0]).toBe(last)
  }
  expect(new Set(looks.flat())).toEqual(new Set(all))
})
