// The notes of unfinished payments, which lie in the browser's store among everything else. Without its note, the money
// of some payments could never be found.
import { parseJson } from '#common/json.ts'

/** The key of each note begins with one of these texts. For a new kind of payment, use `quenrix.paid.`. */
const NOTES = [
  'quenrix.paid.',
  'quenrix.buys.',
  'quenrix.chains.begun',
  'quenrix.chains.under-way',
  'quenrix.covers.',
  'quenrix.deskSales',
  'quenrix.founders.sent',
  'quenrix.founders.unwritten',
  'quenrix.land.cards',
  'quenrix.land.paid',
  'quenrix.market.',
  'quenrix.mint.pending',
  'quenrix.pages.',
  'quenrix.pay.',
  'quenrix.paymail.untold',
  'quenrix.pools.opened',
  'quenrix.saito.spent',
  'quenrix.sites.signed',
  'quenrix.vote.invites.pending',
  'quenrix.webMade:',
  'quenrix.zortaSwaps',
  'vivevizu.party.unsent',
]

/**
 * Whether this is the key of such a note. Notes that come with a wallet file are joined with those that are here.
 */
export const isNote = (key: string): boolean => NOTES.some((part) => key.startsWith(part))

/** Whether a stored list or record is empty. */
export const isEmpty = (stored: string): boolean => ['', '[]', '{}', 'null'].includes(stored)

/** Joins two lists or two records. What this device has takes precedence. */
export function merged(here: string | null, there: string): string {
  if (here === null || isEmpty(here)) return there
  const own = parseJson(here)
  const other = parseJson(there)
  if (Array.isArray(own) && Array.isArray(other)) {
    const known = new Set(own.map((entry) => JSON.stringify(entry)))
    return JSON.stringify([...own, ...other.filter((entry) => !known.has(JSON.stringify(entry)))])
  }
  const isRecord = (value: unknown): value is object =>
    typeof value === 'object' && value !== null && !Array.isArray(value)
  return isRecord(own) && isRecord(other) ? JSON.stringify({ ...other, ...own }) : here
}
