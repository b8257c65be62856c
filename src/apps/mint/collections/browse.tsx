/*
 * Draws collections as a grid of tiles: one list of everybody's collections, with the featured
 * ones first, and one list of the user's own. Both lists read through `useRead`, leave failures
 * and empty answers to `ReadView`, and hand the result to the same tiles. A press on a tile passes
 * the collection's id to `open`, and an empty list offers `create` instead. The lazy picture used
 * in the tiles is exported for the page of a single collection.
 */
import { groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { Price } from '#ui/money/price.tsx'
import { PriceTag } from '#ui/money/price-tag.tsx'
import { useIdentity } from '#ui/people/use-people.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from '../mint.module.css'
import { type Collection, isMinting, previewUrl, priceOf, readCollections } from './collection.ts'

interface ListProps {
  version: number
  open: (id: string) => void
  /** Goes to the page for making a collection. */
  create: () => void
}

export function AllCollections({ version, open, create }: ListProps) {
  // `useRead` passes its key to the reading function. The arrow drops it, since
  // `readCollections('all')` would look for a maker called "all".
  const read = useRead('all', () => readCollections(), { version })
  return (
    <Page label="Collections">
      {read.state === 'loading' ? (
        <Ghosts />
      ) : (
        <ReadView read={read} empty={<None text="Nothing is minting yet." create={create} />}>
          {(collections) => {
            // Both filters keep the order of the answer. With nothing featured, the second heading
            // becomes "Minting now", because "Everything else" would have nothing to refer to.
            const featured = collections.filter((collection) => collection.featured)
            const others = collections.filter((collection) => !collection.featured)
            return (
              <>
                {featured.length > 0 && <h2>Featured</h2>}
                <Tiles collections={featured} open={open} />
                {others.length > 0 && <h2>{featured.length > 0 ? 'Everything else' : 'Minting now'}</h2>}
                <Tiles collections={others} open={open} />
              </>
            )
          }}
        </ReadView>
      )}
    </Page>
  )
}

export function OwnCollections({ version, open, create }: ListProps) {
  // The user's identity is both the key of the read and the maker to filter by, so the list
  // belongs to whoever is signed in.
  const read = useRead(useIdentity(), (maker) => readCollections(maker), { version })
  return (
    <Page label="Mine">
      <ReadView read={read} empty={<None text="You have not made a collection yet." create={create} />}>
        {(collections) => <Tiles collections={collections} open={open} />}
      </ReadView>
    </Page>
  )
}

const None = ({ text, create }: { text: string; create: () => void }) => (
  <Empty text={text} action={<Button onClick={create}>Make one</Button>} />
)

/**
 * For an empty list this returns `false`, which React draws as nothing. That is why
 * `AllCollections` can use it for both groups without a check of its own.
 */
const Tiles = ({ collections, open }: { collections: readonly Collection[]; open: ListProps['open'] }) =>
  collections.length > 0 && (
    <div className={styles.tiles}>
      {collections.map((collection) => (
        <CollectionTile key={collection.id} collection={collection} open={open} />
      ))}
    </div>
  )

function CollectionTile({ collection, open }: { collection: Collection; open: ListProps['open'] }) {
  const { id, name, description, status, supply, minted, featured } = collection
  // Only a live collection can be minted out: 100 of 100 says so, while a draft with 0 of 0 still
  // shows its numbers.
  const isOut = status === 'live' && !isMinting(collection)
  return (
    <button type="button" className={styles.tile} title={description || name} onClick={() => open(id)}>
      <span className={styles.art}>
        <Picture src={previewUrl(id, 'cover')} />
        {featured && (
          <span className={styles.star} title="Featured">
            <Icon name="star" size={16} />
          </span>
        )}
        <PriceTag className={styles.tag}>
          {status === 'draft' && 'Draft'}
          {status === 'hidden' && 'Taken down'}
          {status === 'live' && (priceOf(collection) > 0 ? <Price sats={priceOf(collection)} /> : 'Free')}
        </PriceTag>
      </span>
      <b>{name}</b>
      <small>{isOut ? 'Minted out' : `${groupDigits(minted)} / ${groupDigits(supply)}`}</small>
    </button>
  )
}

/** A picture that keeps its space even if it does not load. */
export const Picture = ({ src, alt = '' }: { src: string; alt?: string }) => (
  <StrangersPicture
    src={src}
    alt={alt}
    loading="lazy"
    onLoad={({ currentTarget }) => {
      // Undoes the hiding below when a picture loads in the same element after an earlier one
      // failed.
      currentTarget.style.visibility = ''
    }}
    onError={({ currentTarget }) => {
      // `visibility` keeps the box in the layout; `display: none` would let the tile collapse.
      currentTarget.style.visibility = 'hidden'
    }}
  />
)

/**
 * Four placeholder tiles in the same grid as the real ones. The label is what screen readers get,
 * as the tiles have no text.
 */
const Ghosts = () => (
  <div role="status" aria-label="Reading…" className={styles.tiles}>
    {['a', 'b', 'c', 'd'].map((ghost) => (
      <span key={ghost} className={styles.ghost} />
    ))}
  </div>
)
