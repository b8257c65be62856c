/** The least that the wallet pays, in satoshis for 1,000 bytes. */
const FEE_PER_KB = 100
/** What a file's transaction holds beside the file. */
const AROUND = 400

/** About what the wallet pays to put a file of so many bytes on chain, in satoshis. */
const ownFee = (bytes: number, satsPerKb = FEE_PER_KB): number =>
  Math.ceil(((bytes + AROUND) * Math.max(FEE_PER_KB, satsPerKb)) / 1000)

/** The same at the wallet's own rate: the user may have set a higher one, or the miners ask for it. */
export const readOwnFee = async (bytes: number): Promise<number> =>
  ownFee(bytes, await window.quenrix.wallet.feeRate().catch(() => FEE_PER_KB))
