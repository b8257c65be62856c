/*
 * Puts the turnable model of a card, with a button back, in the place of a listing's pictures.
 */
import type { MarketListing } from '#people/market/listing.ts'
import { marketPictureUrl } from '#people/pictures/references.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Icon } from '#ui/icon.tsx'
import listing from '../listing/listing.module.css'
import { CardModelView } from './card-model-view.tsx'

interface CardStageProps {
  listing: MarketListing
  onBack: () => void
}

/** A trading card, shown where other things have their pictures. */
export function CardStage({ listing: { imgs, card, title }, onBack }: CardStageProps) {
  // The order of the pictures matters: the first is the front, the second the back. A missing one
  // becomes an empty address, which photoDataUrl turns into a failure that the view shows as a
  // notice.
  const [front = '', back = ''] = imgs.map((reference) => marketPictureUrl(reference) ?? '')
  return (
    <figure className={listing.shot}>
      <CardModelView front={front} back={back} graded={card?.graded ?? false} name={title} />
      <Pill data-back className={listing.back} onClick={onBack}>
        <Icon name="back" size={18} />
        back
      </Pill>
    </figure>
  )
}
