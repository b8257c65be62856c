const FEE_PER_KB = 100
/** What a file's transaction holds beside the file. */
const AROUND = 400

/** About what the wallet pays to put a file of so many bytes on chain, in satoshis. */
export const ownFee = (bytes: number): number => Math.ceil(((bytes + AROUND) * FEE_PER_KB) / 1000)
