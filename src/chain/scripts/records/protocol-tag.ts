/** The text that `taggedScript` writes first, right after the OP_RETURN. */
export const PROTOCOL_TAG = 'Quenrix'
