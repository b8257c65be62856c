import type { ShelfId } from '#pieces/facts/shelves.ts'
import type { IconName } from '#ui/icon.tsx'

/** The app's own icons for the shelves, because every phone draws emoji differently. */
export const SHELF_ICONS: Readonly<Record<ShelfId, IconName>> = {
  pictures: 'camera',
  memes: 'smile',
  videos: 'film',
  audio: 'sound',
  files: 'file',
  pages: 'apps',
  tods: 'words',
  caches: 'key',
  deeds: 'tag',
  names: 'info',
  collections: 'cards',
  private: 'lock',
  avatars: 'people',
  banners: 'picture',
  ads: 'bell',
  other: 'box',
}
