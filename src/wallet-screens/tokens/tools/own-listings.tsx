/*
 * Draws the shared store of the user's own listings and combines each with what is known about its
 * end. A listing that is still open offers Take back, and one that is over shows how it ended and
 * can be forgotten once that is mined. The `lock` identifies a listing throughout: as row key, for
 * looking up its end and for taking it back.
 */
import { useSyncExternalStore } from 'react'
import { dropOver, forgetListing, ownListings, type TokenListingCacheEntry } from '#chain/tokens/own-listings.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { END_TEXTS, useSalesOver } from '#pieces/listings/use-sales-over.ts'
import { Button } from '#ui/controls/button.tsx'
import { useRowsMoved } from '#ui/lists/use-rows-moved.ts'
import type { Task } from './form.ts'
import styles from './tools.module.css'

/** Shows the tokens that the user has listed for sale. The user can take back those that nobody has bought yet. */
export function OwnListings({ task }: { task: Task }) {
  const listings = useSyncExternalStore(ownListings.subscribe, ownListings.all)
  const sales = useSalesOver(listings)
  const isMoved = useRowsMoved(listings.map(({ lock }) => lock))
  // Comes after the hooks, because React needs them to run in the same order on every render.
  if (listings.length === 0) return null

  const takeBack = ({ lock, id, sym, amt, dec }: TokenListingCacheEntry) =>
    task.run('taking it back…', async () => {
      await window.quenrix.wallet.unlistToken({ lock, id, amt })
      // Only after the wallet has taken the tokens back. If that call throws, the entry stays and
      // the user can try again.
      dropOver(lock)
      return `${formatTokenAmount(amt, dec)} ${sym} are back in this wallet.`
    })

  return (
    <section aria-label="Your token listings">
      <h2>Your token listings</h2>
      <ul className={styles.rows}>
        {listings.map((entry) => {
          const over = sales.overAt(entry.lock)
          const price = `${groupDigits(entry.price)} sats`
          return (
            <li key={entry.lock}>
              <span>
                <b>{`${formatTokenAmount(entry.amt, entry.dec)} ${entry.sym}`}</b>
                <small>{!over ? price : over.end === 'sold' ? `Sold for ${price}` : END_TEXTS[over.end]}</small>
              </span>
              {over ? (
                over.isMined && <Button onClick={() => forgetListing(over)}>Forget</Button>
              ) : (
                <Button disabled={task.busy || isMoved} onClick={() => takeBack(entry)}>
                  Take back
                </Button>
              )}
            </li>
          )
        })}
      </ul>
    </section>
  )
}
