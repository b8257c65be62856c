/** The lowest fee that the wallet pays, in satoshis for 1,000 bytes. */
const FEE_PER_KB = 100
const BYTES_BESIDES_FILE = 400

/** Estimates the fee for putting a file on chain, in satoshis. */
export async function readOwnFee(bytes: number): Promise<number> {
  // The user or the miners may have set a higher fee.
  const rate = await window.quenrix.wallet.feeRate().catch(() => FEE_PER_KB)
  return Math.ceil(((bytes + BYTES_BESIDES_FILE) * Math.max(FEE_PER_KB, rate)) / 1000)
}
