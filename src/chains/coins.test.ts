/*
 * Gives the same useless answer to each request and expects null for every coin, since a zero
 * would wrongly say that the account is empty.
 */
import { afterEach, expect, test } from 'vitest'
import { useRequest } from '#common/request.ts'
import { NO_BALANCES, readChainBalances } from './coins.ts'
import { chainKeysOf } from './keys/chain-keys.ts'

/**
 * Does nothing until a test has replaced the requests.
 */
let restore = () => {}
afterEach(() => restore())

const PHRASE = `${'abandon '.repeat(11)}about`

test.each([
  ['an empty answer', {}],
  ['an answer without a number', { result: {}, value: null }],
  ['"0x"', { result: '0x' }],
  ['a refusal of the question', { error: { code: -32602, message: 'Request blocked' } }],
])('a balance that no node reports is unknown, not zero: %s', async (_, answer) => {
  restore = useRequest(async () => Response.json(answer))
  expect(await readChainBalances(chainKeysOf(PHRASE))).toEqual(NO_BALANCES)
})
