// Pieces for sale: each changes hands in the transaction that pays for it.
import { useState } from 'react'
import {
  buyNamed,
  type OrdinalForSale,
  ordinalLabel,
  ordinalPicture,
  readOrdinalsForSale,
} from '#people/market/ordinals.ts'
import { oneLine, satsText } from '#people/market/texts.ts'
import { Button } from '#ui/controls/button.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Empty } from '#ui/empty.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { Price, useWorthText } from '#ui/money/price.tsx'
import { NameOf } from '#ui/people/name-of.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import type { News, Work } from '#ui/use-work.ts'
import { LISTED_AGAIN_MS } from '../front/use-listings.ts'
import { MarketPicture } from '../picture.tsx'
import styles from './ordinals.module.css'

interface OrdinalListingsProps {
  /** The user's identity address, once it is known. */
  me: string | null
  /** Only pieces with this in their name are shown. */
  search: string
  work: Work
  tell: (news: News) => void
}

/**
 * Shows the pieces for sale, less those just bought here and those that don't match the search. A
 * Buy button only opens the question; the wallet is asked to pay after the user confirms there.
 */
export function OrdinalListings({ me, search, work, tell }: OrdinalListingsProps) {
  const read = useRead('ordinals', readOrdinalsForSale, { every: LISTED_AGAIN_MS })
  // Holds the whole row, not just its outpoint. If the list is read again while the question is
  // open, the user still confirms, and `buy` still passes on, the price that was shown.
  const [asked, ask] = useState<OrdinalForSale | null>(null)
  // The outpoint of the piece being paid for, so that only its own button says 'Buying…'. The
  // other buttons are merely disabled through `work.busy`.
  const [buying, setBuying] = useState<string | null>(null)
  // A read may go on listing a piece after it was bought, so the bought outpoints are remembered
  // and hidden for as long as this component is mounted.
  const [bought, setBought] = useState<ReadonlySet<string>>(new Set())
  const worth = useWorthText()
  // Without a known worth this is empty, and the question leaves out the brackets.
  const askedWorth = asked && worth(asked.price)

  // Closes the question first, so that it cannot be confirmed twice, and then pays as the page's
  // current work.
  const buy = (row: OrdinalForSale) => {
    const { outpoint } = row
    ask(null)
    work.run(async () => {
      setBuying(outpoint)
      try {
        const txid = await buyNamed(row)
        // A new set each time, because React would not render again for the same set with one more
        // entry.
        setBought((before) => new Set([...before, outpoint]))
        tell({ tone: 'good', text: `Bought ${ordinalLabel(row)}. It is in your wallet (${txid.slice(0, 10)}…).` })
      } catch (error) {
        // The piece may be gone, or have another price.
        read.again()
        // Thrown on so that `work.run` learns of the failure; the `catch` is only here to read the
        // list again.
        throw error
      } finally {
        // Runs after success and failure alike, or the button would go on saying 'Buying…'.
        setBuying(null)
      }
    })
  }

  // Used twice: when the read finds nothing, and when the user has bought everything that it
  // found.
  const none = (
    <Empty text="No ordinals for sale right now. Sell one: Sell something, then an ordinal from my wallet." />
  )
  // ' Owls ' becomes 'owls' and finds 'Tide Owls #7'. An empty search is contained in every name,
  // so it shows all pieces.
  const wanted = search.trim().toLowerCase()
  return (
    <>
      <ReadView read={read} loading="Reading the ordinals…" empty={none}>
        {(all) => {
          // Bought pieces go before the search is applied, so that the two empty cases can be told
          // apart: nothing left for sale at all, or nothing of that name.
          const left = all.filter(({ outpoint }) => !bought.has(outpoint))
          const rows = left.filter((row) => ordinalLabel(row).toLowerCase().includes(wanted))
          if (left.length === 0) return none
          if (rows.length === 0) return <Empty text="No ordinal of that name is for sale." />
          return (
            <Rows label="Ordinals for sale">
              {rows.map((row) => {
                // While `me` is unknown, no piece counts as the user's own. An own piece gets no
                // Buy button, only a hint where to take it back.
                const isOwn = me !== null && row.seller === me
                return (
                  <Row
                    key={row.outpoint}
                    picture={<MarketPicture src={ordinalPicture(row)} fallback="picture" className={styles.piece} />}
                    title={ordinalLabel(row)}
                    line={
                      <>
                        {[satsText(row.price), worth(row.price)].filter(Boolean).join(' · ')}
                        <br />
                        {isOwn ? (
                          'yours: take it back in the Library'
                        ) : row.sellerName ? (
                          oneLine(row.sellerName, 40)
                        ) : (
                          <NameOf address={row.seller} />
                        )}
                      </>
                    }
                    side={
                      !isOwn && (
                        <Button disabled={work.busy} aria-label={`Buy ${ordinalLabel(row)}`} onClick={() => ask(row)}>
                          {buying === row.outpoint ? 'Buying…' : 'Buy'}
                        </Button>
                      )
                    }
                  />
                )
              })}
            </Rows>
          )
        }}
      </ReadView>
      {asked && (
        <Ask
          picture={<MarketPicture now src={ordinalPicture(asked)} fallback="picture" className={styles.asked} />}
          question={`Buy ${ordinalLabel(asked)} for ${satsText(asked.price)}${askedWorth ? ` (${askedWorth})` : ''}?`}
          line="It comes to your wallet in the same transaction as your payment."
          // Repeat the price here: a stranger wrote the piece's name, and may have put another price into it.
          facts={{ 'You pay': <Price sats={asked.price} /> }}
          yes="Buy"
          onYes={() => buy(asked)}
          onClose={() => ask(null)}
        />
      )}
    </>
  )
}
