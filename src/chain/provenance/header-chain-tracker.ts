/*
 * Builds a chain tracker that fetches the header at a height and compares its merkle root with the
 * one given.
 */
import type { ChainTracker } from '@bsv/sdk'
import { fromHex, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'

/** Checks merkle roots against block headers (80 bytes, hex). */
export const headerChainTracker = (
  headerAt: (height: number) => Promise<string>,
  currentHeight: () => Promise<number>,
): ChainTracker => ({
  async isValidRootForHeight(root, height) {
    const header = (await headerAt(height)).trim().toLowerCase()
    if (!/^[0-9a-f]{160}$/.test(header)) throw new Failure('damaged', `no 80-byte header for height ${height}`)
    // Bytes 36 to 67 of a header are the merkle root, in the reverse of the order used in hex.
    return toHex(fromHex(header).slice(36, 68).reverse()) === root.toLowerCase()
  },
  currentHeight,
})
