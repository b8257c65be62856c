import { Utils } from '@bsv/sdk'
import { fromHex, joinBytes, toHex } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import type { ChainName } from './block.ts'

const VERSION: Record<ChainName, string> = { main: '00', test: '6f' }

/** The 20 bytes in an address of this chain, as hex; null if the text is not such an address. */
export function hashOfAddress(address: string, chain: ChainName): string | null {
  try {
    const { data, prefix } = Utils.fromBase58Check(address, 'hex')
    return prefix === VERSION[chain] && data.length === 40 ? String(data) : null
  } catch {
    return null
  }
}

export const addressOfHash = (hash: string, chain: ChainName): string =>
  Utils.toBase58Check([...fromHex(hash)], [...fromHex(VERSION[chain])])

/** The script that pays an address. */
export const lockOfHash = (hash: string): Uint8Array => joinBytes(fromHex('76a914'), fromHex(hash), fromHex('88ac'))

/** How explorers name a script: its SHA-256 with the bytes reversed. */
export const scriptHashOf = (script: Uint8Array): string => toHex(sha256(script).reverse())
