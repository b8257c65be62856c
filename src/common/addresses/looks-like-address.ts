const ADDRESS = /^1[1-9A-HJ-NP-Za-km-z]{25,34}$/

/** A text that has the form of an address of the main network, its checksum aside. */
export const looksLikeAddress = (text: unknown): text is string => typeof text === 'string' && ADDRESS.test(text)
