// The real engine, with the chain of a local network.
import { P2PKH, PrivateKey, Transaction } from '@bsv/sdk'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { privateKeyForPath } from '#chain/keys/key-material.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import type { Coin } from '#common/types/wallet.ts'
import { inscribe } from '../../../../network/assets.ts'
import { type Network, openNetwork } from '../../../../network/open.ts'
import { MasterWallet } from '../../master-wallet.ts'

const before = { ...hosts }
const SECOND = 1_000
const MINUTE = 60 * SECOND

/**
 * One chain serves all tests here, and what is paid in one stays on it. Tests therefore make their
 * own wallets.
 */
let network: Network
let putBack: () => void
/** Every request: path and body. */
let asked: { path: string; body: string }[]

beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(async () => {
  setHosts(before)
  await network.close()
})
beforeEach(() => {
  network.fault('explorer', null)
  asked = []
  // Paths are kept without the explorer's base, so tests can match them from the start. A test
  // that sets its own handler bypasses this one, and `asked` stays as it was.
  putBack = useRequest((url, init) => {
    asked.push({ path: new URL(url).pathname.replace('/explorer/v1/bsv/main', ''), body: String(init?.body ?? '') })
    return fetch(url, init)
  })
  // Only the date is faked: requests take as long as they take.
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: Date.now() })
})
afterEach(() => {
  // Tests that set their own handler ignore the function they get back, so this call is their
  // clean-up too.
  putBack()
  vi.useRealTimers()
})

/** A new wallet that has been read once, and its address. */
async function openedWallet() {
  const wallet = new MasterWallet(null)
  await wallet.createNativeWallet()
  await wallet.refresh()
  const { address } = await wallet.receiveAddress()
  return { wallet, address }
}

/**
 * Moves the date alone. Timers are real, so nothing that waits for one is woken by this; only code
 * that compares times sees a difference.
 */
const pass = (ms: number) => vi.setSystemTime(Date.now() + ms)
const total = (wallet: MasterWallet) => wallet.state().totalSatoshis

/** Signs a transaction that spends a coin, as another device with the same phrase would. */
async function spendElsewhere(wallet: MasterWallet, coin: Coin, to: string): Promise<Transaction> {
  // Works from the wallet's keys but tells the wallet nothing, so that it can learn of the
  // spending from the chain alone.
  const material = wallet.material.get(coin.sourceId)
  if (!material) throw new Error('no keys')
  const sourceTransaction = Transaction.fromHex(await wallet.woc.rawTx(coin.txid))
  const unlockingScriptTemplate = new P2PKH().unlock(new PrivateKey([...privateKeyForPath(material, coin.path)]))
  const transaction = new Transaction()
  transaction.addInput({ sourceTransaction, sourceOutputIndex: coin.vout, unlockingScriptTemplate })
  // The 100 satoshis held back are the fee: a coin of 30,000 comes out as 29,900.
  transaction.addOutput({ satoshis: coin.satoshis - 100, lockingScript: new P2PKH().lock(to) })
  await transaction.sign()
  return transaction
}

const stranger = new PrivateKey(5).toAddress()

test('what a wallet holds is unknown, not 0, until the chain has answered once', async () => {
  const restored = new MasterWallet(null)
  await restored.createNativeWallet()
  network.main.pay((await restored.receiveAddress()).address, 50_000)
  const [material] = restored.material.values()
  if (!material) throw new Error('no keys')
  // The fourth receiving address of the phrase, which the wallet has not handed out. Its 7,000
  // show up only if the read goes beyond the first address: 50,000 + 7,000 = 57,000.
  const further = new PrivateKey([...privateKeyForPath(material, "m/44'/236'/0'/0/3")]).toAddress()
  network.main.pay(further, 7_000)
  network.fault('explorer', { drop: true })
  await restored.refresh(undefined, undefined, { background: true })
  await restored.settled()
  expect(restored.state()).toMatchObject({ lastRefresh: 0, refreshWarning: expect.stringMatching(/^Could not read/) })
  // A look that gets no answer reports no change. The first one that is answered must report one,
  // although no earlier read has succeeded.
  expect(await restored.peek()).toBe(false)
  network.fault('explorer', null)
  expect(await restored.peek()).toBe(true)
  await restored.refresh(undefined, undefined, { background: true })
  await restored.settled()
  expect(restored.state()).toMatchObject({ totalSatoshis: 57_000, refreshWarning: null })
  expect(restored.lastRefresh).toBeGreaterThan(0)
})

test('the money of a restored wallet shows while the rest of its phrase is still searched', async () => {
  const restored = new MasterWallet(null)
  const { source } = await restored.createNativeWallet()
  network.main.pay((await restored.receiveAddress()).address, 50_000)
  let meanwhile = restored.state()
  // The search is swapped for one that notes what the user would see at the moment it begins. The
  // balance must be there by then, not merely at the end.
  restored.discover = async () => {
    meanwhile = restored.state()
    return []
  }
  await restored.refresh(undefined, [source.id])
  expect(meanwhile.totalSatoshis).toBe(50_000)
  expect(meanwhile.lastRefresh).toBeGreaterThan(0)
})

test('money that could not be read is still looked for after another wallet was read alone', async () => {
  const wallet = new MasterWallet(null)
  await wallet.createNativeWallet()
  network.main.pay((await wallet.receiveAddress()).address, 50_000)
  network.fault('explorer', { drop: true })
  await wallet.refresh(undefined, undefined, { background: true })
  await wallet.settled()
  network.fault('explorer', null)
  const { source } = await wallet.createNativeWallet('Other')
  // Reads the second, empty wallet alone while the first is still unread. A success here must not
  // count as a read of everything, so `lastRefresh` stays 0 and a look still reports a change.
  await wallet.refresh(undefined, [source.id])
  expect(wallet.lastRefresh).toBe(0)
  expect(await wallet.peek()).toBe(true)
  await wallet.refresh(undefined, undefined, { background: true })
  expect(total(wallet)).toBe(50_000)
  expect([wallet.lastRefresh > 0, await wallet.peek()]).toEqual([true, false])
})

test('money at an address that could not be read shows once the explorer answers again', async () => {
  const { wallet, address } = await openedWallet()
  const { source } = await wallet.createNativeWallet('Other')
  const other = (await wallet.receiveAddress(source.id)).address
  await wallet.refresh()
  await wallet.peek()
  for (const one of [address, other]) network.main.pay(one, 50_000)
  expect(await wallet.peek()).toBe(true)
  useRequest((url, init) => {
    // Balances asked for in batches still get through, as the body is not looked at unless the URL
    // says unspent. The wallet can thus learn that money has come to `other` but cannot list its
    // coins.
    if (url.includes(other) || (/unspent/.test(url) && String(init?.body ?? '').includes(other)))
      throw new Error('down')
    return fetch(url, init)
  })
  await wallet.refresh(undefined, undefined, { background: true })
  await wallet.settled()
  expect(total(wallet)).toBe(50_000)
  useRequest(fetch)
  pass(5 * MINUTE)
  // No money has moved since the last look. The change must be reported again, because the coins
  // behind it were not all read.
  expect(await wallet.peek()).toBe(true)
  await wallet.refresh(undefined, undefined, { background: true })
  expect(total(wallet)).toBe(100_000)
})

// The row is either missing or replaced by one with an error. In both cases the answer as a whole
// succeeds, so the gap has to be noticed by address.
test.each([
  ['leaves one address out of its answers', () => []],
  ['has an error for one address', (address: string) => [{ address, error: 'try later' }]],
])('all money is seen although the explorer %s', async (_what, told) => {
  const wallet = new MasterWallet(null)
  await wallet.createNativeWallet()
  const { source } = await wallet.createNativeWallet('Other')
  const { address: untold } = await wallet.receiveAddress()
  network.main.pay(untold, 50_000)
  useRequest(async (url, init) => {
    const answer = await fetch(url, init)
    if (!/addresses.*balance/.test(url)) return answer
    const rows: { address: string }[] = await answer.json()
    return Response.json(rows.flatMap((row) => (row.address === untold ? told(untold) : [row])))
  })
  await wallet.refresh(undefined, undefined, { background: true })
  await wallet.settled()
  expect(total(wallet)).toBe(50_000)
  // This money comes before the first check of the balances, which has no complete read to compare with.
  network.main.pay((await wallet.receiveAddress(source.id)).address, 7_000)
  expect(await wallet.peek()).toBe(true)
  await wallet.refresh(undefined, undefined, { background: true })
  await wallet.settled()
  expect(total(wallet)).toBe(57_000)
  // The batch answers still have their gap, yet the wallet comes to rest: the gap alone must not
  // count as a change at each look.
  expect(await wallet.peek()).toBe(false)
})

test('after a clock that was a year ahead is set right, new pieces and money are still found', async () => {
  const { wallet } = await openedWallet()
  const right = Date.now()
  pass(365 * 24 * 60 * MINUTE)
  // Leaves times a year in the future in the wallet. Once the clock is right, ages worked out from
  // them are negative, and a plain check for "older than" would fail for a year.
  await wallet.refresh(undefined, undefined, { full: true })
  vi.setSystemTime(right)
  await wallet.refresh()
  // Stands for a second device with the same phrase. The clone keeps the two from sharing objects,
  // so what the twin hands out is not noted in the first wallet.
  const twin = new MasterWallet(structuredClone(wallet.export()))
  network.main.pay((await twin.receiveAddress(undefined, { fresh: true })).address, 1_000)
  await twin.refresh()
  network.main.pay((await twin.receiveAddress(undefined, { fresh: true })).address, 5_000)
  const piece = inscribe(network.main, wallet.sources[0]?.keys[2]?.address ?? '')
  pass(7 * 60 * MINUTE)
  await wallet.refresh()
  // 1,000 + 5,000. The coin that carries the piece is not part of the total.
  expect(total(wallet)).toBe(6_000)
  expect(wallet.ordinals.map(({ outpoint }) => outpoint)).toEqual([piece])
})

test('a look notices new money, even if the explorer always fails for some addresses', async () => {
  const { wallet, address } = await openedWallet()
  for (let i = 0; i < 5; i++) await wallet.createNativeWallet(`Wallet ${i}`)
  await wallet.refresh()
  // Every request whose body names this address fails. The five extra wallets spread the addresses
  // over several requests, so the one with `address` can still succeed.
  const failing = wallet.hotAddresses().at(-1) ?? ''
  useRequest(async (url, init) =>
    String(init?.body ?? '').includes(failing) ? new Response('', { status: 500 }) : fetch(url, init),
  )
  network.main.pay(address, 50_000)
  expect(await wallet.peek()).toBe(true)
})

test('if the explorer does not answer, it is not asked again about each single address', async () => {
  const { wallet, address } = await openedWallet()
  network.main.pay(address, 50_000)
  await wallet.refresh()
  network.fault('explorer', { drop: true })
  asked = []
  await wallet.refresh(undefined, undefined, { background: true, full: true })
  expect(wallet.refreshWarning).toMatch(/^Could not read/)
  // A path with a single address and its unspent coins would mean one request per address, on top
  // of the batches that already failed.
  expect(asked.filter(({ path }) => /^\/address\/.*unspent/.test(path))).toEqual([])
  await wallet.settled()
  expect(total(wallet)).toBe(50_000)
})

test('money that came while the wallet was closed is found, though the chain was silent when it was opened', async () => {
  const { wallet, address } = await openedWallet()
  const opened = new MasterWallet(wallet.export())
  network.main.pay(address, 50_000)
  network.fault('explorer', { drop: true })
  await opened.refresh(undefined, undefined, { background: true, full: true })
  await opened.settled()
  network.fault('explorer', null)
  expect(await opened.peek()).toBe(true)
  await opened.refresh(undefined, undefined, { background: true })
  expect(total(opened)).toBe(50_000)
})

test('a look notices a payment, a read lists its coin, and the coin is gone once it is spent', async () => {
  const { wallet, address } = await openedWallet()
  expect(await wallet.peek()).toBe(false)
  network.main.pay(address, 50_000)
  expect(await wallet.peek()).toBe(true)
  await wallet.refresh(undefined, undefined, { background: true })
  expect(wallet.utxos).toMatchObject([{ address, satoshis: 50_000, unconfirmed: true, standard: true }])
  network.main.mine()
  await wallet.settled()
  // Mining moves the amount from unconfirmed to confirmed. The sum is still 50,000, so a look has
  // to compare the two parts separately.
  expect(await wallet.peek()).toBe(true)
  await wallet.refresh(undefined, undefined, { background: true })
  const [coin] = wallet.utxos
  expect(coin?.unconfirmed).toBeUndefined()
  expect(wallet.state()).toMatchObject({ totalSatoshis: 50_000, spendableSatoshis: 50_000, shortfall: [] })

  network.main.accept((await spendElsewhere(wallet, coin as Coin, stranger)).toHex())
  expect(await wallet.peek()).toBe(true)
  await wallet.refresh(undefined, undefined, { background: true })
  expect(wallet.utxos).toEqual([])
})

test('coins that the explorer stops listing for a while stay in the wallet', async () => {
  const { wallet, address } = await openedWallet()
  const { txid } = network.main.pay(address, 7_000)
  // With a lag of a minute, the explorer does not yet show the fresh payment. The same lag later
  // hides a coin the wallet already holds, and there the coin must stay.
  network.fault('explorer', { lag: MINUTE })
  await wallet.refresh()
  expect(total(wallet)).toBe(0)
  network.fault('explorer', null)
  await wallet.refresh()
  expect(total(wallet)).toBe(7_000)

  network.fault('explorer', { lag: MINUTE })
  await wallet.refresh()
  expect(total(wallet)).toBe(7_000)
  // This time the payment is really lost.
  network.fault('explorer', null)
  network.main.drop(txid)
  // A coin that is no longer listed is kept for a time; 21 minutes later that grace is over and it
  // goes.
  pass(21 * MINUTE)
  await wallet.refresh()
  expect(total(wallet)).toBe(0)
})

test('if the chain is reorganised, the wallet holds the coins of the new branch', async () => {
  const { wallet, address } = await openedWallet()
  network.main.pay(address, 30_000)
  network.main.mine()
  await wallet.refresh()
  const [coin] = wallet.utxos
  // Both spend the same coin, so a branch can hold only one of them. First `back` returns 29,900
  // to the wallet; after the reorganisation `theirs` stands in its place and nothing is left.
  const theirs = await spendElsewhere(wallet, coin as Coin, stranger)
  const back = await spendElsewhere(wallet, coin as Coin, address)
  network.main.accept(back.toHex())
  network.main.mine()
  await wallet.refresh()
  expect(wallet.utxos).toMatchObject([{ txid: back.id('hex'), satoshis: 29_900 }])

  network.main.reorganise(1, [theirs.toHex()])
  await wallet.refresh()
  expect(wallet.utxos).toEqual([])
})

test('a refused request is asked again, and an explorer that is away takes nothing from the wallet', async () => {
  const { wallet, address } = await openedWallet()
  network.main.pay(address, 9_000)
  // Refused once, so a single read has to ask again by itself. Further down no `times` is given,
  // and the fault lasts until it is lifted.
  network.fault('explorer', { refuse: { status: 429 }, times: 1 })
  await wallet.refresh()
  expect(total(wallet)).toBe(9_000)

  network.fault('explorer', { refuse: { status: 503 } })
  await wallet.refresh(undefined, undefined, { full: true, coins: 'moved' })
  expect(total(wallet)).toBe(9_000)
  expect(wallet.refreshWarning).toMatch(/^Could not read this wallet's coins from the chain \(WhatsOnChain 503/)
  expect(wallet.lastRefreshReport?.where.noBalances).toBe(true)
  network.fault('explorer', null)
  await wallet.refresh()
  expect(wallet.refreshWarning).toBeNull()
})

test('no request names a wallet kept apart together with another', async () => {
  const { wallet } = await openedWallet()
  await wallet.createNativeWallet('Other')
  const pocket = wallet.createPocket()
  // Three wallets with five coins of 20,000 each make 15 coins. The total counts ten of them,
  // 200,000, because the pocket is kept out of it.
  for (const { keys } of wallet.sources) for (const { address } of keys.slice(0, 5)) network.main.pay(address, 20_000)
  await wallet.peek()
  await wallet.refresh()
  expect(total(wallet)).toBe(200_000)
  expect(wallet.utxos).toHaveLength(15)

  // Maps addresses and transaction ids to their wallet, since a request can give away an owner by
  // either.
  const ownerOf = new Map<string, string>()
  for (const { id, keys } of wallet.sources) for (const { address } of keys) ownerOf.set(address, id)
  for (const { txid, sourceId } of wallet.utxos) ownerOf.set(txid, sourceId)
  const named = asked.map(({ path, body }) => [...ownerOf].filter(([name]) => (path + body).includes(name)))
  const apart = named.filter((owners) => owners.some(([, id]) => id === pocket.id))
  // Without requests for the pocket, the next check would pass on an empty list.
  expect(apart.length).toBeGreaterThan(3)
  expect(apart.flat().filter(([, id]) => id !== pocket.id)).toEqual([])
})

test('a read with nothing new asks for balances alone, each once, and leaves the lists as they are', async () => {
  const { wallet, address } = await openedWallet()
  for (let i = 0; i < 5; i++) await wallet.createNativeWallet(`Wallet ${i}`)
  network.main.pay(address, 50_000)
  network.main.mine()
  await wallet.refresh()
  await wallet.refresh()
  const { utxos } = wallet
  const hot = wallet.hotAddresses().length

  // Balances go out 20 addresses at a time, once for confirmed and once for unconfirmed: 41
  // addresses allow 2 * 3 = 6 requests. The second kind of read is measured against the hot
  // addresses instead of all.
  const kinds: [options: object, most: number][] = [
    [{ background: true }, 2 * Math.ceil(wallet.allAddresses().length / 20)],
    [{ full: true, coins: 'moved' }, 2 * Math.ceil(hot / 20)],
  ]
  for (const [options, most] of kinds) {
    // Stay below half a minute: after that, a person who presses the button also gets the assets read.
    pass(12 * SECOND)
    asked = []
    await wallet.refresh(undefined, undefined, options)
    await wallet.settled()
    const paths = new Set(asked.map(({ path }) => path))
    expect([...paths].sort()).toEqual(['/addresses/confirmed/balance', '/addresses/unconfirmed/balance'])
    expect(asked.length).toBeLessThanOrEqual(most)
    expect(new Set(asked.map(({ path, body }) => path + body)).size).toBe(asked.length)
    // The same array, not just equal contents: a read with nothing new must not replace the list.
    expect(wallet.utxos).toBe(utxos)
  }

  // The read uses the balances that were checked just before it.
  pass(20 * SECOND)
  await wallet.peek()
  asked = []
  await wallet.refresh(undefined, undefined, { background: true })
  await wallet.settled()
  expect(asked).toEqual([])
})
