/*
 * Runs the search for test coins and the sending of them against a local chain that all tests
 * share. Each test pays addresses of a freshly imported wallet, calls the engine, and then
 * compares the wallet's noted balance with the outputs on the chain. Some tests replace wallet
 * methods or explorer answers to bring about repeated searches, incomplete lists and coins that
 * may be real.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { testAddressOf } from '#chain/keys/test-address.ts'
import { toHex } from '#common/bytes.ts'
import { useRequest } from '#common/request.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { Network } from '../../../network/open.ts'
import { PHRASE } from '../holdings.testing.ts'
import { MasterWallet } from '../master-wallet.ts'
import { openChain } from '../payments/on-chain.testing.ts'

let network: Network
let wallet: MasterWallet
let old: WalletSource
let home = ''
let wallets = 0

beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

/** Each test gets an imported wallet of its own. `home` is that wallet's first address on the test network. */
beforeEach(async () => {
  wallet = new MasterWallet(null)
  await wallet.createNativeWallet('Quenrix')
  // The phrase stays the same, but a new passphrase gives new keys, so coins left on the shared
  // chain by an earlier test don't show up here.
  old = await wallet.addMnemonic(PHRASE, 'Old', undefined, `passphrase ${++wallets}`)
  home = testAddressOf(old.keys[0]?.address ?? '')
})

/**
 * Each amount becomes a coin of its own, and one block then confirms them all.
 */
const pay = (address: string, ...amounts: number[]) => {
  for (const satoshis of amounts) network.test.pay(address, satoshis)
  network.test.mine()
}
const stranger = testAddressOf('1BitcoinEaterAddressDontSendf59kuE')
const paidTo = (address: string) =>
  [...network.test.transactions()]
    .flatMap(({ outputs }) => outputs)
    .filter(({ script }) => toHex(script) === toHex(network.test.lockOf(address)))
    .map(({ satoshis }) => satoshis)

test('test coins are found, and can be sent in part or all at once', async () => {
  const { root } = wallet.material.get(old.id) ?? {}
  // Index 2 has no used neighbours, but it lies within the first window of 20 addresses that
  // `testWalk` asks about for this pattern.
  const odd = root && testAddressOf(addressOf(root.at("m/44'/1'/0'/0/2").publicKey))
  pay(home, 3_000, 6_000)
  pay(odd ?? '', 11_000)
  expect(await wallet.findTestCoins()).toBe(1)
  expect(old.testnet?.satoshis).toBe(20_000)

  // The spaces around the address check that it is trimmed. The coin of 11,000 covers 5,000 and
  // the headroom alone, so the other two coins stay untouched.
  const sent = await wallet.sendTestCoins(old.id, ` ${stranger} `, 5_000)
  expect(sent.sent).toBe(5_000)
  expect(paidTo(stranger)).toEqual([5_000])
  expect(old.testnet?.satoshis).toBe(15_000 - sent.fee)
  network.test.mine()

  const rest = await wallet.sendTestCoins(old.id, stranger, null)
  expect(rest.sent).toBe(15_000 - sent.fee - rest.fee)
  expect(old.testnet?.satoshis).toBe(0)
  await expect(wallet.sendTestCoins(old.id, stranger, null)).rejects.toThrow('This wallet holds no test BSV.')
})

test.each(['history', 'balance'])(
  'test coins are found, even if the explorer leaves out the %s of their address',
  async (list) => {
    const { root } = wallet.material.get(old.id) ?? {}
    const odd = testAddressOf(addressOf(root?.at("m/44'/1'/0'/0/2").publicKey ?? new Uint8Array()))
    pay(odd, 11_000)
    // Drops the address from just one of the explorer's lists for each case. Other answers pass
    // through unread, because a response body can be read only once.
    const putBack = useRequest(async (url, init) => {
      const answer = await fetch(url, init)
      if (!url.includes('/addresses/') || !url.includes(list)) return answer
      const rows: { address: string }[] = await answer.json()
      return Response.json(rows.filter(({ address }) => address !== odd))
    })
    // Puts the real request function back even if the search fails, so that later tests are not
    // affected.
    await wallet.findTestCoins().finally(putBack)
    expect(old.testnet?.satoshis).toBe(11_000)
  },
)

test('two searches for test coins at the same time become one, and each wallet is searched once a day', async () => {
  // Stands in for the real reading and, like it, stores `testnet` with the time. The search relies
  // on that note for its daily limit and for its count of wallets.
  const look = vi.fn(async (id: string) => {
    const source = wallet.sources.find((one) => one.id === id)
    if (source) source.testnet = { satoshis: 5, checkedAt: Date.now() }
    return { satoshis: 5, coins: [] }
  })
  wallet.testCoins = look
  const onUpdate = vi.fn()
  // The second call joins the search already under way and gets the same result. The balance goes
  // from nothing to 5, hence one update.
  expect(await Promise.all([wallet.findTestCoins({ onUpdate }), wallet.findTestCoins()])).toEqual([1, 1])
  await wallet.findTestCoins()
  expect([look.mock.calls, onUpdate.mock.calls.length]).toEqual([[[old.id]], 1])
  // 25 hours is past the daily limit, so the next search looks again. The forced one follows at
  // once and still looks, which makes three in all.
  old.testnet = { satoshis: 5, checkedAt: Date.now() - 25 * 3_600_000 }
  await wallet.findTestCoins()
  await wallet.findTestCoins({ force: true })
  expect(look).toHaveBeenCalledTimes(3)
})

test('test coins are not sent if they may be real money', async () => {
  pay(home, 8_000)
  const send = (amount: number | null = null, to = stranger) => wallet.sendTestCoins(old.id, to, amount)
  wallet.mainNetworkHas = async () => true
  await expect(send()).rejects.toThrow('a test send never spends real BSV')
  wallet.mainNetworkHas = async () => {
    throw new Error('no answer')
  }
  await expect(send()).rejects.toThrow('could not check that these test coins are not real BSV')
  // These amounts are refused before any coin is checked, so the failing main network lookup set
  // above plays no part.
  for (const amount of [0, -5, 1.5]) await expect(send(amount)).rejects.toThrow('Enter a whole number of test sats')
  await expect(send(null, old.keys[0]?.address)).rejects.toThrow('That is not an address on the test network')
  // The Quenrix wallet was created first, so it heads the list.
  const [native] = wallet.sources
  await expect(wallet.testCoins(native?.id ?? '')).rejects.toThrow('Quenrix never asks')
})
