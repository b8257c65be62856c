// Masks what must not leave the phone in a report: addresses, names, keys, recovery words, account numbers and amounts.

const BASE58 = '[1-9A-HJ-NP-Za-km-z]'
/**
 * Recovery phrases: twelve or more words in a row that are as long as theirs, even if they are numbered. In a sentence,
 * one of twelve words is nearly always shorter or longer.
 */
const RECOVERY_WORDS = /\b(?:[a-z]{3,8}[\s,]+(?:\d+[.):]?\s*)?){11,}[a-z]{3,8}\b/gi
const AMOUNT = String.raw`\d[\d,]*(?:\.\d+)?`

/** The order matters: each row only sees what the earlier ones left. */
const MASKS: readonly (readonly [RegExp, string])[] = [
  [RECOVERY_WORDS, '<words>'],
  [/[^\s"'<>()@]+@[^\s"'<>()]+/g, '<name>'],
  [/\$\w[\w-]*(?:[.,]\d+)*/g, '$…'],
  [new RegExp(String.raw`\b[13mn2]${BASE58}{25,34}\b`, 'g'), '<address>'],
  [/\b(user\s*id|users?|accounts?)\b(["':=\s#]*)\d+/gi, '$1$2…'],
  [/([#@])\d+/g, '$1…'],
  [/\b0x[0-9a-f]{40}\b/gi, '<address>'],
  [/\b(?:bel|bc|tb)1[a-z0-9]{8,87}\b/gi, '<address>'],
  [new RegExp(String.raw`\b${BASE58}{32,90}\b`, 'g'), '<address>'],
  // Private and public keys, txids and session ids.
  [/(?=[\w-]*\d)[\w-]{32,}/g, '<key>'],
  [new RegExp(String.raw`${AMOUNT}(\s*)(SOL|HYPE|BELLS|ETH|USDC|SAITO|MNEE|BSV|sats?|satoshis?)\b`, 'gi'), '…$1$2'],
  [new RegExp(String.raw`\b(have|want|need|balance)\s+${AMOUNT}`, 'gi'), '$1 …'],
]

export const maskMessage = (message: string): string =>
  MASKS.reduce((text, [pattern, mask]) => text.replace(pattern, mask), message)
