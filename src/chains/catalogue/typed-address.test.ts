/*
 * Feeds pasted texts to `typedAddress`, each with a coin looked up by its id. Texts in the first
 * table must shrink to the bare address. Those in the second ask for more than a plain payment of
 * the coin, and must come back unchanged.
 */
import { expect, test } from 'vitest'
import { chainById } from './coins.ts'
import { typedAddress } from './typed-address.ts'

const EVM = '0x52908400098527886E0F7030069857D2E4169EE7'
const SOL = '7xKXtg2CW87d97TXJSDpbD5jBkheTqA83TZRuJosgAs'
/**
 * The 42 characters of `EVM` end in a group of two, the 43 of `SOL` in a group of three. A memo
 * behind that short group therefore breaks the pattern of fours.
 */
const inFours = (address: string, gap = ' ') => address.match(/.{1,4}/g)?.join(gap) ?? ''

test.each([
  ['eth', ` ${EVM} `, EVM],
  ['eth', `ethereum:${EVM}`, EVM],
  ['eth', `ethereum:pay-${EVM}@1?value=2.014e18`, EVM],
  ['eth', `eth:${EVM}`, EVM],
  ['usdcEth', `ethereum:${EVM}@1`, EVM],
  ['hype', `ethereum:${EVM}@999`, EVM],
  ['usdcHl', inFours(EVM), EVM],
  ['sol', `solana:${SOL}?amount=1&label=Ann%27s%20shop`, SOL],
  ['usdcSol', `solana:${SOL}`, SOL],
  ['sol', inFours(SOL), SOL],
  ['saito', inFours(SOL, '\n'), SOL],
])('%s finds the address in "%s"', (id, text, address) => {
  const coin = chainById(id)
  expect(coin && typedAddress(coin, text)).toBe(address)
})

test.each([
  ['another network', 'eth', `ethereum:${EVM}@137`],
  ['another network, which is the usual one', 'hype', `ethereum:${EVM}`],
  ['another network, by its short name', 'eth', `arb1:${EVM}`],
  ["a token, by its contract's address", 'eth', `ethereum:${EVM}@1/transfer?address=${EVM}&uint256=1`],
  ["the network's own coin", 'usdcEth', `ethereum:${EVM}?value=1`],
  ["the network's own coin", 'usdcSol', `solana:${SOL}?amount=1`],
  ['a token', 'sol', `solana:${SOL}?amount=1&spl-token=${SOL}`],
  ['a memo, without which an exchange books nothing', 'sol', `solana:${SOL}?memo=1234`],
  ['an address and a memo', 'sol', `${SOL} 7`],
  ['an address in fours and a memo', 'sol', `${inFours(SOL)} 7`],
  ['another coin', 'bells', 'dogecoin:DH5yaieqoZN36fDVciNyRueRGvGLR3mr7L'],
])('asked for %s, %s takes no address from "%s"', (_, id, text) => {
  const coin = chainById(id)
  // An id without a coin fails here too, because `coin &&` then yields no text.
  expect(coin && typedAddress(coin, text)).toBe(text)
})
