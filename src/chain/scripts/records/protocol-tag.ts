/** The first push of the records that the wallet's apps write with `taggedScript`. */
export const PROTOCOL_TAG = 'Quenrix'
