import type { PublicSource } from '#common/types/wallet.ts'

const testSatoshis = ({ testnet }: PublicSource): number => testnet?.satoshis ?? 0

/** The wallets that hold test coins, most first. */
export const sourcesWithTestCoins = (sources: readonly PublicSource[]): PublicSource[] =>
  sources.filter((source) => testSatoshis(source) > 0).sort((a, b) => testSatoshis(b) - testSatoshis(a))
