// Coins as the inputs of a payment.
import type { ScriptTemplateUnlock, Transaction } from '@bsv/sdk'
import { Failure } from '#common/errors.ts'
import type { Coin } from '#common/types/wallet.ts'
import { findRunMarker } from '../scripts/run/marker.ts'
import { readSources, type SourceReader } from './sources.ts'
import { outpointOf } from './spendable.ts'
import { unlockerFor } from './unlock.ts'

/** Thrown when chosen coins turn out to be tokens. The caller then marks them and chooses again. */
export class TokensAmongCoins extends Failure {
  readonly outpoints: readonly string[]

  constructor(outpoints: readonly string[]) {
    super('refused', 'Some coins of this payment hold tokens, so nothing was sent. Try again: they are left out now.')
    this.outpoints = outpoints
  }
}

/** Transactions by txid. */
type Sources = ReadonlyMap<string, Transaction>

/** The chosen coins whose own transactions say that they are tokens, even if no indexer has noticed. */
function tokensAmong(coins: readonly Coin[], sources: Sources): string[] {
  const tokens = new Set<string>()
  for (const [txid, { outputs }] of sources) {
    const marker = findRunMarker(outputs.map(({ lockingScript }) => lockingScript.toUint8Array()))
    for (const vout of marker?.jigVouts ?? []) tokens.add(outpointOf({ txid, vout }))
  }
  return coins.map(outpointOf).filter((outpoint) => tokens.has(outpoint))
}

export const sourceTxids = (coins: readonly Coin[]): string[] => [...new Set(coins.map(({ txid }) => txid))]

/** The transactions that hold the coins; throws `TokensAmongCoins` when one of them says that a coin is a token. */
export async function readCoinSources(woc: SourceReader, coins: readonly Coin[]): Promise<Sources> {
  const sources = await readSources(woc, sourceTxids(coins))
  const tokens = tokensAmong(coins, sources)
  if (tokens.length > 0) throw new TokensAmongCoins(tokens)
  return sources
}

/** Adds the coins as inputs, to be signed with their keys. */
export function addCoinInputs(
  payment: Transaction,
  coins: readonly Coin[],
  sources: Sources,
  keyFor: (coin: Coin) => Uint8Array,
): void {
  const unlockers = new Map<string, ScriptTemplateUnlock>()
  for (const coin of coins) {
    const owner = `${coin.sourceId} ${coin.address}`
    const unlocker = unlockers.get(owner) ?? unlockerFor(keyFor(coin), coin.compressed)
    unlockers.set(owner, unlocker)
    const sourceTransaction = sources.get(coin.txid)
    payment.addInput({
      ...(sourceTransaction && { sourceTransaction }),
      sourceTXID: coin.txid,
      sourceOutputIndex: coin.vout,
      sequence: 0xffffffff,
      unlockingScriptTemplate: unlocker,
    })
  }
}
