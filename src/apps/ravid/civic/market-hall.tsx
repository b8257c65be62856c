/*
 * Shows the market's listings as goods on shelves, narrowed by category and by search. The two
 * filters form one value for `useRead`, and `ReadView` shows the result, or a note if the list is
 * empty. Nothing is bought here: each item opens its own page through `openPage`, and selling goes
 * to the market app through `openApp`.
 */
import { useState } from 'react'
import { hosts } from '#common/hosts.ts'
import { MARKET_CATEGORIES, type MarketListing } from '#people/market/listing.ts'
import { readListings } from '#people/market/reading.ts'
import { tagText } from '#people/market/texts.ts'
import { picUrl } from '#people/pictures/references.ts'
import { Button } from '#ui/controls/button.tsx'
import { Search } from '#ui/controls/search.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { startOf } from '#ui/lists/start-of.ts'
import { PriceTag } from '#ui/money/price-tag.tsx'
import { FallbackPicture } from '#ui/pictures/fallback-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './civic.module.css'
import type { CivicLinks } from './civic-dialog.tsx'

/**
 * The empty key stands for no category and comes first, so it leads the tabs. Each category serves
 * as both its key and its label.
 */
const KINDS = Object.fromEntries([['', 'Everything'], ...MARKET_CATEGORIES.map((name) => [name, name])])

export function MarketHall({ openPage, openApp }: CivicLinks) {
  const [category, setCategory] = useState('')
  // `typed` follows each keystroke, while `search` changes only on submit or when the field is
  // emptied. Requests depend on `search`, so typing alone does not start one.
  const [typed, setTyped] = useState('')
  const [search, setSearch] = useState('')
  // A category and a search apply together: choosing another tab keeps the search, and a new
  // search stays within the tab.
  const goods = useRead({ category, search }, (filter) => readListings(filter), {
    isEmpty: ({ listings }) => listings.length === 0,
  })
  return (
    <section>
      <form
        onSubmit={(event) => {
          // Keeps the browser from submitting the form and loading the page anew.
          event.preventDefault()
          setSearch(typed.trim())
        }}
      >
        <Search
          label="Look for something on the market"
          placeholder="Look for something"
          value={typed}
          onChange={(text) => {
            setTyped(text)
            // Emptying the field shows the whole category again without a submit.
            if (!text) setSearch('')
          }}
        />
      </form>
      <Tabs small label="What kind of thing" options={KINDS} value={category} onChange={setCategory} />
      <ReadView
        read={goods}
        loading="Looking along the shelves…"
        empty={`Nothing on these shelves${search && ` for “${search}”`}.`}
      >
        {({ listings }) => (
          <div className={styles.goods}>
            {listings.map((one) => (
              <Goods
                key={one.txid}
                listing={one}
                onOpen={() => openPage(`${hosts.socialSite}/#/shop/listing/${one.txid}`, one.title)}
              />
            ))}
          </div>
        )}
      </ReadView>
      <Button onClick={() => openApp('market')}>Sell something on the market</Button>
    </section>
  )
}

/**
 * Title and category are shortened because sellers' words can be of any length. The number left is
 * skipped when it is missing or 0: a "food" listing with 14 left reads "food · 14 left", and
 * otherwise just "food".
 */
function Goods({ listing, onOpen }: { listing: MarketListing; onOpen: () => void }) {
  const { title, imgs, category, left, auction } = listing
  // Only the first picture is used. If it gives no address, the list of addresses is empty and
  // does not hold a missing one.
  const picture = picUrl(imgs[0])
  return (
    <article>
      <figure>
        <FallbackPicture urls={picture ? [picture] : []} alt="">
          <span aria-hidden="true">🛍</span>
        </FallbackPicture>
        {auction && <Badge>auction</Badge>}
        <PriceTag className={styles.price}>{tagText(listing)}</PriceTag>
      </figure>
      <b>{startOf(title || 'Untitled')}</b>
      <small>{[startOf(category), left ? `${left} left` : ''].filter(Boolean).join(' · ')}</small>
      <Button kind="quiet" onClick={onOpen}>
        See it on the market ↗
      </Button>
    </article>
  )
}
