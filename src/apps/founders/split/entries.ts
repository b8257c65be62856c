// What the books say about each entry, and who may do what with it.
import { counted as payments } from '#common/texts/numbers.ts'
import { capitalised } from '#common/texts/short-text.ts'
import { centsText, satsText } from '../formats.ts'
import type { SplitMove, SplitRecord, Viewer, ZortaIncome } from './record.ts'
import { onDay, otherOf, seatWord, withCents } from './words.ts'

/**
 * What a row needs to show an entry and to decide on its buttons. The two flags already take the
 * viewer into account, so a view made for one founder does not fit the other.
 */
export interface EntryView {
  readonly amount: string
  readonly status: string
  readonly state: 'counted' | 'waiting' | 'gone'
  readonly canConfirm: boolean
  readonly canRemove: boolean
}

/**
 * Dollars are the default and are not named; a missing coin adds nothing either.
 */
const inCoin = (coin: string | undefined) => (coin && coin !== 'USD' ? ` in ${coin}` : '')

/** Describes an entry about money that Zorta brought in. Only #2 can confirm such an entry. */
export function incomeView({ usdCents, sats, coin, gone, counted, by }: ZortaIncome, viewer: Viewer): EntryView {
  // A sum in sats takes precedence over the coin's name, so the coin is only mentioned when `sats`
  // is missing or 0.
  const amount = `${centsText(usdCents)}${sats ? ` (${satsText(sats)})` : inCoin(coin)}`
  // Checked before `counted`, so an entry that was taken back shows as gone whatever else it says,
  // and nobody can confirm or remove it.
  if (gone) {
    const status = `Taken back by ${seatWord(gone.by, viewer)}${onDay('on', gone.day)}. It no longer counts.`
    return { amount, status, state: 'gone', canConfirm: false, canRemove: false }
  }
  const two = seatWord(2, viewer)
  const right =
    by === 2 ? `Written down by ${two}.` : `Written down by ${seatWord(1, viewer)}; ${two} said it is right.`
  // Until it counts, the entry can be removed by the founder who wrote it down; afterwards only by
  // #2. If #1 wrote it and #2 confirmed it, #1 no longer gets the button.
  return {
    amount,
    status: counted ? right : `Waiting for ${two} to say that is right.`,
    state: counted ? 'counted' : 'waiting',
    canConfirm: !counted && viewer === 2,
    canRemove: viewer === (counted ? 2 : by),
  }
}

/**
 * Kinds not listed here, such as `other` from `MOVE_CHOICES`, are titled "between you".
 */
const KINDS: Readonly<Record<string, string>> = { return: 'paid back', zorta: 'Zorta money' }

/**
 * The order of the checks decides which reason is told: settled by a fresh start, then counted,
 * then a stated reason, then plain waiting. A payment seen as signed on chain is described that
 * way even if a founder confirmed it too.
 */
function moveStatus({ counted, seen, confirmedBy, why, to, before }: SplitMove, viewer: Viewer): string {
  if (before) return 'From before you started fresh: settled.'
  if (counted) {
    if (seen === 'signed') return 'Counted: seen on chain.'
    return confirmedBy ? `Counted: ${seatWord(confirmedBy, viewer)} said it came.` : 'Counted.'
  }
  // A reason that starts with "waiting for #" falls through to the sentence below, which names the
  // founder from the viewer's side. Others are reworded: "waiting: no proof" becomes "Not counted:
  // no proof."
  if (why && !why.startsWith('waiting for #')) return `${capitalised(why.replace(/^waiting: /, 'Not counted: '))}.`
  return `Waiting for ${seatWord(to, viewer)} to say it came.`
}

/** Describes an entry about a payment between the founders. Only the founder who received it can confirm it. */
export function moveView(move: SplitMove, viewer: Viewer): EntryView & { title: string } {
  // Once a payment is confirmed, the right to remove it passes from its writer to the one who
  // confirmed it: written by #1 and confirmed by #2, only #2 can take it back. Payments from
  // before a fresh start have the state `counted` even when `counted` is false, and cannot be
  // confirmed.
  const { from, to, by, kind, sats, usdCents, coin, counted, confirmedBy, before } = move
  return {
    title: `${capitalised(seatWord(from, viewer))} paid ${seatWord(to, viewer)}: ${KINDS[kind] ?? 'between you'}`,
    amount: sats ? `${satsText(sats)}${withCents(usdCents)}` : `${centsText(usdCents)}${inCoin(coin)}`,
    status: moveStatus(move, viewer),
    state: counted || before ? 'counted' : 'waiting',
    canConfirm: !before && !counted && !confirmedBy && viewer === to,
    canRemove: viewer === (confirmedBy || by),
  }
}

interface MoveChoice {
  /**
   * Tells apart choices that share a kind: `other-out` and `other-in` are both `other` and differ
   * in direction. Both founders have the same ids, but `from` and `to` are swapped for those two.
   */
  readonly id: string
  readonly label: string
  readonly kind: string
  readonly from: Viewer
  readonly to: Viewer
}

/** The payments that each founder can write down, in words from their own point of view. */
export const MOVE_CHOICES: Readonly<Record<Viewer, readonly MoveChoice[]>> = {
  1: [
    { id: 'zorta', label: '#2 paid me Zorta money', kind: 'zorta', from: 2, to: 1 },
    { id: 'return', label: '#2 paid me back', kind: 'return', from: 2, to: 1 },
    { id: 'other-out', label: 'I paid #2 something else', kind: 'other', from: 1, to: 2 },
    { id: 'other-in', label: '#2 paid me something else', kind: 'other', from: 2, to: 1 },
  ],
  2: [
    { id: 'zorta', label: 'I paid #1 Zorta money', kind: 'zorta', from: 2, to: 1 },
    { id: 'return', label: 'I paid #1 back', kind: 'return', from: 2, to: 1 },
    { id: 'other-out', label: 'I paid #1 something else', kind: 'other', from: 2, to: 1 },
    { id: 'other-in', label: '#1 paid me something else', kind: 'other', from: 1, to: 2 },
  ],
}

/**
 * The viewer's payments that the reader found on chain without knowing who had made them. This wallet made them and can
 * prove it.
 */
export const movesToProve = ({ moves }: SplitRecord, viewer: Viewer, sent: ReadonlySet<string>): SplitMove[] =>
  moves.filter(
    ({ by, from, txid, counted, seen }) =>
      by === viewer && from === viewer && txid !== undefined && !counted && seen === 'pays' && sent.has(txid),
  )

/**
 * A missing `button` or `back` means that the viewer cannot take that step in this state, and
 * `FreshBlock` then leaves the button out.
 */
interface FreshView {
  readonly state: 'none' | 'mine' | 'theirs' | 'done'
  readonly title: string
  readonly lines: readonly string[]
  readonly drops: string
  readonly button?: string
  readonly confirm: string
  readonly back?: string
  /** The amounts that would be dropped, as the viewer sees them before agreeing. */
  readonly sees: { readonly advance: number; readonly owed: number }
}

const STAYS = 'The money through Zorta stays as it is.'

/**
 * Describes the offer to start the on-chain count again at zero, which both founders have to accept. Returns null if
 * the reader makes no such offer.
 */
export function freshView({ chain, rate }: SplitRecord, viewer: Viewer): FreshView | null {
  const { freshDrops, freshOpen, fresh } = chain
  if (!freshDrops) return null
  // Rounded to whole sats and never below 0: 12.6 becomes 13 and -3.2 becomes 0. The texts, the
  // checks below and `sees` all use these same figures. The cast is needed because `map` gives an
  // array of unknown length.
  const [advance, owed] = [freshDrops.advance, freshDrops.owed].map((sats) => Math.max(0, Math.round(sats))) as [
    number,
    number,
  ]
  const other = otherOf(viewer)
  // Turns sats into cents: at 2,000 sats per dollar, 5,000 sats are 250 cents. A missing or zero
  // rate gives no dollar text, which also avoids dividing by 0.
  const worth = (sats: number) => (rate?.satsPerUsd ? withCents(Math.round((sats / rate.satsPerUsd) * 100)) : '')
  const [ahead, share, were] = viewer === 2 ? ['you are', 'Your', 'you were'] : ['#2 is', 'His', '#2 was']
  const drops =
    advance > 0
      ? `It drops the ${satsText(advance)}${worth(advance)} ${ahead} still ahead by. ${share} share of new payments stops going to ${seatWord(1, viewer)}.`
      : owed > 0
        ? `It drops the ${satsText(owed)}${worth(owed)} still owed to ${seatWord(2, viewer)}.`
        : 'Nothing is dropped: on chain you are even.'
  // Prefers the advance over the sum owed, just as `drops` does, so the button and the explanation
  // name the same sum. With an advance of 0 and 900 owed, both speak of 900.
  const confirm = advance || owed ? `Yes: drop ${satsText(advance || owed)} and start fresh` : 'Yes, start fresh'
  const shared = { drops, confirm, sees: { advance, owed } }
  // The viewer's own press is checked first, so the next branch can take any offer still open as
  // the other founder's. There is no `button` here: all the viewer can do is take the press back.
  if (freshOpen?.[viewer === 1 ? 'one' : 'two'])
    return {
      ...shared,
      state: 'mine',
      title: 'You pressed Start fresh',
      back: 'Take it back',
      lines: [`Waiting for #${other} to press too. Nothing has changed.`],
    }
  if (freshOpen)
    return {
      ...shared,
      state: 'theirs',
      title: `#${other} pressed Start fresh`,
      button: 'Start fresh',
      back: 'Say no',
      lines: [
        'Press too, and the on-chain count starts at zero for both of you from that moment. Nothing has changed yet.',
        STAYS,
      ],
    }
  // Shown only while both sums are 0. As soon as there is something to drop again, the code goes
  // on to the ordinary offer below, which mentions the last fresh start.
  if (fresh && !advance && !owed) {
    const { dropped, before } = fresh
    const lines = ['You both agreed. The on-chain count began at zero for both of you.']
    if (dropped?.advance) lines.push(`It dropped the ${satsText(dropped.advance)} ${were} still ahead by.`)
    else if (dropped?.owed) lines.push(`It dropped the ${satsText(dropped.owed)} still owed to ${seatWord(2, viewer)}.`)
    if (before && before.sats > 0)
      lines.push(
        `Before it the chain brought in ${satsText(before.sats)} in ${payments(before.payments, 'payment')}. That is settled.`,
      )
    // `drops` is emptied because there is nothing left to agree to, and without a `button` the
    // block becomes a plain report.
    return { ...shared, drops: '', state: 'done', title: `Started fresh${onDay('on', fresh.day)}`, lines }
  }
  const last = onDay('on', fresh?.day)
  return {
    ...shared,
    state: 'none',
    title: 'Start the on-chain count fresh',
    button: 'Start fresh',
    lines: [
      ...(last ? [`You last started fresh${last}.`] : []),
      `You press, and #${other} presses. Nothing changes until both of you have.`,
      'From that moment the on-chain count starts at zero for both of you, and the line and the bars start there. Everything before it counts as settled.',
      STAYS,
    ],
  }
}
