/*
 * Lists the media that the wallets hold and plays it from any row. `ReadView` receives the read
 * along with what to show when there is nothing, and calls the function below with the state to
 * draw the list.
 */
import { groupDigits } from '#common/texts/numbers.ts'
import { mediaHeld } from '#pieces/media/media-items.ts'
import { useHeldMedia } from '#pieces/media/use-held-media.ts'
import { Button } from '#ui/controls/button.tsx'
import { PlayIcon } from '#ui/icons/control-icons.tsx'
import { playList } from '#ui/player/player.ts'
import { ReadView } from '#ui/read-view.tsx'
import { NoPieces } from '#ui/reading/no-pieces.tsx'
import styles from './lists.module.css'
import { TrackRow } from './track-row.tsx'

/** The songs and videos that the wallets hold. */
export function HeldList() {
  // `read.data` can still be missing while `empty` is built, hence the check there.
  const read = useHeldMedia()
  return (
    <ReadView
      read={read}
      shape="rows"
      empty={
        read.data && (
          <NoPieces
            wallet={read.data}
            title="No songs or videos yet"
            text="Open one from this device and put it on chain: it plays here from then on."
          />
        )
      }
    >
      {(state) => {
        // The rows and `playList` use this same array, so a row's index is also its place in the
        // queue: the third row starts at 2. A missing artist is dropped from the line together
        // with its dot.
        const held = mediaHeld(state)
        return (
          <>
            <Button icon={<PlayIcon size={18} />} onClick={() => playList(held)}>
              Play all {groupDigits(held.length)}
            </Button>
            <ul className={styles.tracks}>
              {held.map((item, index) => (
                <TrackRow
                  key={item.key}
                  item={item}
                  line={[item.by, item.coming ? 'on its way' : item.wallet].filter(Boolean).join(' · ')}
                  onPlay={() => playList(held, index)}
                />
              ))}
            </ul>
          </>
        )
      }}
    </ReadView>
  )
}
