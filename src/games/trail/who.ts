// People and places as the reader's boards name them.

import { count, maybe, number, type Shape, text } from '#common/shape.ts'
import { PersonName } from '#people/person-name.ts'

export interface Someone {
  readonly addr: string
  readonly name?: string
  readonly handle?: string
  readonly number?: number
}

/** The fields that say who a row is about. */
export const SOMEONE = { addr: text, name: maybe(PersonName), handle: maybe(text), number: maybe(number) }

/** Reads the height of a district, which may come as text. */
export const Height: Shape<number> = (value) =>
  count(typeof value === 'string' && value.trim() !== '' ? Number(value) : value)

/** Returns a short name for somebody, from whatever is known about them: "Lena", "$lena", "#203" or "1Kx9pQ…". */
export function whoLabel({ name, handle, number: held, addr }: Someone): string {
  if (name) return name
  if (handle) return `$${handle}`
  return held === undefined ? `${addr.slice(0, 6)}…` : `#${held}`
}
