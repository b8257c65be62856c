// Where the money came from and who has it, source by source.

import { counted } from '#common/texts/numbers.ts'
import { capitalised } from '#common/texts/short-text.ts'
import { centsText, satsText } from '../formats.ts'
import type { Part } from '../parts.tsx'
import type { SplitRecord, Viewer } from './record.ts'
import {
  debtorOf,
  onDay,
  owesText,
  SEAT_COLORS,
  seatHas,
  seatName,
  seatPossessive,
  seatWord,
  withCents,
} from './words.ts'

/**
 * One source of money as SplitView draws it. The numbers in `parts` are in the row's own unit,
 * satoshis for the chain and cents for Zorta, so `write` must be the formatter for that unit.
 */
interface SourceRow {
  readonly id: 'chain' | 'zorta'
  readonly name: string
  readonly total: string
  readonly note: string
  readonly parts: readonly Part[]
  readonly write: (n: number) => string
  readonly lines: readonly string[]
}

/** Marks money that was written down as paid to #1, and that #1 has yet to confirm. */
const STRIPES = `repeating-linear-gradient(135deg, ${SEAT_COLORS.one} 0 3px, rgba(201, 133, 0, 0.3) 3px 6px)`
/**
 * The part of #1's half that nobody has written down as paid yet.
 */
const OPEN = 'rgba(201, 133, 0, 0.32)'

/**
 * Returns a list of no rows or one, so that `sourceRows` can spread it and a missing source simply
 * leaves no row. A positive `ahead2` means that #2 holds more than half and owes #1; a negative
 * one means the reverse.
 */
function chainRow({ sources, chain }: SplitRecord, viewer: Viewer): SourceRow[] {
  const source = sources.find(({ id }) => id === 'chain')
  if (!source) return []
  const { fresh, ahead2, ahead2Cents, returning } = chain
  // `ever` is set only on books that have been started fresh. If the day gives no text, the
  // general wording stands in, so the total and the note still say that they don't count from the
  // beginning.
  const since = source.ever ? onDay('since', fresh?.day) || ' since you started fresh' : ''
  const before =
    source.ever && fresh?.before && fresh.before.sats > 0
      ? ` Before that: ${satsText(fresh.before.sats)} in ${counted(fresh.before.payments, 'payment')}, settled.`
      : ''
  const made = `${counted(source.payments, 'payment')} to the network${since}, each split as it was made.${before}`
  const owes = owesText(debtorOf(ahead2), viewer, satsText(Math.abs(ahead2)))
  const made2 =
    viewer === 2
      ? ' Your share of new payments goes to #1 until it is made up.'
      : ' His share of new payments goes to you until it is made up.'
  // At zero, `owes` is not used. The cents lose their sign like the satoshis, because the words
  // already say who owes; a missing value is passed on as it is. With 48,000,000 and 1200, #1
  // reads "On chain #2 owes you 48,000,000 sats ($12.00)." The sentence about new payments follows
  // only when #2 is the one who owes.
  const standing =
    ahead2 === 0
      ? 'On chain you are even.'
      : `On chain ${owes}${withCents(ahead2Cents && Math.abs(ahead2Cents))}.${ahead2 > 0 ? made2 : ''}`
  const waiting = `${satsText(returning)} are written down as paid back, waiting for ${seatWord(1, viewer)} to say they came.`
  const worth = centsText(source.usdCents)
  return [
    {
      id: 'chain',
      name: 'On chain',
      write: satsText,
      total: `${satsText(source.sats)}${worth && ` · ${worth}`}${since}`,
      note: source.ever && source.payments === 0 ? `No payments to the network yet${since}.${before}` : made,
      parts: [
        { name: seatName(1, viewer), n: source.one, color: SEAT_COLORS.one },
        { name: seatName(2, viewer), n: source.two, color: SEAT_COLORS.two },
        { name: 'The house', n: source.house, color: SEAT_COLORS.house },
      ],
      lines: returning > 0 ? [standing, waiting] : [standing],
    },
  ]
}

type Zorta = NonNullable<SplitRecord['zorta']>

/** Says how much of #1's half of the Zorta money is paid, and how much is still to pay. */
function halfText({ due1, paid1, waiting1 }: Zorta, viewer: Viewer): string {
  const half = `${capitalised(seatPossessive(1, viewer))} half`
  // At most one of `still` and `over` is above zero. With 10,500 due, 5000 paid and 2490 waiting,
  // `still` is 5500, `written` is 2490 and `open` is 3010, so the text names all three steps.
  const still = Math.max(0, due1 - paid1)
  const over = Math.max(0, paid1 - due1)
  const written = Math.min(waiting1, still)
  const open = still - written
  const waits = `waiting for ${seatWord(1, viewer)} to say it came`
  const paid = `${half} is ${centsText(due1)}: ${centsText(paid1)} paid`
  if (over > 0)
    return `${capitalised(seatHas(1, viewer))} had ${centsText(over)} more of what Zorta brought in than ${viewer === 1 ? 'your' : 'her'} half.`
  if (written > 0 && open > 0)
    return `${paid}, ${centsText(written)} written down and ${waits}, ${centsText(open)} still to pay.`
  // Here `open` is 0, so what is waiting covers the whole rest. "The other" is said only on an
  // exact match: 3000 waiting of 3000 still due. If 4000 were waiting, the text would name the
  // full $40.00 without those words.
  if (written > 0) {
    const said = `${waiting1 === still ? 'the other ' : ''}${centsText(waiting1)}`
    return `${paid}, and ${said} is written down, ${waits}.`
  }
  if (still > 0) return `${paid}, ${centsText(still)} still to pay.`
  return `${half} of what Zorta brought in, ${centsText(due1)}, is paid in full.`
}

function zortaRow({ zorta }: SplitRecord, viewer: Viewer): SourceRow[] {
  if (!zorta) return []
  // Income that #2 has yet to confirm is not part of `zorta.in`, so it gets a line of its own,
  // even when nothing else came in.
  const extra =
    zorta.waitingIn > 0
      ? [
          `${centsText(zorta.waitingIn)} more is written down as brought in, waiting for ${seatWord(2, viewer)} to say that is right.`,
        ]
      : []
  const row = { id: 'zorta', name: 'Zorta', write: centsText } as const
  // The row is kept without parts, because SplitView hangs the income list on it and draws no bar
  // for an empty list.
  if (zorta.in <= 0) {
    const nothing =
      viewer === 2
        ? "Nothing written down yet. Write down what Zorta brings in: half of it is #1's."
        : 'Nothing written down yet. #2 writes down what Zorta brings in, and half of it is yours.'
    return [{ ...row, total: '', note: '', parts: [], lines: [nothing, ...extra] }]
  }
  const { due1, paid1, waiting1 } = zorta
  const still = Math.max(0, due1 - paid1)
  // Capped at what is still due, so that the parts of #1 add up to `due1`. With 5000 due, 2000
  // paid and 4000 waiting, they are 2000, 3000 and 0; without the cap the last would be -1000.
  const written = Math.min(waiting1, still)
  const one = seatName(1, viewer)
  const two = seatName(2, viewer)
  const lands = viewer === 2 ? 'It lands with you, and you pay #1 half.' : 'It lands with #2, who pays you half.'
  return [
    {
      ...row,
      total: `${centsText(zorta.in)} came in`,
      note: `As ${seatWord(2, viewer)} wrote it down. ${lands}`,
      parts: [
        { name: `${two}: half`, n: zorta.two, color: SEAT_COLORS.two },
        { name: `${one}: paid`, n: Math.min(paid1, due1), color: SEAT_COLORS.one },
        ...(written > 0 ? [{ name: `${one}: waiting`, n: written, color: STRIPES }] : []),
        { name: `${one}: still to pay`, n: still - written, color: OPEN },
      ],
      lines: [halfText(zorta, viewer), ...extra],
    },
  ]
}

export const sourceRows = (split: SplitRecord, viewer: Viewer): SourceRow[] => [
  ...chainRow(split, viewer),
  ...zortaRow(split, viewer),
]
