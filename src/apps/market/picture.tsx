import { useState } from 'react'
import type { ListingKind } from '#people/market/listing.ts'
import { isPixelArt } from '#pieces/pictures/pixel-art.ts'
import { Icon, type IconName } from '#ui/icon.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import styles from './market.module.css'

const SIGNS: Readonly<Partial<Record<ListingKind, IconName>>> = { ordinal: 'picture', digital: 'receive' }
/** The icon for a thing without a picture. */
export const signOf = (kind: ListingKind): IconName => SIGNS[kind] ?? 'box'

interface MarketPictureProps {
  src: string | null | undefined
  /** Shown instead of a missing or broken picture. */
  fallback: IconName
  className?: string
  /** Loads the picture at once, because it is in view. */
  now?: boolean
}

/** A picture of something for sale. */
export function MarketPicture({ src, fallback, className, now }: MarketPictureProps) {
  const [broken, setBroken] = useState<string | null>(null)
  const look = [styles.picture, className].filter(Boolean).join(' ')
  if (!src || src === broken)
    return (
      <span role="img" aria-label="no picture" className={`${look} ${styles.none}`}>
        <Icon name={fallback} size={32} />
      </span>
    )
  return (
    <StrangersPicture
      src={src}
      alt=""
      loading={now ? 'eager' : 'lazy'}
      decoding="async"
      referrerPolicy="no-referrer"
      className={look}
      onLoad={({ currentTarget: image }) => {
        image.style.imageRendering = isPixelArt(image) ? 'pixelated' : ''
      }}
      onError={() => setBroken(src)}
    />
  )
}
