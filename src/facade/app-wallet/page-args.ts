// Checks in one place what pages hand over, so that the rest of the code can rely on the types.
import { invalid } from '#common/errors.ts'
import { pick } from '#common/json.ts'

/** The arguments of a call, as they came. */
export type PageArgs = Readonly<Record<string, unknown>>

export const asRecord = (value: unknown): PageArgs =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as PageArgs) : {}

export const textIn = (args: unknown, name: string): string | undefined => {
  const value = pick(args, name)
  return typeof value === 'string' ? value : undefined
}

export function needText(args: unknown, name: string): string {
  const text = textIn(args, name)
  if (text === undefined) throw invalid(`"${name}" must be a text.`)
  return text
}

export const listIn = (args: unknown, name: string): unknown[] => {
  const value = pick(args, name)
  return Array.isArray(value) ? value : []
}

export const textsIn = (args: unknown, name: string): string[] =>
  listIn(args, name).filter((item) => typeof item === 'string')

/** A whole number of at least 0, or `otherwise`. */
const countIn = (args: unknown, name: string, otherwise: number): number => {
  const value = pick(args, name)
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= 0 ? value : otherwise
}

export function needCount(args: unknown, name: string): number {
  const count = countIn(args, name, -1)
  if (count < 0) throw invalid(`"${name}" must be a whole number of at least 0.`)
  return count
}

/** Reads bytes: a list of numbers, as pages send them, or a `Uint8Array`. */
export function bytesIn(args: unknown, name: string): number[] | undefined {
  const value = pick(args, name)
  if (value === undefined || value === null) return undefined
  if (value instanceof Uint8Array) return [...value]
  if (Array.isArray(value) && value.every((byte) => Number.isInteger(byte) && byte >= 0 && byte <= 255)) return value
  throw invalid(`"${name}" must be a list of bytes.`)
}

export function needBytes(args: unknown, name: string): number[] {
  const bytes = bytesIn(args, name)
  if (!bytes) throw invalid(`"${name}" must be a list of bytes.`)
  return bytes
}

type Protocol = [level: 0 | 1 | 2, name: string]

function protocolIn(args: unknown): Protocol | undefined {
  const value = pick(args, 'protocolID')
  if (value === undefined || value === null) return undefined
  const [level, name, ...rest] = Array.isArray(value) ? value : []
  const isLevel = level === 0 || level === 1 || level === 2
  if (!isLevel || typeof name !== 'string' || rest.length > 0)
    throw invalid('"protocolID" must be a security level (0, 1 or 2) and a name.')
  return [level, name]
}

export interface KeyArgs {
  protocolID: Protocol
  keyID: string
  /** "self", "anyone" or a public key in hex. */
  counterparty?: string
}

/** Which key of the identity a call is about. */
export function keyIn(args: unknown): KeyArgs {
  const protocolID = protocolIn(args)
  if (!protocolID) throw invalid('"protocolID" and "keyID" are needed.')
  return { protocolID, keyID: needText(args, 'keyID'), ...partyIn(args) }
}

export function partyIn(args: unknown): { counterparty?: string } {
  const value = pick(args, 'counterparty')
  if (value === undefined || value === null) return {}
  const counterparty = String(value)
  if (!/^(self|anyone|0[23][0-9a-f]{64})$/i.test(counterparty))
    throw invalid('"counterparty" must be "self", "anyone" or a public key.')
  return { counterparty }
}

/** One page of a list: `limit` entries from `offset`. */
export const pageOf = <Item>(items: readonly Item[], args: unknown, longest = Number.POSITIVE_INFINITY): Item[] => {
  const offset = countIn(args, 'offset', 0)
  return items.slice(offset, offset + Math.min(countIn(args, 'limit', 10), longest))
}
