/** Whether a text is the address of something on the web. */
export const isWebAddress = (text: unknown): text is string => typeof text === 'string' && /^https?:\/\//i.test(text)
