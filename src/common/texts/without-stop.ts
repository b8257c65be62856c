/** An error's sentence, for use inside another one: "The request timed out." → "The request timed out" */
export const withoutStop = (sentence: string): string => sentence.replace(/\.$/, '')
