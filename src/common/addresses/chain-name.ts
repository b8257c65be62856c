const NAME = /^[a-z0-9][a-z0-9-]{0,62}\.[a-z]{2,12}$/

/** Whether a text has the form of a name on chain, such as "example.vyk". */
export const isName = (text: string): boolean => NAME.test(text)
