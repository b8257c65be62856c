// Publishes, changes and removes listings. The network writes them on chain and pays for that.
import { Failure } from '#common/errors.ts'
import { hearing } from '#common/paying/hearing.ts'
import type { MarketListing } from '../listing.ts'
import { type MarketShop, readListing } from '../reading.ts'
import { writeRecord } from '../records.ts'
import type { Currency } from '../texts.ts'
import { listingToSign, type SellForm, sellsCard } from './sell-form.ts'
import { uploadPicture, writeListing } from './write-listing.ts'

interface Publishing {
  edited: MarketListing | null
  shop: MarketShop | null
  /** Called with a text for the user whenever a new step begins. */
  onStep: (step: string) => void
}

/**
 * The listing made from each form, until the network has accepted it. If the user tries again, `writeListing`
 * recognises exactly the same listing, so that it appears only once.
 */
const signedBefore = new WeakMap<SellForm, ReturnType<typeof listingToSign>>()

/**
 * Uploads the new pictures, and returns the references of all pictures. A new picture replaces all old ones; on a
 * trading card, it only replaces the picture of the same side.
 */
async function sendPictures(form: SellForm, { edited, onStep }: Publishing): Promise<readonly string[]> {
  const { picture, back } = form
  const before = edited?.imgs ?? []
  const send = (file: File, what: string) => {
    onStep(`sending the ${what}…`)
    return uploadPicture(file)
  }
  if (!sellsCard(form)) return picture ? [await send(picture, 'picture')] : before
  const sides = [
    { file: picture, what: 'front' },
    { file: back, what: 'back' },
  ]
  if (sides.some(({ file }, at) => !file && !before[at]))
    throw new Failure('invalid', 'a trading card needs a photo of its front and one of its back')
  const imgs: string[] = []
  for (const [at, { file, what }] of sides.entries()) imgs.push(file ? await send(file, what) : (before[at] ?? ''))
  return imgs
}

/**
 * Throws if the seller changes the currency of a listing with offers or bids. These keep their numbers: 30 dollars
 * would become 3,000 satoshis.
 */
export async function checkCurrency(edited: MarketListing, currency: Currency): Promise<void> {
  if (edited.currency === currency) return
  const { offers, auction } = await readListing(edited.txid)
  if (offers.length > 0 || (auction?.bids ?? 0) > 0)
    throw new Failure(
      'refused',
      'People have made offers in its old currency. To change the currency, take it down and list it again.',
    )
}

/** Publishes a listing, and returns its txid. */
export async function publishListing(form: SellForm, publishing: Publishing): Promise<string> {
  const isHeard = hearing()
  const { edited, shop, onStep } = publishing
  if (edited) await checkCurrency(edited, form.currency)
  const make = (imgs: readonly string[]) => listingToSign(form, { edited, shop, imgs })
  let listing = signedBefore.get(form)
  if (!listing) {
    // Check the form before uploading any pictures.
    make([])
    listing = make(await sendPictures(form, publishing))
    signedBefore.set(form, listing)
  }
  onStep('listing…')
  const txid = await writeListing(listing, isHeard)
  signedBefore.delete(form)
  return txid
}

export const takeDown = ({ txid }: MarketListing): Promise<string> => writeRecord({ p: 'morvik-delist', listing: txid })

export const SHOP_MAX = { name: 80, about: 4000, policies: 4000, ships_from: 60 } as const
export type ShopForm = Record<keyof typeof SHOP_MAX, string>

/** Opens a shop, or changes it. */
export async function saveShop(form: ShopForm): Promise<MarketShop> {
  const cut = (name: keyof ShopForm) => form[name].trim().slice(0, SHOP_MAX[name])
  const fields = { name: cut('name'), about: cut('about'), policies: cut('policies'), ships_from: cut('ships_from') }
  return { txid: await writeRecord({ p: 'morvik-shop', ...fields }), ...fields }
}
