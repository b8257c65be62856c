/*
 * Picks the picture for a piece by the kind of its content and falls back step by step: its own
 * image or its cover, then a still for a video, then an icon with a word. The shape of the frame
 * is settled only once a picture has been shown and can be measured.
 */
import { useState } from 'react'
import { mediaKindOf } from '#pieces/facts/content.ts'
import { Still } from '#pieces/media/still.tsx'
import { isPixelArt } from '#pieces/pictures/pixel-art.ts'
import { Icon } from '#ui/icon.tsx'
import { FallbackPicture } from '#ui/pictures/fallback-picture.tsx'
import type { LibraryItem } from '../data/items.ts'
import { SHELF_ICONS } from '../shelves/shelf-icons.ts'
import styles from './piece-thumb.module.css'

const WORDS = { video: '▶ video', audio: '♪ sound', html: 'page', text: 'text', pdf: 'PDF' } as const

/**
 * Kinds without a word of their own show the second half of the content type, so 'image/png' gives
 * 'png'; without a content type the word is empty.
 */
const wordFor = (item: LibraryItem): string => {
  const kind = mediaKindOf(item.contentType)
  return kind in WORDS ? WORDS[kind as keyof typeof WORDS] : (item.contentType?.split('/')[1] ?? '')
}

/** Draws a piece as the thing it is: a print, a record, a film, a sheet, a page. */
export function PieceThumb({ item }: { item: LibraryItem }) {
  // Pixel art is tested first, whatever its shape. Otherwise 1300 by 1000 is wide, but 1200 by
  // 1000 is plain, as the width must exceed 1.2 times the height.
  const [look, setLook] = useState<'wide' | 'pixels' | 'plain'>('plain')
  const kind = mediaKindOf(item.contentType)
  // Only images use their own content here. Other kinds need a cover, and without one the list is
  // empty and the fallback is left.
  const urls = kind === 'image' ? item.urls() : (item.cover ?? [])
  const otherwise = (
    <span className={styles.sheet}>
      <Icon name={SHELF_ICONS[item.folder]} size={24} />
      {wordFor(item)}
    </span>
  )
  const film = kind === 'video' && <Still urls={item.urls()}>{otherwise}</Still>
  const picture = (
    <FallbackPicture
      urls={urls}
      alt=""
      onShown={(image) =>
        setLook(isPixelArt(image) ? 'pixels' : image.naturalWidth > 1.2 * image.naturalHeight ? 'wide' : 'plain')
      }
    >
      {film || otherwise}
    </FallbackPicture>
  )
  return (
    <span className={styles.thing} data-kind={kind} data-look={look}>
      {picture}
      {kind === 'video' && urls.length > 0 && <em>{WORDS.video}</em>}
    </span>
  )
}
