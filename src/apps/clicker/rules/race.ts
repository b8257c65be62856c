// Puts the week's race into words.
import { countText, ordinalText, unitText } from './words.ts'

export interface Standing {
  readonly word: string
  readonly n: number
}

export interface WeekRace {
  /**
   * In seconds, the unit that `timeLeftText` takes.
   */
  readonly week: { readonly left: number }
  /** By place. If two words have the same count, the word that got there first comes first. */
  readonly standing: readonly Standing[]
  readonly clicks: number
  /**
   * Both extra fields can be missing. `raceYouLine` then works out the gap from the standing and
   * names no place.
   */
  readonly mine?: Standing & { readonly place?: number | undefined; readonly behind?: number | undefined }
  readonly rival?: Standing
  readonly last?: Standing & { readonly clicks: number; readonly txid?: string | undefined }
}

/**
 * A missing word equals nothing, not even another missing word.
 */
export const isSameWord = (a: string | undefined, b: string | undefined): boolean =>
  a !== undefined && b !== undefined && a.trim().toLowerCase() === b.trim().toLowerCase()

/** How the user's word is doing; null without a word. */
export function raceYouLine({ standing, mine }: WeekRace, typed: string): string | null {
  const word = typed.trim()
  if (!word) return null
  const [first, second] = standing
  // `mine` is preferred because it can carry the place and the gap, but only if it is still about
  // the typed word. Otherwise the standing is searched, which finds the word only if it is listed
  // there.
  const own = isSameWord(mine?.word, word) ? mine : standing.find((entry) => isSameWord(entry.word, word))
  if (!own || own.n <= 0)
    return first
      ? `${word} has no clicks this week. ${first.word} leads with ${countText(first.n)}.`
      : 'Nobody has clicked this week. The first click leads.'
  // The order of the standing decides who leads, not the counts, so a tie for the top still has
  // one leader.
  if (isSameWord(own.word, first?.word)) {
    if (!second) return `${own.word} leads this week, with nobody else in it yet.`
    const margin = own.n - second.n
    return `${own.word} leads this week by ${unitText(margin, 'click')}${margin === 0 ? ': level, and it got there first' : ''}.`
  }
  // A gap of 0 from the network is kept, since `??` replaces only a missing one. Otherwise it is
  // the difference to the first word: 15 against 3 gives 12.
  const behind = (own === mine ? mine?.behind : undefined) ?? Math.max(0, (first?.n ?? own.n) - own.n)
  // A place of 0 is treated like a missing one.
  const place = own === mine && mine?.place ? ordinalText(mine.place) : 'in the race'
  const leader = first?.word ?? 'the leader'
  // No gap without being first means a tie that the other word reached earlier.
  const gap =
    behind > 0 ? `${unitText(behind, 'click')} behind ${leader}` : `level with ${leader}, which got there first`
  return `${own.word} is ${place} this week, ${gap}.`
}

export function headToHeadLine(a: Standing, b: Standing): string {
  if (a.n === b.n)
    return a.n === 0
      ? `Neither ${a.word} nor ${b.word} has a click this week.`
      : `${a.word} and ${b.word} are level at ${countText(a.n)}.`
  // Equal counts have returned above, so one of the two is truly ahead.
  const [leader, other] = a.n > b.n ? [a, b] : [b, a]
  return `${leader.word} leads ${other.word} by ${unitText(leader.n - other.n, 'click')}.`
}

export const lastWeekLine = ({ word, n, clicks }: NonNullable<WeekRace['last']>): string =>
  `Last week ${word} won with ${countText(n)} of ${unitText(clicks, 'click')}.`

/** The length of a word's bar, in percent. Even a single click shows a little of it. */
export const barPercent = (n: number, most: number): number =>
  n > 0 && most > 0 ? Math.max(3, Math.round((n / most) * 100)) : 0
