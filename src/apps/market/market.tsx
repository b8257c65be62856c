// The market for ordinals, goods, files and services.

import { useEffect, useRef, useState } from 'react'
import { isTxid } from '#chain/tx/read.ts'
import { later } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { At } from '#common/open-app.ts'
import { quoted } from '#common/texts/quoted.ts'
import { CARDS_CATEGORY } from '#people/market/cards.ts'
import { type MarketListing, TITLE_MAX } from '#people/market/listing.ts'
import { type Filter, type MarketShop, readListing, readShopOf } from '#people/market/reading.ts'
import { type ShopForm, takeDown } from '#people/market/selling/publish.ts'
import { EMPTY_FORM, nextForm } from '#people/market/selling/sell-form.ts'
import { openOnChain } from '#people/sites/on-chain.ts'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { useIdentity } from '#ui/people/use-people.ts'
import { useAt } from '#ui/use-at.ts'
import { useRead } from '#ui/use-read.ts'
import { type News, useToldWork } from '#ui/use-work.ts'
import { Front } from './front/front.tsx'
import { useArrival } from './front/use-arrival.ts'
import { useListings } from './front/use-listings.ts'
import { ListingPage } from './listing/listing-page.tsx'
import styles from './market.module.css'
import { Orders } from './orders/orders.tsx'
import { SellPage } from './selling/sell-page.tsx'
import { ShopPage } from './selling/shop-page.tsx'

/**
 * One page shows at a time, and a page about a listing carries that listing with it. When selling,
 * null means a new listing, and anything else is the listing being changed.
 */
type View =
  | { at: 'front' | 'orders' | 'shop' }
  | { at: 'listing'; listing: MarketListing }
  | { at: 'selling'; edited: MarketListing | null }

/**
 * One shared object, so going to the front page while already there sets the same value, and React
 * has nothing to update.
 */
const FRONT: View = { at: 'front' }
const NO_SHOP_WORDS: Partial<ShopForm> = {}
/** How long the network takes to list a purchase. */
const SHOWN_MS = 5000
const TRIES = 20
const TRIES_DOWN = 12

/**
 * Holds what the pages share: the view, the filter, the drafts and the message to the user. The
 * pages get these as props and report back through callbacks, so this state survives a change of
 * page. After a listing is written or taken down, the order is to leave the page, tell the user,
 * and then watch for the network to catch up.
 */
export default function Market({ at, walletName }: { at?: At | null; walletName: string }) {
  const [view, go] = useState<View>(FRONT)
  const [filter, setFilter] = useState<Filter>({ category: null, search: '' })
  // The txids that the user took down since the page was opened. The network may list them a
  // little longer, so they are filtered out of the rows below. Nothing is removed from this set.
  const [gone, setGone] = useState<ReadonlySet<string>>(new Set())
  const [leaving, askToTakeDown] = useState<MarketListing | null>(null)
  // The draft is stored by name outside this component, so a half-filled form is still there after
  // going to another page and back.
  const selling = writingAt('market sale', EMPTY_FORM)
  const draft = useDraft(selling)
  const setDraft = selling.change
  const { tell, news, ...work } = useToldWork()
  const listings = useListings(filter, view.at)
  const awaitArrival = useArrival(listings, tell)
  const { me, shop, setShop } = useOwn()
  // Each identity has a shop of its own.
  const shopping = writingAt(`market shop ${me}`, NO_SHOP_WORDS)
  const shopDraft = useDraft(shopping)
  const open = (listing: MarketListing) => {
    // Clear a message like "Bought.", which would seem to be about the thing that opens now.
    tell((last) => (last?.tone === 'good' ? null : last))
    // The listing page is keyed by txid, so opening one listing from another starts it with fresh
    // state.
    go({ at: 'listing', listing })
  }
  useOpenFromElsewhere(at, open, tell)

  /** Call this after an action. Goes back to the market's first page, if the user is still on the action's page. */
  const leave = () => go((now) => (now === view ? FRONT : now))
  // Coming from the trading cards, the form starts as a card. Only the kind and the category are
  // replaced, so whatever else was typed stays. From elsewhere, the draft opens as it was left.
  const sell = () => {
    if (filter.category === CARDS_CATEGORY) setDraft({ ...draft, kind: 'good', category: CARDS_CATEGORY })
    go({ at: 'selling', edited: null })
  }
  // Handles new listings and edits alike. The category is the one that was saved: with the filter
  // on cards and a listing saved as 'other', the filter is cleared, while a filter on the same
  // category stays if there is no search.
  const listed = (txid: string, category: string) => {
    const short = `${txid.slice(0, 10)}…`
    // Clear a filter that may hide the new listing. Otherwise, the user would not find it, and would be told that the
    // network lacks it.
    if (filter.search || (filter.category && filter.category !== category)) setFilter({ category: null, search: '' })
    // The next listing is often of the same kind, so keep some of the form.
    if (view.at === 'selling' && !view.edited) setDraft(nextForm(draft))
    // This compares with the view from the render that made this function. If the user has moved
    // on while the record was being written, they stay where they are and only see the message.
    leave()
    // Tell this before the watching starts, so that the later words about the arrival replace it
    // and not the other way round.
    tell({ tone: 'good', text: `Listed (${short}). Waiting for the network to have it…` })
    awaitArrival({
      txid,
      comes: true,
      tries: TRIES,
      done: 'Listed, and the network has it.',
      late: `Listed (${short}), but the network has not shown it yet. It is on the chain; ask the reader why at /api/market/dropped?seller=<your address>`,
    })
  }
  // The outpoint and the price belong to the piece just listed, so they are emptied, while the
  // rest of the draft stays for the next one. Only a text comes in here, no txid, so there is no
  // arrival to wait for.
  const pieceListed = (text: string) => {
    setDraft({ ...draft, kind: 'good', outpoint: '', price: '' })
    leave()
    tell({ tone: 'good', text })
  }
  // The question closes before the work starts, so it cannot be confirmed a second time while the
  // record is being written.
  const take = (listing: MarketListing) => {
    askToTakeDown(null)
    work.run(async () => {
      await takeDown(listing)
      // Hide the listing only after takeDown has succeeded; if it throws, the listing stays
      // visible. The set is copied because React compares by identity and would not notice a
      // change inside the old one.
      setGone((before) => new Set([...before, listing.txid]))
      leave()
      tell({ tone: 'good', text: 'Taken down. It stops showing once the network has it.' })
      // This waits for the txid to disappear. It watches the listings as they were read, not the
      // filtered rows: those drop the listing at once and would say nothing about the network.
      awaitArrival({ txid: listing.txid, comes: false, tries: TRIES_DOWN, done: 'Taken down.' })
    })
  }
  // Unlike leave, this goes to the front page from wherever the user is. The list is read again
  // only after the delay, as a read right now could still show the state before the purchase.
  const bought = (came: News) => {
    tell(came)
    go(FRONT)
    later(SHOWN_MS, listings.read.again)
  }
  const onChain = () =>
    work.run(() => {
      // The listing's path is false in other views, but it is only looked up in the listing view.
      // A listing is named by the first 16 characters of its txid. Views without a path give an
      // empty one, which becomes undefined below.
      const paths = { listing: view.at === 'listing' && `/l/${view.listing.txid.slice(0, 16)}`, orders: '/orders' }
      const path = view.at === 'listing' || view.at === 'orders' ? paths[view.at] : ''
      return openOnChain('market', 'Market', path || undefined, 'The Market')
    })

  const isOrders = view.at === 'orders'
  // False on the orders page even if the filter is still set to cards. Pressing the button there
  // therefore leads to the cards instead of clearing the filter.
  const showsCards = !isOrders && filter.category === CARDS_CATEGORY
  // The front page and the orders page both show these buttons, so the first one leads to the
  // orders or back, depending on the view.
  const places = (
    <nav aria-label="Places" className={styles.places}>
      <Pill {...(isOrders && { 'data-back': true })} onClick={() => go(isOrders ? FRONT : { at: 'orders' })}>
        <Icon name={isOrders ? 'back' : 'box'} size={16} />
        {isOrders ? 'Back to the market' : 'My orders'}
      </Pill>
      <Pill
        pressed={showsCards}
        onClick={() => {
          setFilter({ ...filter, category: showsCards ? null : CARDS_CATEGORY })
          go(FRONT)
        }}
      >
        <Icon name="cards" size={16} />
        Trading cards
      </Pill>
      <Pill onClick={() => go({ at: 'shop' })}>
        <Icon name="home" size={16} />
        {shop ? 'My shop' : 'Open a shop'}
      </Pill>
      <Pill title="The Market read straight from the chain" onClick={onChain}>
        <Icon name="chain" size={16} />
        On chain
      </Pill>
    </nav>
  )
  // The front page gets these rows in place of the ones that were read; the rest of the listings
  // object is passed on as it is.
  const rows = listings.rows.filter(({ txid }) => !gone.has(txid))
  return (
    <>
      <AppTop title="Market" />
      {view.at === 'front' && (
        <Front
          me={me}
          filter={filter}
          work={work}
          tell={tell}
          places={places}
          open={open}
          listings={{ ...listings, rows }}
          onFilter={setFilter}
          sell={sell}
        />
      )}
      {view.at === 'orders' && <Orders me={me} work={work} tell={tell} places={places} />}
      {view.at === 'listing' && (
        <ListingPage
          key={view.listing.txid}
          me={me}
          work={work}
          tell={tell}
          open={open}
          listing={view.listing}
          onBack={() => go(FRONT)}
          onEdit={() => go({ at: 'selling', edited: view.listing })}
          onTakeDown={() => askToTakeDown(view.listing)}
          onBought={bought}
        />
      )}
      {view.at === 'selling' && (
        <SellPage
          walletName={walletName}
          shop={shop}
          work={work}
          edited={view.edited}
          draft={draft}
          onDraft={setDraft}
          onClose={() => go(FRONT)}
          onListed={listed}
          onPieceListed={pieceListed}
        />
      )}
      {view.at === 'shop' && (
        <ShopPage
          shop={shop}
          work={work}
          draft={shopDraft}
          onDraft={shopping.change}
          onClose={() => go(FRONT)}
          onSaved={(saved) => {
            shopping.done(shopDraft)
            // Setting the saved shop by hand makes it count at once, for the button above and for
            // the next sale, without another read.
            setShop(saved)
            go(FRONT)
            tell({ tone: 'good', text: `${saved.name} is open. What you list from now on goes into it.` })
          }}
        />
      )}
      {leaving && (
        <Ask
          question={`Take ${quoted(leaving.title, TITLE_MAX + 1)} down?`}
          line="It stops showing in the market. The record stays on the chain, as everything here does."
          yes="Take it down"
          danger
          onYes={() => take(leaving)}
          onClose={() => askToTakeDown(null)}
        />
      )}
      <Told {...news} />
    </>
  )
}

/** The user's identity address and their shop. */
function useOwn() {
  const me = useIdentity()
  // If there is no answer, there is no shop to list things in, but everything else works.
  const read = useRead(me, readShopOf)
  // Keeps the identity along with the shop it saved, because the user can switch wallets while
  // this page stays mounted.
  const [saved, save] = useState<{ by: string | null; shop: MarketShop } | null>(null)
  // A shop saved here goes before the one that was read, but only for the identity that saved it.
  // After a switch from 1Ann to 1Bob, the two no longer match, and what was read for 1Bob counts.
  const shop = saved?.by === me ? saved?.shop : read.data
  // A shop that is not read yet, or could not be read, becomes null, so the pages have one value
  // for having none.
  return { me, shop: shop ?? null, setShop: (own: MarketShop) => save({ by: me, shop: own }) }
}

/** Shows the listings that sites and other apps ask for. */
function useOpenFromElsewhere(
  at: At | null | undefined,
  open: (listing: MarketListing) => void,
  tell: (news: News) => void,
): void {
  // The number of the latest request to open a listing. It is a ref because a change must be
  // visible to requests already running, and needs no render.
  const newest = useRef(0)
  useEffect(
    () => () => {
      // Requests count upwards, so none of them has the number -1. An answer that arrives after
      // the page is gone matches nothing and is dropped.
      newest.current = -1
    },
    [],
  )
  useAt(at, async (txid) => {
    // Check this before counting, so that a place that is no txid does not cancel a request that
    // is still running.
    if (!isTxid(txid)) return
    newest.current++
    const own = newest.current
    // If two listings are asked for in a row, they get the numbers 1 and 2. Should the answer to 1
    // arrive last, 1 no longer equals 2, and the second listing stays open.
    const isHere = () => own === newest.current
    try {
      const { listing } = await readListing(txid)
      if (!isHere()) return
      // An answer without a listing takes the same way as a failed read with the code not-found:
      // the catch below shows its message as it is, and any other error becomes a general
      // sentence.
      if (!listing) throw new Failure('not-found', 'That is no longer for sale.')
      open(listing)
    } catch (error) {
      const isGone = error instanceof Failure && error.code === 'not-found'
      // Ask again here, as a read can also fail after a newer request has begun, and its error
      // would then be about the wrong listing.
      if (isHere()) tell({ tone: 'bad', text: isGone ? error.message : 'That could not be read just now.' })
    }
  })
}
