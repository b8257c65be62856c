import { memo } from 'react'
import { ArtThumb, isPictureType } from '#pieces/viewers/art-thumb.tsx'
import type { AssetItem } from '../items/item.ts'
import styles from './tools.module.css'

const IN_FAN = 6

/** A small picture of an item. */
export const ItemArt = memo(({ item, colour }: { item: AssetItem; colour?: string }) => {
  const { imageUrls, glow = null } = item.looks()
  return (
    <ArtThumb
      urls={imageUrls}
      reference={item.reference || null}
      contentType={item.contentType}
      alt=""
      colour={colour}
      glow={glow}
    />
  )
})

/** Shows up to six of the items, like cards in a hand. Shows nothing if none of the items is a picture. */
export function ItemFan({ items }: { items: readonly AssetItem[] }) {
  const pictures = firstPictures(items, IN_FAN)
  if (pictures.length === 0) return null
  return (
    <div className={styles.fan} aria-hidden="true" inert>
      {pictures.map((item) => (
        <ItemArt key={item.key} item={item} />
      ))}
    </div>
  )
}

/**
 * Returns the first items that are pictures themselves. For other items, it would take many requests to find a picture.
 */
export function firstPictures(items: readonly AssetItem[], count: number): AssetItem[] {
  const found: AssetItem[] = []
  for (const item of items) {
    if (found.length === count) break
    if (isPictureType(item.contentType)) found.push(item)
  }
  return found
}
