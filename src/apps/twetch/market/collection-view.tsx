/*
 * Shows one market collection: a header with its figures, then a grid of its pieces that grows by
 * a page at each press of a button. The first page comes from `useRead`, and later pages pile up
 * in local state with the cursor for the one after. Pieces are matched by number with the Sigils
 * in the wallet, which decides whether a press opens the user's own Sigil or only looks at the
 * market's piece.
 */
import { useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { MarketCollection, MarketToken } from '#common/types/twetch-market.ts'
import type { SigilAsset } from '#common/types/wallet.ts'
import { eggTintOf } from '#pieces/tint/egg.ts'
import { PieceTile } from '#pieces/viewers/piece-tile.tsx'
import { Button } from '#ui/controls/button.tsx'
import { usePriceText } from '#ui/money/price.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { FallbackPicture } from '#ui/pictures/fallback-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import { DerevPicture, Solid } from '../pictures.tsx'
import { belongsTo } from '../sigils.ts'
import styles from '../twetch.module.css'

interface CollectionViewProps {
  collection: MarketCollection
  sigils: readonly SigilAsset[]
  /** Opens a piece that the user holds. */
  onOpen: (sigil: SigilAsset) => void
  /** Opens anybody else's piece. */
  onLook: (token: MarketToken) => void
}

interface TokenPage {
  tokens: MarketToken[]
  next: string | null
}

/**
 * A null cursor asks for the first page; the `next` of one page is the cursor for the page after
 * it.
 */
const readPage = (id: string, cursor: string | null): Promise<TokenPage> =>
  window.quenrix.wallet.twetchMarket('tokens', id, cursor)

/**
 * One collection of Twetch's market, page by page. Use the collection's id as a React key, here or on a parent.
 * Otherwise, pieces of the previous collection stay in the list.
 */
export function CollectionView({ collection, sigils, onOpen, onLook }: CollectionViewProps) {
  const { id, name, description, circulating, owners, listings, floorSats, sales } = collection
  const priceText = usePriceText()
  const first = useRead(id, (asked) => readPage(asked, null), { isEmpty: ({ tokens }) => tokens.length === 0 })
  // Holds only what came after the first page, which stays in `first`; the grid joins the two.
  const [later, setLater] = useState<TokenPage>({ tokens: [], next: null })
  // Until a later page has brought pieces, the cursor is the first page's. If that is 'a', the
  // button reads 'a'; if the page read then gives 'b', the next press reads 'b'. It is undefined
  // while the first page loads, which hides the button.
  const next = later.tokens.length > 0 ? later.next : first.data?.next
  const more = useAction(async () => {
    const page = await readPage(id, next ?? null)
    setLater({ tokens: [...later.tokens, ...page.tokens], next: page.tokens.length > 0 ? page.next : null })
  })
  const held = sigils.filter((sigil) => belongsTo(sigil, collection))
  // Sigils without a number cannot be matched to a piece and are left out here, though the header
  // still counts them through `held`. The test is against null, so number 0 is kept. If two Sigils
  // share a number, the later one wins.
  const heldByNumber = new Map(held.flatMap((sigil) => (sigil.number === null ? [] : [[sigil.number, sigil]])))

  return (
    <>
      <header className={styles.collection}>
        <FallbackPicture urls={collection.bannerUrls} alt="" className={styles.banner} />
        <div>
          <span className={styles.thumb}>
            <DerevPicture urls={[...collection.pictureUrls, ...collection.fallbackUrls]} alt="" />
          </span>
          <p>
            {groupDigits(circulating)} Zevizo · {counted(owners, 'owner')} · {groupDigits(listings)} for sale
            {floorSats && ` · floor ${priceText(floorSats)}`} · {counted(sales, 'sale')}
          </p>
        </div>
        {held.length > 0 && <b>You hold {groupDigits(held.length)} of these.</b>}
        {description && <p>{description}</p>}
      </header>
      <ErrorLine text={more.error} />
      <ReadView read={first} loading="Reading its Zevizo…" empty="The market lists none of these.">
        {({ tokens }) => (
          <div className={styles.grid}>
            {[...tokens, ...later.tokens].map((token) => {
              // Undefined for a piece that the user does not hold; this drives both the 'yours'
              // label and the choice between `onOpen` and `onLook`.
              const own = heldByNumber.get(token.number)
              return (
                <PieceTile
                  key={`${token.number} ${token.outpoint}`}
                  art={
                    <DerevPicture
                      urls={token.pictureUrls}
                      alt=""
                      glow={eggTintOf({ marketCollection: id, attributes: token.attributes })}
                    >
                      <Solid modelUrls={token.modelUrls} />
                    </DerevPicture>
                  }
                  name={`#${token.number}`}
                  title={`${name} #${token.number}`}
                  line={[token.rarity, token.rank && `rank ${token.rank}`, own && 'yours'].filter(Boolean).join(' · ')}
                  onPress={() => (own ? onOpen(own) : onLook(token))}
                />
              )
            })}
          </div>
        )}
      </ReadView>
      {next && (
        <Button busy={more.busy} onClick={more.run}>
          {more.busy ? 'Reading…' : 'More'}
        </Button>
      )}
    </>
  )
}
