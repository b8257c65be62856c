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
/** Whether browsers draw files of this type as pictures. */
export const isPictureType = (contentType: string | null): boolean => PICTURE.test(contentType ?? '')

/**
 * How long a piece has to stay on the page before the wallet is asked for its picture. The wallet is not asked about
 * pieces that scroll by, or that disappear with the next letter of a search.
 */
const IN_SIGHT_MS = 150
/** What to say in place of a picture. */
const WORDS: Readonly<Record<string, string>> = {
  text: 'a text',
  pdf: 'a document',
  model: 'a 3D model',
  html: 'a page',
}
/** The signs for a song and for a video. */
const GLYPHS = { audio: '🎵', video: '🎬' } as const

interface ArtThumbProps {
  /** The addresses of the piece's file or picture, in the order in which to try them. */
  urls: readonly string[]
  /**
   * Usually the piece's origin or outpoint. If none of the addresses has a picture, the wallet uses this to find one,
   * except for songs and videos.
   */
  reference: string | null
  contentType: string | null
  /**
   * What the picture shows, for people who can't see it; "" if the piece's name is written next to it. Also the title
   * in the player.
   */
  alt: string
  /** The colour of the wallet that holds the piece. */
  colour?: string
  glow?: Tint | null
}

/**
 * The picture of a piece in a grid. It may contain a button, to play the piece or to try again. So put the picture next
 * to the tile's own button, not inside that button.
 */
export const ArtThumb = (props: ArtThumbProps) => (
  // With this key, nothing is left over from the piece that was shown here before.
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
      // Models and videos are not tried as pictures: that would fetch the whole file for nothing.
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
  // Offers another try only if there may be a picture. A text has none.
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
  // The network's own types are plain words. Types of files, such as "font/woff", mean nothing to people.
  const own = contentType?.includes('/') ? 'a file' : contentType
  return <span className={styles.art}>{WORDS[kind] ?? (own || 'no preview')}</span>
}

/** Plays a song right here; opens a video in the player. */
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
