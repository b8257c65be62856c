// What the reader knows of the names somebody holds.
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { formatBsv } from '#common/texts/money.ts'
import { networkAnswerError, type ReaderAnswer, readAnswer } from '#reader/answer.ts'

export interface OwnedName {
  name: string
  /** Where it leads; may be empty. */
  target: string
  /** Unix seconds; null when it does not say. */
  expires: number | null
}

export interface Board {
  slug: string
  name: string
  owner: string | null
}

/** What a name costs for a year. */
export interface NamePrice {
  taken: boolean
  sats: number
  /** The identity registers for free. */
  free: boolean
}

const NAME_PATTERN = /^[a-z0-9][a-z0-9-]{0,62}\.[a-z]{2,12}$/
export const isName = (text: string): boolean => NAME_PATTERN.test(text)

async function ask(path: string, signal: AbortSignal): Promise<ReaderAnswer['body']> {
  const answer = await readAnswer(await request(`${hosts.reader}/api/${path}`, { signal }))
  if (!answer.ok) throw networkAnswerError(answer)
  return answer.body
}

const listIn = (body: ReaderAnswer['body'], field: string): unknown[] => {
  const list = body[field]
  return Array.isArray(list) ? list : []
}

const textOf = (record: unknown, field: string): string => String(pick(record, field) ?? '')

export async function readOwnedNames(address: string, signal: AbortSignal): Promise<OwnedName[]> {
  const names = listIn(await ask(`names/owned/${address}`, signal), 'names')
  return names.map((entry) => ({
    name: textOf(entry, 'name'),
    target: textOf(entry, 'target'),
    expires: Number(pick(entry, 'expires')) || null,
  }))
}

/** The handle, without its "$"; null for none. */
export async function readHandle(address: string, signal: AbortSignal): Promise<string | null> {
  const { name } = await ask(`names/for/${address}`, signal)
  return typeof name === 'string' && name ? name : null
}

export async function readBoards(signal: AbortSignal): Promise<Board[]> {
  const boards = listIn(await ask('boards', signal), 'boards').filter((board) => !pick(board, 'private'))
  return boards.map((board) => ({
    slug: textOf(board, 'slug'),
    name: textOf(board, 'name'),
    owner: textOf(board, 'owner') || null,
  }))
}

export async function readNamePrice(name: string, address: string, signal: AbortSignal): Promise<NamePrice> {
  const path = `name/resolve/${encodeURIComponent(name)}?for=${encodeURIComponent(address)}`
  const { registered, priceSats, free } = await ask(path, signal)
  return { taken: registered !== false, sats: Number(priceSats) || 0, free: free === true }
}

/** The satoshis that this identity pays for a year. */
export const priceDue = ({ free, sats }: NamePrice): number => (free ? 0 : sats)

export const yearlyPriceText = (price: NamePrice): string =>
  priceDue(price) === 0 ? 'free, since you are the founder' : `${formatBsv(price.sats)} BSV for a year`
