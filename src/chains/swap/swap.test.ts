/*
 * Runs the swap code against canned partner answers, without a network. A stub takes the place of
 * the request function before each test: it notes the body in `sent` and returns what `answer`
 * makes, so a test sets `answer` first and then calls the code. The cases cover exact decimals,
 * the checks on new orders, quotes, errors, payment status and offers. The last test needs no
 * request; it puts a map in place of `localStorage` and loads the store of kept swaps afresh.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { zortaQuoteForBsv, zortaStartCheckout } from './checkout.ts'
import { exactDecimal, jsonDecimal } from './exact-decimal.ts'
import { zortaLaunchPools, zortaPayAssets } from './offers.ts'
import { type ZortaPayment, zortaCheckoutProblem, zortaSwapStatus } from './status.ts'
import { zortaStartSwap, zortaSwapQuote } from './swap.ts'
import { zortaRequest } from './zorta.ts'

/**
 * A function, not one shared response, because the body of a `Response` can be read only once. It
 * is not reset between tests.
 */
let answer = () => new Response('{}')
let sent = ''
let restore = () => {}
beforeEach(() => {
  restore = useRequest(async (_, init) => {
    sent = String(init?.body)
    return answer()
  })
})
afterEach(() => restore())

// For "1.2345e3" the point moves from 1 to 4, so the digits "12345" split into "1234" and "5". For
// "1e-7" it moves to -6, so seven zeros go in front of the 1.
test.each([
  ['1.50', '1.5'],
  ['1e-7', '0.0000001'],
  ['00012', '12'],
  ['1.2345e3', '1234.5'],
  ['5E+2', '500'],
  ['0.000', '0'],
  ['-0.50', '-0.5'],
  [' 7 ', '7'],
])('the number "%s" is read as %s', (text, exact) => expect(exactDecimal(text)).toBe(exact))

// The last text is well formed; only the limit of 400 places refuses it, before any zeros are
// added.
test.each(['12.', '.5', '', '1,5', 'NaN', '1e999999999'])('"%s" is not a number', (text) =>
  expect(() => exactDecimal(text)).toThrow('That is not a number.'),
)

// In the second row the nested 3 comes first in the text, but it is not equal to the parsed 1.5,
// so the search goes on to "1.50".
test.each([
  ['{"amount":0.123456789012345678}', '0.123456789012345678'],
  ['{"to":{"amount":3},"amount" : 1.50}', '1.5'],
  ['{"amount":"2.10"}', '2.1'],
  ['{"amount":"much"}', null],
  ['{"amount":null}', null],
  ['not json', null],
])('the amount in %s is %s', (raw, exact) => expect(jsonDecimal(raw, 'amount')).toBe(exact))

const swap = { from: 'SOL', to: 'BSV', amount: '1.0', fromAddress: 'mine', toAddress: '1Me' } as const
/**
 * The fraction in `toSat` matters: an order for 9999 satoshis would fall short of 9999.2, so it
 * must be refused.
 */
const checkout = {
  payWith: 'BELLS',
  toSat: 9999.2,
  quoted: '10',
  fromAddress: 'mine',
  toAddress: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT',
} as const
/**
 * The spaces around the address must be gone in the started order.
 */
const order = { payment_id: 'p1', pay_to: ' there ' }

// A text as outcome is the accepted amount, a pattern is the refusal. With 1 agreed, the limit is
// 1 * 1.01 + 0.000001 = 1.010001, so 1.01 passes and 1.0101 does not.
test.each([
  ['a swap that costs one percent more', swap, { ...order, amount: 1.01 }, '1.01'],
  [
    'a swap that costs more',
    swap,
    { ...order, amount: 1.0101 },
    /^Zorta asked for 1.0101 SOL, more than the 1 you chose,/,
  ],
  ['a swap to another address', swap, { ...order, amount: 1, to_address: '1You' }, /another address/],
  [
    'a swap that ends before it could be paid',
    swap,
    { ...order, amount: 1, expires_at: Date.now() / 1000 },
    /ends before/,
  ],
  ['a swap without an address to pay', swap, { payment_id: 'p1', amount: 1 }, /did not say where to pay/],
  ['a checkout with all places', checkout, { ...order, amount: 9.12345678 }, '9.12345678'],
  ['a checkout with one place too many', checkout, { ...order, amount: 9.123456789 }, /cannot be sent in/],
  ['a checkout of other satoshis', checkout, { ...order, amount: 9, to_sat: 9999 }, /another amount of BSV/],
  ['a checkout that costs more', checkout, { ...order, amount: 11 }, /more than the 10 it quoted/],
])('an order is checked before it is paid: %s', async (_, request, said, outcome) => {
  answer = () => Response.json(said)
  const started = 'payWith' in request ? zortaStartCheckout(request) : zortaStartSwap(request)
  if (typeof outcome === 'string') expect(await started).toMatchObject({ amount: outcome, payTo: 'there' })
  else await expect(started).rejects.toThrow(outcome)
})

test('the amount of a swap is sent with every digit that was typed', async () => {
  answer = () => Response.json({ ...order, amount: '0.123456789012345678' })
  await zortaStartSwap({ ...swap, from: 'HYPE', amount: '0.1234567890123456780' })
  // The closing brace shows that the number ends there, without quotes or the typed last zero. A
  // JavaScript number would have lost digits on the way.
  expect(sent).toContain('"amount":0.123456789012345678}')
})

// A least amount of zero promises nothing, so the estimate is used and the quote is not
// guaranteed.
test.each([
  [{ receive_min: 0, receive_about: 3.5 }, '3.5'],
  [{ receive_min: 0 }, null],
  [{ receive_min: '-5' }, null],
])('a quote of %j brings %s', async (said, receive) => {
  answer = () => Response.json(said)
  const quote = zortaSwapQuote('SOL', 'BSV', '1')
  if (receive) expect(await quote).toMatchObject({ receive, guaranteed: false })
  else await expect(quote).rejects.toThrow('Zorta gave no quote')
})

test('quotes are read, and a quote for another amount of BSV is refused', async () => {
  answer = () => Response.json({ receive_about: 3.5, price_impact_pct: 2, needs_acceptance: true })
  expect(await zortaSwapQuote('SOL', 'BSV', '1')).toMatchObject({
    receive: '3.5',
    guaranteed: false,
    impactPct: 2,
    needsAcceptance: true,
  })
  answer = () => Response.json({ amount: 1, to_sat: 9 })
  await expect(zortaQuoteForBsv(10, 'SOL')).rejects.toThrow('Zorta priced another amount of BSV')
  // Here a `to_sat` of 0 does not count as another amount, and 9.5 satoshis are rounded up to 10.
  answer = () => Response.json({ amount: 1, to_sat: 0 })
  expect(await zortaQuoteForBsv(9.5, 'SOL')).toMatchObject({ amount: '1', toSat: 10 })
})

test.each([
  [429, {}, 'Zorta says too many at once. Try again in a minute.'],
  [503, { detail: 'down' }, 'Zorta is restarting. Try again in a minute.'],
  [400, { detail: 'No.' }, 'No.'],
  [400, { detail: { note: 'Not so.' } }, 'Not so.'],
  [418, {}, 'Zorta answered 418.'],
])('an answer with status %i and %o is reported in words', async (status, body, text) => {
  answer = () => Response.json(body, { status })
  await expect(zortaRequest('/pay/assets')).rejects.toThrow(text)
})

/**
 * Passes each check of a checkout, so a row below changes only what it tests. The short txid will
 * do, since its form is checked when an answer is read, not here.
 */
const done: ZortaPayment = {
  status: 'completed',
  mode: 'checkout',
  toAddress: '1Me',
  toSat: 100,
  receivedSat: 100,
  payoutTxid: 'aa',
  message: null,
}

test.each([
  [{}, null],
  [{ status: 'seen' }, 'Zorta has seen your SOL and is paying the BSV.'],
  [{ status: 'resting' }, 'Zorta says resting.'],
  [{ mode: 'swap' }, 'Zorta says that was not a checkout.'],
  [{ toAddress: '1You' }, "Zorta paid another address than this wallet's."],
  [{ payoutTxid: null }, 'Zorta names no payment of BSV yet.'],
  [{ receivedSat: 99 }, 'Zorta paid less BSV than this needs.'],
  [{ receivedSat: null, toSat: null }, 'Zorta paid less BSV than this needs.'],
])('a checkout of 100 satoshis is checked once it is paid: %o', (change, problem) =>
  expect(zortaCheckoutProblem({ payWith: 'SOL', toAddress: '1Me', toSat: 100 }, { ...done, ...change })).toBe(problem),
)

test('a swap does not count as unpaid if an answer has no status', async () => {
  // This page comes with HTTP status 200, so only the absent `status` field shows that something
  // is wrong.
  answer = () => new Response('<html>Back soon</html>')
  await expect(zortaSwapStatus('1')).rejects.toMatchObject({ code: 'busy' })
})

test('only coins and pools that are open at the moment are offered', async () => {
  const payIn = [
    { asset: 'BELLS', available: true },
    { asset: 'SOL', available: false },
    { asset: 'DOGE', available: true },
  ]
  // The minimum is rounded up: 1999 would be below what the partner takes.
  answer = () => Response.json({ pay_in: payIn, limits: { min_sat: 1999.5 } })
  expect(await zortaPayAssets()).toEqual({ assets: ['BELLS'], minSat: 2000 })
  // An icon without https costs the pool only its icon; a wrong status or token drops the whole
  // pool.
  const pool = { source: 'quenrix', status: 'live', token: `${'a'.repeat(64)}_0`, symbol: 'CAT', icon: 'http://x' }
  answer = () => Response.json({ pools: [pool, { ...pool, status: 'over' }, { ...pool, token: 'x' }] })
  expect(await zortaLaunchPools()).toEqual([{ token: pool.token, symbol: 'CAT', icon: null }])
})

test('the last thirty swaps are kept, without the secrets of their orders', async () => {
  const kept = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => kept.set(key, text),
  })
  // The fresh import starts with `unstored` at null and uses the stubbed storage.
  vi.resetModules()
  const { keepZortaSwap, openZortaSwapFor, ZORTA_SWAPS_KEY } = await import('./kept-swaps.ts')
  const entry = (n: number): Parameters<typeof keepZortaSwap>[0] => ({
    id: `s${n}`,
    secret: 'hush',
    from: 'SOL',
    to: 'BSV',
    chain: 'sol',
    payTo: 'there',
    amount: '1',
    fromAddress: 'mine',
    toAddress: '1Me',
    expiresAt: 0,
    createdAt: n,
    paidTxid: null,
    payoutTxid: null,
    status: 'waiting',
    done: n === 31,
  })
  for (let n = 1; n <= 31; n++) keepZortaSwap(entry(n))
  // Storing s5 again moves it to the end. The first s1 was already pushed out by s31, so the list
  // runs from s2 to s5.
  keepZortaSwap(entry(5))
  const stored: { id: string }[] = JSON.parse(kept.get(ZORTA_SWAPS_KEY) ?? '')
  expect(stored).toHaveLength(30)
  expect([stored[0]?.id, stored.at(-1)?.id]).toEqual(['s2', 's5'])
  expect(JSON.stringify(stored)).not.toContain('hush')
  expect(openZortaSwapFor('1Me')?.id).toBe('s30')
  // If an older version saved a swap that ended badly, that swap is shown until another one begins.
  keepZortaSwap({ ...entry(31), paidTxid: 'paid', status: 'expired' })
  expect(openZortaSwapFor('1Me')?.id).toBe('s31')
  // s31 has no `isRead`, so it counts only while it is the newest. Now s32 is, and the unfinished
  // s30 comes up again.
  keepZortaSwap({ ...entry(32), paidTxid: 'paid', status: 'completed', done: true })
  expect(openZortaSwapFor('1Me')?.id).toBe('s30')
  // The notes of an older wallet file come after those that are here.
  const here = [{ ...entry(90), done: true }, entry(80)]
  const older = Array.from({ length: 30 }, (_, n) => ({ ...entry(n), done: true }))
  // The first copy of s90 wins, and it is done; the later, unfinished copy is ignored. Sorting by
  // age before the cut to thirty keeps s80, which stands near the front of the list.
  kept.set(ZORTA_SWAPS_KEY, JSON.stringify([...here, ...older, entry(90)]))
  expect(openZortaSwapFor('1Me')?.id).toBe('s80')
  vi.unstubAllGlobals()
})
