import { Transaction } from '@bsv/sdk'
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { buyLaunchStepsFor, buyTokenListingFor } from '#chain/markets/buying-tokens.ts'
import { launchCoinFor } from '#chain/markets/launch/launch-coin.ts'
import { ladderStepScript, launchRecord } from '#chain/markets/launch/launch-scripts.ts'
import { listTokenFor, relistTokenFor, tokenListingsOf, unlistTokenFor } from '#chain/markets/token-listings.ts'
import { poolFromLadderFor } from '#chain/pools/pool-from-ladder.ts'
import { poolCoinsScript } from '#chain/pools/pool-outputs.ts'
import { addToPoolFor, openPoolFor, takeFromPoolFor } from '#chain/pools/share-in-pool.ts'
import { poolSwapFor } from '#chain/pools/swap.ts'
import { lockAddressFor } from '#chain/scripts/listings/lock-key.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { heldTokenOutputs, identityAddressOf } from '#chain/tokens/held-tokens.ts'
import {
  fundTokenIndexingFor,
  launchTokenFor,
  payWithTokens,
  sendTokenFor,
  tokenOutput,
  tokensHome,
} from '#chain/tokens/pay-tokens.ts'
import { tokenListingScript, transferScript } from '#chain/tokens/write-token.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { shortenPauses } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { useRequest } from '#common/request.ts'
import { loseAnswers } from '#facade/app-wallet/app-wallet.testing.ts'
import { makeToken } from '../../../network/assets.ts'
import type { Network } from '../../../network/open.ts'
import type { Faults } from '../../../network/service.ts'
import { hold } from '../holdings.testing.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { inWallet, onLedger, openChain, paidTo, stranger, twinOf, walletWith } from '../payments/on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  // Shorten the pauses in which the app waits for the index to say where to pay for a new coin.
  shortenPauses(0.01)
  network = await openChain()
})
afterAll(() => network.close())
afterEach(() => {
  vi.useRealTimers()
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
})

const held = async (wallet: MasterWallet, id: string): Promise<string> => {
  const { held: outputs } = await heldTokenOutputs(wallet, id)
  return String(outputs.reduce((sum, { amt }) => sum + BigInt(amt), 0n))
}

/** What the index counts for an address, confirmed and pending. */
const counted = async (wallet: MasterWallet, id: string): Promise<bigint> => {
  const rows: unknown = await (await fetch(`${hosts.ordinals}/bsv20/${identityAddressOf(wallet)}/balance`)).json()
  const row = Array.isArray(rows) ? rows.find((one) => pick(one, 'id') === id) : null
  return BigInt(String(pick(row, 'all', 'confirmed') ?? 0)) + BigInt(String(pick(row, 'all', 'pending') ?? 0))
}

const reader = async (path: string): Promise<unknown> => (await fetch(hosts.fallbackReader + path)).json()

test('a token is made and indexed, and what one payment leaves of it can be sent at once', async () => {
  const wallet = await walletWith(network, 100_000)
  const friend = await walletWith(network)
  const { id } = await launchTokenFor(wallet, { sym: ' GOLD ', amt: '0100', dec: 2 })
  const { fundAddress } = await fundTokenIndexingFor(wallet, { id, sats: 2_000.5 })
  expect(paidTo(network, fundAddress)).toBe(2_000)
  const to = identityAddressOf(friend)
  await sendTokenFor(wallet, { id, amt: '30', to })
  await sendTokenFor(wallet, { id, amt: '20', to })
  expect([await held(wallet, id), await counted(friend, id)]).toEqual(['50', 50n])
  await expect(sendTokenFor(wallet, { id, amt: '51', to })).rejects.toThrow(
    'Not enough of that token: you hold 50, sending 51.',
  )
  // The tokens that were sent on do not come back an hour later.
  const later = Date.now() + 3_600_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  expect(await held(wallet, id)).toBe('50')
  clock.mockRestore()
})

test('if the index leaves out tokens that it counted before, their owner is not told that they hold none', async () => {
  const wallet = await walletWith(network, 100_000)
  const own = identityAddressOf(wallet)
  const id = makeToken(network.main, own, { sym: 'OAK', amt: 100 })
  network.main.mine()
  await wallet.refresh(undefined, undefined, { full: true })
  const { tokens, tokensCounted } = wallet.state()
  expect([tokens, tokensCounted]).toMatchObject([[{ id, amount: '100' }], { [own]: expect.any(Number) }])
  const end = useRequest(async (url, init) => (url.includes(`/id/${id}`) ? Response.json([]) : fetch(url, init)))
  const sending = sendTokenFor(wallet, { id, amt: '30', to: await stranger() })
  await expect(sending.finally(end)).rejects.toThrow('is missing tokens that your wallet counted before')
})

test('tokens can be sent though a stranger has sent their owner a thousand tiny amounts of them', async () => {
  const wallet = await walletWith(network, 100_000)
  const friend = await walletWith(network)
  const rival = await walletWith(network, 100_000)
  const own = identityAddressOf(wallet)
  const id = makeToken(network.main, identityAddressOf(rival), { amt: 5_000 })
  await sendTokenFor(rival, { id, amt: '3000', to: own })
  const crumbs = Array.from({ length: 1_000 }, () => tokenOutput(transferScript(own, id, '1')))
  const { held: left } = await heldTokenOutputs(rival, id)
  await payWithTokens(rival, [...crumbs, tokensHome(rival, id, '1000')], left)
  await sendTokenFor(wallet, { id, amt: '2500', to: identityAddressOf(friend) })
  expect(await counted(friend, id)).toBe(2_500n)
})

test('a payment of hundreds of tiny amounts reads each transaction that they come from only once', async () => {
  const wallet = await walletWith(network, 1_000_000)
  const rival = await walletWith(network, 100_000)
  const own = identityAddressOf(wallet)
  const id = makeToken(network.main, identityAddressOf(rival), { amt: 400, indexed: 1_000 })
  const crumbs = Array.from({ length: 400 }, () => tokenOutput(transferScript(own, id, '1')))
  const { held: all } = await heldTokenOutputs(rival, id)
  await payWithTokens(rival, crumbs, all)
  const parse = vi.spyOn(Transaction, 'fromHex')
  onTestFinished(() => parse.mockRestore())
  await sendTokenFor(wallet, { id, amt: '400', to: identityAddressOf(rival) })
  expect(parse.mock.calls.length).toBeLessThan(20)
})

test('tokens can still be sent after a transfer whose answer was lost', async () => {
  const wallet = await walletWith(network, 100_000)
  const id = makeToken(network.main, identityAddressOf(wallet), { amt: 100 })
  const send = async (amt: string) => sendTokenFor(wallet, { id, amt, to: await stranger() })
  await send('30')
  const found = loseAnswers(network, wallet)
  await expect(send('20')).rejects.toMatchObject({ code: 'outcome-unknown' })
  found()
  await wallet.refresh()
  await send('5')
  expect(await held(wallet, id)).toBe('45')
})

test('after another phone has sent some of the tokens, this one can send the rest at its second try', async () => {
  const wallet = await walletWith(network, 50_000, 50_000)
  const id = makeToken(network.main, identityAddressOf(wallet), { amt: 100 })
  const twin = twinOf(wallet)
  const send = async (from: MasterWallet, amt: string) => sendTokenFor(from, { id, amt, to: await stranger() })
  await send(wallet, '30')
  await twin.refresh()
  await send(twin, '20')
  await wallet.refresh()
  await expect(send(wallet, '5')).rejects.toMatchObject({ code: 'coins-gone' })
  await send(wallet, '5')
  expect(await held(wallet, id)).toBe('45')
})

test.each<[string, (wallet: MasterWallet) => Promise<string>]>([
  [
    'a wallet only watches',
    async (wallet) => {
      const address = await stranger()
      wallet.addWatch(address, 'A friend')
      return address
    },
  ],
  ['the posting pocket holds', async (wallet) => wallet.identityAddressOf(wallet.createPocket().id) ?? ''],
])('tokens that %s are not spent with the others', async (_, other) => {
  const wallet = await walletWith(network, 100_000)
  const to = await other(wallet)
  const id = makeToken(network.main, identityAddressOf(wallet), { amt: 100 })
  await sendTokenFor(wallet, { id, amt: '80', to })
  expect(await held(wallet, id)).toBe('20')
  // Let the index count the payment. From then on, only the wallet's list of tokens says which wallet holds them.
  network.main.mine()
  for (let reads = 0; reads < 3; reads++) {
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
    await wallet.refresh()
  }
  expect([wallet.tokenMoves.size, await held(wallet, id)]).toEqual([0, '20'])
  await sendTokenFor(wallet, { id, amt: '5', to: await stranger() })
  expect(await held(wallet, id)).toBe('15')
})

test('if the index gives a wrong amount, no tokens are sent, because some would be lost', async () => {
  const wallet = await walletWith(network, 100_000)
  const id = makeToken(network.main, identityAddressOf(wallet), { amt: 100 })
  const to = await stranger()
  const wrong = [{ outpoint: id, amt: '90' }]
  await expect(sendTokenFor(wallet, { id, amt: '10', to, held: wrong })).rejects.toThrow('they would have been lost')
  const twice = [id, id.toUpperCase()].map((outpoint) => ({ outpoint, amt: '100' }))
  await expect(sendTokenFor(wallet, { id, amt: '150', to, held: twice })).rejects.toThrow('they would have been lost')
  expect(await held(wallet, id)).toBe('100')
})

test('tokens are not sent or listed with wrong decimals, which would change the amount that was typed', async () => {
  const wallet = await walletWith(network, 100_000)
  const id = makeToken(network.main, identityAddressOf(wallet), { amt: 100, dec: 1 })
  const to = await stranger()
  await expect(sendTokenFor(wallet, { id, amt: '20', dec: 2, to })).rejects.toThrow('wrong decimals')
  await expect(listTokenFor(wallet, { id, amt: '20', dec: 0, priceSats: 5_000 })).rejects.toThrow('wrong decimals')
  await sendTokenFor(wallet, { id, amt: '20', dec: 1, to })
  expect(await held(wallet, id)).toBe('80')
})

test('tokens are listed, repriced, bought and taken back', async () => {
  const seller = await walletWith(network, 100_000)
  const buyer = await walletWith(network, 100_000)
  const id = makeToken(network.main, identityAddressOf(seller), { amt: 100 })
  const { lock } = await listTokenFor(seller, { id, amt: '40', priceSats: 5_000.9 })
  const relisted = await relistTokenFor(seller, { lock, priceSats: 4_000 })
  const { lock: other } = await listTokenFor(seller, { id, amt: '10', priceSats: 3_000 })
  const offers = await tokenListingsOf(id)
  expect(offers.map(({ outpoint, amt, price }) => [outpoint, amt, price])).toEqual([
    [relisted.lock, '40', 4_000],
    [other, '10', 3_000],
  ])

  const [offer] = offers
  if (!offer) throw new Error('An offer.')
  const buy = (part: object, token = id) => buyTokenListingFor(buyer, { id: token, listing: { ...offer, ...part } })
  await expect(buy({ price: 3_999 })).rejects.toThrow("The market's price does not match the listing's own lock")
  await expect(buy({ amt: '41' })).rejects.toThrow('the token and amount that the market says')
  await expect(buy({}, `${'ab'.repeat(32)}_0`)).rejects.toThrow('the token and amount that the market says')
  // Even if the market names a false script, too, the wallet goes by the listing on the chain.
  const script = ladderStepScript(id, { amt: '40', price: 4_000 }, await stranger(), '51')
  await expect(buy({ script })).rejects.toThrow("The listing's payment must be the first output given")
  // Somebody inscribes a transfer of tokens that they never had.
  const { cancel, seller: payee } = lockAddressFor(seller)
  const forged = tokenListingScript(id, '90', cancel, payee, 4_000)
  const { txid } = network.main.pay([{ script: fromHex(forged), satoshis: 1 }])
  const false90 = { outpoint: `${txid}_0`, amt: '90', script: forged }
  await expect(buy(false90)).rejects.toThrow('The token index does not know the tokens for sale there')
  expect(inWallet(buyer)).toEqual(onLedger(network, buyer))

  network.fault('ordinals', { lag: 60_000 })
  await expect(buy({})).rejects.toThrow('has not seen the tokens for sale there yet')
  network.fault('ordinals', null)

  const paid = paidTo(network, lockAddressFor(seller).seller)
  await buy({})
  expect(paidTo(network, lockAddressFor(seller).seller) - paid).toBe(4_000)
  expect([await held(buyer, id), await counted(buyer, id)]).toEqual(['40', 40n])
  await unlistTokenFor(seller, { lock: other })
  expect([await held(seller, id), (await tokenListingsOf(id)).length]).toEqual(['60', 0])
})

const launch = {
  sym: 'TACO',
  name: 'Taco coin',
  picture: { bytes: utf8('a picture'), type: 'image/png' },
  map: { collectionId: 'quenrix-tokens-v1', name: 'TACO picture', app: 'quenrix', type: 'ord' },
  supply: '1000',
  steps: 4,
  firstSats: 100,
  lastSats: 800,
}

interface Pool {
  outputs: object[]
}

test('a coin is launched, its steps are bought, and its pool trades', async () => {
  const maker = await walletWith(network, 200_000)
  const buyer = await walletWith(network, 200_000, 50_000)
  const seats = await reader('/api/arbiters')
  const pot = String(pick(seats, 'desk', 'pot'))
  const arbiters = pick(seats, 'desk', 'keys') as string[]
  const said: string[] = []
  const coin = await launchCoinFor(maker, { ...launch, pot, arbiters }, (text) => said.push(text))
  expect(said).toEqual([
    'Making the coin…',
    'Asking the token indexer where its fee goes…',
    'Putting the supply on its ladder…',
  ])
  expect(coin.funded).toBe(true)
  const { token } = coin
  const check = await reader(`/api/launch/${coin.ladder}?scripts=1`)
  expect(check).toMatchObject({ ok: true, problems: [], token, desk: true, held: true, graduated: false })
  const steps = pick(check, 'steps') as { outpoint: string; amt: string; price: number; script: string }[]
  expect(steps.map(({ amt, price }) => [amt, price])).toEqual([
    ['200', 100],
    ['200', 200],
    ['200', 400],
    ['200', 800],
  ])
  await expect(
    buyLaunchStepsFor(buyer, { id: token, steps: steps.slice(0, 1).map((step) => ({ ...step, price: 99 })) }),
  ).rejects.toThrow("A step's price does not match its own lock, so nothing was bought.")
  await buyLaunchStepsFor(buyer, { id: token, steps: steps.slice(0, 3) })
  expect([await held(buyer, token), await counted(buyer, token)]).toEqual(['600', 600n])

  const place = { reader: hosts.fallbackReader, token: token.replace('_', '.') }
  await expect(poolSwapFor(buyer, { ...place, side: 'buy', spendSats: 500 })).rejects.toThrow(
    'This coin has no open pool.',
  )
  await openPoolFor(buyer, { ...place, bsvSats: 10_000, coins: '400' })
  await expect(openPoolFor(buyer, { ...place, bsvSats: 10_000, coins: '1' })).rejects.toThrow('open already')
  const bought = await poolSwapFor(maker, { ...place, side: 'buy', spendSats: 1_200 })
  expect(bought).toMatchObject({ side: 'buy', coins: '41', sats: 1_169 })
  // The price has moved since the user saw that they would get 41 coins.
  await expect(poolSwapFor(maker, { ...place, side: 'buy', spendSats: 1_200, minCoins: '41' })).rejects.toThrow(
    'The price moved since you looked.',
  )
  expect(await counted(maker, token)).toBe(41n)
  const sold = await poolSwapFor(maker, { ...place, side: 'sell', coins: '20' })
  expect(sold).toMatchObject({ coins: '20', sats: 576 })
  await expect(poolSwapFor(maker, { ...place, side: 'buy', coins: '10', maxSats: 10 })).rejects.toThrow(
    'The price moved since you looked.',
  )
  await expect(poolSwapFor(maker, { ...place, side: 'sell', coins: '20', minSats: 576 })).rejects.toThrow(
    'The price moved since you looked.',
  )

  const added = await addToPoolFor(buyer, { ...place, bsvSats: 2_000 })
  expect(BigInt(added.shares)).toBeGreaterThan(1_800n)
  const before = await counted(buyer, token)
  const taken = await takeFromPoolFor(buyer, place)
  expect(BigInt(taken.shares)).toBe(9_000n + BigInt(added.shares))
  expect((await counted(buyer, token)) - before).toBe(BigInt(taken.coins))
  await expect(takeFromPoolFor(buyer, place)).rejects.toThrow('This wallet holds no share of this pool.')
  await expect(takeFromPoolFor(buyer, { ...place, as: '#1' })).rejects.toThrow('This wallet does not hold #1.')
  for (const wallet of [maker, buyer]) {
    await wallet.refresh()
    expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  }
})

test('the history shows what the wallet itself gave to a pool and got from it, also on another device', async () => {
  const owner = await walletWith(network, 200_000, 50_000)
  const trader = await walletWith(network, 200_000, 50_000)
  const token = makeToken(network.main, identityAddressOf(owner), { amt: 100_000, dec: 2, sym: 'LANT' })
  const place = { reader: hosts.fallbackReader, token }
  const told = async (wallet: MasterWallet) => {
    network.main.mine()
    const { entries } = await wallet.activityPage(null, { settle: true })
    return entries.flatMap(({ what, detail, group }) =>
      group === 'money' ? [] : detail ? `${what} · ${detail}` : what,
    )
  }
  await openPoolFor(owner, { ...place, bsvSats: 100_000, coins: '50000' })
  network.main.mine()
  await poolSwapFor(trader, { ...place, side: 'buy', coins: '1050' })
  network.main.mine()
  await poolSwapFor(trader, { ...place, side: 'sell', coins: '30' })
  network.main.mine()
  await poolSwapFor(trader, { ...place, side: 'sell', coins: '1020' })
  network.main.mine()
  const { coins } = await addToPoolFor(owner, { ...place, bsvSats: 2_000 })
  network.main.mine()
  const taken = await takeFromPoolFor(owner, place)
  const lant = (units: string) => `${Number(units) / 100} LANT`

  const trades = ['Sold 10.2 LANT', 'Sold 0.3 LANT', 'Bought 10.5 LANT']
  expect(await told(trader)).toEqual(trades)
  expect(await told(owner)).toEqual([
    `Took ${lant(taken.coins)} out of a pool`,
    `Put ${lant(coins)} in a pool`,
    'Put 500 LANT in a pool',
  ])

  // Another device knows no names yet, and the index takes its time to tell them.
  const restored = twinOf(trader)
  restored.tokenMeta.clear()
  hold(restored, { tokens: [] })
  let answer = () => {}
  const answered = new Promise<void>((resolve) => {
    answer = resolve
  })
  const putBack = useRequest(async (url, init) => {
    if (url.includes('/bsv20/id/')) await answered
    return fetch(url, init)
  })
  onTestFinished(() => {
    answer()
    putBack()
  })
  await restored.actSweepAll()
  const { entries, sweeping } = await restored.activityPage(null)
  expect([entries[0]?.what, sweeping]).toEqual([`Sold 1,020 ${token.slice(0, 8)}…`, true])
  answer()
  expect(await told(restored)).toEqual(trades)
})

test('the house does not sign a swap that takes more from the pool than its price allows', async () => {
  const wallet = await walletWith(network, 200_000, 30_000)
  const token = makeToken(network.main, identityAddressOf(wallet), { amt: 1_000 })
  const place = { reader: hosts.fallbackReader, token }
  await openPoolFor(wallet, { ...place, bsvSats: 10_000, coins: '500', lockShares: true })
  const { sendToScripts } = wallet
  wallet.sendToScripts = (outputs, options) => {
    const [first, ...rest] = outputs
    return sendToScripts.call(wallet, first ? [{ ...first, satoshis: first.satoshis - 1 }, ...rest] : [], options)
  }
  await expect(poolSwapFor(wallet, { ...place, side: 'buy', coins: '10' })).rejects.toThrow(
    'The pool would not take that swap: that is not its price.',
  )
  await expect(takeFromPoolFor(wallet, place)).rejects.toThrow('This wallet holds no share of this pool.')
})

test('the wallet does not trade with a pool that the reader lies about', async () => {
  const wallet = await walletWith(network, 200_000, 30_000)
  const token = makeToken(network.main, identityAddressOf(wallet), { amt: 1_000 })
  const place = { reader: hosts.fallbackReader, token }
  await openPoolFor(wallet, { ...place, bsvSats: 10_000, coins: '500' })
  const strangersLock = toHex(network.main.lockOf(await stranger()))
  const lies = [
    // If a pool claimed more than it has, the wallet would make up the difference.
    (pool: Pool) => ({ bsv: '100000', outputs: Array(20).fill(pool.outputs).flat() }),
    // If a pool claimed less than it has, it would pay the wallet too little.
    () => ({ bsv: '5000' }),
    () => ({ coins: '100' }),
    // If the wallet used this lock, the stranger would get the whole pool.
    () => ({ lock: strangersLock }),
  ]
  let lie: (pool: Pool) => object = () => ({})
  const putBack = useRequest(async (url, init) => {
    const answer = await fetch(url, init)
    if (!url.includes(`/api/pool/${token}`) || url.endsWith('/cosign')) return answer
    const pool = (await answer.json()) as Pool
    return Response.json({ ...pool, ...lie(pool) })
  })
  const tries = [
    () => poolSwapFor(wallet, { ...place, side: 'buy', coins: '1', maxSats: 1_000 }),
    () => addToPoolFor(wallet, { ...place, bsvSats: 2_000, maxCoins: '200' }),
    () => takeFromPoolFor(wallet, place),
  ]
  for (lie of lies)
    for (const go of tries) await expect(go()).rejects.toThrow('The pool could not be read on chain just now.')
  putBack()
  const shown = { minSats: 9_000, minCoins: '450' }
  await expect(takeFromPoolFor(wallet, { ...place, ...shown, shares: '4500' })).rejects.toThrow("pool's price moved")
  expect(await takeFromPoolFor(wallet, { ...place, ...shown })).toMatchObject({ sats: '9000', coins: '450' })
})

test('forged tokens are not bought from a pool', async () => {
  const wallet = await walletWith(network, 200_000, 30_000)
  const token = makeToken(network.main, await stranger(), { amt: 1_000 })
  const fundAddress = await stranger()
  const lock = toHex(network.main.lockOf(fundAddress))
  const { txid } = network.main.pay([
    { script: fromHex(lock), satoshis: 10_000 },
    { script: fromHex(poolCoinsScript(token, 500n, lock)), satoshis: 1 },
  ])
  const outputs = [0, 1].map((vout) => ({ outpoint: `${txid}_${vout}` }))
  const pool = { open: true, fundAddress, bsv: '10000', coins: '500', lock, outputs }
  const putBack = useRequest((url, init) =>
    url.endsWith(`/api/pool/${token}`) ? Promise.resolve(Response.json(pool)) : fetch(url, init),
  )
  const order = { reader: hosts.fallbackReader, token, side: 'buy', spendSats: 5_000 } as const
  await expect(poolSwapFor(wallet, order).finally(putBack)).rejects.toThrow('does not know the tokens for sale there')
})

test('a pool that the reader does not know of yet is not opened a second time', async () => {
  const wallet = await walletWith(network, 200_000, 30_000, 30_000)
  const token = makeToken(network.main, identityAddressOf(wallet), { amt: 1_000 })
  const place = { reader: hosts.fallbackReader, token }
  const before = await reader(`/api/pool/${token}`)
  await openPoolFor(wallet, { ...place, bsvSats: 10_000, coins: '500' })
  const putBack = useRequest((url, init) =>
    url.endsWith(`/api/pool/${token}`) ? Promise.resolve(Response.json(before)) : fetch(url, init),
  )
  const again = openPoolFor(wallet, { ...place, bsvSats: 9_000, coins: '400' })
  await expect(again.finally(putBack)).rejects.toThrow('You opened')
  expect(await held(wallet, token)).toBe('500')
})

test('a swap whose answer was lost is not paid twice, although the pool has moved by then', async () => {
  const wallet = await walletWith(network, 200_000, 100_000, 30_000)
  const token = makeToken(network.main, identityAddressOf(wallet), { amt: 1_000 })
  const place = { reader: hosts.fallbackReader, token }
  await openPoolFor(wallet, { ...place, bsvSats: 10_000, coins: '500' })
  const poolNow = async () => pick(await reader(`/api/pool/${token}`), 'bsv')
  const inTrouble = async (go: () => Promise<object>) => {
    const putBack = useRequest(async (url, init) => {
      const answer = await fetch(url, init)
      if (!url.endsWith('/cosign')) return answer
      network.fault('arc', { loseAnswer: true })
      for (const name of ['reader', 'fallback-reader']) network.fault(name, { refuse: { status: 400 } })
      network.fault('explorer', { refuse: { status: 400 }, only: '/tx/' })
      return answer
    })
    await expect(go().finally(putBack)).rejects.toMatchObject({ code: 'outcome-unknown' })
    for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
  }
  const swap = () => poolSwapFor(wallet, { ...place, side: 'buy', spendSats: 1_000 })
  await inTrouble(swap)
  const after = await poolNow()
  expect(Number(after)).toBeGreaterThan(10_000)
  expect(await swap()).toMatchObject({ sats: Number(after) - 10_000 })
  expect(await poolNow()).toBe(after)
  await swap()
  expect(Number(await poolNow())).toBeGreaterThan(Number(after))

  const add = () => addToPoolFor(wallet, { ...place, bsvSats: 2_000 })
  await inTrouble(add)
  const added = await poolNow()
  await add()
  expect(await poolNow()).toBe(added)
})

test('a launch that stopped halfway goes on with the same coin, also when its answer was lost', async () => {
  const wallet = await walletWith(network, 100_000, 60_000)
  const seats = await reader('/api/arbiters')
  const order = { ...launch, pot: String(pick(seats, 'pot')), arbiters: pick(seats, 'keys') as string[] }
  const kept = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => void kept.set(key, text),
  })
  /** Launches a coin, with trouble from the moment when the coin is made. */
  const launchIn = async (trouble: Faults): Promise<string | undefined> => {
    const failure: unknown = await launchCoinFor(wallet, order, (text) => {
      if (!text.startsWith('Putting')) return
      network.fault('arc', trouble)
      for (const name of ['reader', 'fallback-reader']) network.fault(name, { refuse: { status: 400 } })
      network.fault('explorer', { refuse: { status: 400 }, only: '/tx/' })
    }).catch((error) => error)
    for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
    return /The coin is made \(([0-9a-f]{64}_0)\) but not yet on its ladder/.exec(String(failure))?.[1]
  }
  const token = await launchIn({ refuse: { status: 400 } })
  expect(token).toBeDefined()
  expect(await launchIn({ loseAnswer: true })).toBe(token)
  const coin = await launchCoinFor(wallet, order)
  expect(coin).toMatchObject({ token, funded: true })
  expect(await reader(`/api/launch/${token}`)).toMatchObject({ ok: true, txid: coin.ladder })
  await wallet.refresh()
  expect((await launchCoinFor(wallet, order)).token).not.toBe(token)
  vi.unstubAllGlobals()
})

test('a coin that was made although its answer was lost is not made twice', async () => {
  const wallet = await walletWith(network, 100_000, 60_000)
  const seats = await reader('/api/arbiters')
  const order = { ...launch, sym: 'LOST', pot: String(pick(seats, 'pot')), arbiters: pick(seats, 'keys') as string[] }
  const kept = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => void kept.set(key, text),
  })
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { refuse: { status: 400 } })
  network.fault('explorer', { refuse: { status: 400 }, only: '/tx/' })
  await expect(launchCoinFor(wallet, order)).rejects.toMatchObject({ code: 'outcome-unknown' })
  const made = [...network.main.transactions()].at(-1)?.txid
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
  await wallet.refresh()
  expect((await launchCoinFor(wallet, order)).token).toBe(`${made}_0`)
  vi.unstubAllGlobals()
})

test.each(['the same app', 'an app that was opened again'])(
  'a coin that no service knows yet is not made a second time by %s',
  async (app) => {
    const wallet = await walletWith(network, 100_000, 60_000)
    const seats = await reader('/api/arbiters')
    const order = { ...launch, sym: 'LATE', pot: String(pick(seats, 'pot')), arbiters: pick(seats, 'keys') as string[] }
    const kept = new Map<string, string>()
    vi.stubGlobal('localStorage', {
      getItem: (key: string) => kept.get(key) ?? null,
      setItem: (key: string, text: string) => void kept.set(key, text),
    })
    const halfway = await launchCoinFor(wallet, order, (text) => {
      if (text.startsWith('Asking')) throw new Error('closed')
    }).catch(String)
    expect(halfway).toContain('closed')
    const token = `${[...network.main.transactions()].at(-1)?.txid}_0`
    const again = app === 'the same app' ? wallet : twinOf(wallet)
    const putBack = useRequest((url, init) =>
      url.includes(token.slice(0, 64)) ? Promise.resolve(new Response('Not Found', { status: 404 })) : fetch(url, init),
    )
    const early = await launchCoinFor(again, order).then(
      (coin) => coin.token,
      (error) => String(error),
    )
    putBack()
    if (again === wallet) expect(early).toBe(token)
    else {
      expect(early).toContain('may still be on its way')
      expect((await launchCoinFor(again, order)).token).toBe(token)
    }
    vi.unstubAllGlobals()
  },
)

test('a launch or a swap stops if the user switches to another wallet in the middle of it', async () => {
  const wallet = await walletWith(network, 100_000, 60_000, 30_000)
  const first = wallet.identitySource()?.id ?? ''
  const { id: second } = (await wallet.createNativeWallet('Second')).source
  wallet.setIdentitySource(first)
  const seats = await reader('/api/arbiters')
  const order = { ...launch, sym: 'ONE', pot: String(pick(seats, 'pot')), arbiters: pick(seats, 'keys') as string[] }
  const kept = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => void kept.set(key, text),
  })
  const halfway = await launchCoinFor(wallet, order, (text) => {
    if (text.startsWith('Putting')) wallet.setIdentitySource(second)
  }).catch(String)
  expect(halfway).toMatch(/You switched to another wallet\. The coin is made/)
  wallet.setIdentitySource(first)
  const { token } = await launchCoinFor(wallet, order)
  expect(halfway).toContain(token)
  vi.unstubAllGlobals()

  const coin = makeToken(network.main, identityAddressOf(wallet), { amt: 1_000 })
  const place = { reader: hosts.fallbackReader, token: coin }
  await openPoolFor(wallet, { ...place, bsvSats: 10_000, coins: '500' })
  const putBack = useRequest((url, init) => {
    if (url.includes('/api/pool/')) wallet.setIdentitySource(second)
    return fetch(url, init)
  })
  await expect(poolSwapFor(wallet, { ...place, side: 'buy', coins: '1' }).finally(putBack)).rejects.toThrow(
    'You switched to another wallet, so nothing was sent.',
  )
})

test('steps of a coin’s ladder that nobody bought can be held back for its pool', async () => {
  const wallet = await walletWith(network, 100_000, 50_000)
  const token = makeToken(network.main, identityAddressOf(wallet), { amt: 20 })
  const seats = await reader('/api/arbiters')
  const pot = String(pick(seats, 'pot'))
  const arbiters = pick(seats, 'keys') as string[]
  const plan = [3, 3, 4, 10].map((amt, i) => ({ amt: String(amt), price: 400 - 100 * i }))
  const { cancel } = lockAddressFor(wallet)
  const notice = launchRecord({ token, sym: 'OLD', pot, arbiters, plan })
  const signed = await signRecord(signerOf(wallet.identityRootKey()), notice)
  const ladder = await payWithTokens(
    wallet,
    [
      ...plan.map((step) => ({ lockingScript: ladderStepScript(token, step, cancel, pot), satoshis: 1 })),
      { lockingScript: recordScript('morvik-assert', signed), satoshis: 0 },
    ],
    [{ outpoint: token }],
  )
  const order = { reader: hosts.fallbackReader, launch: ladder.txid }
  const putBack = useRequest(async (url, init) => {
    const answer = await fetch(url, init)
    if (!url.includes('/api/launch/')) return answer
    return Response.json({ ...((await answer.json()) as object), pot: toHex(network.main.lockOf(await stranger())) })
  })
  await expect(poolFromLadderFor(wallet, order).finally(putBack)).rejects.toThrow("not the coin's own pot")
  expect(await poolFromLadderFor(wallet, order)).toMatchObject({ amt: '6', steps: 2 })
  await expect(poolFromLadderFor(wallet, order)).rejects.toThrow('This coin already holds coins back for its pool.')
})
