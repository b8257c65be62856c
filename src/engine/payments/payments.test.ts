/*
 * Checks which coins may pay together, where change and fresh receive addresses land, which fee
 * rate applies, and how long spent coins stay hidden. The first three tests share a wallet set
 * with one coin per source; the others start from a single phrase wallet and set its fields or
 * replace its network calls to reach the state they need. The clock is frozen before each test, so
 * ages and expiries are exact and move only when a test advances the timers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest } from '#common/request.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import { coin, hold, phraseWallet } from '../holdings.testing.ts'
import type { MasterWallet } from '../master-wallet.ts'

const MINUTE = 60_000
const NOW = Date.UTC(2026, 0, 1)

beforeEach(() => void vi.useFakeTimers({ now: NOW }))
afterEach(() => void vi.useRealTimers())

/** Four wallets with one coin each: the one the user is on, another one, the posting pocket, and a Twetch account's. */
async function fourWallets() {
  const { wallet, id: own } = await phraseWallet()
  const add = async (label: string) => (await wallet.createNativeWallet(label)).source.id
  const ids = { own, other: await add('Other'), pocket: wallet.createPocket().id, twetch: await add('Twetch') }
  const account: KeyEntry = { address: 'account', path: 'm/0/0', templateId: 'twetch-nft', sourceId: ids.twetch }
  const twetch = wallet.sources.find(({ id }) => id === ids.twetch) as WalletSource
  // Turns a native wallet into a Twetch import. Its own keys stay, and the extra one owns the
  // address 'account', where coin 4 lies.
  Object.assign(twetch, { role: 'imported', origin: 'twetch', twetch: { userId: 5 }, keys: [...twetch.keys, account] })
  hold(wallet, {
    utxos: [
      coin(1, { sourceId: own }),
      coin(2, { sourceId: ids.other, satoshis: 12_000_000 }),
      coin(3, { sourceId: ids.pocket }),
      coin(4, { sourceId: ids.twetch, address: 'account' }),
    ],
  })
  return { wallet, ids }
}

type Ids = Awaited<ReturnType<typeof fourWallets>>['ids']
/**
 * Gives the names of the wallets whose coins are left to pay. Without `asked`, the wallet's own
 * settings decide.
 */
const paying = (wallet: MasterWallet, ids: Ids, asked?: (keyof Ids)[]) => {
  const names = new Map(Object.entries(ids).map(([name, id]) => [id, name]))
  const coins = wallet.notApart(
    wallet.utxos,
    asked?.map((name) => ids[name]),
  )
  return coins.map(({ sourceId }) => names.get(sourceId))
}

test('coins of a wallet kept apart or of a Twetch account never pay beside others', async () => {
  const { wallet, ids } = await fourWallets()
  expect(paying(wallet, ids)).toEqual(['own'])
  expect(paying(wallet, ids, ['pocket'])).toEqual(['pocket'])
  expect(paying(wallet, ids, ['twetch'])).toEqual(['own', 'other', 'twetch'])
  // Named together with an ordinary wallet, the pocket and the Twetch account both drop out.
  expect(paying(wallet, ids, ['own', 'pocket', 'twetch'])).toEqual(['own', 'other'])
  wallet.updateSettings({ spendFromAllWallets: true })
  expect(paying(wallet, ids)).toEqual(['own', 'other'])

  // This is coin 1 without its parent. Holding it for clicks takes away the only coin of `own`, so
  // just `other` can pay.
  const { parent: _, ...click } = { ...coin(1), parent: null }
  Object.assign(wallet, { clickCoins: [click], clickHeldUntil: NOW + MINUTE })
  expect(paying(wallet, ids)).toEqual(['other'])
  // The clock now equals `clickHeldUntil` exactly, and the hold must already be over.
  vi.advanceTimersByTime(MINUTE)
  expect(paying(wallet, ids)).toEqual(['own', 'other'])
})

test('if the money is not enough, the user is told what their other wallets hold, but only if that could help', async () => {
  const { wallet, ids } = await fourWallets()
  const choose = () => wallet.chooseCoins(wallet.notApart(wallet.utxos), { target: 50_000 })
  // 0.12001 BSV is 12,001,000 satoshis, which is 1,000 more than the coin of `other` alone.
  expect(choose).toThrow(
    /including the fee\. Only the wallet you're on pays: Quenrix\. Your other wallets hold 0\.12001 BSV;/,
  )
  hold(wallet, { utxos: wallet.utxos.filter(({ sourceId }) => sourceId === ids.own) })
  // With no coins elsewhere, the message must end after the fee; the `$` checks that no hint
  // follows.
  expect(choose).toThrow(/including the fee\.$/)
  const other = new Failure('refused', 'Not enough of something else')
  expect(wallet.othersCouldPay(other)).toBe(other)
})

test('change goes to the wallet that the user is on, but the pocket and a Twetch account keep theirs', async () => {
  const { wallet, ids } = await fourWallets()
  // `changeAddressFor` takes a list, so each coin is wrapped in one. The names rely on the order
  // of coins in `fourWallets`.
  const [own, other, pocket, twetch] = wallet.utxos.map((one) => [one])
  const home = async (coins = own, to?: string) => (await wallet.changeAddressFor(coins ?? [], to)).sourceId
  expect(await home(other)).toBe(ids.own)
  expect(await home(other, ids.other)).toBe(ids.other)
  expect(await home(pocket, ids.own)).toBe(ids.pocket)
  expect(await wallet.changeAddressFor(twetch ?? [])).toEqual({
    address: 'account',
    path: 'm/0/0',
    sourceId: ids.twetch,
  })
  // A wallet named explicitly wins over the Twetch account, but not over the pocket above.
  expect(await home(twetch, ids.own)).toBe(ids.own)
  // Without funnelling, change returns to the wallet that the coin came from.
  wallet.updateSettings({ funnelToNative: false })
  expect(await home(other)).toBe(ids.other)
})

test('a fresh address is the first one that was never used', async () => {
  const { wallet, id } = await phraseWallet()
  const first = await wallet.receiveAddress(id, { fresh: true })
  expect(first.path).toBe("m/44'/236'/0'/0/0")
  // The coin rules out index 0 without a lookup. The stub then reports a history for the first
  // address it is asked about, index 1, so index 2 is the answer.
  hold(wallet, { utxos: [coin(1, { address: first.address })] })
  const asked: string[][] = []
  wallet.woc.history = async (addresses) => {
    asked.push([...addresses])
    return addresses.map((address, i) => ({ address, history: i === 0 ? [{ tx_hash: 'used' }] : [] }))
  }
  expect((await wallet.receiveAddress(id, { fresh: true })).path).toBe("m/44'/236'/0'/0/2")
  // Candidates must be looked up in one batch, not one request per address.
  expect(asked).toHaveLength(1)
  expect(wallet.lookupKey(wallet.lastReceive ?? '')?.sourceId).toBe(id)
})

test('money at a fresh address is noticed soon, even if the app was closed in between', async () => {
  const { wallet, id } = await phraseWallet()
  wallet.woc.history = async (addresses) => addresses.map((address) => ({ address, history: [] }))
  for (let nth = 1; nth <= 4; nth++) {
    const { address } = await wallet.receiveAddress(id, { fresh: true })
    // Forgetting the last address stands for a restart: `hotAddresses` has to find it some other
    // way.
    wallet.lastReceive = null
    expect(wallet.hotAddresses()).toContain(address)
    // Paying the address makes it used, so the next round gets another one.
    hold(wallet, { utxos: [...wallet.utxos, coin(nth, { address })] })
  }
})

// The higher of the two rates wins, and a setting that is not a number is ignored.
test.each([
  [50, 100, 100],
  [Number.NaN, 100, 100],
  [500, 120, 500],
  [100, 250, 250],
])('a fee setting of %d under a policy of %d pays %d', async (feePerKb, policyFeePerKb, rate) => {
  const { wallet } = await phraseWallet()
  Object.assign(wallet.settings, { feePerKb })
  Object.assign(wallet, { policyFeePerKb })
  expect(wallet.feePerKb()).toBe(rate)
})

test('the miners are asked for their rate every ten minutes at most', async () => {
  const { wallet } = await phraseWallet()
  let asked = 0
  const stop = useRequest(async () => {
    asked++
    // One satoshi per 4 bytes is 250 per 1,000 bytes, the unit that the wallet works in.
    return Response.json({ policy: { miningFee: { satoshis: 1, bytes: 4 } } })
  })
  expect(await wallet.syncFeePolicy()).toBe(250)
  await wallet.syncFeePolicy()
  expect(asked).toBe(1)
  // A maximum age of 0 makes even the answer just received too old, so a second request goes out.
  await wallet.syncFeePolicy(0)
  expect(asked).toBe(2)
  stop()
})

test('coins that the wallet spent stay out of its lists for half an hour, or for a day if the chain took the payment', async () => {
  const { wallet } = await phraseWallet()
  const a = coin(1)
  const b = coin(2)
  const c = coin(3)
  const key = ({ txid }: typeof a) => `${txid}_0`
  wallet.spentByUs = new Map([
    [key(a), NOW - 29 * MINUTE],
    [key(b), NOW - 31 * MINUTE],
    [key(c), NOW - 31 * MINUTE],
  ])
  wallet.ourPays = new Map([
    ['t', { at: NOW - 60 * MINUTE, inputs: [key(c)], addrs: [], taken: NOW, mined: NOW, checks: 1 }],
  ])
  // `a` was spent 29 minutes ago and is still hidden. `b` and `c` are both past the half hour at
  // 31, but the payment that spent `c` was taken by the chain, so only `b` returns.
  expect(wallet.leaveOutSpent([a, b, c])).toEqual([b])
  vi.advanceTimersByTime(24 * 60 * MINUTE)
  const list = [a, b, c]
  // When nothing is left out, the same array comes back, not a copy.
  expect(wallet.leaveOutSpent(list)).toBe(list)
})
