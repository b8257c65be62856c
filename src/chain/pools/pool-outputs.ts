// The outputs of transactions that open or change a pool.
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'
import { recordScript } from '../scripts/records/write.ts'
import { signerOf, signRecord } from '../scripts/signed-record.ts'
import { tokenOutput } from '../tokens/pay-tokens.ts'
import { parseBsv21 } from '../tokens/read-token.ts'
import { transferBefore } from '../tokens/write-token.ts'
import type { IdentityWallet } from '../wallet.ts'
import type { Reserves } from './shares.ts'

const FUND_PER_COIN_OUTPUT = 1_000

/** The script of the output that holds a pool's coins. They are under the same lock as the pool's satoshis. */
export const poolCoinsScript = (token: string, amt: bigint, lock: string): string =>
  transferBefore(lock.toLowerCase(), token, String(amt))

/** The new outputs that hold the pool's satoshis and coins. */
export const poolOutputs = (token: string, lock: string, { bsv, coins }: Reserves): ScriptOutput[] => [
  { lockingScript: lock, satoshis: Number(bsv) },
  tokenOutput(poolCoinsScript(token, coins, lock)),
]

/** Whether the first two outputs look like a pool: the second holds a coin, under the same lock as the first. */
export const looksLikePool = ([lock, coins]: readonly string[]): boolean =>
  Boolean(lock && coins && coins.length > lock.length && coins.endsWith(lock) && parseBsv21(coins))

export const payTo = (address: string, satoshis: number): ScriptOutput => ({
  lockingScript: toHex(p2pkhScript(address)),
  satoshis,
})

/** Pays the indexer for new outputs that hold the coin; `coinOutputs` is their number. */
export const indexingOutput = (fundAddress: string, coinOutputs: number): ScriptOutput =>
  payTo(fundAddress, coinOutputs * FUND_PER_COIN_OUTPUT)

/** A record that tells the network what is done with a pool. */
export async function poolRecord(
  wallet: IdentityWallet,
  type: string,
  payload: object,
  app = 'quenrix',
): Promise<ScriptOutput> {
  const record = { p: 'morvik-assert', type, payload, t: unixNow(), app }
  const signed = await signRecord(signerOf(wallet.identityRootKey()), record)
  return { lockingScript: recordScript('morvik-assert', signed), satoshis: 0 }
}
