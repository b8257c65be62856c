// A coin's whole life as the screens trade it: the real wallet, the chain, and what the reader makes of both.
import 'fake-indexeddb/auto'
import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buyTokenListingFor } from '#chain/markets/buying-tokens.ts'
import { poolFromLadderFor } from '#chain/pools/pool-from-ladder.ts'
import { poolSwapFor } from '#chain/pools/swap.ts'
import { identityAddressOf } from '#chain/tokens/held-tokens.ts'
import { ownListings } from '#chain/tokens/own-listings.ts'
import { shortenPauses } from '#common/clock.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { walletWith } from '#engine/payments/on-chain.testing.ts'
import { installMobileFacade } from '#facade/frame.ts'
import { readTokensWithWorth } from '#pieces/coins/held-worth.ts'
import { sendToDesk, settle } from '#pieces/coins/sell-back/desk-sales.ts'
import { readQuoteForCoins, readSellBackQuote } from '#pieces/coins/sell-back/quote.ts'
import { type CoinMarketPage, readLadder, readMarketPage } from '#pieces/coins/trade/market-page.ts'
import { buy, listAtPrice, sellToPool } from '#pieces/coins/trade/orders.ts'
import { type Deal, isDeal, type Quote, quoteBuy, quoteSell } from '#pieces/coins/trade/quote.ts'
import { readHeldTokens } from '#reader/held-tokens.ts'
import { buySteps, launchAsBefore } from '../../../life/traders.ts'
import { type Network, openNetwork } from '../../../open.ts'
import { fundAddressOf } from '../../ordinals/tokens.ts'

/**
 * The tests share this network and one wallet, so coins and listings of an earlier test are still
 * there in the next.
 */
let network: Network
let address = ''
beforeAll(async () => {
  shortenPauses(0.01)
  network = await openNetwork()
  // The hosts have to be set before the facade is installed and the vault is created, so that the
  // wallet talks to the network opened here.
  setHosts(network.hosts)
  installMobileFacade()
  await window.quenrix.vault.create('correct horse battery', PHRASE)
  address = (await window.quenrix.wallet.identityAddress()).address
  for (const satoshis of [5_000_000, 5_000_000, 5_000_000]) network.main.pay(address, satoshis)
  await readWallet()
})
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

/**
 * Mining comes first, so that the refresh finds the latest payments in a block. The tests call
 * this after each step whose confirmed amounts they go on to check.
 */
async function readWallet() {
  network.main.mine()
  const [source] = (await window.quenrix.wallet.state()).sources
  await window.quenrix.wallet.refresh(source ? [source.id] : [])
}

/**
 * A quote that is no deal carries its reason in `none`. Throwing that makes a failed test say why
 * there was no price.
 */
const dealOf = (quote: Quote): Deal => {
  if (!isDeal(quote)) throw new Error(quote.none)
  return quote
}

async function marketOf(token: string): Promise<CoinMarketPage> {
  const market = await readMarketPage(token)
  if (!market) throw new Error('no market')
  return market
}

/**
 * Four steps from 1,000 to 8,000 sats cost 1,000, 2,000, 4,000 and 8,000, together 15,000. Each
 * sells 200 coins, which leaves 200 of the 1,000 for the pool. The numbers in the tests below
 * follow from this.
 */
async function launch(): Promise<string> {
  const { pot, keys } = await (await fetch(`${hosts.reader}/api/arbiters`)).json()
  const { token } = await window.quenrix.wallet.launchCoin({
    sym: 'TACO',
    picture: { bytes: Uint8Array.of(1, 2, 3), type: 'image/png' },
    map: { collectionId: 'coins', name: 'Taco', app: 'quenrix', type: 'ord' },
    supply: '1000',
    steps: 4,
    firstSats: 1_000,
    lastSats: 8_000,
    pot,
    arbiters: keys,
  })
  network.main.pay(fundAddressOf(token), 200_000)
  await readWallet()
  return token
}

const heldOf = async (token: string) => (await readHeldTokens([address])).tokens.find(({ id }) => id === token)

/** What the coins are worth in satoshis, as screens show it next to their number. */
const worthOf = async (token: string) =>
  (await readTokensWithWorth([address])).tokens.find(({ id }) => id === token)?.valueSats

test('a coin is bought off its ladder, sold back to its pot, listed, and bought by somebody else', async () => {
  const { wallet } = window.quenrix
  const token = await launch()
  const fresh = await marketOf(token)
  const steps = await readLadder(fresh.coin.launchTxid)
  // 3,500 sats pay for the steps at 1,000 and 2,000. The 500 left over do not reach the third at
  // 4,000, so the deal is 400 coins for 3,000.
  const deal = dealOf(quoteBuy(fresh, { spend: 3_500, steps, stepsError: null, hasBought: false }))
  expect([fresh.route, deal.coins, deal.sats]).toEqual(['ladder', 400n, 3_000])
  expect(await buy(fresh, deal, { spend: 3_500, rate: 0 })).toBe(
    'Bought 400 $TACO for 0.00003 BSV. They are in your wallet.',
  )
  await readWallet()
  expect(await heldOf(token)).toMatchObject({ confirmed: '400', pending: '0', quenrix: true })

  // The payout is what the most expensive sold step cost, less 2%. The quote can be asked for by token or by launch.
  expect(await readSellBackQuote(token, 5)).toMatchObject({ amt: '400', payout: 2_940, canSell: 2, covered: 2 })
  expect(await worthOf(token)).toBe(2_940)
  // Only whole steps can be sold back, so 250 coins are rounded down to one step of 200. That is
  // the step that cost 2,000, and 2% less is 1,960.
  const quote = await readQuoteForCoins(fresh.coin.launchTxid, 250n)
  expect(quote).toMatchObject({ amt: '200', payout: 1_960, asked: 1 })
  const sale = await sendToDesk({ launch: token, token, sym: 'TACO', dec: 0, quote })
  // With a single try and no waiting, the first call comes back before the desk has paid and gives
  // null. The second one gets the payout.
  expect(await settle(sale, { tries: 1, between: 0 })).toBeNull()
  expect(await settle(sale, { tries: 1, between: 0 })).toBe(1_960)
  // Asked again after a lost answer, the desk does not pay a second time.
  expect(await settle(sale, { tries: 1, between: 0 })).toBe(1_960)
  // Looks through the whole chain for payouts of this size, because the same answer from `settle`
  // would not show whether money moved twice.
  expect([...network.main.transactions()].filter(({ outputs }) => outputs[0]?.satoshis === 1_960)).toHaveLength(1)
  await readWallet()

  // 200 of the 400 coins were sold back. Listing 150 of the rest leaves 50 in the wallet, and
  // 9,000 sats for 150 coins is a price of 60.
  await listAtPrice(fresh, { coins: 150n, sats: 9_000 }, 0)
  const [entry] = ownListings.all()
  expect(entry).toMatchObject({ id: token, amt: '150', price: 9_000 })
  // The amount and the worth are about the same coins.
  const worth = Math.round(50 * ((await marketOf(token)).price ?? 0))
  expect(await heldOf(token)).toMatchObject({ confirmed: '50', valueSats: worth, by: [{ listed: '150' }] })
  const ask = (await marketOf(token)).book?.asks.find(({ via }) => via === 'listing')
  expect(ask).toMatchObject({ outpoint: entry?.lock, coins: '150', sats: 9_000, price: 60 })

  // The buyer is a separate wallet with coins of its own, so the listing is really bought by
  // somebody else and its 150 coins show up at another address.
  const buyer = await walletWith(network, 100_000, 100_000)
  const [listing] = await wallet.tokenListings(token)
  if (!ask || !listing) throw new Error('nothing is listed')
  const offer = { outpoint: ask.outpoint, amt: ask.coins, price: ask.sats, script: ask.script ?? '' }
  await buyTokenListingFor(buyer, { id: token, listing: offer })
  network.main.mine()
  const { tokens } = await readHeldTokens([identityAddressOf(buyer)])
  expect(tokens).toMatchObject([{ id: token, confirmed: '150' }])
})

test('a coin with a pool trades there at the price that was quoted', async () => {
  const { wallet } = window.quenrix
  const { id } = await wallet.launchToken({ sym: 'GOLD', amt: '1000000' })
  // This token was launched without a ladder, so there is no market page for it until the pool is
  // open.
  expect(await readMarketPage(id)).toBeNull()
  network.main.pay(fundAddressOf(id), 100_000)
  await wallet.openPool({ token: id, bsvSats: 100_000, coins: '500000' })
  await readWallet()
  const before = await marketOf(id)
  const deal = dealOf(quoteBuy(before, { spend: 10_000, steps: null, stepsError: null, hasBought: false }))
  expect(before.route).toBe('pool')
  // At the pool's opening ratio of 100,000 sats to 500,000 coins, 10,000 sats would be worth
  // 50,000 coins. The buyer gets about 44,000, since a swap moves the price against him.
  expect(await buy(before, deal, { spend: 10_000, rate: 0 })).toMatch(/^Bought 44\.\dK \$GOLD for 0\.0001 BSV/)
  await readWallet()
  const after = await marketOf(id)
  const held = BigInt((await heldOf(id))?.confirmed ?? 0)
  const order = { coins: 10_000n, held, sellBack: null, sellBackError: null }
  // The worth of a holding is what selling all of it would bring, not the price times the number.
  // It has to be compared before the sale below, which changes the pool.
  expect(await worthOf(id)).toBe(dealOf(quoteSell(after, { ...order, coins: held })).sats)
  expect(await sellToPool(after, dealOf(quoteSell(after, order)), 0)).toMatch(/^Sold 10K \$GOLD for 0\.0000\d+ BSV/)
})

test('when a coin is sold out, its pot and the coins that were held back become a pool', async () => {
  const maker = await walletWith(network, 1_000_000, 1_000_000)
  const buyer = await walletWith(network, 9_000_000, 9_000_000)
  // The five steps cost 150,000 together. Holding back the last one, at 50,000, leaves four that
  // bring in 10,000 + 20,000 + 30,000 + 40,000 = 100,000, the amount expected in the pool below.
  const prices = [10_000, 20_000, 30_000, 40_000, 50_000]
  const given = await launchAsBefore(network, maker, { sym: 'MUD', name: 'Mud', prices })
  network.main.pay(fundAddressOf(given), 100_000)
  const held = await poolFromLadderFor(maker, { reader: hosts.reader, launch: given })
  expect(held).toMatchObject({ amt: '1000000', steps: 1 })
  const fresh = await launch()
  for (const [token, steps, paid, coins] of [
    [given, 4, 100_000, 1_000_000n],
    [fresh, 4, 15_000, 200n],
  ] as const) {
    // All steps but the last are bought first, to show that no pool exists while anything is left
    // on the ladder. The single step after that has to bring it about.
    await buySteps(network, buyer, token, steps - 1)
    expect((await marketOf(token)).pool).toBeFalsy()
    await buySteps(network, buyer, token, 1)
    const { route, pool } = await marketOf(token)
    expect([route, BigInt(pool?.coins ?? 0)]).toEqual(['pool', coins])
    // Less what the miners and the token index take.
    expect(Number(pool?.bsv)).toBeGreaterThan(paid - 2_000)
    network.main.mine()
    // A swap by the same buyer shows that the new pool can be traded with, and not only that the
    // reader lists it.
    const swap = await poolSwapFor(buyer, { reader: hosts.reader, token, side: 'buy', spendSats: 2_000 })
    expect(BigInt(swap.coins)).toBeGreaterThan(0n)
  }
})
