// Messages about founding plots and drawing their cards, and about errors.
import { cleanErrorText, codeOf, plainErrorText } from '#common/errors.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { DeedCardsResult, FoundingResult } from '#common/types/facade-assets.ts'
import { VYKS_ONLY } from '../data/quote.ts'

const BY_CODE: { readonly [Code in NonNullable<ReturnType<typeof codeOf>>]?: string } = {
  taken: 'Someone founded that plot just before you.',
  'short-of-coins': 'Your wallet does not have enough BSV for this. Add some and try again.',
  locked: 'Unlock your wallet first.',
}

/** Explains an error to the user. */
export function plainError(error: unknown): string {
  const words = plainErrorText(cleanErrorText(error))
  return (
    BY_CODE[codeOf(error) ?? 'invalid'] ??
    (/\bvyk/i.test(words) ? VYKS_ONLY : words || 'Something went wrong. Try again.')
  )
}

/**
 * Explains an error that stopped work on many plots. If the wallet has too little money, returns the wallet's own
 * message, because `parseCoinsCover` reads it.
 */
export const runError = (error: unknown): string =>
  codeOf(error) === 'short-of-coins' ? cleanErrorText(error) : plainError(error)

const isOrAre = (count: number): string => (count === 1 ? 'is' : 'are')
const itOrThem = (count: number): string => (count === 1 ? 'it' : 'them')

const lostCards = ({ missing, failed }: DeedCardsResult): number =>
  failed.reduce((sum, { parcels }) => sum + parcels.length, missing.length)

const waitingCards = (count: number): string =>
  `${counted(count, 'deed card')} ${isOrAre(count)} on the way: the network has not listed ${itOrThem(count)} yet.`

/** Describes the result of founding many plots. */
export function foundingSummary({ founded, skipped, waiting, failed, cards, paid }: FoundingResult): string {
  const unpaid = failed.reduce((sum, { parcels }) => sum + parcels.length, 0)
  const lost = cards ? lostCards(cards) : 0
  const sentences = [
    founded.length > 0
      ? `${counted(founded.length, 'plot')} ${isOrAre(founded.length)} yours.`
      : waiting.length === 0 && 'No plots were founded.',
    waiting.length > 0 &&
      `${counted(waiting.length, 'plot')} ${isOrAre(waiting.length)} paid for, but the network has not listed ${itOrThem(waiting.length)} yet; press Draw deed cards once it has.`,
    skipped.length > 0 && `${counted(skipped.length, 'plot')} had been founded by someone else first.`,
    unpaid > 0 &&
      `${counted(unpaid, 'plot')} did not go through (${plainErrorText(failed[0]?.why ?? '').replace(/\.$/, '')}); try those again.`,
    cards && cards.drawn.length > 0 && `${counted(cards.drawn.length, 'deed card')} inscribed to your wallet.`,
    cards && cards.waiting.length > 0 && waitingCards(cards.waiting.length),
    lost > 0 && `${counted(lost, 'card')} could not be drawn just now; press Draw deed cards for ${itOrThem(lost)}.`,
    paid > 0 && `Paid ${groupDigits(paid)} sats for the land.`,
  ]
  return sentences.filter(Boolean).join(' ')
}

/** Describes the result of drawing deed cards. */
export function drawingSummary(cards: DeedCardsResult): string {
  const { drawn, waiting, failed } = cards
  const lost = lostCards(cards)
  const why = failed[0] ? ` (${plainErrorText(failed[0].why).replace(/\.$/, '')})` : ''
  const sentences = [
    (drawn.length > 0 || waiting.length === 0) && `${counted(drawn.length, 'deed card')} inscribed to your wallet.`,
    waiting.length > 0 && waitingCards(waiting.length),
    lost > 0 &&
      `${counted(lost, 'card')} could not be drawn just now${why}; press Draw deed cards again for ${itOrThem(lost)}.`,
  ]
  return sentences.filter(Boolean).join(' ')
}
