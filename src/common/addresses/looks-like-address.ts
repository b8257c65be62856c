const ADDRESS = /^1[1-9A-HJ-NP-Za-km-z]{25,34}$/

/** Whether a text has the form of a main network address. Its checksum is not looked at. */
export const looksLikeAddress = (text: unknown): text is string => typeof text === 'string' && ADDRESS.test(text)
