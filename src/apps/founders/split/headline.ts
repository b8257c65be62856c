// Who owes whom in total, and what that consists of.

import { capitalised } from '#common/texts/short-text.ts'
import { centsText, joinList, satsText } from '../formats.ts'
import type { SplitRecord, Viewer } from './record.ts'
import { colorOfSeat, debtorOf, onDay, otherOf, owesText, seatIs, seatName, seatWord } from './words.ts'

interface Item {
  readonly id: 'chain' | 'zorta' | 'other'
  /** Above 0 if #2 owes #1, and below 0 if #1 owes #2. */
  readonly cents: number
}

const ITEM_WORDS = { chain: 'on chain', zorta: 'of the Zorta money', other: 'in other payments' } as const
/**
 * Parts smaller than a dollar are left out of the sentence, though they still count in the total,
 * which comes ready-made in `split.ahead`.
 */
const NAMED_FROM_CENTS = 100

/** The kinds of money of which one founder owes the other a dollar or more. */
const aheadItems = ({ chain, zorta, other2 }: SplitRecord): Item[] =>
  [
    { id: 'chain', cents: chain.ahead2Cents } as const,
    { id: 'zorta', cents: zorta?.ahead2 } as const,
    { id: 'other', cents: other2 } as const,
  ].flatMap(({ id, cents }) =>
    Number.isFinite(cents) && Math.abs(cents ?? 0) >= NAMED_FROM_CENTS ? [{ id, cents: Math.round(cents ?? 0) }] : [],
  )

/**
 * The sign of `cents` only picks the debtor. The amount itself is printed without it.
 */
const itemText = ({ id, cents }: Item, viewer: Viewer): string =>
  `${ITEM_WORDS[id]} ${owesText(debtorOf(cents), viewer, centsText(Math.abs(cents)))}`

/** Notes about what one founder has written down or asked for, and the other has not answered yet. */
function waitingNotes({ chain, zorta }: SplitRecord, viewer: Viewer): string[] {
  const other = otherOf(viewer)
  const notes: string[] = []
  // Each note has two wordings: whoever acted is told to wait, and the other is asked to answer.
  // Paid-back sats and Zorta money passed on are written down by #2, but Zorta income by #1, so
  // the test of `viewer` turns round for `waitingIn`.
  if (chain.returning > 0)
    notes.push(
      viewer === 2
        ? `The ${satsText(chain.returning)} you wrote down as paid back are waiting for #1 to say they came.`
        : `#2 wrote down ${satsText(chain.returning)} as paid back to you. If it came, say so under Payments between you.`,
    )
  if (zorta && zorta.waiting1 > 0)
    notes.push(
      viewer === 2
        ? `The ${centsText(zorta.waiting1)} of Zorta money you wrote down as paid is waiting for #1 to say it came.`
        : `#2 wrote down ${centsText(zorta.waiting1)} of Zorta money as paid to you. If it came, say so under Payments between you.`,
    )
  if (zorta && zorta.waitingIn > 0)
    notes.push(
      viewer === 1
        ? `The ${centsText(zorta.waitingIn)} you wrote down for Zorta is waiting for #2 to say that is right.`
        : `#1 wrote down ${centsText(zorta.waitingIn)} as brought in by Zorta. If that is right, say so under Zorta.`,
    )
  // `freshOpen` records per seat who has pressed. If the viewer's own seat isn't set, the note
  // takes it that the other founder pressed and asks for an answer.
  if (chain.freshOpen)
    notes.push(
      chain.freshOpen[viewer === 1 ? 'one' : 'two']
        ? `You pressed Start fresh for the on-chain count. It is waiting for #${other}.`
        : `#${other} pressed Start fresh for the on-chain count. Press too, or say no, under The chain's money.`,
    )
  return notes
}

interface Headline {
  readonly title: string
  readonly sub: string
  readonly notes: readonly string[]
}

/**
 * Picks one of three kinds of headline: no price, even, or one founder owing the other. The
 * waiting notes are worked out first because they go with all of them.
 */
export function splitHeadline(split: SplitRecord, viewer: Viewer): Headline {
  const { ahead, even } = split
  const notes = waitingNotes(split, viewer)
  // An `even` of false is a real answer and must pass, so it is compared with undefined and null
  // instead of being tested for truth.
  if (!ahead || even === undefined || even === null)
    return {
      title: 'The split, in sats',
      sub: "Today's price could not be read, so the dollars are left out. The sats below are exact.",
      notes,
    }
  const items = aheadItems(split)
  // Empty when no part reaches a dollar, so it is used below only after a check of `items.length`.
  const told = capitalised(joinList(items.map((item) => itemText(item, viewer))))
  const amount = centsText(ahead.usdCents)
  if (ahead.seat === 0 || even) {
    // Parts can cancel out: 500 cents on chain owed by #2 and 500 of Zorta money owed by #1 make
    // an even total. Both are then named, so the reader sees why nothing is due.
    if (items.length > 1)
      return {
        title: "You're even, all told.",
        sub: `${told}. They meet in the middle, so nobody owes anybody.`,
        notes,
      }
    // Even doesn't have to mean exactly equal. With `even` set and 40 cents left over, the line
    // says who is those 40 cents ahead.
    const isAhead = ahead.usdCents > 0 && ahead.seat !== 0
    const sub = isAhead
      ? `Within a dollar: ${seatIs(ahead.seat, viewer)} ${amount} ahead.`
      : 'Each of you has exactly half of everything shared.'
    return { title: "You're even.", sub, notes }
  }
  const other = otherOf(viewer)
  // The seat that is ahead is the one that owes, because it holds part of the other's half. For
  // that viewer the sentence therefore speaks of the other founder's half.
  const where = viewer === ahead.seat ? `#${other}'s half is still with you` : `your half is still with #${other}`
  // The list can be empty although the total is not even: three parts of 60 cents make 180, but
  // none of them reaches 100.
  const sub = items.length > 0 ? `${told}.` : `That much of ${where}.`
  return { title: `${capitalised(owesText(ahead.seat, viewer, amount))}.`, sub, notes }
}

export interface Share {
  readonly seat: Viewer
  readonly name: string
  readonly percent: number
  readonly label: string
  readonly color: string
}

/** How much of all the shared money each founder holds; null while that is unknown. */
export function sharesOf({ share }: SplitRecord, viewer: Viewer): readonly Share[] | null {
  if (!share) return null
  // Rounded to one decimal, and the second share is taken from this rounded one so that both add
  // up to 100. Rounded separately, 12.25 and 87.75 would show as 12.3 and 87.8, which is 100.1.
  // Here the second becomes 87.7.
  const one = Math.round(share.one * 10) / 10
  return ([1, 2] as const).map((seat) => {
    const percent = seat === 1 ? one : Math.round((100 - one) * 10) / 10
    return { seat, name: seatName(seat, viewer), percent, label: `${percent}%`, color: colorOfSeat(seat) }
  })
}

interface SplitTile {
  readonly label: string
  readonly value: string
  readonly sub: string
}

export function splitTiles({ sources, in: came, zorta, chain }: SplitRecord, viewer: Viewer): SplitTile[] {
  const source = sources.find(({ id }) => id === 'chain')
  // `ever` holds the larger count when there has been a fresh start. Without it, the source's own
  // numbers serve as the whole.
  const all = source?.ever ?? source
  // The fallback begins with a space because the text is glued straight onto the sats.
  const since = onDay('since', chain.fresh?.day) || ' since you started fresh'
  const total: SplitTile = {
    label: 'Came in, all told',
    value: centsText(came.usdCents) || satsText(all?.sats),
    sub:
      typeof came.usdCents === 'number'
        ? `${zorta && zorta.in > 0 ? 'on chain and through Zorta' : 'on chain only'}, at today's price`
        : "on chain; today's price could not be read",
  }
  // The amount since the fresh start is added only if `ever` exists. Otherwise it would repeat the
  // value above it.
  const onChain: SplitTile = {
    label: 'On chain',
    value: satsText(all?.sats),
    sub: [centsText(all?.usdCents), source?.ever && `${satsText(source.sats)}${since}`].filter(Boolean).join(' · '),
  }
  if (!zorta) return [total, onChain]
  // Becomes false when nothing waits, and the filter below drops it. If both parts are dropped,
  // the tile says that nothing is written down yet.
  const waiting =
    zorta.waitingIn > 0 && `${centsText(zorta.waitingIn)} more waiting for ${seatWord(2, viewer)} to say it is right`
  const written = zorta.in > 0 && `as ${seatWord(2, viewer)} wrote it down`
  const sub = [written, waiting].filter(Boolean).join(' · ') || 'nothing written down yet'
  return [total, onChain, { label: 'Through Zorta', value: centsText(zorta.in), sub }]
}
