/** The first push of every record that an app of the wallet writes on chain. */
export const PROTOCOL_TAG = 'Quenrix'
