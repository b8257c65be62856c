// Coins that are hard to find, on a local network.
import { PrivateKey } from '@bsv/sdk'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { BalanceRow } from '#chain/explorer/rows.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { inscriptionScriptHex } from '#chain/scripts/inscriptions/write.ts'
import { fromHex, utf8 } from '#common/bytes.ts'
import { shortenPauses } from '#common/clock.ts'
import { listIn, pick } from '#common/json.ts'
import { useRequest } from '#common/request.ts'
import type { Network } from '../../../../network/open.ts'
import { coin, phraseWallet } from '../../holdings.testing.ts'
import { COIN_REREAD_MS, COIN_SWEEP_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import {
  fund,
  inWallet,
  onLedger,
  openChain,
  paidTo,
  stranger,
  twinOf,
  twoInOne,
  walletWith,
} from '../../payments/on-chain.testing.ts'
import { newPass } from '../pass.ts'
import { chooseAddresses } from './choose-addresses.ts'
import { takeCoins } from './take-coins.ts'

/**
 * All tests share this one local network, so coins and blocks from earlier tests stay on its
 * chain. Each test creates its own wallet, and its sums count only what that wallet was paid.
 */
let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
// Faults belong to the shared network and would outlast the test that set them, so each test
// starts with an explorer that answers normally.
beforeEach(() => network.fault('explorer', null))
// Several tests move the clock forward by minutes or hours. Without this, the next test would
// start in that future, and every age that is worked out from the clock would be wrong.
afterEach(() => void vi.useRealTimers())

const keyOf = (wallet: MasterWallet): Uint8Array => publicKeyOf(wallet.identityRootKey())
/**
 * The compressed form is needed because the scripts below push each key with a length byte of 33.
 */
const strangersKey = Uint8Array.from(new PrivateKey(11).toPublicKey().encode(true) as number[])

test('an explorer that suddenly lists nothing takes no coins away, and the user hears of it', async () => {
  const wallet = await walletWith(network, 50_000, 20_000)
  // With this lag of an hour the explorer knows nothing of coins that were paid a moment ago, so
  // it answers properly but with empty lists.
  network.fault('explorer', { lag: 3_600_000 })
  await wallet.refresh(undefined, undefined, { full: true })
  const { spendableSatoshis, refreshWarning } = wallet.state()
  expect([spendableSatoshis, refreshWarning]).toEqual([70_000, expect.stringContaining('lists none of them')])
  // The fault is still on here. 60,000 is more than either coin holds, so the payment only
  // succeeds if both coins, 50,000 and 20,000, really stayed usable and not just visible in the
  // total.
  await wallet.send({ to: await stranger(), satoshis: 60_000 })

  // When another device has spent everything, the money is really gone.
  network.fault('explorer', null)
  // This is the opposite case: the lists are empty again, but now because the coins are spent. The
  // wallet has to tell the two apart, and must not warn this time.
  const other = await walletWith(network, 30_000)
  const twin = twinOf(other)
  await twin.send({ to: await stranger(), sweep: true })
  await other.refresh(undefined, undefined, { full: true })
  expect(other.state()).toMatchObject({ spendableSatoshis: 0, refreshWarning: null })
})

test('an explorer that leaves out the coins of one address takes none of them away, unless they are spent', async () => {
  const { wallet, asked } = await twoInOne(network)
  const address = wallet.utxos.find(({ sourceId }) => sourceId === asked)?.address ?? ''
  // Coins can be asked for by address or by script. A script request does not contain the address,
  // so all script requests are answered with an empty list; otherwise the coins could be found by
  // that way round.
  const isLeftOut = (url: string) => /unspent/.test(url) && (url.includes(address) || url.includes('/script/'))
  const readLeftOut = async () => {
    // The empty list is a valid answer, not an error, so the wallet cannot simply treat the
    // request as failed. `finally(end)` puts the normal requests back even if the refresh throws.
    const end = useRequest(async (url, init) => (isLeftOut(url) ? new Response('[]') : fetch(url, init)))
    await wallet.refresh(undefined, undefined, { full: true }).finally(end)
    return wallet.state().spendableSatoshis
  }
  expect(await readLeftOut()).toBe(200_000)
  // The same faulty lists are used before and after this payment, so the fall from 200,000 to
  // 100,000 can only come from the wallet finding out that the coins were spent.
  await twinOf(wallet).send({ to: await stranger(), sweep: true })
  expect(await readLeftOut()).toBe(100_000)
})

test('money that waits for a block stays in sight while the explorer cannot list its address', async () => {
  const wallet = await walletWith(network)
  network.main.pay((await wallet.receiveAddress()).address, 50_000)
  await wallet.refresh()
  // The error arrives with status 200, so only the body shows that there is no list. Reading it as
  // an empty list would remove the 50,000.
  const end = useRequest(async (url, init) =>
    url.includes('/unspent') ? Response.json({ error: 'timed out' }) : fetch(url, init),
  )
  await wallet.refresh(undefined, undefined, { full: true }).finally(end)
  expect(wallet.state().totalSatoshis).toBe(50_000)
})

test('money stays in the wallet if the explorer does not know its latest coins and the indexer is silent', async () => {
  const wallet = await walletWith(network, 50_000, 20_000)
  // These 5,000 are on the chain, but the lists below leave them out. The expected total is
  // therefore 50,000 + 20,000 = 70,000, not 75,000.
  network.main.pay((await wallet.receiveAddress()).address, 5_000)
  const [old] = wallet.utxos
  const isListed = (row: unknown) => pick(row, 'tx_hash') === old?.txid
  // Three sources fail together: the indexer is down, single transactions are unknown, and the
  // lists hold only the coins of one old transaction. The other old coin is then missing with
  // nothing to say that it was spent, so it has to stay.
  const end = useRequest(async (url, init) => {
    if (url.includes('ordinals')) return new Response('', { status: 503 })
    if (url.includes('/tx/hash/')) return new Response('', { status: 404 })
    const answer = await fetch(url, init)
    if (!url.includes('/unspent')) return answer
    const list = await answer.json()
    return Response.json({ ...list, result: listIn(pick(list, 'result')).filter(isListed) })
  })
  await wallet.refresh(undefined, undefined, { full: true }).finally(end)
  expect(wallet.state().totalSatoshis).toBe(70_000)
})

/**
 * Makes the explorer list only the coins of these transactions, and the indexer fail, until the returned function is
 * called.
 */
const listOnly = (isListed: (txid: unknown) => boolean) => {
  // Only the rows are filtered. The rest of each answer is passed on as it came, and requests
  // other than those for unspent coins stay as they are, so the balances still include the coins
  // that the lists leave out.
  const listed = (rows: unknown) => listIn(rows).filter((row) => isListed(pick(row, 'tx_hash')))
  return useRequest(async (url, init) => {
    if (url.includes('ordinals')) return new Response('', { status: 503 })
    const answer = await fetch(url, init)
    if (!url.includes('/unspent')) return answer
    const list = await answer.json()
    return Response.json({ ...list, result: listed(pick(list, 'result')) })
  })
}

test('money that is missing from every list when it comes shows by itself some minutes later', async () => {
  const wallet = await walletWith(network, 50_000)
  // The payment is mined before the read, so the balance reports 120,000 while the lists only
  // account for 50,000.
  const { txid } = network.main.pay((await wallet.receiveAddress()).address, 70_000)
  network.main.mine()
  const end = listOnly((one) => one !== txid)
  await wallet.refresh().finally(end)
  expect(wallet.state().totalSatoshis).toBe(50_000)
  await wallet.peek()
  // The false result matters as much as the true one below: it shows that nothing new is seen at
  // this moment, so the later true comes from the time that has passed.
  expect(await wallet.peek()).toBe(false)
  // Only `Date` is replaced. Real timers keep running, since requests to the local network would
  // hang if timeouts stood still as well.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 4 * 60_000 })
  expect(await wallet.peek()).toBe(true)
  await wallet.refresh(undefined, undefined, { background: true })
  expect(wallet.state().totalSatoshis).toBe(120_000)
})

test('if the lists leave out many coins, only those that another phone has spent leave the wallet', async () => {
  // These five add up to 350,000, just enough for the payment of 349,000 and its fee. The coins of
  // 30,000, 29,000 and 5,000 are not needed for it.
  const spent = [90_000, 80_000, 70_000, 60_000, 50_000]
  const wallet = await walletWith(network, ...spent, 30_000, 29_000, 5_000)
  await twinOf(wallet).send({ to: await stranger(), satoshis: 349_000 })
  const smallest = wallet.utxos.find(({ satoshis }) => satoshis === 5_000)
  // Seven of the eight coins are now missing from the lists, but only five are spent. The wallet
  // has to check each one: 414,000 - 350,000 leaves 64,000.
  const end = listOnly((txid) => txid === smallest?.txid)
  await wallet.refresh(undefined, undefined, { full: true }).finally(end)
  expect(wallet.state().totalSatoshis).toBe(64_000)
})

test('money that the explorer has already listed stays in the wallet if a later answer is a block behind', async () => {
  const wallet = await walletWith(network, 100_000)
  await fund(network, wallet, 50_000)
  // The explorer falls 15 minutes back, to before both payments. Having listed the coins once has
  // to outweigh a later answer that lacks them.
  network.fault('explorer', { lag: 15 * 60_000 })
  await wallet.refresh(undefined, undefined, { full: true })
  expect(wallet.state().spendableSatoshis).toBe(150_000)
})

test('change stays in sight hours later, though the explorer calls its address empty', async () => {
  const wallet = await walletWith(network, 100_000)
  const { fee } = await wallet.send({ to: await stranger(), satoshis: 20_000 })
  // Twelve hours is long enough that the change no longer counts as fresh, so it has to be kept
  // for another reason than its age.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 12 * 3_600_000 })
  const { woc } = wallet
  // Rows without a balance count as 0, and `failed` is empty, so this is a full answer that says
  // the address is empty. It is not the same as an explorer that stays silent.
  woc.balancesEach = async (addresses) => ({ rows: addresses.map((address) => ({ address })), failed: [], error: '' })
  woc.pendingBalances = async () => []
  await wallet.refresh()
  expect(wallet.state().totalSatoshis).toBe(80_000 - fee)
})

test.each([404, 503])(
  'new money shows after another phone has spent the old, even if the explorer answers %i when asked about that',
  async (status) => {
    // The old coin of 100,000 is spent by the twin, and the wallet has not heard of it. The right
    // total is the new 50,000 alone; 150,000 would mean that the spent coin was kept.
    const wallet = await walletWith(network, 100_000)
    const { address } = await wallet.receiveAddress()
    await twinOf(wallet).send({ to: await stranger(), sweep: true })
    network.main.pay(address, 50_000)
    network.main.mine()
    // Only the question of what spent a coin is refused. Balances and lists still work, so the
    // wallet has to settle the matter from those.
    network.fault('explorer', { refuse: { status }, only: '/spent' })
    await wallet.refresh(undefined, undefined, { full: true })
    expect(wallet.state()).toMatchObject({ totalSatoshis: 50_000, refreshWarning: null })
  },
)

test('while nobody can say what another phone has spent, new money shows, and the wallet asks again by itself', async () => {
  const wallet = await walletWith(network, 100_000)
  const { address } = await wallet.receiveAddress()
  await twinOf(wallet).send({ to: await stranger(), sweep: true })
  network.main.pay(address, 50_000)
  network.main.mine()
  // Both sources that could tell of the spending are silent here, unlike in the test before, where
  // the indexer still answers.
  const isSilent = (url: string) => /\/spent$|ordinals/.test(url)
  const end = useRequest(async (url, init) => (isSilent(url) ? new Response('', { status: 503 }) : fetch(url, init)))
  await wallet.refresh(undefined, undefined, { full: true }).finally(end)
  // Without proof, the old coin stays beside the new one. `sort()` compares numbers as text, which
  // is why 100,000 comes before 50,000 in the expected list.
  expect(wallet.utxos.map(({ satoshis }) => satoshis).sort()).toEqual([100_000, 50_000])
  await wallet.peek()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10 * 60_000 })
  // By now the requests work again, but nothing new has happened on the chain. The peek has to
  // return true because a question was left open, and the read that follows removes the 100,000.
  expect(await wallet.peek()).toBe(true)
  await wallet.refresh(undefined, undefined, { background: true })
  expect(wallet.state().totalSatoshis).toBe(50_000)
})

test('money is found among so many tiny coins that their list cannot be read to its end', async () => {
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  network.main.pay(address, 3_000_000)
  network.main.pay(Array.from({ length: 60 }, () => ({ script: network.main.lockOf(address), satoshis: 2 })))
  network.main.mine()
  // This row is served as the only one on every page. It carries a next-page token each time, so
  // whoever follows the pages never reaches an end.
  const first = { tx_hash: 'ab'.repeat(32), tx_pos: 0, value: 2, height: 1, isSpentInMempoolTx: false }
  const end = useRequest(async (url, init) => {
    if (!/\/unspent/.test(url) || !url.includes('/explorer/')) return fetch(url, init)
    // The other ways to list coins answer 404, which leaves the endless list as the explorer's
    // only one.
    return /addresses|script/.test(url)
      ? new Response(null, { status: 404 })
      : Response.json({ result: [first], nextPageToken: '1' })
  })
  await wallet.refresh(undefined, undefined, { full: true }).finally(end)
  // The test does not say how many of the 60 tiny coins are found. It only requires that the two
  // that matter, 3,000,000 and 50,000, are among the coins.
  expect(wallet.utxos.map(({ satoshis }) => satoshis)).toEqual(expect.arrayContaining([3_000_000, 50_000]))
})

test('payments still work if the explorer lists a coin that does not exist', async () => {
  const wallet = await walletWith(network, 30_000, 25_000)
  // The wallet cannot know from the list that this transaction does not exist, so the total first
  // includes it: 30,000 + 25,000 + 500,000 = 555,000.
  const unreal = { tx_hash: 'ab'.repeat(32), tx_pos: 0, value: 500_000, height: 1 }
  const end = useRequest(async (url, init) => {
    const answer = await fetch(url, init)
    if (!url.endsWith('/unspent/all')) return answer
    const list = await answer.json()
    return Response.json({ ...list, result: [...listIn(pick(list, 'result')), unreal] })
  })
  await wallet.refresh(undefined, undefined, { full: true }).finally(end)
  expect(wallet.state().totalSatoshis).toBe(555_000)
  const to = await stranger()
  shortenPauses(0)
  // The real coins hold 55,000, enough for 45,000 and a fee. The payment has to get through
  // without the unreal coin, even if that one is tried first.
  await wallet.send({ to, satoshis: 45_000 })
  expect(paidTo(network, to)).toBe(45_000)
  // Less than 10,000 of real money is left, so 100,000 cannot be paid, and the user has to get a
  // message that helps. The pauses are set back once this attempt is over, as the setting would
  // also affect later tests.
  const tooMuch = wallet.send({ to, satoshis: 100_000 }).finally(() => shortenPauses(1))
  await expect(tooMuch).rejects.toThrow('or send less')
})

test('a coin locked to a bare key is found and can pay', async () => {
  const wallet = await walletWith(network, 5_000)
  // The script is a push of 33 bytes, the key itself, and the signature check. It contains no
  // address, so a search by address alone may not find it.
  const script = Uint8Array.of(33, ...keyOf(wallet), 0xac)
  network.main.pay([{ script, satoshis: 80_000 }])
  await wallet.refresh()
  expect(wallet.utxos.find(({ satoshis }) => satoshis === 80_000)).toMatchObject({ form: 'p2pk', standard: true })
  expect(wallet.state()).toMatchObject({ spendableSatoshis: 85_000, shortfall: [] })
})

test('new money is found at an address that also has a few satoshis locked to its bare key', async () => {
  const wallet = await walletWith(network, 5_000)
  const script = Uint8Array.of(33, ...keyOf(wallet), 0xac)
  network.main.pay([
    { script, satoshis: 1_100 },
    { script, satoshis: 5 },
  ])
  network.main.mine()
  await wallet.refresh()
  // The payment spends the larger coin. After that, too little is missing from the balance to search for the smaller
  // one.
  const { fee } = await wallet.send({ to: await stranger(), satoshis: 600 })
  network.main.mine()
  await fund(network, wallet, 500_000)
  expect(wallet.state()).toMatchObject({ totalSatoshis: 505_505 - fee, refreshWarning: null })
})

test('money is found at an address with a coin locked to its bare key, even if more comes during the read', async () => {
  const wallet = await walletWith(network, 5_000)
  const [{ address = '' } = {}] = wallet.utxos
  network.main.pay([{ script: Uint8Array.of(33, ...keyOf(wallet), 0xac), satoshis: 2_000 }])
  network.main.mine()
  await wallet.refresh()
  network.main.pay(address, 10_000)
  const { woc } = wallet
  const balancesEach = woc.balancesEach.bind(woc)
  // The payment of 1,500 comes after the balances are fetched but before the coins are listed, so
  // the lists may hold more than the balance accounts for.
  woc.balancesEach = async (...asked) => {
    const answer = await balancesEach(...asked)
    network.main.pay(address, 1_500)
    return answer
  }
  await wallet.refresh(undefined, undefined, { full: true })
  expect(wallet.state().refreshWarning).toBeNull()
  // 5,000 + 2,000 + 10,000 = 17,000 must be there. The 1,500 that came during the read may or may
  // not be counted yet, so no exact total is required.
  expect(wallet.state().totalSatoshis).toBeGreaterThanOrEqual(17_000)
})

test('new money is found at an address where a page has handed in a piece', async () => {
  const wallet = await walletWith(network, 5_000)
  const [{ address = '' } = {}] = wallet.utxos
  const script = fromHex(inscriptionScriptHex(address, 'text/plain', utf8('hi')))
  // The 1,100 satoshis carry an inscription and do not count as money, so the total below is 5,000
  // + 500,000 = 505,000.
  const { txid } = network.main.pay([{ script, satoshis: 1_100 }])
  await wallet.registerOutputIfOurs(await wallet.woc.rawTx(txid), 0)
  network.main.pay(address, 500_000)
  network.main.mine()
  await wallet.refresh()
  expect(wallet.state()).toMatchObject({ totalSatoshis: 505_000, refreshWarning: null })
})

test('coins under a lock shared with others are shown apart and never spent as money', async () => {
  const wallet = await walletWith(network, 5_000)
  const keys = [keyOf(wallet), strangersKey].flatMap((key) => [33, ...key])
  // This is a lock that needs one of two signatures. The wallet could spend the coin alone, but so
  // could the other key's owner, so it must not appear in the total.
  const script = Uint8Array.of(0x51, ...keys, 0x52, 0xae)
  network.main.pay([{ script, satoshis: 60_000 }])
  // The second read starts with the coin already known. It must give the same result, neither
  // listing it twice nor moving it into the money.
  for (let i = 0; i < 2; i++) {
    await wallet.refresh()
    expect(wallet.state()).toMatchObject({ totalSatoshis: 5_000, shortfall: [] })
    expect(wallet.state().held).toMatchObject([{ sats: 60_000, coins: 1, m: 1, n: 2, mine: 1 }])
  }
})

test('no coins are reported as missing if the balance is older than the list of coins', async () => {
  const wallet = await walletWith(network, 5_000)
  const { woc } = wallet
  const balancesEach = woc.balancesEach.bind(woc)
  woc.balancesEach = async (...asked) => {
    const answer = await balancesEach(...asked)
    const old = ({ address, balance }: BalanceRow): BalanceRow => {
      // An address with 5,000 is reported with 14,000. For an empty one, the -9,000 and the +9,000
      // cancel out, so it still reports 0 and does not start to look funded.
      const confirmed = balance?.confirmed || -9_000
      return { address, balance: { ...balance, confirmed: confirmed + 9_000 } }
    }
    return { ...answer, rows: answer.rows.map(old) }
  }
  await wallet.refresh(undefined, undefined, { full: true })
  expect(wallet.state()).toMatchObject({ totalSatoshis: 5_000, shortfall: [] })
  expect(wallet.state().balances).toMatchObject([{ confirmed: 5_000, mismatched: false }])
})

test('a payment that is made while the balances are read does not make the total too large', async () => {
  const wallet = await walletWith(network, 50_000)
  network.main.pay((await wallet.receiveAddress()).address, 5_000)
  const { woc } = wallet
  const balancesEach = woc.balancesEach.bind(woc)
  let fee = 0
  woc.balancesEach = async (...asked) => {
    const answer = await balancesEach(...asked)
    // The balances were fetched just before, so they don't know of this payment. `||=` sends it on
    // the first call only; later calls find a fee that is no longer 0.
    fee ||= (await wallet.send({ to: await stranger(), satoshis: 10_000 })).fee
    return answer
  }
  const totals = new Set<number>()
  await wallet.refresh(undefined, undefined, { onUpdate: () => void totals.add(wallet.state().totalSatoshis) })
  // The set holds each total that was shown during the read. A single value, 50,000 + 5,000 -
  // 10,000 - fee, means that no wrong total appeared even for a moment.
  expect([...totals]).toEqual([45_000 - fee])
})

/**
 * Reads the wallet, and returns the totals that the user sees on the way. `how` changes the balances that the explorer
 * reports.
 */
async function totalsShown(wallet: MasterWallet, how: (row: BalanceRow) => BalanceRow = (row) => row) {
  const { woc } = wallet
  const balancesEach = woc.balancesEach.bind(woc)
  woc.balancesEach = async (...asked) => {
    const answer = await balancesEach(...asked)
    return { ...answer, rows: answer.rows.map(how) }
  }
  // A set keeps its values in the order in which they first came, so the result shows the sequence
  // of totals. A total that returns after another one is not listed again.
  const totals = new Set<number>()
  const look = () => void totals.add(wallet.state().totalSatoshis)
  await wallet.refresh(undefined, undefined, { full: true, onUpdate: look })
  look()
  woc.balancesEach = balancesEach
  return [...totals]
}

test('money whose coins cannot be listed does not come and go with each read', async () => {
  const wallet = await walletWith(network, 100_000)
  network.main.pay((await wallet.receiveAddress()).address, 50_000)
  network.fault('explorer', { drop: true, only: '/unspent' })
  // The first read shows the 50,000 as soon as the balance reports it, then drops it because the
  // coins cannot be listed. The next read must not repeat this, so it shows 100,000 throughout.
  expect(await totalsShown(wallet)).toEqual([150_000, 100_000])
  expect(await totalsShown(wallet)).toEqual([100_000])
  network.fault('explorer', null)
  expect(await totalsShown(wallet)).toEqual([150_000])
})

test('no balance is shown too large, not even before its coins are listed', async () => {
  const wallet = await walletWith(network)
  const { address } = await wallet.receiveAddress()
  for (let coins = 0; coins < 25; coins++) network.main.pay(address, 4_000)
  network.main.mine()
  // The same money is reported as confirmed and as unconfirmed, 200,000 in all, as if a block had
  // come between the two questions. The 25 coins of 4,000 only make 100,000.
  const asTwice = (row: BalanceRow): BalanceRow => {
    const confirmed = row.balance?.confirmed ?? 0
    return { ...row, balance: { confirmed, unconfirmed: confirmed } }
  }
  expect(await totalsShown(wallet, asTwice), 'a block between the two questions').toEqual([100_000])

  const keys = [keyOf(wallet), strangersKey].flatMap((key) => [33, ...key])
  network.main.pay([{ script: Uint8Array.of(0x51, ...keys, 0x52, 0xae), satoshis: 400_000 }])
  // The first pass meets the 400,000 as unknown new money, the second as a coin it has seen. It
  // must not show up in the total either time.
  for (const when of ['first', 'again'])
    expect(await totalsShown(wallet), `money under a shared lock, seen ${when}`).toEqual([100_000])

  const payer = await walletWith(network, 50_000, 50_000)
  const { fee } = await payer.send({ to: await stranger(), satoshis: 40_000 })
  const { address: paidFrom } = await payer.receiveAddress()
  // The balance is put back to what it was before the payment. Coins that the wallet has just
  // spent must not return as new money, so the total stays at 100,000 - 40,000 - fee.
  const asBefore = (row: BalanceRow): BalanceRow =>
    row.address === paidFrom ? { ...row, balance: { confirmed: 100_000, unconfirmed: 0 } } : row
  expect(await totalsShown(payer, asBefore), 'an explorer that has not heard of a payment').toEqual([60_000 - fee])
})

test('the coins of a busy address are worked out from its latest transactions, without reading the whole list', async () => {
  const wallet = await walletWith(network, 5_000)
  const { address } = await wallet.receiveAddress()
  const lock = network.main.lockOf(address)
  // One transaction pays all 1,200 coins, with amounts from 2,000 to 3,199. No two are equal, so a
  // mixed-up coin would show in the comparison with the ledger.
  network.main.pay(Array.from({ length: 1_200 }, (_, i) => ({ script: lock, satoshis: 2_000 + i })))
  await fund(network, wallet, 30_000)
  await fund(network, wallet, 40_000)

  const twin = twinOf(wallet)
  // The twin spends coins that this wallet still has loaded. The wallet has to learn of it from
  // the inputs of the latest transactions, just as it finds the new 50,000 in their outputs.
  await twin.send({ to: await stranger(), satoshis: 35_000 })
  const asked: string[] = []
  const putBack = useRequest((url, init) => {
    asked.push(url)
    return fetch(url, init)
  })
  network.main.pay(address, 50_000)
  network.main.mine()
  await wallet.refresh()
  putBack()
  expect(wallet.lastRefreshReport?.where.byChange).toBe('1-10')
  // Together with the report above, this proves that the shortcut was used: the result is right
  // although no list of unspent coins was requested.
  expect(asked.filter((url) => url.includes('/unspent'))).toEqual([])
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))

  // The newest block is replaced, so heights from the earlier read may no longer hold. This is the
  // case for which `coinsByChange` makes a second try from a lower height. Here only the coins are
  // compared, not the way they were found.
  network.main.reorganise(1)
  network.main.mine()
  network.main.pay(address, 60_000)
  network.main.mine()
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('money at addresses that another device gave out is found when this device gives out its own', async () => {
  const wallet = await walletWith(network, 5_000)
  const other = twinOf(wallet)
  // With a fixed address, both devices would give out the same one. This setting makes them move
  // on to new addresses, so the other device gets seven payments ahead of this one.
  for (const one of [wallet, other]) one.updateSettings({ fixedReceiveAddress: false })
  for (let paid = 0; paid < 7; paid++) await fund(network, other, 7_000)
  for (let paid = 0; paid < 2; paid++) await fund(network, wallet, 8_000)
  expect(wallet.state().totalSatoshis).toBe(5_000 + 7 * 7_000 + 2 * 8_000)
})

test('reading one wallet again leaves the others as they are, and a coin that two of them share is listed once', async () => {
  const wallet = await walletWith(network, 5_000, 6_000)
  const phrase = wallet.sources[0]?.secret
  // The second wallet has the same phrase and therefore the same addresses, so each coin belongs
  // to both. The list must still hold two coins, not four.
  const { source: again } = await wallet.createNativeWallet('The same again', phrase)
  const before = inWallet(wallet)
  await wallet.refresh(undefined, [again.id])
  expect(inWallet(wallet)).toEqual(before)
  expect(wallet.utxos).toHaveLength(2)

  // This id stands for a wallet that was removed in the meantime, or has no address yet.
  await wallet.refresh(undefined, ['nobody'])
  expect(inWallet(wallet)).toEqual(before)
})

test('at an address where coins were missing, a new coin counts unless it is known to be spent', async () => {
  const wallet = await walletWith(network, 5_000)
  const { address } = await wallet.receiveAddress()
  const { txid } = network.main.pay(address, 9_000)
  const press = async (spentBy: typeof wallet.woc.spentBy) => {
    // The address is marked as short before each read, since the read itself may change that mark.
    // Both cases then start alike and differ only in what `spentBy` answers.
    wallet.shortAt = [address]
    wallet.woc.spentBy = spentBy
    await wallet.refresh(undefined, undefined, { full: true, coins: 'moved' })
    return wallet.utxos.map(({ satoshis }) => satoshis).sort()
  }
  expect(await press(async () => ({ txid, vin: 0, status: 'unconfirmed' }))).toEqual([5_000])
  // A failed question proves nothing, so the new 9,000 are counted here. Only the clear answer in
  // the case above keeps them out.
  expect(await press(async () => Promise.reject(new Error('no answer')))).toEqual([5_000, 9_000])
})

test('the coins of clicks that the miners lost come back after half an hour', async () => {
  const wallet = await walletWith(network, 90_000)
  const { txids } = await wallet.clicks('word', 3)
  for (const txid of txids) network.main.drop(txid)
  network.main.mine()
  // After ten minutes the wallet still trusts its own payments and leaves out the three coins they
  // spent, although the ledger has them again. Another 21 minutes make 31, just past the half
  // hour.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10 * 60_000 })
  await wallet.refresh()
  expect(wallet.utxos).toHaveLength(Object.keys(onLedger(network, wallet)).length - 3)
  vi.setSystemTime(Date.now() + 21 * 60_000)
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a late answer does not replace the coins of a newer read', async () => {
  const { wallet } = await phraseWallet()
  const [address = ''] = wallet.allAddresses()
  // The order of these two lines is the point: the pass created first is the older one. Its coins
  // are handed in last, as with a slow answer, and must be ignored.
  const older = newPass(wallet, undefined, undefined, {})
  const newer = newPass(wallet, undefined, undefined, {})
  takeCoins(wallet, [coin(2, { address })], [address], newer, true)
  takeCoins(wallet, [coin(1, { address })], [address], older, false)
  expect(wallet.utxos).toEqual([coin(2, { address })])
})

test('addresses whose balance stays the same are read again after a while, a few at a time, the oldest first', async () => {
  const { wallet } = await phraseWallet()
  await wallet.createNativeWallet('Second')
  const addresses = wallet.allAddresses().slice(0, COIN_SWEEP_MAX + 2)
  const pass = newPass(wallet, undefined, undefined, {})
  const balance = { confirmed: 500, unconfirmed: 0 }
  for (const [i, address] of addresses.entries()) {
    wallet.reported.set(address, balance)
    // The first address has an age of exactly `COIN_REREAD_MS`, which is not yet over the limit;
    // each further one is a millisecond older. That makes `COIN_SWEEP_MAX` + 1 addresses due, one
    // more than a read takes.
    wallet.coinScans.set(address, { ...balance, at: pass.started - COIN_REREAD_MS - i, assetsAt: 1 })
  }
  const choose = () => {
    const seen = { addresses, funded: new Set(addresses), blind: false, pending: new Map(), toCome: new Map() }
    return chooseAddresses(wallet, pass, seen).toRead
  }
  // The first address was read just recently enough. The second is due, but one read only takes a certain number, the
  // oldest first.
  expect(choose().sort()).toEqual(addresses.slice(2).sort())
  const [first = ''] = addresses
  // Something touched the address after its last scan, so it no longer counts as unchanged. It is
  // read at once, outside the limit for addresses that are merely old.
  wallet.touched.set(first, pass.started)
  expect(choose()).toContain(first)
})
