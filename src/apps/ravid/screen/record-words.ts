// Describes a record on the network in a few words, without addresses, transaction ids or private content.
import { containingApp } from '#people/sites/containing-app.ts'

const WORDS: Readonly<Record<string, string>> = {
  'morvik-post': 'a post',
  'morvik-like': 'a like',
  'morvik-reaction': 'a reaction',
  'morvik-repost': 'a repost',
  'morvik-chat': 'a line in the chat',
  'morvik-article': 'a page in Dravo',
  'morvik-edge': 'a link between pages',
  'morvik-blast': 'a firework',
  'morvik-deed': 'a deed',
  'map:morvik-deed': 'a deed',
  'morvik-profile': 'a profile',
  'map:morvik-handle': 'a number minted',
  'morvik-vote': 'a vote',
  'morvik-domain': 'a .vyk name',
  'morvik-order': 'an order',
  'morvik-oramel': 'Oramel learned something',
  'varnok-anchor': 'a room on chain',
  'map:skorvy-library': 'a meme',
  'morvik-app': 'an app listed',
  'morvik-classified': 'an ad',
}

/**
 * Tried in this order, so a record with both a text and a title is told by its text. Blank values
 * are passed over.
 */
const FIELDS = ['b', 'body', 'text', 'title', 'name', 'subject', 'q']
const MOST = 72
const MOST_CLICKED = 40

const cleaned = (text: string): string =>
  text
    .replace(/\b[13mn][1-9A-HJ-NP-Za-km-z]{25,34}\b/g, '…')
    .replace(/\b[0-9a-f]{24,}\b/gi, '…')
    .replace(/\s+/g, ' ')
    .trim()

/**
 * `containingApp` is asked before any text is read, so where it finds an app, the record is told
 * only by its kind, such as 'a post'. `hasOwn` keeps a kind that is named like an inherited
 * property, such as 'toString', from finding anything: it becomes 'a record'.
 */
export function recordWords(kind: string, record: Readonly<Record<string, unknown>>): string {
  const known = kind === 'morvik-reaction' && record.kind === 'like' ? 'morvik-like' : kind
  const plain = Object.hasOwn(WORDS, known) ? (WORDS[known] ?? '') : 'a record'
  if (containingApp(record)) return plain
  if (kind === 'morvik-blast' && record.app === 'clicker' && typeof record.m === 'string') {
    const said = [...cleaned(record.m)].slice(0, MOST_CLICKED).join('')
    if (said) return `a click saying ${said}`
  }
  const told = FIELDS.map((field) => record[field]).find(
    (value): value is string => typeof value === 'string' && value.trim() !== '',
  )
  // Split by code points, so that the cut cannot break a surrogate pair. Of 100 letters the first
  // 70 stay, then white space at their end is dropped and an ellipsis added.
  const letters = [...cleaned(told ?? '')]
  if (letters.length > MOST)
    return `${letters
      .slice(0, MOST - 2)
      .join('')
      .trimEnd()}…`
  return letters.join('') || plain
}
