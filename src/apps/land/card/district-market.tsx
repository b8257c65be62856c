import { Button } from '#ui/controls/button.tsx'
import { SaleRow } from '../market/sale-row.tsx'
import { SellControl } from '../market/sell-control.tsx'
import { useFacts, useLand, useStore } from '../use-land.ts'
import styles from './card.module.css'
import type { Parcels } from './parcels.ts'

const OWN_SHOWN = 40

/** What is for sale in the open district, and what the user could sell there. */
export function DistrictMarket({ height, parcels }: { height: number; parcels: Parcels | undefined }) {
  const { market, own } = useLand()
  const { busy } = useStore(market)
  const { deeds } = useStore(own)
  const sales = useFacts().sales.get(height) ?? []
  const forSale = new Set(sales.map(({ parcel }) => parcel))
  const structures = new Map(parcels?.rows.map(({ parcel, structure }) => [parcel, structure]))
  const held = [
    ...(parcels?.rows.filter(({ parcel, founder }) => founder && market.isOwn(parcel, founder)) ?? []),
    // Only the first 200 plots of a district are in `parcels`, so add the user's other ones from their deeds.
    ...[...deeds.values()].filter((deed) => deed.height === height && !structures.has(deed.parcel)),
  ]
  const ownHere = held.map(({ parcel }) => parcel).filter((parcel) => !forSale.has(parcel))
  return (
    <>
      {sales.length > 0 && (
        <section aria-label="For sale here" className={styles.market}>
          <h4 data-sale>For sale here</h4>
          <ul>
            {sales.map((listing) => (
              <SaleRow key={listing.parcel} listing={listing} />
            ))}
          </ul>
        </section>
      )}
      {ownHere.length > 0 && (
        <section aria-label="Yours here" className={styles.market}>
          <h4>Yours here</h4>
          {ownHere.length > 1 && (
            <Button disabled={busy !== null} onClick={() => void market.openMany(ownHere)}>
              List all {ownHere.length}
            </Button>
          )}
          <ul>
            {ownHere.slice(0, OWN_SHOWN).map((parcel) => (
              <li key={parcel}>
                <span>
                  <b>Plot {parcel}</b>
                  <small>{structures.get(parcel)}</small>
                </span>
                <SellControl parcel={parcel} />
              </li>
            ))}
          </ul>
        </section>
      )}
    </>
  )
}
