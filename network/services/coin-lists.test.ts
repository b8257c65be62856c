// What the coins hub reads from the services of the local network.
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { chainTokenLists } from '#chains/catalogue/token-lists.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { type Network, openNetwork } from '../open.ts'

/**
 * Counts up for the whole run, so no two tests share an address and coins paid in one test can't
 * show up in another.
 */
let owners = 0
let owner = { sol: '', evm: '' }

let network: Network
// The hosts are known only once the network is open, so setHosts has to come second.
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())
// Faults outlast the test that set them, so these are cleared before a new owner is paid.
beforeEach(() => {
  for (const name of ['hyperevm', 'hyperevm-2', 'ethereum-tokens', 'solana']) network.fault(name, null)
  owner = newOwner()
  const { usdcSol, usdcEth, usdcHl } = network.chains.coins
  // The three coins don't share one scale: the tests below read these sums as 1.5, 2 and 3.5, so
  // usdcHl counts 8 decimals and the others 6.
  usdcSol.pay(owner.sol, 1_500_000n)
  usdcEth.pay(owner.evm, 2_000_000n)
  usdcHl.pay(owner.evm, 350_000_000n)
})

/**
 * The number must stay a single digit: 3 gives 0x and forty 3s, but 10 would give eighty digits.
 */
function newOwner() {
  const digit = ++owners
  return { sol: `So1111111111111111111111111111111111111111${digit}`, evm: `0x${String(digit).repeat(40)}` }
}

test('the same USDC is listed on three networks', async () => {
  // An owner who was never paid gets empty lists, whereas a list that couldn't be read is null, as
  // a later test shows.
  expect(await chainTokenLists(newOwner())).toEqual({ sol: [], eth: [], hype: [] })
  const row = { sym: 'USDC', known: true }
  expect(await chainTokenLists(owner)).toMatchObject({
    sol: [{ ...row, amount: '1.5', usd: 1.5, open: 'usdcSol' }],
    eth: [{ ...row, amount: '2', usd: 2, open: 'usdcEth' }],
    hype: [{ ...row, amount: '3.5', usd: 3.5, open: 'usdcHl', exchange: true }],
  })
})

test('tokens on HyperEVM are listed with those of the exchange, which stand alone while the chain is silent', async () => {
  // With 18 decimals this is 2.5 PURR, which the test expects to be worth 0.5 dollars, or 0.2
  // each.
  network.chains.hyperEvm.token.pay(owner.evm, 25n * 10n ** 17n)
  // Both hosts have to be silent for the chain's tokens to go missing. Later only the first is
  // restored, which is enough to bring them back.
  network.fault('hyperevm', { drop: true })
  network.fault('hyperevm-2', { drop: true })
  const symbols = async () => (await chainTokenLists(owner)).hype?.map(({ sym, amount, usd }) => [sym, amount, usd])
  const usdc = ['USDC', '3.5', 3.5]
  expect([await symbols(), (await chainTokenLists(owner)).partly]).toEqual([[usdc], ['hype']])
  network.fault('hyperevm', null)
  expect(await symbols()).toEqual([usdc, ['PURR', '2.5', 0.5]])
  network.chains.hyperEvm.token.empty(owner.evm)
  expect(await symbols()).toEqual([usdc])
})

test('if a service is down, only its own list is missing', async () => {
  // One service answers with an error and the other drops its requests, so both kinds of failure
  // are covered.
  network.fault('ethereum-tokens', { refuse: { status: 500 } })
  network.fault('solana', { drop: true })
  const lists = await chainTokenLists(owner)
  expect([lists.eth, lists.sol?.length, lists.hype?.length]).toEqual([null, 1, 1])
})

test('prices are asked for at most every five minutes, and again after a refusal', async () => {
  // Only Date is faked. Real timers keep running, so requests to the local network can still
  // finish.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { fetchChainPrices } = await import('#chains/catalogue/prices.ts')
  let asked = 0
  const restore = useRequest((url, init) => {
    if (url.startsWith(hosts.prices)) asked++
    return fetch(url, init)
  })
  // Two calls at once must share a single request, hence the count of 1 below.
  const [first, second] = await Promise.all([fetchChainPrices(), fetchChainPrices()])
  expect(first).toEqual(network.price.coins)
  expect(second).toEqual(first)
  expect(asked).toBe(1)

  // One millisecond past the five minutes, so the kept prices are too old.
  vi.setSystemTime(Date.now() + 300_001)
  network.fault('prices', { refuse: { status: 429, text: '{}' }, times: 1 })
  await expect(fetchChainPrices()).rejects.toThrow('answered 429')
  // A new price proves that the next answer is fetched and not the one kept from before.
  network.price.coins.sol = 200
  expect(await fetchChainPrices()).toMatchObject({ sol: 200 })
  // One shared request, one refused and one that worked. The clock didn't move between the last
  // two, so a refusal isn't kept for five minutes.
  expect(asked).toBe(3)
  restore()
  vi.useRealTimers()
})
