// Helpers for requests from sites: they read the arguments, and ask the user.
import { Failure } from '#common/errors.ts'
import { quoted } from '#common/texts/quoted.ts'
import { isTxid, type MarketListing, TITLE_MAX } from '../listing.ts'
import { type ListingDetails, readListing } from '../reading.ts'

export type Args = Readonly<Record<string, unknown>>

/** Asks the user a question. Resolves to true if they agree. */
export type AskUser = (question: { title: string; detail: string; danger?: boolean }) => Promise<boolean>

export type Answering = (args: Args, ask: AskUser) => Promise<object>

export const textIn = (args: Args, name: string): string => {
  const value = args[name]
  return value === undefined || value === null ? '' : String(value)
}

/** Reads a number, or a text that holds one; NaN for anything else. An empty text is 0. */
export function numberIn(args: Args, name: string): number {
  const value = args[name]
  return typeof value === 'number' || typeof value === 'string' ? Number(value) : Number.NaN
}

export const recordIn = (value: unknown): Args => (typeof value === 'object' && value !== null ? (value as Args) : {})

/** Throws unless the user agrees. The first paragraph of `text` is the question, the rest explains it. */
export async function requireYes(ask: AskUser, text: string, danger = false): Promise<void> {
  const [title = '', ...rest] = text.split('\n\n')
  if (!(await ask({ title, detail: rest.join('\n\n'), ...(danger && { danger }) })))
    throw new Failure('declined', 'Not done.')
}

export const titled = (title: string): string => quoted(title, TITLE_MAX + 1)

export const myAddress = async (): Promise<string> => (await window.quenrix.wallet.identityAddress()).address

type Called = Pick<ListingDetails, 'offers' | 'auction'> & { listing: MarketListing }

export async function listingCalled(txid: string): Promise<Called> {
  if (!isTxid(txid)) throw new Failure('invalid', 'That is not a listing.')
  const { listing, offers, auction } = await readListing(txid)
  if (!listing) throw new Failure('not-found', 'The network does not know that listing.')
  return { listing, offers, auction }
}
