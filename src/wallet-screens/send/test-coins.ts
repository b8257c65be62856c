import { Failure } from '#common/errors.ts'
import type { PublicSource } from '#common/types/wallet.ts'

const testSatoshis = ({ testnet }: PublicSource): number => testnet?.satoshis ?? 0

/** The wallets that hold test coins, most first. */
export const sourcesWithTestCoins = (sources: readonly PublicSource[]): PublicSource[] =>
  sources.filter((source) => testSatoshis(source) > 0).sort((a, b) => testSatoshis(b) - testSatoshis(a))

/** "1,500" → 1500; null, which means everything, for nothing or "all". */
export function readTestAmount(text: string): number | null {
  if (/^(all)?$/i.test(text.trim())) return null
  const satoshis = Math.floor(Number(text.replace(/[,\s]/g, '')))
  if (satoshis > 0) return satoshis
  throw new Failure('invalid', 'Give an amount in test sats, or leave it empty to send all of it.')
}
