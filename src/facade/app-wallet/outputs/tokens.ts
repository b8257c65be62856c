/*
 * Lists token outputs by asking the token index about each address that holds a token. The ids
 * come from the page's "id:" tags or, without those, from all tokens held in sources open to apps.
 * `rowsOf` gathers the rows of one token, and paging comes after all rows are read, so a short
 * page costs as many index calls as a long one.
 */
import { tokenRowsOf } from '#chain/tokens/held-tokens.ts'
import { isTokenId } from '#chain/tokens/read-token.ts'
import { Failure } from '#common/errors.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import { type PageArgs, pageOf, textsIn } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'
import { asked, beefOf, dotted, wantsScripts, wantsTransactions } from './details.ts'
import type { Listing } from './listing.ts'

/**
 * Bounds the work of one call, as each token takes one index request per address.
 */
const TOKENS_READ = 20

/**
 * Lists the outputs that hold the wallet's tokens, as the token index knows them. Reads at most `TOKENS_READ` tokens.
 */
export async function listTokens({ wallet }: AppWalletState, args: PageArgs): Promise<Listing> {
  const sources = wallet.appSpendingSourceIds()
  const held = wallet
    .state()
    .tokens.filter(({ protocol, sourceId, address }) => protocol === 'bsv-21' && address && sources.includes(sourceId))
  // Tags without "id:" fall away here and do not narrow the list.
  const named = textsIn(args, 'tags').flatMap((tag) => /^id:(.*)$/is.exec(tag)?.[1] ?? [])
  // Brings both spellings together: "AB….0" from a page becomes "ab…_0".
  const ids = (named.length > 0 ? named : held.map(({ id }) => id)).map((id) =>
    id.trim().replace('.', '_').toLowerCase(),
  )
  const rows = []
  // Duplicates and malformed ids go before the cut, so they use up none of the 20 places. Tokens
  // are read one after another, and the total counts only the rows of those read.
  for (const id of [...new Set(ids)].filter(isTokenId).slice(0, TOKENS_READ)) rows.push(...(await rowsOf(held, id)))

  const page = pageOf(rows, args)
  const details = wantsScripts(args) ? await wallet.sigilDetails(page.map(({ outpoint }) => outpoint)) : new Map()
  const outputs = page.map(({ outpoint, amt, id, sym, dec, address }) => {
    const lockingScript: string | null | undefined = details.get(outpoint)?.script
    return {
      outpoint: dotted(outpoint),
      satoshis: 1,
      spendable: true,
      ...(lockingScript && { lockingScript }),
      ...asked(args, {
        tags: ['bsv21', `id:${id}`, `amt:${amt}`, ...(sym ? [`sym:${sym}`] : [])],
        customInstructions: JSON.stringify({ id, amt, sym, dec, address }),
      }),
    }
  })
  return { totalOutputs: rows.length, outputs, ...(wantsTransactions(args) && { BEEF: await beefOf(details) }) }
}

/**
 * Returns no rows, and asks the index nothing, for an id that the wallet does not hold. The set
 * makes sure that an address with several holdings is read once, so its outputs are not listed
 * twice.
 */
async function rowsOf(held: readonly TokenHolding[], id: string) {
  const holdings = held.filter((holding) => holding.id === id)
  const rows = []
  for (const address of new Set(holdings.map((holding) => holding.address))) {
    // One failed address fails the whole listing, so a page never takes a partial list for the
    // full one.
    const answer = await tokenRowsOf(address, id).catch((cause) => {
      throw new Failure(
        'busy',
        'The token index could not be read just now, so the coins cannot be listed. Try again in a moment.',
        { cause },
      )
    })
    const { symbol = '', decimals = 0 } = holdings[0] ?? {}
    for (const { outpoint, amt } of answer.held) rows.push({ outpoint, amt, id, sym: symbol, dec: decimals, address })
  }
  return rows
}
