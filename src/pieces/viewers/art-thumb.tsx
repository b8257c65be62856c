import { useEffect, useState } from 'react'
import { later } from '#common/clock.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { openPlayerApp } from '#ui/player/open-player.ts'
import { playItem } from '#ui/player/player.ts'
import type { PlayerItem } from '#ui/player/player-item.ts'
import { Spinner } from '#ui/spinner.tsx'
import { mediaKindOf } from '../facts/content.ts'
import { outpointKey } from '../facts/keys.ts'
import { Still } from '../media/still.tsx'
import { isPixelArt } from '../pictures/pixel-art.ts'
import type { Tint } from '../tint/egg.ts'
import { useTintedImageUrls } from '../tint/use-tinted.ts'
import styles from './art-thumb.module.css'
import { PageStill } from './page-still.tsx'

const PICTURE = /^image\/(png|jpe?g|gif|webp|svg\+xml|avif|bmp)/i
/** Whether a browser draws such a file as a picture. */
export const isPictureType = (contentType: string | null): boolean => PICTURE.test(contentType ?? '')

/** Only a piece that stays in sight is asked about: not one that scrolls by, or that the next letter of a search drops. */
const IN_SIGHT_MS = 150
/** What stands in place of a picture. */
const WORDS: Readonly<Record<string, string>> = {
  text: 'a text',
  pdf: 'a document',
  model: 'a 3D model',
  html: 'a page',
}
/** What stands for a song or a video. */
const GLYPHS = { audio: '🎵', video: '🎬' } as const

interface ArtThumbProps {
  /** Of its picture, in the order in which to try them. */
  urls: readonly string[]
  /** What the wallet is asked for when none of them is a picture: an origin or outpoint. */
  reference: string | null
  contentType: string | null
  /** What the piece is called. */
  alt: string
  /** Of the wallet that holds it. */
  colour?: string
  glow?: Tint | null
}

/** A piece in a grid. It has a button of its own when nothing could be shown, so put it beside the tile's button, not into it. */
export const ArtThumb = (props: ArtThumbProps) => (
  // Another piece in the same place begins anew.
  <Thumb key={`${props.reference}|${props.urls.join('|')}`} {...props} />
)

function Thumb({ urls, reference, contentType, alt, colour, glow }: ArtThumbProps) {
  const given = useTintedImageUrls(urls.filter(Boolean), glow)
  const [tried, setTried] = useState(0)
  const [resolved, setResolved] = useState<string | null>(null)
  const [failed, setFailed] = useState<'silent' | 'none' | null>(null)
  const [small, setSmall] = useState(false)

  const kind = mediaKindOf(contentType)
  const glyph = kind === 'audio' || kind === 'video' ? GLYPHS[kind] : null
  const isPicture = isPictureType(contentType)
  const shown = resolved ? [resolved] : isPicture ? given.urls : []
  const asking = !glyph && !given.waiting && !resolved && !failed && !!reference && tried >= shown.length

  useEffect(() => {
    if (!asking || !reference) return
    let isWanted = true
    const tell = (url: string | null, isDrawn = true) => {
      if (!isWanted) return
      if (!url) return setFailed('none')
      setResolved(url)
      // Nobody fetches a whole model to find that it is no picture.
      setTried(isDrawn ? 0 : 1)
    }
    const stopWaiting = later(IN_SIGHT_MS, () => {
      window.quenrix.assets.resolveImage(reference).then(
        ({ url, kind }) => tell(url, kind !== 'model' && kind !== 'video'),
        () => isWanted && setFailed('silent'),
      )
    })
    return () => {
      isWanted = false
      stopWaiting()
    }
  }, [asking, reference])

  const edge = colour ? { borderTop: `2px solid ${colour}` } : undefined
  const picture = shown[tried]
  if (asking || given.waiting) {
    return (
      <span className={styles.art}>
        <Spinner />
      </span>
    )
  }
  if (glyph) {
    return (
      <span className={`${styles.art} ${styles.media}`} style={edge}>
        <span role="img" aria-label={alt}>
          {kind === 'video' ? (
            <Still urls={given.urls} className={styles.film}>
              {glyph}
            </Still>
          ) : (
            glyph
          )}
        </span>
        {given.urls[0] && <PlayButton reference={reference} urls={given.urls} contentType={contentType} alt={alt} />}
      </span>
    )
  }
  if (picture) {
    return (
      <StrangersPicture
        className={styles.art}
        style={edge}
        src={picture}
        alt={alt}
        loading="lazy"
        decoding="async"
        referrerPolicy="no-referrer"
        data-pixels={small || undefined}
        data-drawn={contentType?.startsWith('image/svg') || undefined}
        onLoad={({ currentTarget }) => setSmall(isPixelArt(currentTarget))}
        onError={() => setTried(tried + 1)}
      />
    )
  }
  if (kind === 'html' && given.urls[0]) {
    return (
      <span className={styles.art} style={edge}>
        <PageStill url={given.urls[0]} alt={alt} />
      </span>
    )
  }
  // A text has no picture, and no second try brings one.
  if (failed === 'silent' || (failed === 'none' && (isPicture || !contentType))) {
    return (
      <span className={`${styles.art} ${styles.failed}`}>
        <button
          type="button"
          title="click to try again"
          onClick={(event) => {
            event.stopPropagation()
            setFailed(null)
            setTried(0)
          }}
        >
          image unavailable · try again
        </button>
      </span>
    )
  }
  // A type of the house's own says what it is; those of files are for programs.
  const own = contentType?.includes('/') ? 'a file' : contentType
  return <span className={styles.art}>{WORDS[kind] ?? (own || 'no preview')}</span>
}

/** Plays a song where the user is; a video is opened in the player. */
function PlayButton({ reference, urls, contentType, alt }: Omit<ArtThumbProps, 'colour' | 'glow'>) {
  const kind = mediaKindOf(contentType) === 'video' ? 'video' : 'audio'
  const item: PlayerItem = { key: outpointKey(reference || urls[0] || alt), name: alt, kind, urls, contentType }
  return (
    <Pill
      aria-label={`${kind === 'video' ? 'Watch' : 'Play'} ${alt}`}
      onClick={(event) => {
        event.stopPropagation()
        if (kind === 'video') openPlayerApp(item)
        else playItem(item)
      }}
    >
      {kind === 'video' ? '▶ Watch' : '▶ Play'}
    </Pill>
  )
}
