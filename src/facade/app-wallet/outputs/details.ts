// The parts of a listing that a page only gets if it asks for them.
import { assembleBeef } from '#chain/tx/beef.ts'
import { normaliseOutpoint, splitOutpoint } from '#chain/tx/outpoint.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import type { OutputSource } from '#engine/payments/output-scripts.ts'
import type { PageArgs } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'
import type { ListedOutput, Listing } from './listing.ts'

/**
 * How many outputs to list at once if their scripts have to be read from the chain. Lists of tokens and Sigils have no
 * such limit.
 */
const PAGE_WITH_SCRIPTS = 200

export const wantsTransactions = (args: PageArgs): boolean => pick(args, 'include') === 'entire transactions'
export const wantsScripts = (args: PageArgs): boolean =>
  pick(args, 'include') === 'locking scripts' || wantsTransactions(args)

/** How many outputs may be listed at once. */
export const longestPage = (args: PageArgs): number =>
  wantsScripts(args) ? PAGE_WITH_SCRIPTS : Number.POSITIVE_INFINITY

/** "<txid>_<n>" → "<txid>.<n>" */
export const dotted = (outpoint: string): string => outpoint.replace('_', '.')

export const asked = (args: PageArgs, entry: Pick<ListedOutput, 'tags' | 'customInstructions'>) => ({
  ...(pick(args, 'includeTags') === true && { tags: entry.tags ?? [] }),
  ...(pick(args, 'includeCustomInstructions') === true && { customInstructions: entry.customInstructions ?? '' }),
})

/** The transactions of the listed outputs as one bundle, without proofs. */
export async function beefOf(sources: ReadonlyMap<string, OutputSource>): Promise<number[]> {
  const items = [...sources].flatMap(([outpoint, { rawTx }]) =>
    rawTx ? [{ txid: splitOutpoint(outpoint).txid, rawTx }] : [],
  )
  return [...(await assembleBeef(items))]
}

/**
 * Adds the locking scripts, and the whole transactions, if the page asked for them. Throws if a script cannot be read.
 */
export async function withScripts({ wallet }: AppWalletState, listing: Listing, args: PageArgs): Promise<Listing> {
  if (!wantsScripts(args) || listing.outputs.length === 0) return listing
  const sources = await wallet.outputScripts(listing.outputs.map(({ outpoint }) => outpoint))
  const outputs = listing.outputs.map((output) => {
    const lockingScript = sources.get(normaliseOutpoint(output.outpoint))?.script
    if (!lockingScript)
      throw new Failure(
        'busy',
        'The chain could not be read just now, so the locking scripts cannot be given. Try again in a moment.',
      )
    return { ...output, lockingScript }
  })
  return { ...listing, outputs, ...(wantsTransactions(args) && { BEEF: await beefOf(sources) }) }
}
