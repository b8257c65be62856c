// Puts the founders' accounts into words for the founder who reads them: "you owe #2", "#1 owes you".

import { capitalised } from '#common/texts/short-text.ts'
import { centsText, dayLabel, satsText } from '../formats.ts'
import type { Viewer } from './record.ts'

export const otherOf = (viewer: Viewer): Viewer => (viewer === 1 ? 2 : 1)

const word =
  (own: string, other: (name: string) => string) =>
  (seat: number, viewer: Viewer): string =>
    seat === viewer ? own : other(`#${seat}`)

export const seatWord = word('you', (name) => name)
export const seatIs = word('you are', (name) => `${name} is`)
export const seatHas = word('you have', (name) => `${name} has`)
export const seatPossessive = word('your', (name) => `${name}'s`)
/** For a list of both founders: "#1 (you)". */
export const seatName = (seat: number, viewer: Viewer): string => (seat === viewer ? `#${seat} (you)` : `#${seat}`)

export const owesText = (debtor: number, viewer: Viewer, amount: string): string =>
  debtor === viewer ? `you owe #${otherOf(viewer)} ${amount}` : `#${debtor} owes you ${amount}`

/** The founder who holds more than half, and so owes the other. If `ahead2` is above 0, that is #2. */
export const debtorOf = (ahead2: number): Viewer => (ahead2 > 0 ? 2 : 1)

export const aheadText = (sats: number, viewer: Viewer): string =>
  sats === 0 ? 'Even' : capitalised(owesText(debtorOf(sats), viewer, satsText(Math.abs(sats))))

export const SEAT_COLORS = { one: '#c98500', two: '#3987e5', house: '#6f6585' } as const
export const colorOfSeat = (seat: number): string => (seat === 2 ? SEAT_COLORS.two : SEAT_COLORS.one)

/** " since Mar 5"; "" if no day is known. */
export const onDay = (word: string, day: string | undefined): string => {
  const label = day ? dayLabel(day) : ''
  return label && ` ${word} ${label}`
}

export const withCents = (cents: number | null | undefined): string => {
  const text = centsText(cents)
  return text && ` (${text})`
}
