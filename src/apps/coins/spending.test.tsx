// @vitest-environment happy-dom
// What the user is asked before money leaves, and what leaves then.
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { LaunchForm } from './launch/launch-form.tsx'
import { BuyListingButton } from './page/buy-listing.tsx'
import { PoolSharePanel } from './pools/pool-shares.tsx'
import { StartPoolPanel } from './pools/start-pool.tsx'
import type { CoinMarket } from './reading/records.ts'

/**
 * Has the form that `TOKEN_ID` demands: 64 hex digits, an underscore and a number.
 */
const token = `${'ab'.repeat(32)}_0`
const txid = 'ef'.repeat(32)
/** One dollar, in satoshis. */
const RATE = 1_000_000

/**
 * With two decimals, the pool's '5000' means 50 whole coins. The cast through `unknown` keeps the
 * compiler from checking the fields, so a change to `CoinMarket` shows no type error here.
 */
const market: CoinMarket = {
  coin: {
    token,
    symbol: 'TACO',
    name: 'Taco',
    decimals: 2,
    launchTxid: txid,
    supply: '100',
    creator: '',
  },
  route: 'pool',
  price: 100,
  marketCap: 1,
  liquidity: { kind: 'pool', sats: 1 },
  stats: { volume24h: 0, trades24h: 0, buys24h: 0, sells24h: 0, tradesAll: 0 },
  pool: { open: true, bsv: '1000000', coins: '5000' },
  ladder: { graduated: true, sold: 1, total: 1 },
  book: { asks: [] },
  trades: [],
  candles: [],
  frames: [],
  frame: '',
} as unknown as CoinMarket

/**
 * Set by `open`, and called after each test so that one test's answers don't reach the next.
 */
let putBack = () => {}
afterEach(() => {
  // Unmounts the components first, so that none is still on the page when the made-up answers are
  // taken away.
  cleanup()
  putBack()
})

/**
 * Sets up the wallet and the network; call it before rendering. `answer` gets the path from
 * `/api/` on, query included, and its null becomes a 404. A test can replace the signer, because
 * `wallet` is spread after it.
 */
function open(wallet: FacadeAnswers['wallet'], answer: (path: string) => object | null = () => null) {
  putBack = answerRequests(async (url) => {
    const said = answer(url.slice(url.indexOf('/api/')))
    return said ? Response.json(said) : new Response(null, { status: 404 })
  })
  return fakeFacade({ wallet: { signer: { ...IDENTITY, via: 'quenrix' }, ...wallet } })
}

/**
 * A name given as a string must match the button's whole name, so 'Buy' does not find 'Buy $TACO'.
 * Throws if no button matches, or more than one.
 */
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))
/**
 * Replaces the whole content of the field, so a second call does not add to the first text.
 */
const type = (name: string, text: string) => fireEvent.change(screen.getByLabelText(name), { target: { value: text } })
const noop = () => {}

test('a pool is started with exactly the amounts that were typed, after the user has agreed', async () => {
  const facade = open({ openPool: { txid } })
  // More than 2^53: a JavaScript number would lose the last digit.
  const held = 9_007_199_254_740_993n
  const onDone = vi.fn()
  render(<StartPoolPanel market={market} rate={RATE} held={held} onDone={onDone} tell={noop} isMaker />)
  expect(screen.getByLabelText<HTMLInputElement>('How many coins').value).toBe('90071992547409.93')
  // With a rate, the field takes dollars: 0.0009 × 1,000,000 makes 900 satoshis, which is under
  // the minimum of 1,000.
  type('How much BSV', '0.0009')
  press("Start $TACO's pool, locked")
  expect(await screen.findByText('Put in some of each: at least 1,000 sats and one coin.')).toBeTruthy()
  // The comma counts as a decimal point: 12.5 dollars × 1,000,000 are 12,500,000 satoshis, or
  // 0.125 BSV.
  type('How much BSV', '12,5')
  // Must become exactly 29 of the smallest unit. In floating point, 0.29 × 100 is 28.999…, which
  // would be cut down to 28.
  type('How many coins', '0.29')
  press("Start $TACO's pool, locked")
  expect(screen.getByText("Start $TACO's pool with $12.50 (0.125 BSV) and 0.29 $TACO, locked for good?")).toBeTruthy()
  press('Back')
  // A no leaves the wallet uncalled. The typed amounts stay in the form, as the next press asks
  // about them again.
  expect(facade.argsOf('wallet.openPool')).toEqual([])
  press("Start $TACO's pool, locked")
  press('Start the pool')
  await waitFor(() => expect(onDone).toHaveBeenCalledTimes(1))
  const order = { token, bsvSats: 12_500_000, coins: '29', lockShares: true }
  expect(facade.argsOf('wallet.openPool')).toEqual([[order]])
  // The button is gone, although the reader does not know the pool yet: money in a second pool would be lost.
  expect(screen.queryByRole('button', { name: /^Start/ })).toBeNull()
})

const holding = { shares: '1000', part: 0.001, bsv: '50000', coins: '700' }
/**
 * What the reader says about the pool. The second seat has no shares, so the panel must not offer
 * to take them out.
 */
const pool = {
  shares: { total: '1000000', locked: '1000' },
  position: {
    ...holding,
    seats: [
      { as: '#1', ...holding },
      { as: '#2', ...holding, shares: '0' },
    ],
  },
}

test('a share of a pool is taken out only if it brings about as much as the question said', async () => {
  // Requests for a quote get a 404 here; the other pool requests get the pool.
  const facade = open({ takeFromPool: { txid, sats: '50000', coins: '700', shares: '1000' } }, (path) =>
    path.startsWith('/api/pool/') && !path.includes('add=') ? pool : null,
  )
  render(<PoolSharePanel market={market} rate={0} held={0n} onDone={noop} tell={noop} />)
  expect(await screen.findByRole('button', { name: "Take #1's share out" })).toBeTruthy()
  expect(screen.queryByRole('button', { name: "Take #2's share out" })).toBeNull()
  press('Take my share out')
  // Another wallet becomes active: a yes to the old question must not take out the new wallet's shares.
  act(() => announce('quenrix:signer'))
  expect(screen.queryByRole('button', { name: 'Take it out' })).toBeNull()
  press('Take my share out')
  press('Take it out')
  expect(await screen.findByText('Taken out (efefefef…): 0.0005 BSV and 7 $TACO.')).toBeTruthy()
  // The least that is accepted lies 1% below what the question said: 50,000 becomes 49,500
  // satoshis, and 700 becomes 693 coins.
  expect(facade.argsOf('wallet.takeFromPool')).toEqual([[{ token, shares: '1000', minSats: 49_500, minCoins: '693' }]])
})

test('a share of a pool is taken out only once, even if the user leaves, comes back and presses again', async () => {
  // Settles the wallet's pending answer. It does nothing until `takeFromPool` has been called.
  let arrive = noop
  const takeFromPool = () =>
    new Promise<{ txid: string; sats: string; coins: string; shares: string }>((resolve) => {
      arrive = () => resolve({ txid, sats: '50000', coins: '700', shares: '1000' })
    })
  const facade = open({ takeFromPool }, (path) => (path.startsWith('/api/pool/') ? pool : null))
  const tell = vi.fn()
  // The second round opens a new panel while the first order is still pending. Its `waitFor`
  // passes at once, because the call from the first round is already on record.
  for (let presses = 0; presses < 2; presses++) {
    const { unmount } = render(<PoolSharePanel market={market} rate={0} held={0n} onDone={noop} tell={tell} />)
    fireEvent.click(await screen.findByRole('button', { name: 'Take my share out' }))
    press('Take it out')
    await waitFor(() => expect(facade.argsOf('wallet.takeFromPool')).not.toEqual([]))
    unmount()
  }
  arrive()
  // Both panels are gone by now, yet each press gets its news. The single wallet call below shows
  // that the second press joined the first order instead of sending another.
  await waitFor(() => expect(tell).toHaveBeenCalledTimes(2))
  expect(facade.argsOf('wallet.takeFromPool')).toHaveLength(1)
})

test('the user is told in full that money may have left, even if the panel of the order was closed', async () => {
  const unsure = 'No answer from the network. It may have gone out all the same.'
  // Stands for an order that may have gone out although no answer came. Both wallet methods below
  // fail with it.
  const lost = new Failure('outcome-unknown', unsure)
  open({ takeFromPool: lost, buyToken: lost }, (path) => (path.startsWith('/api/pool/') ? pool : null))
  const tell = vi.fn()
  const { unmount } = render(<PoolSharePanel market={market} rate={0} held={0n} onDone={noop} tell={tell} />)
  fireEvent.click(await screen.findByRole('button', { name: 'Take my share out' }))
  press('Take it out')
  // The panel goes away right after the yes, so the message has to come through `tell` and not
  // from the panel's own screen.
  unmount()
  await waitFor(() => expect(tell).toHaveBeenCalledWith({ tone: 'bad', text: unsure }))

  const ask = { via: 'listing', outpoint: `${txid}_0`, price: 5, coins: '100', sats: 7_000_000, script: '51' }
  render(<BuyListingButton market={market} rate={RATE} ask={ask} tell={tell} script="51" onBought={noop} />)
  press('Buy $TACO')
  press('Buy')
  await waitFor(() => expect(tell).toHaveBeenCalledTimes(2))
  expect(tell).toHaveBeenLastCalledWith({ tone: 'bad', text: unsure })
})

test('adding to a pool costs at most the coins that were quoted, and is impossible without a quote', async () => {
  // Without `add=1000` in the path, the answer is the plain pool, which has no `addQuote`.
  const facade = open({ addToPool: { txid, coins: '40', shares: '9' } }, (path) =>
    path.includes('add=1000') ? { addQuote: { coins: '40', shares: '9' } } : pool,
  )
  render(<PoolSharePanel market={market} rate={0} held={50n} onDone={noop} tell={noop} />)
  const add = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Add to the pool' })
  // The rate is 0, so the field takes BSV: 0.000009 is 900 satoshis, and 0.00001 further down is
  // the 1,000 that has a quote.
  type('How much BSV to add', '0.000009')
  expect(add().disabled).toBe(true)
  type('How much BSV to add', '0.00001')
  await waitFor(() => expect(add().disabled).toBe(false))
  press('Add to the pool')
  press('Add them')
  // The quoted 40 is sent as the limit, not the 50 that the user holds.
  await waitFor(() => expect(facade.argsOf('wallet.addToPool')).toEqual([[{ token, bsvSats: 1000, maxCoins: '40' }]]))
})

test('a listing is bought at the price that the user agreed to, even if a newer one has arrived', async () => {
  const facade = open({ buyToken: { txid, rawTx: '', fee: 1, broadcast: true, reference: '' } })
  const ask = { via: 'listing', outpoint: `${txid}_0`, price: 5, coins: '100', sats: 7_000_000, script: '51' }
  const button = (sats: number) => (
    <BuyListingButton market={market} rate={RATE} ask={{ ...ask, sats }} script="51" onBought={noop} tell={noop} />
  )
  const { rerender } = render(button(ask.sats))
  press('Buy $TACO')
  expect(screen.getByText('$7.00 (0.07 BSV)')).toBeTruthy()
  // The price changes while the question is open. The yes must still pay the 7,000,000 satoshis
  // that were shown as $7.00.
  rerender(button(9_000_000))
  press('Buy')
  expect(await screen.findByText('Bought')).toBeTruthy()
  const listing = { outpoint: ask.outpoint, amt: '100', script: '51', price: 7_000_000 }
  expect(facade.argsOf('wallet.buyToken')).toEqual([[{ id: token, listing }]])
})

/**
 * Three different public keys in compressed form: 02 or 03, then 64 hex digits, which makes 33
 * bytes.
 */
const KEYS = ['02', '03', '02'].map((start, at) => start + String(at + 1).repeat(64))
/**
 * Builds a multisig script in hex: `m` is the number of signatures needed (52 is two, 51 is one),
 * 21 pushes the 33 bytes of a key, 53 says three keys, and ae checks the signatures.
 */
const potOf = (keys: readonly string[], m = '52') => `${m}${keys.map((key) => `21${key}`).join('')}53ae`
/**
 * Well formed, but not among the keys that the desk names.
 */
const stranger = `03${'9'.repeat(64)}`

/**
 * Fills in the form and presses Launch, with `pot` as the script that the desk gives. Returns
 * before the question or the refusal has appeared, so callers must wait for either.
 */
async function launch(pot: string) {
  const launched = { token, deploy: txid, ladder: txid, funded: true, ladderRaw: '00' }
  const facade = open({ launchCoin: launched }, (path) =>
    path === '/api/arbiters' ? { ready: true, desk: { pot, keys: KEYS } } : { ok: true },
  )
  render(<LaunchForm rate={0} busy={false} onBusy={noop} onLaunched={noop} tell={noop} />)
  type('Name', 'Taco')
  // Becomes TACO, as the question and the order show: the dash and the space go, and the letters
  // are made capitals.
  type('Ticker', 't-a co')
  const picture = new File([Uint8Array.of(1, 2, 3)], 'taco.png', { type: 'image/png' })
  fireEvent.change(screen.getByLabelText('Picture'), { target: { files: [picture] } })
  press('Launch')
  return facade
}

// The first pot still needs two of three keys, but one key was swapped. The second has the right
// keys and asks for one signature. The third is a bare 51, which needs no signature.
test.each([
  ['the key of a stranger', potOf([...KEYS.slice(1), stranger])],
  ['a lock that a single key opens', potOf(KEYS, '51')],
  ['no lock of keys at all', '51'],
])('no coin is launched into a pot with %s', async (_, pot) => {
  const facade = await launch(pot)
  expect(await screen.findByText(/^That pot is not locked by the keys of #0, #1 and #2/)).toBeTruthy()
  expect(facade.argsOf('wallet.launchCoin')).toEqual([])
})

test('a coin is launched after a yes, not after a no', async () => {
  // The keys are in reverse order here: the pot must be accepted whatever order they are in.
  const facade = await launch(potOf(KEYS.toReversed()))
  expect(await screen.findByText('Launch $TACO?')).toBeTruthy()
  press('Back')
  expect(screen.getByText('Not launched.')).toBeTruthy()
  press('Launch')
  await screen.findByText('Launch $TACO?')
  // The form and the question both have a button called Launch now, so `press` would throw. The
  // question's button comes last.
  fireEvent.click(screen.getAllByRole('button', { name: 'Launch' }).at(-1) as HTMLElement)
  expect(await screen.findByText('Launched $TACO. It shows on Sundrel in a moment.')).toBeTruthy()
  const map = { subType: 'collectionItem', collectionId: 'quenrix-tokens-v1', name: 'TACO picture' }
  const order = { sym: 'TACO', supply: '1000000000', steps: 20, firstSats: 50_091, lastSats: 500_910, map }
  // Compares just the fields named in `order`, so the wallet may be given more, such as the
  // picture.
  expect(facade.argsOf('wallet.launchCoin')).toMatchObject([[order]])
})
