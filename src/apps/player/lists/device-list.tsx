/*
 * Lets the user open media files of the device and lists them above the app's own tracks. An
 * opened file goes into the play queue and into a list kept by the module, which therefore
 * outlives the component. Each change replaces that list and then tells the listeners, which makes
 * `DeviceList` render again. A row's chain button opens the dialog that, once it succeeds, marks
 * the file as on chain.
 */
import { useState, useSyncExternalStore } from 'react'
import { newListeners } from '#common/listeners.ts'
import { isMediaFile } from '#pieces/media/kinds.ts'
import { localMediaItem, type MediaItem } from '#pieces/media/media-items.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Icon } from '#ui/icon.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { playItem, playList, queueNext } from '#ui/player/player.ts'
import { TRACKS } from '../tracks.ts'
import { KeepOnChain } from './keep-on-chain.tsx'
import styles from './lists.module.css'
import { TrackRow } from './track-row.tsx'

/** Files that were opened since the page was loaded. A page can't look into the device by itself. */
let opened: readonly { readonly item: MediaItem; readonly isOnChain: boolean }[] = []
/**
 * Carries only the signal that something changed; the component then reads `opened` itself.
 */
const listeners = newListeners()

/**
 * The one way to change `opened`. It takes a new array, because React compares snapshots by
 * identity and would miss a change made in place.
 */
function change(next: typeof opened): void {
  // Assigned before the listeners are told, since they read it again at once.
  opened = next
  listeners.tell()
}

/**
 * The queue and the list share one item, so its row has the key by which `TrackRow` recognises
 * what is queued or playing.
 */
function open(file: File): void {
  const item = localMediaItem(file)
  queueNext([item])
  change([...opened, { item, isOnChain: false }])
}

/** Marks a file as being on chain, so that nobody pays to put it there a second time. */
const noteOnChain = ({ key }: MediaItem): void =>
  change(opened.map((one) => (one.item.key === key ? { ...one, isOnChain: true } : one)))

/** Files of this device, which are played without being uploaded, and the tracks that came with the app. */
export function DeviceList() {
  // Returns the same array until `change` runs. A fresh copy on each call would look like an
  // endless series of changes to React.
  const files = useSyncExternalStore(listeners.subscribe, () => opened)
  const [refused, setRefused] = useState<string | null>(null)
  // The file that the dialog asks about; null while it is closed.
  const [toKeep, setToKeep] = useState<MediaItem | null>(null)
  return (
    <>
      <FileButton
        many
        accept="audio/*,video/*,.flac,.opus,.weba,.mkv,.ogv"
        onFile={(file) => {
          // `accept` only filters what the file picker offers, so the type is checked again here.
          const isMedia = isMediaFile(file)
          setRefused(isMedia ? null : `“${file.name}” is neither a song nor a video.`)
          if (isMedia) open(file)
        }}
      >
        <Icon name="add" size={18} />
        Open songs or videos
      </FileButton>
      <ErrorLine text={refused} onClear={() => setRefused(null)} />
      {files.length > 0 && (
        <ul className={styles.tracks}>
          {files.map(({ item, isOnChain }) => (
            <TrackRow
              key={item.key}
              item={item}
              line={isOnChain ? 'from this device, and on chain now' : 'from this device'}
              action={
                !isOnChain && (
                  <IconButton label={`Put “${item.name}” on chain`} onClick={() => setToKeep(item)}>
                    <Icon name="chain" size={20} />
                  </IconButton>
                )
              }
              onPlay={() => playItem(item)}
            />
          ))}
        </ul>
      )}
      <h2>Came with the app</h2>
      <ul className={styles.tracks}>
        {TRACKS.map((item, index) => (
          <TrackRow key={item.key} item={item} onPlay={() => playList(TRACKS, index)} />
        ))}
      </ul>
      {toKeep && <KeepOnChain item={toKeep} onKept={noteOnChain} onClose={() => setToKeep(null)} />}
    </>
  )
}
