import { memo } from 'react'
import { ArtThumb } from '#pieces/viewers/art-thumb.tsx'
import type { AssetItem } from '../items/item.ts'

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
