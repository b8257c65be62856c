// What a page gets when it lists outputs.
import { pick } from '#common/json.ts'
import { type PageArgs, textsIn } from '../page-args.ts'

export interface ListedOutput {
  /** As "txid.vout". */
  outpoint: string
  satoshis: number
  spendable: boolean
  lockingScript?: string
  tags?: string[]
  customInstructions?: string
  labels?: string[]
}

export interface Listing {
  /** The length of the whole list. `outputs` may be only a part of it. */
  totalOutputs: number
  outputs: ListedOutput[]
  BEEF?: number[]
}

/** Whether an entry has the tags that the page asked for: at least one, or all if `tagQueryMode` is "all". */
export function hasTags(args: PageArgs, tags: readonly string[]): boolean {
  const wanted = textsIn(args, 'tags').map((tag) => tag.trim().toLowerCase())
  const own = new Set(tags.map((tag) => tag.toLowerCase()))
  const has = (tag: string) => own.has(tag)
  return wanted.length === 0 || (pick(args, 'tagQueryMode') === 'all' ? wanted.every(has) : wanted.some(has))
}
