// What a report must not carry off the phone: addresses, keys, account numbers and amounts.

const BASE58 = '[1-9A-HJ-NP-Za-km-z]'
const AMOUNT = String.raw`\d[\d,]*(?:\.\d+)?`

/** In this order: a later row finds only what the earlier ones left. */
const MASKS: readonly (readonly [RegExp, string])[] = [
  [new RegExp(String.raw`\b[13mn2]${BASE58}{25,34}\b`, 'g'), '<address>'],
  [/\b(user\s*id|users?|accounts?)\b(["':=\s#]*)\d+/gi, '$1$2…'],
  [/([#@])\d+/g, '$1…'],
  [/\b0x[0-9a-f]{40}\b/gi, '<address>'],
  [/\bbel1[a-z0-9]{8,87}\b/gi, '<address>'],
  [new RegExp(String.raw`\b${BASE58}{32,90}\b`, 'g'), '<address>'],
  [new RegExp(String.raw`${AMOUNT}(\s*)(SOL|HYPE|BELLS|ETH|USDC|SAITO)\b`, 'g'), '…$1$2'],
  [new RegExp(String.raw`\b(have|want|balance)\s+${AMOUNT}`, 'gi'), '$1 …'],
]

export const maskMessage = (message: string): string =>
  MASKS.reduce((text, [pattern, mask]) => text.replace(pattern, mask), message)
