// All nations of the city builder, and the land that each holds.

import {
  allOf,
  as,
  line,
  listOf,
  MISFIT,
  number,
  or,
  orNull,
  type Read,
  readAs,
  record,
  type Shape,
  text,
  words,
} from '#common/shape.ts'
import { PersonName } from '#people/person-name.ts'
import { readerAnswer, refusalOf } from '#reader/answer.ts'
import { answersFor } from './answers-for.ts'
import { Office } from './head.ts'
import { Color, NationShape } from './nation.ts'

const KEPT_MS = 30_000

type Holding = readonly [height: number, plots: number]

const Pair: Shape<Holding> = as(allOf(number), ([height, plots = 0]) =>
  height === undefined || plots <= 0 ? MISFIT : ([height, plots] as const),
)
const Holdings: Shape<Holding[]> = (value) => (Array.isArray(value) ? listOf(Pair)(value) : MISFIT)

const EntryShape = record({
  addr: or(text, ''),
  number: orNull(number),
  name: orNull(PersonName),
  picture: orNull(words),
  title: orNull(Office),
  /** The clan of the nation's holder. */
  clan: orNull(record({ tag: line(5), color: orNull(Color) })),
  nation: NationShape,
  /** Districts whose first plot belongs to the nation. */
  seats: listOf(number),
  /**
   * The districts of the nation's land, each with the number of plots there. If the reader sends no list, the nation
   * has one plot in each seat.
   */
  lands: orNull(Holdings),
  deeds: or(number, 0),
  cities: or(number, 0),
  people: or(number, 0),
})

export type NationEntry = Read<typeof EntryShape> & { readonly lands: readonly Holding[] }

const Entry: Shape<NationEntry> = as(EntryShape, (entry) => ({
  ...entry,
  lands: entry.lands ?? entry.seats.map((seat): Holding => [seat, 1]),
}))

const nations = answersFor(KEPT_MS, async (): Promise<NationEntry[]> => {
  const answer = await readerAnswer('/api/vivevizu/nations', { cache: 'no-cache' })
  if (!answer.ok || !Array.isArray(answer.body.nations))
    throw refusalOf(answer, `the network answered ${answer.status}`)
  return readAs(listOf(Entry), answer.body.nations) ?? []
})

/** Returns all nations. An answer of the last 30 seconds is used again, unless `force` is set. */
export const fetchNations = (force = false): Promise<NationEntry[]> => nations.get('', force)

/** Forgets the kept answer, so that the next call gets the nations as they are now. */
export const forgetNations = (): void => nations.forget('')
