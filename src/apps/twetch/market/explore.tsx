/*
 * Lists the market's collections in an order the user picks, with a badge on those the wallet
 * holds pieces of. The parent does the reading and passes its state in, so this first deals with
 * loading, failure and an empty market, and only then builds the rows. Pressing a row hands the
 * whole collection back through `onOpen`.
 */
import { useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { MarketCollection } from '#common/types/twetch-market.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { PillSelect } from '#ui/controls/pill-select.tsx'
import { Empty } from '#ui/empty.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { Price } from '#ui/money/price.tsx'
import { Spinner } from '#ui/spinner.tsx'
import type { Read } from '#ui/use-read.ts'
import { DerevPicture } from '../pictures.tsx'
import { heldCounter, ORDERS, type Order, ordered } from '../sigils.ts'
import styles from '../twetch.module.css'

interface ExploreProps {
  market: Read<MarketCollection[]>
  sigils: readonly SigilAsset[]
  onOpen: (collection: MarketCollection) => void
}

/**
 * `Object.entries` types its keys as plain strings, so the cast restores `Order`. The options
 * appear in the order in which `ORDERS` declares them.
 */
const CHOICES = Object.entries(ORDERS) as [Order, string][]

/** The collections of Twetch's market. */
export function Explore({ market, sigils, onOpen }: ExploreProps) {
  // Must stay above the early returns: React needs the same hooks to run on every render, whatever
  // state the market is in.
  const [order, setOrder] = useState<Order>('traded')
  if (market.state === 'loading') return <Spinner label="Reading Twetch's market…" />
  if (market.state === 'failed') {
    return (
      <div role="alert">
        <Empty failed text={`Twetch's market did not answer: ${market.error}`} />
      </div>
    )
  }
  if (market.data.length === 0) return <Empty text="Twetch's market lists no collections now." />
  // Prepared once from all the Sigils, then asked once per row below.
  const heldOf = heldCounter(sigils)
  // Pieces in circulation over all collections: 100 in one and 250 in another give 350.
  const made = market.data.reduce((sum, { circulating }) => sum + circulating, 0)
  return (
    <>
      <div className={styles.bar}>
        <p className={styles.quiet}>
          {counted(market.data.length, 'collection')}, {groupDigits(made)} Zevizo, on Twetch's market
        </p>
        <PillSelect label="Order" options={CHOICES} value={order} onChange={setOrder} />
      </div>
      <Rows label="Collections">
        {ordered(market.data, order).map((collection) => {
          const { id, name, pictureUrls, fallbackUrls, circulating, owners, floorSats } = collection
          // The comparison with 0 below matters, since a bare 0 would be printed by React instead
          // of showing nothing.
          const held = heldOf(collection)
          return (
            <Row
              key={id}
              picture={
                <span className={styles.thumb}>
                  <DerevPicture urls={[...pictureUrls, ...fallbackUrls]} alt="" />
                </span>
              }
              title={name}
              line={
                <>
                  {groupDigits(circulating)} · {counted(owners, 'owner')}
                  {floorSats && (
                    <>
                      {' · floor '}
                      <Price sats={floorSats} />
                    </>
                  )}
                </>
              }
              side={held > 0 && <Badge tone="good">{groupDigits(held)} yours</Badge>}
              onPress={() => onOpen(collection)}
            />
          )
        })}
      </Rows>
    </>
  )
}
