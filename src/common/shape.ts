// Reads answers from outside: a shape says what a value must look like, and returns a typed copy of just that.
//
//   const Message = record({ id: number, body: text, name: orNull(text) })
//   const Page = record({ messages: listOf(Message) })       // leaves out rows that are not messages
//   const { messages } = await askReader('/api/chat/town/messages', Page)
//
// This is our own work, since the smallest well-kept library adds 3 KB and cannot leave odd rows out of a list.
import { plainLine } from './texts/quoted.ts'

/** What a shape returns for a value that does not fit. */
export const MISFIT = Symbol('misfit')

export type Shape<Value> = (value: unknown) => Value | typeof MISFIT

/** The type that a shape reads: `type Message = Read<typeof Message>`. */
export type Read<S> = S extends Shape<infer Value> ? Value : never

const only =
  <Value>(fits: (value: unknown) => value is Value): Shape<Value> =>
  (value) =>
    fits(value) ? value : MISFIT

export const text = only((value) => typeof value === 'string')
/** A text that is not blank. */
export const words = only((value): value is string => typeof value === 'string' && value.trim() !== '')
/** A finite number; a text of digits is not one. */
export const number = only((value): value is number => typeof value === 'number' && Number.isFinite(value))
/** A whole number from 0 on, small enough to be exact: an amount, a count, a time, a height. */
export const count = only((value): value is number => Number.isSafeInteger(value) && Number(value) >= 0)
/** Unix seconds that can be shown as a date. For any others, the browser throws. */
export const unixTime = only(
  (value): value is number => typeof value === 'number' && Math.abs(value) <= 8_640_000_000_000,
)
export const yes = only((value): value is true => value === true)
export const flag = only((value) => typeof value === 'boolean')
/** Accepts anything, for callers that look at the value themselves. */
export const anything: Shape<unknown> = (value) => value

export const oneOf = <const Value extends string | number>(...values: readonly Value[]): Shape<Value> =>
  only((value): value is Value => values.some((one) => one === value))

/** A text that fits a pattern, such as a txid. */
export const like = (pattern: RegExp): Shape<string> =>
  only((value): value is string => typeof value === 'string' && pattern.test(value))

export const TXID = like(/^[0-9a-f]{64}$/i)

/** Reads the value with the first shape that fits. */
export const either =
  <A, B>(first: Shape<A>, second: Shape<B>): Shape<A | B> =>
  (value) => {
    const read = first(value)
    return read === MISFIT ? second(value) : read
  }

/** Reads a value with a shape. If the value is missing or does not fit, the result is `otherwise`. */
export const or =
  <Value, Otherwise>(shape: Shape<Value>, otherwise: Otherwise): Shape<Value | Otherwise> =>
  (value) => {
    const read = shape(value)
    return read === MISFIT ? otherwise : read
  }

/** A field that may be missing: `rank: maybe(number)` reads `rank?: number`. */
export const maybe = <Value>(shape: Shape<Value>): Shape<Value | undefined> => or(shape, undefined)

export const orNull = <Value>(shape: Shape<Value>): Shape<Value | null> => or(shape, null)

/** Converts a value once it is read: `as(text, Number)`. */
export const as =
  <Value, Next>(shape: Shape<Value>, next: (value: Value) => Next | typeof MISFIT): Shape<Next> =>
  (value) => {
    const read = shape(value)
    return read === MISFIT ? MISFIT : next(read)
  }

/** A stranger's text on one line, such as the name of a city. A text without any visible character does not fit. */
export const line = (longest: number): Shape<string> => as(text, (said) => plainLine(said, longest) || MISFIT)

/**
 * Reads a list, and leaves out the rows that do not fit. Any value that is not a list becomes an empty list; `allOf`
 * refuses it instead.
 */
export const listOf =
  <Row>(row: Shape<Row>): Shape<Row[]> =>
  (value) =>
    Array.isArray(value) ? value.flatMap((item) => fitting(row(item))) : []

const fitting = <Row>(row: Row | typeof MISFIT): Row[] => (row === MISFIT ? [] : [row])

/** A list that only fits if every row does. Use it where each row counts, as in the outputs of a payment. */
export const allOf =
  <Row>(row: Shape<Row>): Shape<Row[]> =>
  (value) => {
    if (!Array.isArray(value)) return MISFIT
    const rows = value.flatMap((item) => fitting(row(item)))
    return rows.length === value.length ? rows : MISFIT
  }

const isPlain = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** A record whose names are not known in advance, such as prices by token. Entries that don't fit are left out. */
export const bookOf =
  <Value>(shape: Shape<Value>): Shape<Map<string, Value>> =>
  (value) =>
    new Map(
      isPlain(value)
        ? Object.entries(value).flatMap(([name, item]) => fitting(shape(item)).map((read) => [name, read] as const))
        : [],
    )

type Fields = Readonly<Record<string, Shape<unknown>>>
type Missable<F extends Fields> = { [Name in keyof F]: undefined extends Read<F[Name]> ? Name : never }[keyof F]
type Known<F extends Fields> = { [Name in Exclude<keyof F, Missable<F>>]: Read<F[Name]> }
type Possible<F extends Fields> = { [Name in Missable<F>]?: Exclude<Read<F[Name]>, undefined> }
/** `Known` and `Possible` as one plain type, so that editors show its fields. */
type Joined<F extends Fields> = { [Name in keyof (Known<F> & Possible<F>)]: (Known<F> & Possible<F>)[Name] }

/**
 * A record with the given fields; any others are left out. Mark a field that may be missing with `orNull(text)` or
 * `maybe(text)`.
 */
export const record =
  <F extends Fields>(fields: F): Shape<Joined<F>> =>
  (value) => {
    if (!isPlain(value)) return MISFIT
    const read: Record<string, unknown> = {}
    for (const [name, shape] of Object.entries(fields)) {
      const field = shape(Object.hasOwn(value, name) ? value[name] : undefined)
      if (field === MISFIT) return MISFIT
      if (field !== undefined) read[name] = field
    }
    return read as Joined<F>
  }

/** Returns the value as the shape describes it; null if it does not fit. */
export function readAs<Value>(shape: Shape<Value>, value: unknown): Value | null {
  const read = shape(value)
  return read === MISFIT ? null : read
}
