// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, sampleState } from '../../../test/samples.ts'
import Coins from './coins.tsx'
import { MarketsHome } from './list/markets-home.tsx'
import { QuickSwap } from './list/quick-swap.tsx'
import { readHoldings, readMakers } from './reading/holdings.ts'
import { readMarket, readMarkets } from './reading/markets.ts'
import type { MarketCoinRow } from './reading/records.ts'

// `screen` searches the whole document, so what one test rendered must be gone before the next one
// looks.
afterEach(cleanup)

const noop = () => {}
/**
 * Builds an id in the form that the pages accept: 64 lowercase hex digits, then an underscore and
 * an output number. `tokenOf('a')` is 64 times "a" followed by "_0".
 */
const tokenOf = (digit: string) => `${digit.repeat(64)}_0`

test('a coin that is asked for opens at once, then the next one, and invalid ids are ignored', async () => {
  const asked: string[] = []
  // Answers the requests of the code under test until `putBack` restores the earlier function.
  // Each test calls it last, so that its answers don't reach the next test.
  const putBack = answerRequests(async (url) => {
    // Notes the id that follows `/api/market/`. A request to another address is noted as an empty
    // string, which the checks below pass over.
    asked.push(/\/api\/market\/(.+)/.exec(url)?.[1] ?? '')
    return Response.json({ error: 'Nobody knows this coin.' })
  })
  fakeFacade({ wallet: { signer: { ...IDENTITY, via: 'quenrix' }, identityAddress: IDENTITY, state: sampleState() } })
  const { rerender } = render(<Coins at={{ place: tokenOf('a') }} />)
  expect(await screen.findByText('Nobody knows this coin.')).toBeTruthy()
  // The first place lacks the "_0" and the second has capital letters, so neither is a valid id.
  // The third is valid and must still open after them.
  for (const place of ['b'.repeat(64), tokenOf('B'), tokenOf('c')]) rerender(<Coins at={{ place }} />)
  await waitFor(() => expect(asked).toContain(tokenOf('c')))
  // Check this after the wait for "c": the invalid places were rendered before it, so a request
  // for them would have had its chance to be noted. The pattern ignores case to catch both.
  expect(asked.filter((token) => /^b/i.test(token))).toEqual([])
  putBack()
})

test('the amounts of a pool may come as numbers, and characters that reverse text are taken out of a ticker', async () => {
  const answer = {
    coin: { token: tokenOf('a'), symbol: 'X\u202e\nY' },
    pool: { open: true, bsv: 5000, coins: 70 },
    route: 'pool',
  }
  const putBack = answerRequests(async () => Response.json(answer))
  const { pool, coin } = await readMarket(tokenOf('a'))
  // The answer has the numbers 5000 and 70, and the reader turns them into strings.
  expect(pool).toMatchObject({ open: true, bsv: '5000', coins: '70' })
  // The character that reverses text is dropped, while the line break becomes a space.
  expect(coin.symbol).toBe('X Y')
  putBack()
})

test('an endless name is listed with its start alone, and no name reverses the price next to it', async () => {
  // An Arabic letter, which is written from right to left, repeated far beyond the 1,000
  // characters that the reader keeps.
  const endless = 'ب'.repeat(50_000)
  const coins = [
    { token: tokenOf('a'), symbol: endless, name: endless },
    { token: tokenOf('b'), symbol: '\u202eTEA' },
  ]
  const putBack = answerRequests(async () => Response.json({ coins }))
  const [long, reversed] = await readMarkets()
  expect([long?.symbol.length, long?.name.length, reversed?.symbol]).toEqual([1_000, 1_000, 'TEA'])
  putBack()
})

test('if strangers have launched thousands of coins, the list shows 200, and the others can be found', async () => {
  // The number is padded in front with "a" to 64 characters, so each id is valid and different: 7
  // gives 63 times "a" and then "7".
  const coins = Array.from({ length: 3_000 }, (_, n) => ({ token: `${`${n}`.padStart(64, 'a')}_0`, symbol: `C${n}` }))
  const putBack = answerRequests(async () => Response.json({ coins }))
  fakeFacade()
  const home = { rate: 1, held: () => 0n, isMine: () => false, onOpen: noop, onTraded: noop, tell: noop }
  render(<MarketsHome {...home} />)
  // 200 coins and the row of headings.
  expect(await screen.findAllByRole('row')).toHaveLength(201)
  fireEvent.change(screen.getByLabelText('Search a coin'), { target: { value: 'C2999' } })
  // No other symbol contains "C2999", so one coin is left below the headings.
  expect(screen.getAllByRole('row')).toHaveLength(2)
  putBack()
})

test('a coin whose candles have an impossible date still opens', async () => {
  const candle = { o: 1, h: 1, l: 1, c: 1 }
  // Taken as seconds, 1e15 lies far outside what a `Date` can hold, which ends at 8.64e15
  // milliseconds. Formatting such a date can throw and take the page down with it.
  const answer = { coin: { token: tokenOf('a'), symbol: 'TACO' }, candles: [{ ...candle, t: 1e15 }] }
  const putBack = answerRequests(async () => Response.json(answer))
  fakeFacade({ wallet: { signer: { ...IDENTITY, via: 'quenrix' }, identityAddress: IDENTITY, state: sampleState() } })
  render(<Coins at={{ place: tokenOf('a') }} />)
  expect(await screen.findByRole('heading', { name: 'TACO' })).toBeTruthy()
  putBack()
})

test('a coin that has left the list can still be swapped, and another one can be chosen', async () => {
  // The digit is also the volume, so TACO with 9 is busier than SALSA with 1, and the panel
  // chooses it first.
  const rowOf = (digit: string, symbol: string) => ({ token: tokenOf(digit), symbol, volume24h: Number(digit) })
  const markets = { coins: [rowOf('9', 'TACO'), rowOf('1', 'SALSA')] }
  const putBack = answerRequests(async (url) => {
    // The list's address has no id after it, so `token` is undefined and the list is sent. `\w`
    // also matches the underscore, so a coin's whole id is caught.
    const [, token] = /\/api\/market\/(\w+)/.exec(url) ?? []
    return Response.json(token ? { coin: { token, symbol: 'TACO' }, route: 'pool' } : markets)
  })
  fakeFacade({ wallet: { signer: { ...IDENTITY, via: 'quenrix' }, identityAddress: IDENTITY, state: sampleState() } })
  const panel = (rows: MarketCoinRow[]) => (
    <QuickSwap rows={rows} rate={0} held={() => 0n} onOpen={noop} onTraded={noop} tell={noop} readList={noop} />
  )
  const { rerender } = render(panel(await readMarkets()))
  await screen.findByRole('region', { name: 'Buy and sell $TACO' })
  // Changes the very array that the fake answer sends, so the next `readMarkets` returns SALSA
  // alone.
  markets.coins.shift()
  rerender(panel(await readMarkets()))
  // Looks at once instead of waiting: the panel must stay in place on the coin's own market data,
  // without falling back to its loading text.
  expect(screen.getByRole('region', { name: 'Buy and sell $TACO' })).toBeTruthy()
  const choice = screen.getByLabelText<HTMLSelectElement>('Which coin')
  // The coin that left the list is put in front of the rows, so that the select still has an
  // option for its value.
  expect([...choice.options].map(({ text }) => text.split(' ')[0])).toEqual(['$TACO', '$SALSA'])
  expect(choice.value).toBe(tokenOf('9'))
  putBack()
})

const OTHER = '1AziT9pd9i685oLj7Ppt38nCzchRjrvaNo'
/**
 * One row of the holdings answer. `by` splits the amount among addresses; if it is not given, the
 * key is left out altogether.
 */
const held = (digit: string, confirmed: string, by?: object[]) => ({
  protocol: 'bsv-21',
  id: tokenOf(digit),
  sym: 'X',
  dec: 0,
  confirmed,
  pending: '0',
  ...(by && { by }),
})

test('the larger of two counts of a coin is used, and coins that other wallets hold or made carry the name of that wallet', async () => {
  // The wallet lists this coin twice, with 40 and 2, which makes 42 by its own count.
  const token = { protocol: 'bsv-21' as const, id: tokenOf('a'), symbol: 'X', decimals: 0, sourceId: 'a', address: '' }
  const identity = (sourceId: string, identityAddress: string, active: boolean) => ({
    sourceId,
    label: `wallet ${sourceId}`,
    identityAddress,
    active,
  })
  fakeFacade({
    wallet: {
      state: { ...sampleState(), tokens: ['40', '2'].map((amount) => ({ ...token, amount })) },
      identityAddress: IDENTITY,
      identities: [identity('one', IDENTITY.address, true), identity('two', OTHER, false)],
    },
  })
  const rows = [
    held('a', '45', [
      { addr: IDENTITY.address, confirmed: '30' },
      { addr: OTHER, confirmed: '15' },
    ]),
    held('b', '7', [{ addr: IDENTITY.address, confirmed: '7' }]),
    // Two addresses were asked about, and the answer does not say which of them holds these coins.
    held('c', '9'),
  ]
  const putBack = answerRequests(async (url) =>
    Response.json(url.includes('/v1/coins') ? { coins: [{ token: tokenOf('d'), creator: OTHER }] } : { tokens: rows }),
  )
  const { held: own, elsewhere } = await readHoldings()
  // For "a", the wallet's 42 beats the 30 that the answer gives its address; the total of 45 is
  // not used, as 15 of it belong to the other wallet. For "b", the wallet lists nothing, so the
  // answer's 7 counts. "c" has no split, so none of its 9 are credited.
  expect(['a', 'b', 'c'].map((digit) => own.get(tokenOf(digit)) ?? 0n)).toEqual([42n, 7n, 0n])
  expect([...elsewhere]).toEqual([[tokenOf('a'), [{ sourceId: 'two', label: 'wallet two', amount: 15n }]]])
  // The maker's address is that of the second wallet, which is not the active one.
  expect([...(await readMakers())]).toEqual([[tokenOf('d'), { sourceId: 'two', label: 'wallet two', active: false }]])
  putBack()
})
