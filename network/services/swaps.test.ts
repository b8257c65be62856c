// The swap partner's client, and the dialog that pays with another coin, with the partner and both chains.
import '../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { readChainBalances, sendOnChain } from '#chains/coins.ts'
import { type ChainAccounts, chainKeysOf } from '#chains/keys/chain-keys.ts'
import { zortaQuoteForBsv, zortaStartCheckout } from '#chains/swap/checkout.ts'
import { payoutArrived } from '#chains/swap/payout.ts'
import { zortaPaymentStatus, zortaSwapStatus } from '#chains/swap/status.ts'
import { zortaStartSwap, zortaSwapQuote } from '#chains/swap/swap.ts'
import { setHosts } from '#common/hosts.ts'
import { type Request, useRequest } from '#common/request.ts'
import { getBsv } from '#wallet-screens/cover/get-bsv.ts'
import { readOffer } from '#wallet-screens/cover/offer.ts'
import { type Network, openNetwork } from '../open.ts'
import { HOUSE_ADDRESS } from './reader/house.ts'

const BSV_ADDRESS = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'

let asked: string[] = []
/** Whether the next payment on Solana gets through without an answer, after which nobody there answers any more. */
let loseAnswer = false
/**
 * Notes the URL before anything can fail. With `loseAnswer` set, a request whose body has
 * `sendTransaction` is still fetched, so the payment really happens, and then the entry 'lost'
 * goes into `asked`. From then on that entry makes requests to `/solana` fail before they are
 * sent.
 */
const overTheNetwork: Request = async (url, init) => {
  asked.push(url)
  if (loseAnswer && url.includes('/solana') && asked.includes('lost')) throw new TypeError('no answer')
  const answer = await fetch(url, init)
  if (!loseAnswer || !String(init?.body).includes('sendTransaction')) return answer
  asked.push('lost')
  throw new TypeError('the answer was lost')
}

let network: Network
let accounts: ChainAccounts
let restore = () => {}
// One network serves all tests in this file, so the main chain still holds what earlier tests
// paid. That is why tests take `received().length` first and look only at what came after.
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  accounts = await chainKeysOf('legal winner thank year wave sausage worth useful legal winner thank yellow')
})
afterAll(() => network.close())

/**
 * Amounts of the outputs locked to `BSV_ADDRESS`, whichever test caused them. The scripts are
 * compared as strings, because two separate byte arrays are not equal under `===`.
 */
const received = () =>
  [...network.main.transactions()]
    .flatMap(({ outputs }) => outputs)
    .filter(({ script }) => String(script) === String(network.main.lockOf(BSV_ADDRESS)))
    .map(({ satoshis }) => satoshis)

beforeEach(() => {
  const { sol, evm, bells, saito } = accounts
  asked = []
  loseAnswer = false
  restore = useRequest(overTheNetwork)
  // Clears what the test before left over, so that the balance starts at 2 SOL, which is
  // 2,000,000,000 lamports.
  network.chains.coins.sol.empty(sol.address)
  network.chains.coins.sol.pay(sol.address, 2_000_000_000n)
  const quenrix = {
    chains: {
      accounts: async () => ({
        sourceId: 'main',
        sol: sol.address,
        evm: evm.address,
        bells: bells.address,
        saito: saito.address,
      }),
      balances: () => readChainBalances(accounts),
      send: (chain: string, to: string, amount: string) => sendOnChain(accounts, chain, to, amount),
    },
    wallet: {
      receiveAddress: async () => ({ address: BSV_ADDRESS }),
      refresh: async () => ({}),
      // This counts payments and does not add up satoshis: it rises by one when a payout reaches
      // `BSV_ADDRESS`.
      state: async () => ({ spendableSatoshis: received().length }),
    },
  }
  vi.stubGlobal('window', { quenrix })
})
afterEach(() => {
  restore()
  vi.unstubAllGlobals()
})

async function cover(need: number): Promise<string[]> {
  const offer = await readOffer(need)
  const coin = offer?.coins[0]
  if (!offer || !coin) throw new Error('Nothing is offered.')
  const quote = await zortaQuoteForBsv(need, coin.asset)
  // The pattern has no `g` flag, so just the first number of a text turns into `n`. The SOL amount
  // depends on the price and is hidden that way, while a second number, such as 0.0005 BSV, stays
  // and is tested.
  const told: string[] = []
  const order = { coin, quote, sourceId: offer.sourceId, moveAccepted: false }
  await getBsv(
    order,
    (step, text) => told.push(`${step} ${text.replace(/\d[\d.]*/, 'n')}`),
    new AbortController().signal,
  )
  return told
}

test('SOL can be exchanged for BSV, which arrives in the wallet', async () => {
  const before = received().length
  expect(await cover(50_000)).toEqual([
    '0 Asking Zorta…',
    '0 Paying Zorta n SOL…',
    '1 Zorta is turning n SOL into 0.0005 BSV…',
    '2 The BSV is on chain. Taking it into the wallet…',
  ])
  // The buyer bears the fee on the SOL side, so exactly the 50,000 satoshis asked for arrive.
  expect(received().slice(before)).toEqual([50_000])
  expect(network.chains.coins.sol.balance(accounts.sol.address)).toBeLessThan(2_000_000_000n)
})

test('a payout only counts as arrived if enough has reached the right address', async () => {
  // One payment of 5,000 satoshis serves three questions: exactly enough, one satoshi too little,
  // and the right amount at somebody else's address.
  const { txid } = network.main.pay(BSV_ADDRESS, 5_000)
  const arrived = [
    payoutArrived(txid, BSV_ADDRESS, 5_000),
    payoutArrived(txid, BSV_ADDRESS, 5_001),
    payoutArrived(txid, HOUSE_ADDRESS, 5_000),
  ]
  expect(await Promise.all(arrived)).toEqual([true, false, false])
})

test('an order is not cancelled if the answer to its payment is lost, because the partner may have the money', async () => {
  const before = received().length
  loseAnswer = true
  await cover(20_000)
  // The desk looks at the balance of its own address, so it pays out even though the payer got an
  // error. One more payment means that nothing was paid twice.
  expect(received()).toHaveLength(before + 1)
  expect(asked.filter((url) => url.endsWith('/cancel'))).toEqual([])
})

test('if the payment is refused, the order is cancelled and the user is told why', async () => {
  network.chains.coins.sol.empty(accounts.sol.address)
  // That is 9,120 lamports more than the 890,880 which the desk reckons an address needs to stay
  // open, too little for this order.
  network.chains.coins.sol.pay(accounts.sol.address, 900_000n)
  await expect(cover(20_000)).rejects.toThrow(/SOL/)
  expect(asked.filter((url) => url.endsWith('/cancel'))).toHaveLength(1)
})

test('BSV can be exchanged for HYPE, which arrives with all its digits', async () => {
  const { address } = accounts.evm
  const quote = await zortaSwapQuote('BSV', 'HYPE', '0.123')
  // Holds while 0.123 BSV is worth no more than 1,000 dollars, so up to a price of about 8,130
  // dollars per BSV.
  expect(quote).toMatchObject({ guaranteed: true, needsAcceptance: false })
  const order = await zortaStartSwap({
    from: 'BSV',
    to: 'HYPE',
    amount: '0.123',
    fromAddress: BSV_ADDRESS,
    toAddress: address,
  })
  expect(order.amount).toBe('0.123')
  expect(await zortaSwapStatus(order.id)).toMatchObject({ status: 'waiting', payoutTxid: null })
  network.main.pay(order.payTo, 12_300_000)
  // Asking for the status settles the order first, so the test needn't wait for the desk's timer.
  expect(await zortaSwapStatus(order.id)).toMatchObject({ status: 'completed' })
  // `beforeEach` resets SOL but not HYPE. Another test that pays HYPE to this account would break
  // the comparison.
  expect(await readChainBalances(accounts)).toMatchObject({ hype: quote.receive })
})

test('a large order only starts once the user has accepted how far the price moves', async () => {
  // 1e11 satoshis are 1,000 BSV, which is over the 1,000 dollar limit at any price above one
  // dollar.
  const request = { payWith: 'SOL', toSat: 1e11, fromAddress: accounts.sol.address, toAddress: BSV_ADDRESS } as const
  const { amount: quoted, impactPct, needsAcceptance } = await zortaQuoteForBsv(request.toSat, 'SOL')
  expect(needsAcceptance).toBe(true)
  await expect(zortaStartCheckout({ ...request, quoted })).rejects.toThrow('The price moves 2.5%.')
  // Passing back the quoted percentage is enough, because the partner accepts an equal or higher
  // one.
  const order = await zortaStartCheckout({ ...request, quoted, acceptedImpactPct: impactPct })
  expect(await zortaPaymentStatus(order.id)).toMatchObject({ status: 'waiting', mode: 'checkout', toSat: 1e11 })
})
