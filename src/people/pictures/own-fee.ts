/** The least that the wallet pays, in satoshis for 1,000 bytes. */
const FEE_PER_KB = 100
/** What a file's transaction holds beside the file. */
const AROUND = 400

/** About what the wallet pays to put a file of so many bytes on chain, in satoshis. */
export async function readOwnFee(bytes: number): Promise<number> {
  // The user may have set a higher rate, or the miners ask for it.
  const rate = await window.quenrix.wallet.feeRate().catch(() => FEE_PER_KB)
  return Math.ceil(((bytes + AROUND) * Math.max(FEE_PER_KB, rate)) / 1000)
}
