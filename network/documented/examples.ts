// What the documented answers are about.

/** The very first transaction. */
export const TXID = '4a5e1e4baab89f3a32518a88c31bc87f618f76673e2cc77ab2127b7afdeda33b'
export const ADDRESS = '1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa'
export const PIECE = `${TXID}_0`
export const TOKEN = `${'7a'.repeat(32)}_0`
export const SOL_OWNER = 'So11111111111111111111111111111111111111112'
