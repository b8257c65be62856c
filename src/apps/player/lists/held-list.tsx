import { useEffect, useState } from 'react'
import { listen } from '#common/events.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { fetchMissingMediaMeta, mediaHeld } from '#pieces/media/media-items.ts'
import { Button } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { PlayIcon } from '#ui/icons/control-icons.tsx'
import { playList } from '#ui/player/player.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './lists.module.css'
import { TrackRow } from './track-row.tsx'

/** The songs and videos that the wallets hold. */
export function HeldList() {
  const [changes, setChanges] = useState(0)
  const read = useRead('held', () => window.quenrix.wallet.state(), {
    version: changes,
    isEmpty: (state) => mediaHeld(state).length === 0,
  })
  useEffect(() => listen('quenrix:wallet-changed', () => setChanges((last) => last + 1)), [])
  const { data } = read
  useLabels(data)
  return (
    <ReadView
      read={read}
      shape="rows"
      empty={
        <Empty
          title="No songs or videos yet"
          text="Open one from this device and put it on chain: it plays here from then on."
        />
      }
    >
      {(state) => {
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

/** Draws the list again whenever more is known of the pieces. */
function useLabels(state: WalletState | undefined): void {
  const [, setNews] = useState(0)
  useEffect(() => {
    let isWanted = true
    void fetchMissingMediaMeta(state, () => isWanted && setNews((last) => last + 1))
    return () => {
      isWanted = false
    }
  }, [state])
}
