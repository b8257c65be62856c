// Prepares the summary of a read for sending: nothing in it may tell whose wallet it is.

type Fields = Record<string, unknown>

/** Fields that say where on the chain something is. */
const NAMES_A_PLACE = new Set(['at', 'address', 'addresses', 'script', 'txid', 'outpoint'])

const AMOUNTS = new Set([
  'missing',
  'confirmed',
  'unconfirmed',
  'secondFound',
  'olderSaid',
  'toKey',
  'held',
  'sats',
  'satoshis',
  'balance',
  'value',
])
/**
 * The pattern takes in names such as missingSats and reportedSats, which are not in the set. It
 * allows letters only, so a name with a digit before "Sats" has to be listed.
 */
const isAmount = (name: string): boolean => AMOUNTS.has(name) || /^[a-z]*Sats$/i.test(name)

const BASE58 = '[1-9A-HJ-NP-Za-km-z]'
/** The order matters: each row only sees what the earlier ones left. */
const MASKS: readonly (readonly [RegExp, string])[] = [
  [new RegExp(String.raw`\b[13]${BASE58}{25,34}\b`, 'g'), '<address>'],
  [/\b0[23][0-9a-f]{64}\b/gi, '<pubkey>'],
  [/\b[0-9a-f]{64}(?:_\d+)?\b/gi, '<txid>'],
  [/[0-9a-f]{40,}/gi, '<hex>'],
]

/**
 * The bounds are exclusive and must rise, because the first row that fits wins: 10,000 is not
 * below 10,000 and becomes "10k-100k sats".
 */
const RANGES: readonly (readonly [below: number, words: string])[] = [
  [10_000, '1k-10k sats'],
  [100_000, '10k-100k sats'],
  [1_000_000, '100k-1M sats'],
  [10_000_000, '0.01-0.1 BSV'],
  [100_000_000, '0.1-1 BSV'],
  [1_000_000_000, '1-10 BSV'],
  [10_000_000_000, '10-100 BSV'],
  [100_000_000_000, '100-1,000 BSV'],
]

/** 42 → "42", 5_000 → "1k-10k sats", -5_000 → "-1k-10k sats". */
export function satsRange(satoshis: number): string {
  // Fractions go first, so 999.9 counts as 999 and stays exact. The sign is put back at the end.
  const whole = Math.trunc(satoshis)
  const size = Math.abs(whole)
  if (size < 1_000) return String(whole)
  const range = RANGES.find(([below]) => size < below)?.[1] ?? '1,000+ BSV'
  return whole < 0 ? `-${range}` : range
}

/** Returns the part's share of the whole as a word. */
export function shareWord(part: number, whole: number): 'none' | 'little' | 'some' | 'most' | 'all' {
  if (part <= 0) return 'none'
  // A positive part of an empty whole counts as everything, which also avoids a division by zero.
  const share = whole <= 0 ? 1 : part / whole
  if (share >= 0.95) return 'all'
  if (share >= 0.5) return 'most'
  return share >= 0.1 ? 'some' : 'little'
}

/** The summary without addresses and ids. Amounts from 1,000 satoshis on become ranges. */
export function reportForLog(report: unknown): Fields {
  if (!isRecord(report)) return {}
  const scrubbed = scrubFields(report)
  // The gaps have lost their addresses by now, so a number that starts at 1 tells them apart.
  if (Array.isArray(scrubbed.gaps))
    scrubbed.gaps = scrubbed.gaps.map((gap, index) => (isRecord(gap) ? { gap: index + 1, ...gap } : gap))
  // Read from the raw report, because the scrubbed one may already hold words such as "100k-1M
  // sats", which can't be divided.
  const { missingSats, reportedSats } = report
  if (!Number.isFinite(missingSats) || !Number.isFinite(reportedSats)) return scrubbed
  const missingShare = shareWord(Number(missingSats), Number(reportedSats))
  return Object.fromEntries(
    Object.entries(scrubbed).flatMap((field) =>
      field[0] === 'missingSats' ? [field, ['missingShare', missingShare]] : [field],
    ),
  )
}

const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * A place name with a number or boolean stays: `addresses: 12` is a mere count. With a string,
 * list or record it is dropped whole, before anything looks inside.
 */
const scrubFields = (fields: Fields): Fields =>
  Object.fromEntries(
    Object.entries(fields)
      .filter(([name, value]) => !NAMES_A_PLACE.has(name) || typeof value === 'number' || typeof value === 'boolean')
      .map(([name, value]) => [name, scrub(name, value)]),
  )

function scrub(name: string, value: unknown): unknown {
  // Items are scrubbed under the name of their list, so the numbers in a list called `sats` are
  // still treated as amounts.
  if (Array.isArray(value))
    return name === 'scripts' ? value.filter(isScriptKind) : value.map((item) => scrub(name, item))
  if (isRecord(value)) return scrubFields(value)
  if (typeof value === 'string') return MASKS.reduce((text, [pattern, mask]) => text.replace(pattern, mask), value)
  if (typeof value !== 'number' || !isAmount(name)) return value
  // Small amounts stay numbers, while larger ones turn into strings: 999 stays 999, and 70,000
  // becomes "10k-100k sats".
  return Math.abs(value) < 1_000 ? Math.trunc(value) : satsRange(value)
}

/**
 * Short names such as "p2pkh" or "1-of-2" pass. The length limit keeps out a 34-character address,
 * though it has no forbidden character.
 */
const isScriptKind = (kind: unknown): boolean => typeof kind === 'string' && /^[\w?-]{1,24}$/.test(kind)
