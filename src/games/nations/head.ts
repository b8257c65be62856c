// The head of a nation: their office, and how the nation is doing. All of this comes from the network.
import { as, oneOf, orNull, type Read, record, type Shape } from '#common/shape.ts'

/** From the lowest office to the highest. */
const OFFICES = ['mayor', 'governor', 'president'] as const
export const OFFICE_TITLES = { mayor: 'Mayor', governor: 'Governor', president: 'President' } as const
export type Office = (typeof OFFICES)[number]
export const Office = oneOf(...OFFICES)

/** Turns any value into a whole number; 0 if it is not a number. */
const whole: Shape<number> = (value) => {
  const number = Math.floor(Number(value))
  return Number.isFinite(number) ? number : 0
}
const positive = as(whole, (number) => Math.max(0, number))
const percent = as(positive, (number) => Math.min(100, number))

export const HeadShape = record({
  title: Office,
  /** The next office, and how many cities and people it takes; null if the reader names none. */
  next: orNull(record({ title: Office, cities: whole, people: whole })),
  popularity: percent,
  power: positive,
  /** The money of all the nation's cities together; may be below 0. */
  treasury: whole,
  troops: positive,
  /**
   * Raids for money or deeds. `won` and `lost` count the nation's own attacks. `held` counts the attacks that the
   * nation repelled, and `fell` those that it did not.
   */
  raids: orNull(record({ won: whole, lost: whole, held: whole, fell: whole })),
})
export type HeadOfState = Read<typeof HeadShape>

/** Returns the person's office. Without a `head` it is "mayor", since everybody with a city is its mayor. */
export const officeOf = (head: Pick<HeadOfState, 'title'> | null): Office => head?.title ?? 'mayor'
