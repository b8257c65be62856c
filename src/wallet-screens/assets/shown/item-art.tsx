import { memo } from 'react'
import { ArtThumb } from '#pieces/viewers/art-thumb.tsx'
import type { AssetItem } from '../items/item.ts'
import styles from './tools.module.css'

const IN_FAN = 6

/** An item as it looks in a grid. */
export const ItemArt = memo(({ item, colour }: { item: AssetItem; colour?: string | undefined }) => {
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

/** Some of many items, like cards in a hand. */
export const ItemFan = ({ items }: { items: readonly AssetItem[] }) => (
  <div className={styles.fan} aria-hidden="true" inert>
    {items.slice(0, IN_FAN).map((item) => (
      <ItemArt key={item.key} item={item} />
    ))}
  </div>
)
