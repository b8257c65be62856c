/*
 * Lists the Sigils in sources that apps may spend from, filtered by tags. If a page filters by
 * collection, missing collection ids are looked up before the filter runs. Scripts and
 * transactions come from a second lookup, made for the chosen page only.
 */
import { normaliseOutpoint } from '#chain/tx/outpoint.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { type PageArgs, pageOf, textsIn } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'
import { asked, beefOf, wantsScripts, wantsTransactions } from './details.ts'
import { hasTags, type Listing } from './listing.ts'

/**
 * `issuerPubKey` holds a collection hash in version 1 and an issuer's key otherwise, hence the two
 * tag names. Number and series are compared with null, so a Sigil with number 0 still gets
 * "number:0".
 */
function tagsOf({ version, collectionId, issuerPubKey, number, series }: SigilAsset): string[] {
  const lock = issuerPubKey.toLowerCase()
  const tags = ['sigil', `sigil:v${version}`]
  if (version === 1 && collectionId) tags.push(`collection:${collectionId}`)
  if (lock) tags.push(version === 1 ? `collectionhash:${lock}` : `issuer:${lock}`)
  if (number !== null) tags.push(`number:${number}`)
  if (series !== null) tags.push(`series:${series}`)
  return tags
}

export async function listSigils({ wallet }: AppWalletState, args: PageArgs): Promise<Listing> {
  const sources = wallet.appSpendingSourceIds()
  if (textsIn(args, 'tags').some((tag) => tag.trim().toLowerCase().startsWith('collection:'))) {
    // Reading the details of these Sigils also finds their collections.
    const nameless = wallet.heldSigils(sources).filter(({ version, collectionId }) => version === 1 && !collectionId)
    // The answer is not used here. What counts is that the wallet now knows the collections, so
    // `heldSigils` has to be called again below.
    await wallet.sigilDetails(nameless.map(({ outpoint }) => outpoint))
  }
  const found = wallet.heldSigils(sources).filter((sigil) => hasTags(args, tagsOf(sigil)))
  const page = pageOf(found, args)
  // The empty map lets the lookups below give undefined when no scripts are wanted.
  const details = wantsScripts(args) ? await wallet.sigilDetails(page.map(({ outpoint }) => outpoint)) : new Map()
  const outputs = page.map((sigil) => {
    const known = details.get(normaliseOutpoint(sigil.outpoint))
    // A script that could not be read is left out of its entry, whereas `withScripts` would fail
    // the whole listing.
    const lockingScript: string | null | undefined = known?.script
    // Prefers the collection found with the details, then the one the wallet already had.
    const collectionId: string | null = known?.collectionId ?? sigil.collectionId ?? null
    return {
      outpoint: `${sigil.txid}.${sigil.vout}`,
      satoshis: sigil.satoshis,
      spendable: sigil.version === 1,
      ...(lockingScript && { lockingScript }),
      ...asked(args, { tags: tagsOf(sigil), customInstructions: describe(sigil, collectionId) }),
    }
  })
  return { totalOutputs: found.length, outputs, ...(wantsTransactions(args) && { BEEF: await beefOf(details) }) }
}

const describe = (sigil: SigilAsset, collectionId: string | null): string =>
  JSON.stringify({
    name: sigil.name,
    number: sigil.number,
    series: sigil.series,
    collection: sigil.seriesName,
    collectionId,
    collectionHash: sigil.version === 1 ? sigil.issuerPubKey : null,
    version: sigil.version,
    issuer: sigil.issuer,
    address: sigil.address,
    image: sigil.imageUrl,
  })
