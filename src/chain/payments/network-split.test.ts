/*
 * Checks the division of a price among payees, including prices too small to share and answers
 * that name nobody. `short` turns payees into texts such as "A 450", so each comparison covers
 * order, address and amount.
 */
import { expect, test } from 'vitest'
import { networkOutputs, networkPays, networkShares } from './network-split.ts'

const all = { one: 'A', two: 'B', house: 'H' }
const short = (payees: { address: string; sats: number }[]) => payees.map(({ address, sats }) => `${address} ${sats}`)

// Of 101 satoshis, 45 percent rounds down to 45 for A and B, and H takes the remaining 11. Below
// 100, H gets nothing and A keeps the odd satoshi.
test.each([
  [1000, all, ['A 450', 'B 450', 'H 100']],
  [101, all, ['A 45', 'B 45', 'H 11']],
  [99, all, ['A 50', 'B 49']],
  [1, all, ['A 1']],
  [1000, { ...all, two: 'A' }, ['A 1000']],
  [1000, { ...all, house: 'B' }, ['A 500', 'B 500']],
  [0.9, all, []],
  [Number.NaN, all, []],
  [1000, { two: 'B', house: 'H' }, []],
])('a price of %f satoshis is split between %o', (price, network, payees) =>
  expect(short(networkPays(price, network))).toEqual(payees),
)

test.each([
  [100, ['A 90', 'H 10']],
  [99, ['A 99']],
])('a price of %i satoshis is split when the second share goes to the first payee, too', (price, payees) =>
  expect(short(networkShares(price, { ...all, twoTo: 'A' }))).toEqual(payees),
)

// An exact list counts only if its sum equals the price: 999 and 1 do, 999 or 1001 alone fall back
// to `network`.
test.each([
  [
    'its exact list',
    {
      pays: [
        { address: 'X', sats: 999 },
        { address: 'Y', sats: 1 },
      ],
      network: all,
    },
    ['X 999', 'Y 1'],
  ],
  [
    'the network when the list does not add up',
    { pays: [{ address: 'X', sats: 999 }], network: all },
    ['A 450', 'B 450', 'H 100'],
  ],
  [
    'the network when the list asks for more',
    { pays: [{ address: 'X', sats: 1001 }], network: { one: 'A' } },
    ['A 1000'],
  ],
  ['one address', { network: {}, payTo: 'X' }, ['X 1000']],
  ['nobody', {}, []],
])('the price is paid to those whom an answer names: %s', (_, answer, payees) =>
  expect(short(networkOutputs(answer, 1000))).toEqual(payees),
)
