import { type ReactNode, useEffect, useState } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { NowBars } from '#ui/icons/now-bars.tsx'
import { FallbackPicture } from '#ui/pictures/fallback-picture.tsx'
import { formatPlayTime } from '#ui/player/play-time.ts'
import { queueNext } from '#ui/player/player.ts'
import type { PlayerItem } from '#ui/player/player-item.ts'
import { usePlayer } from '#ui/player/use-player.ts'
import styles from './lists.module.css'

interface TrackRowProps {
  item: PlayerItem
  /** Shown instead of the artist. */
  line?: ReactNode
  /** Shown at the end, instead of the button that plays the item next. */
  action?: ReactNode
  onPlay: () => void
}

/** One song or video of a list. */
export function TrackRow({ item, line = item.by ?? 'on chain', action, onPlay }: TrackRowProps) {
  const { queue, at, playing, waiting } = usePlayer()
  const isCurrent = queue[at]?.key === item.key
  const length = useLength(item)
  return (
    <li className={styles.track}>
      <button type="button" aria-current={isCurrent || undefined} onClick={onPlay}>
        <Cover item={item} />
        <span>
          <b>{item.name}</b>
          <small>{line}</small>
        </span>
        {isCurrent ? <NowBars on={playing && !waiting} /> : length > 0 && <small>{formatPlayTime(length)}</small>}
      </button>
      {action ?? (
        <IconButton
          label={`Play “${item.name}” next`}
          disabled={queue.some(({ key }) => key === item.key)}
          onClick={() => queueNext([item])}
        >
          <Icon name="add" size={20} />
        </IconButton>
      )}
    </li>
  )
}

const Cover = ({ item: { cover, kind } }: { item: PlayerItem }) => (
  <FallbackPicture urls={cover ?? []} alt="">
    <i aria-hidden="true">{kind === 'video' ? '▶' : '♪'}</i>
  </FallbackPicture>
)

const lengths = new Map<string, number>()

/**
 * How many seconds an item plays; 0 while that is unknown. Only files of this device are measured, because a file on
 * chain would have to be fetched.
 */
function useLength({ urls: [address = ''], origin, seconds }: PlayerItem): number {
  const [length, setLength] = useState(seconds ?? lengths.get(address) ?? 0)
  useEffect(() => {
    if (seconds || origin || !address || lengths.has(address)) return
    const media = document.createElement('audio')
    media.preload = 'metadata'
    media.onloadedmetadata = () => {
      lengths.set(address, media.duration)
      setLength(media.duration)
    }
    media.src = address
    return () => {
      media.onloadedmetadata = null
      media.removeAttribute('src')
    }
  }, [address, origin, seconds])
  return length
}
