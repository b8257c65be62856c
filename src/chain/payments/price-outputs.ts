import { toHex } from '#common/bytes.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'
import { networkOutputs, networkShares, type PriceAnswer } from './network-split.ts'

/** The outputs that pay the price of names or land to those whom the answer names. */
export const priceOutputs = (answer: PriceAnswer, price: number): ScriptOutput[] =>
  networkOutputs(answer, price, networkShares).map(({ address, sats }) => ({
    lockingScript: toHex(p2pkhScript(address)),
    satoshis: sats,
  }))
