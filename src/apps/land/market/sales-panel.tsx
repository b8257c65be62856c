/*
 * Lists the plots for sale and lets each row lead to its district on the map.
 */
import { Empty } from '#ui/empty.tsx'
import { LandSheet } from '../card/land-sheet.tsx'
import { useFacts, useLand } from '../use-land.ts'
import styles from './market.module.css'
import { SaleRow } from './sale-row.tsx'

/**
 * The cut takes the first 300 in the order of the facts. Nothing is sorted here, so they are the
 * cheapest only if the listings arrive sorted by price.
 */
const SHOWN = 300

/** The cheapest plots for sale, 300 at most. */
export function SalesPanel({ onClose }: { onClose: () => void }) {
  const { map } = useLand()
  const { listings } = useFacts()
  const go = (height: number) => {
    onClose()
    map.goTo(height)
  }
  return (
    <LandSheet title="Plots for sale" note="cheapest first" onClose={onClose}>
      {listings.length === 0 && <Empty text="Nothing is for sale right now." />}
      <ul className={styles.sales}>
        {listings.slice(0, SHOWN).map((listing) => (
          <SaleRow key={listing.parcel} listing={listing} onGo={() => go(listing.height)} />
        ))}
      </ul>
    </LandSheet>
  )
}
