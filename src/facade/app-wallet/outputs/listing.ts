// What a listing answers.
import { pick } from '#common/json.ts'
import { type PageArgs, textsIn } from '../page-args.ts'

export interface ListedOutput {
  /** With a dot. */
  outpoint: string
  satoshis: number
  spendable: boolean
  lockingScript?: string
  tags?: string[]
  customInstructions?: string
  labels?: string[]
}

export interface Listing {
  /** Before paging. */
  totalOutputs: number
  outputs: ListedOutput[]
  BEEF?: number[]
}

/** Whether an entry has the tags asked for: all, or one of them. */
export function hasTags(args: PageArgs, tags: readonly string[]): boolean {
  const wanted = textsIn(args, 'tags').map((tag) => tag.trim().toLowerCase())
  const own = new Set(tags.map((tag) => tag.toLowerCase()))
  const has = (tag: string) => own.has(tag)
  return wanted.length === 0 || (pick(args, 'tagQueryMode') === 'all' ? wanted.every(has) : wanted.some(has))
}
