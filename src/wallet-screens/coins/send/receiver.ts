/** Whether tokens and MNEE can go there: to addresses that begin with a 1, never to names. */
export const isBsvReceiver = (text: string): boolean => /^1[1-9A-HJ-NP-Za-km-z]{25,34}$/.test(text)
