/*
 * Checks that tokens survive a round trip and that payments pick the right outputs. The JSON
 * writers are compared with exact strings and their refusals with exact messages, then scripts
 * built by the writers go through `parseBsv21`. The planning tests share one small holding, to
 * which the crumbs test adds thousands of outputs of amount 1. The last test feeds `everyOutput`
 * from a fake page source, so its paging is checked without a network.
 */
import { expect, test } from 'vitest'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { everyOutput } from './every-output.ts'
import { largestOf, planHeld, planTokenSend } from './plan-send.ts'
import { MAX_SUPPLY, parseBsv21 } from './read-token.ts'
import {
  checkTokenAmount,
  deployMintJson,
  type NewToken,
  tokenListingScript,
  tokenListingScriptV1,
  transferJson,
  transferScript,
} from './write-token.ts'

/**
 * Has the outpoint form that `isTokenId` demands, 64 hex digits, an underscore and an output
 * number, so it serves both as token id and as icon.
 */
const id = `${'ab'.repeat(32)}_0`
const owner = addressOf(publicKeyOf(new Uint8Array(32).fill(7)))

test('tokens are written with the fields of the published protocol, in its order', () => {
  // The symbol has 34 characters with its two spaces and passes only because trimming comes before
  // the length check. "0010" loses its zeros, and the omitted `dec` is written as the string "0".
  expect(deployMintJson({ sym: ` ${'x'.repeat(32)} `, amt: '0010', icon: id })).toBe(
    `{"p":"bsv-20","op":"deploy+mint","sym":"${'x'.repeat(32)}","amt":"10","dec":"0","icon":"${id}"}`,
  )
  expect(transferJson(id, String(MAX_SUPPLY))).toBe(
    `{"p":"bsv-20","op":"transfer","id":"${id}","amt":"18446744073709551615"}`,
  )
})

test.each(['0', '-1', '1.5', String(MAX_SUPPLY + 1n), ''])('%j is refused as an amount of tokens', (amount) =>
  expect(() => checkTokenAmount(amount)).toThrow('An amount must be a whole number from 1 up to 2^64 - 1.'),
)

// Each row spoils one field of an otherwise valid token, so the message can only come from the
// check of that field.
test.each<[Partial<NewToken>, string]>([
  [{ sym: 'x'.repeat(33) }, 'A token needs a symbol of 1 to 32 characters.'],
  [{ sym: 'a\tb' }, 'A token needs a symbol of 1 to 32 characters.'],
  [{ dec: 19 }, 'Decimals are a whole number from 0 to 18.'],
  [{ amt: '0' }, 'A supply must be a whole number from 1 up to 2^64 - 1.'],
  [{ icon: '_1' }, 'An icon is the outpoint of an image inscription'],
])('a token with %o is refused', (part, message) =>
  expect(() => deployMintJson({ sym: 'GOLD', amt: '1', ...part })).toThrow(message),
)

test('tokens are read back from every lock', () => {
  const token = { op: 'transfer', id, amt: '5' }
  expect(parseBsv21(transferScript(owner, id, '5'))).toEqual({ ...token, owner })
  // A listing is not a plain lock, so `owner` reads as null even though the same address can
  // cancel and is paid.
  for (const listing of [tokenListingScript, tokenListingScriptV1])
    expect(parseBsv21(listing(id, '5', owner, owner, 900))).toEqual({ ...token, owner: null, listed: true })
})

/**
 * Outpoints "0", "1" and "2" hold 5, 3 and 9, which makes 17 in all; the expected values below
 * follow from this.
 */
const held = [5, 3, 9].map((amt, n) => ({ outpoint: `${n}`, amt: String(amt) }))

test('the largest outputs of a token are spent first', () => {
  // 9 falls short of 10, and adding 5 makes 14, so two outputs are spent and 4 comes back.
  expect(planTokenSend(held, '10')).toEqual({ use: ['2', '0'], change: '4' })
  expect(planTokenSend(held, '17').change).toBe('0')
})

// Sending 18 from a holding of 17 is short by one. `toThrow` with a string looks for a part of the
// message, so a row may give just the start of its hint.
test.each([
  [{ pending: 3n }, ' 3 more are still waiting for the token index to confirm them; try again in a few minutes.'],
  [{ pending: 0n, justSpent: 1 }, ' What your last payment of it left you is still on its way'],
  [{ pending: 0n }, ''],
])('a shortage with %o says what is on its way', (part, hint) =>
  expect(() => planHeld({ held, ...part }, '18')).toThrow(`you hold 17, sending 18.${hint}`),
)

test('tokens among thousands of tiny amounts from strangers can be spent, and the tiny amounts are left out', () => {
  const crumbs = Array.from({ length: 5_000 }, (_, n) => ({ outpoint: `crumb ${n}`, amt: '1' }))
  // Keeps 9, 5 and 3 plus 997 crumbs, 1,014 in all. That covers 17 but not 5,017, the sum before
  // the cut, and a list of exactly 1,000 outputs is what brings up the hint about small amounts.
  const left = largestOf([...crumbs, ...held])
  expect(left).toHaveLength(1_000)
  expect(planHeld({ held: left, pending: 0n }, '17').use).toEqual(['2', '0', '1'])
  expect(() => planHeld({ held: left, pending: 0n }, '5017')).toThrow('sending 5017. You may hold more')
})

test.each([
  ['the same page again', () => 0, 3],
  ['new rows for ever', (page: number) => page, 100_000],
])('a list of outputs ends though the service sends %s', async (_, from, most) => {
  // Three rows a page. A constant `from` repeats the same txids, while one that returns the page
  // number makes every row new, so only a limit in the reader can end that list.
  const pageOf = async (page: number) => [0, 1, 2].map((vout) => ({ txid: String(from(page)), vout }))
  expect((await everyOutput(3, pageOf)).length).toBeLessThan(most + 3)
})
