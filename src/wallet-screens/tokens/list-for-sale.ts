import { ownListings, type TokenListingCacheEntry } from '#chain/tokens/own-listings.ts'
import { isUnpaid } from '#common/errors.ts'
import type { Listed } from '#common/types/facade-assets.ts'

/** Puts tokens up for sale. From before they leave it is kept that they are the user's to take back: nothing else knows. */
export async function listForSale(sale: Omit<TokenListingCacheEntry, 'lock'>): Promise<Listed> {
  const { id, amt, dec, price } = sale
  const forget = (lock: string) => ownListings.drop((entry) => entry.lock === lock)
  const keep = (lock: string) => {
    forget(lock)
    ownListings.add({ lock, ...sale })
  }
  let signed = ''
  try {
    const onSigned = ({ txid }: { txid: string }) => {
      signed = `${txid}_0`
      keep(signed)
    }
    const listed = await window.quenrix.wallet.listToken({ id, amt, dec, priceSats: price, onSigned })
    if (listed.lock !== signed) keep(listed.lock)
    return listed
  } catch (error) {
    if (isUnpaid(error)) forget(signed)
    throw error
  }
}
