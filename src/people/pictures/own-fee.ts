/** The least that the wallet pays, in satoshis for 1,000 bytes. */
const FEE_PER_KB = 100
/** How many bytes a file's transaction has besides the file. */
const AROUND = 400

/** About how many satoshis the wallet pays to put a file of this many bytes on chain. */
export async function readOwnFee(bytes: number): Promise<number> {
  // The user may have set a higher rate, or the miners may ask for one.
  const rate = await window.quenrix.wallet.feeRate().catch(() => FEE_PER_KB)
  return Math.ceil(((bytes + AROUND) * Math.max(FEE_PER_KB, rate)) / 1000)
}
