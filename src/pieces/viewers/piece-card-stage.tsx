import { NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import type { Attribute } from '#common/types/wallet.ts'
import { openExternalUrl } from '#ui/open-external.ts'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import type { CardFace } from '../cards/face.ts'
import { mediaKindOf } from '../facts/content.ts'
import { stillOf } from '../media/draw-still.ts'
import { CollectibleCard3D } from '../models/collectible-card-3d.tsx'
import { isPictureType } from './art-thumb.tsx'
import { LiveHtmlCard } from './live-html-card.tsx'
import styles from './stage.module.css'

/** The details of a piece that its card shows. */
interface CardedPiece {
  name: string
  /** The name of its collection. */
  collection: string
  collectionId: string | null
  contentType: string | null
  imageUrls: readonly string[]
  /** What the wallet needs to find a picture if the piece's own file gives none. Usually an outpoint. */
  reference: string | null
  attributes: readonly Attribute[]
  detail: readonly (readonly [label: string, value: string])[]
}

/** What the card of a piece says. */
function cardFaceOf(piece: CardedPiece, imageUrl: string | null): CardFace {
  const { name, collection, collectionId, contentType, attributes, detail } = piece
  const said = (label: string) => detail.find(([known]) => known === label)?.[1]
  const number = said('Mint number') ?? said('Number')
  const series = said('Series')
  const protocol = said('Protocol')
  const rank = said('Rank')
  const caption = [series && `Series ${series}`, protocol, rank && `Rank ${rank}`].filter(Boolean).join(' · ')
  return {
    name,
    collection,
    attributes,
    imageUrl,
    artifact: /svg/i.test(contentType ?? '') || /^https?:[^?]*\.svg(\?|$)/i.test(imageUrl ?? ''),
    coin: collectionId?.toLowerCase() === NUMBERS_COLLECTION_ID || /gorplet|user number/i.test(collection),
    subtitle: number ? `#${number}` : null,
    caption: caption || null,
    holo: false,
    html: false,
  }
}

/**
 * Shows one piece on a large card: a web page on a card that can run it, and anything else on a trading card or a coin.
 */
export function PieceCardStage({ selected }: { selected: CardedPiece }) {
  const urls = selected.imageUrls.filter(Boolean)
  const { contentType, reference } = selected
  const picture = useRead({ urls, contentType, reference }, async (asked) => {
    const [first = null] = asked.urls
    const still = mediaKindOf(asked.contentType) === 'video' ? await stillOf(asked.urls) : null
    if (still) return still
    if (first && isPictureType(asked.contentType)) return first
    const found = await window.quenrix.assets.resolveImage(asked.reference ?? '').catch(() => null)
    return found?.url ?? first
  })
  if (picture.state === 'loading') {
    return (
      <div className={styles.stage}>
        <Spinner label="Fetching the picture…" />
      </div>
    )
  }
  const url = picture.data ?? null
  const page = mediaKindOf(contentType) === 'html' ? (urls[0] ?? url) : null
  if (!page) return <CollectibleCard3D face={cardFaceOf(selected, url)} />
  return (
    <LiveHtmlCard url={page} name={selected.name} subtitle={selected.collection} onRun={() => openExternalUrl(page)} />
  )
}
