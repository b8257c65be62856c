/*
 * Picks a viewer by the media kind of a piece and falls back to a cover or an icon with a button
 * that opens the file outside. A piece can have several addresses for the same file, and the
 * viewers for pictures, video and text go on to the next when one fails. Video and sound share the
 * machine with the background player: the video and the player pause each other, while sound
 * pieces play through the player itself.
 */
import { useEffect, useRef, useState } from 'react'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { parseJson } from '#common/json.ts'
import { request } from '#common/request.ts'
import { mediaKindOf } from '#pieces/facts/content.ts'
import { mediaContentUrls } from '#pieces/media/media-items.ts'
import { LiveHtmlCard } from '#pieces/viewers/live-html-card.tsx'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { FallbackPicture } from '#ui/pictures/fallback-picture.tsx'
import { openPlayerApp } from '#ui/player/open-player.ts'
import { pausePlayer, playItem, queueNext, togglePlay } from '#ui/player/player.ts'
import { usePlayer } from '#ui/player/use-player.ts'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { type LibraryItem, toPlayerItem } from '../data/items.ts'
import { SHELF_ICONS } from '../shelves/shelf-icons.ts'
import styles from './piece.module.css'

/**
 * The most characters of a text that are shown. The cut is made after the whole answer was read,
 * so this limits what is drawn and not what is loaded.
 */
const TEXT_MAX = 200_000
/**
 * The time limit in milliseconds for one address, not for all. With three addresses that do not
 * answer, the reading can take about 45 seconds.
 */
const TEXT_MS = 15_000
/** Pictures smaller than this are enlarged, with sharp pixels. */
const SMALL = 256

/** The first address of a piece's file. */
export const fileUrlOf = ({ urls, origin }: LibraryItem): string => urls()[0] ?? mediaContentUrls(origin)[0] ?? ''

/** Shows a piece in the way that suits its kind. */
export function PieceViewer({ item }: { item: LibraryItem }) {
  // Kinds without a viewer of their own, such as a PDF, end in NoViewer, and so does an HTML page
  // that has no second address.
  const kind = mediaKindOf(item.contentType)
  if (kind === 'image') return <PictureViewer item={item} />
  if (kind === 'video') return <VideoViewer item={item} />
  if (kind === 'audio') return <PieceSoundPanel item={item} />
  if (kind === 'text') return <TextViewer item={item} />
  // Load a stranger's page from the indexer's server. Under one of our own addresses, the page would get the rights of
  // that address.
  const page = mediaContentUrls(item.origin)[1]
  if (kind !== 'html' || !page) return <NoViewer item={item} failed={false} />
  return (
    <LiveHtmlCard
      url={page}
      name={item.name}
      subtitle={item.collection ?? undefined}
      onRun={() => openExternalUrl(page)}
    />
  )
}

function PictureViewer({ item }: { item: LibraryItem }) {
  // Remembers the address that really loaded, so that a press opens that one and not the first,
  // which may have failed. The longer side decides about enlarging: 64 by 64 is small, 100 by 300
  // is not.
  const [shown, setShown] = useState<{ url: string; isSmall: boolean } | null>(null)
  return (
    <button
      type="button"
      className={styles.picture}
      data-small={shown?.isSmall || undefined}
      title="Open it outside the wallet"
      onClick={() => openExternalUrl(shown?.url ?? fileUrlOf(item))}
    >
      <FallbackPicture
        urls={item.urls()}
        alt={item.name}
        onShown={({ src, naturalWidth, naturalHeight }) =>
          setShown({ url: src, isSmall: Math.max(naturalWidth, naturalHeight) < SMALL })
        }
      >
        <Missing item={item} failed />
      </FallbackPicture>
    </button>
  )
}

function VideoViewer({ item }: { item: LibraryItem }) {
  const video = useRef<HTMLVideoElement>(null)
  // The index of the address in use. Each error moves it on by one: with two addresses, the second
  // error makes it 2, no address is found, and the fallback is drawn.
  const [tried, setTried] = useState(0)
  // The other half of onPlay below: the video stops when the player starts, and the player stops
  // when the video starts. The ref is empty once the fallback has replaced the video, hence the
  // question mark.
  useEffect(() => listen('quenrix:player-play', () => video.current?.pause()), [])
  const url = item.urls()[tried]
  if (!url) return <NoViewer item={item} failed />
  return (
    // biome-ignore lint/a11y/useMediaCaption: nobody wrote captions for it.
    <video
      ref={video}
      className={styles.video}
      src={url}
      controls
      playsInline
      preload="metadata"
      onPlay={pausePlayer}
      onError={() => setTried(tried + 1)}
    />
  )
}

function PieceSoundPanel({ item }: { item: LibraryItem }) {
  const { queue, at, playing } = usePlayer()
  // With an empty queue there is no entry at this index, so the piece is not current and Play
  // starts it anew. For the current piece the same button only pauses or resumes. "Play next" is
  // off for a piece anywhere in the queue, which keeps it from being queued twice.
  const isCurrent = queue[at]?.key === item.key
  return (
    <div className={styles.sound}>
      <FallbackPicture urls={item.cover ?? []} alt="">
        <Icon name="sound" size={56} />
      </FallbackPicture>
      <Buttons>
        <Button kind="main" onClick={() => (isCurrent ? togglePlay() : playItem(toPlayerItem(item)))}>
          {isCurrent && playing ? '❚❚ Pause' : '▶ Play'}
        </Button>
        <Button disabled={queue.some(({ key }) => key === item.key)} onClick={() => queueNext([toPlayerItem(item)])}>
          ⤵ Play next
        </Button>
        <Button onClick={() => openPlayerApp()}>Open the Player</Button>
      </Buttons>
      <small>It plays on while you use the rest of the machine.</small>
    </div>
  )
}

/**
 * Tries the addresses in order and returns the first good answer. An error status counts as a
 * failure, just like a request that breaks off.
 */
async function readText(urls: readonly string[], signal: AbortSignal): Promise<string> {
  for (const url of urls) {
    // Each address gets its own deadline, joined with the caller's signal. A deadline that runs
    // out therefore ends only this request, and the loop goes on.
    const answer = await request(url, { signal: AbortSignal.any([signal, deadline(TEXT_MS)]) }).catch(() => null)
    if (answer?.ok) return (await answer.text()).slice(0, TEXT_MAX)
    // The catch above also swallows an abort by the caller. Without this check, the loop would go
    // on asking the other addresses for a reader who has left.
    signal.throwIfAborted()
  }
  // Reached when each address failed, and also when there were none.
  throw new Failure('busy', 'nothing could be read')
}

function TextViewer({ item }: { item: LibraryItem }) {
  const read = useRead(item.urls(), readText)
  if (read.state === 'loading') return <Spinner label="Reading…" />
  // Only a type that mentions JSON is parsed. If that gives undefined, the text is shown as it
  // came. Otherwise it is indented, so {"a":1} takes three lines.
  const json = /json/i.test(item.contentType ?? '') ? parseJson(read.data ?? '') : undefined
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reached by the keyboard.
    <pre className={styles.text} tabIndex={0}>
      {read.error ?? (json === undefined ? read.data : JSON.stringify(json, null, 2))}
    </pre>
  )
}

/**
 * Shows the cover if one loads and the icon with a sentence if not. The flag failed tells a file
 * that would not load from a kind that is not shown here.
 */
const NoViewer = ({ item, failed }: { item: LibraryItem; failed: boolean }) => (
  <div className={styles.sound}>
    <FallbackPicture urls={item.cover ?? []} alt={item.name}>
      <Missing item={item} failed={failed} />
    </FallbackPicture>
    <Button onClick={() => openExternalUrl(fileUrlOf(item))}>Open it</Button>
  </div>
)

/**
 * A failure is reported before the kind is looked at, so a file that could not be loaded is not
 * described as one that merely opens elsewhere.
 */
const Missing = ({ item, failed }: { item: LibraryItem; failed: boolean }) => (
  <span className={styles.missing}>
    <Icon name={SHELF_ICONS[item.folder]} size={56} />
    {failed
      ? 'No gateway would serve this one just now.'
      : mediaKindOf(item.contentType) === 'pdf'
        ? 'A PDF opens in your browser.'
        : 'This kind of file opens outside the wallet.'}
  </span>
)
