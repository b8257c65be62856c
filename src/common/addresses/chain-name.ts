const NAME = /^[a-z0-9][a-z0-9-]{0,62}\.[a-z]{2,12}$/

/** The form of a name on chain: "example.vyk". */
export const isName = (text: string): boolean => NAME.test(text)
