// Trading cards on the market: their fields in a listing, and how they are shown.
import { anything, as, type Read, record } from '#common/shape.ts'

export const CARDS_CATEGORY = 'trading cards'

export const CARD_GRADERS = ['PSA', 'BGS', 'CGC', 'SGC', 'TAG', 'other'] as const
/** The conditions of a card, the best one first. */
export const CARD_CONDITIONS = [
  ...['Gem Mint', 'Mint', 'Near Mint', 'Excellent', 'Very Good', 'Good', 'Played', 'Poor'],
] as const

/** The maximum length of each text, in characters. */
export const CARD_MAX = { name: 80, set: 80, year: 4, number: 16, grade: 8, cert: 24 } as const

/** Reads a text or a number as text. Anything else becomes an empty text, since sites can send any value. */
const said = as(anything, (value) => (typeof value === 'string' || typeof value === 'number' ? String(value) : ''))

export const Card = record({
  /** Whether the card was graded and sealed in a case. If not, `condition` describes it. */
  graded: as(anything, Boolean),
  grader: said,
  grade: said,
  cert: said,
  condition: said,
  name: said,
  set: said,
  year: said,
  number: said,
})
export type Card = Read<typeof Card>

export const EMPTY_CARD: Card = {
  graded: false,
  grader: 'PSA',
  grade: '',
  cert: '',
  condition: 'Near Mint',
  name: '',
  set: '',
  year: '',
  number: '',
}

/** Whether a listing is a trading card with pictures of both sides. */
export const isCardListing = ({ category, imgs }: { category: string; imgs: readonly string[] }): boolean =>
  category === CARDS_CATEGORY && imgs.length >= 2

/** The grade or the condition of a card: "PSA 10", "Near Mint". "raw" for an ungraded card without a condition. */
export function gradeText(card: Card | null | undefined): string {
  if (!card) return ''
  return card.graded ? `${card.grader} ${card.grade}`.trim() : card.condition || 'raw'
}

const joined = (...words: string[]): string =>
  words
    .map((word) => word.trim())
    .filter(Boolean)
    .join(' ')

const numbered = ({ number }: Card): string => (number.trim() ? `#${number.trim()}` : '')

/** The title of a card's listing: "1999 Spring Mara #4 PSA 10". */
export const cardTitle = (card: Card): string =>
  joined(card.year, card.set, card.name, numbered(card), ...(card.graded ? [card.grader, card.grade] : []))

/** The details of a card, without its name and grade: "1999 Spring #4 · cert 81230041". */
export function cardLine(card: Card): string {
  const cert = card.graded && card.cert ? ` · cert ${card.cert}` : ''
  return `${joined(card.year, card.set, numbered(card))}${cert}`
}

/** Returns the form to edit a card. A missing grader or condition is replaced by the usual one. */
export const cardFormOf = (card: Card | null | undefined): Card => {
  const { grader, condition } = EMPTY_CARD
  return card ? { ...card, grader: card.grader || grader, condition: card.condition || condition } : EMPTY_CARD
}

/** Returns the card in the form in which the listing stores it. */
export function cardRecord({ graded, grader, grade, cert, condition, name, set, year, number }: Card): object {
  return {
    ...(graded
      ? { graded, grader, grade: grade.trim(), cert: cert.trim(), condition: null }
      : { graded, grader: null, grade: null, cert: null, condition }),
    name: name.trim(),
    set: set.trim(),
    year: Number(year) || null,
    number: number.trim(),
  }
}
