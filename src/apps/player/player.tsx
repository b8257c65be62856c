/*
 * Draws the player window: the picture of what is playing, three lists behind tabs, and the deck
 * with the controls. The window itself holds just two choices, the open tab and whether the volume
 * shows. What is playing comes from `usePlayer`, which the small parts at the end call for
 * themselves.
 */
import { useState } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { VolumeIcon } from '#ui/icons/control-icons.tsx'
import { StageArt } from '#ui/player/stage-art.tsx'
import { usePlayer } from '#ui/player/use-player.ts'
import { Deck } from './deck.tsx'
import { DeviceList } from './lists/device-list.tsx'
import { HeldList } from './lists/held-list.tsx'
import { NextList } from './lists/next-list.tsx'
import styles from './player.module.css'
import { VideoStage } from './video-stage.tsx'

/**
 * The keys are also the values of the tabs, so a new list needs an entry here and a label under
 * the same key in `options`.
 */
const LISTS = { next: NextList, held: HeldList, device: DeviceList } as const

/** The songs and videos of the wallets, of this device, and those that came with the app. */
export default function Player() {
  const [tab, setTab] = useState<keyof typeof LISTS>('next')
  const [showsVolume, setShowsVolume] = useState(false)
  // The capital letter makes JSX take it as a component. Another tab means another component, so
  // React drops the state inside the list that was open.
  const List = LISTS[tab]
  return (
    <>
      <AppTop
        title="Player"
        tools={
          <IconButton label="Volume" aria-expanded={showsVolume} onClick={() => setShowsVolume(!showsVolume)}>
            <Loudness />
          </IconButton>
        }
      />
      <div className={styles.player}>
        <div className={styles.view}>
          <Stage />
          <section className={styles.lists} aria-label="What to play">
            <Tabs
              label="What to play"
              options={{ next: <NextName />, held: 'On chain', device: 'This device' }}
              value={tab}
              onChange={setTab}
            />
            <List />
          </section>
        </div>
        <Deck showsVolume={showsVolume} />
      </div>
    </>
  )
}

// The player's state changes several times a second. Each part below reads it on its own, so that the rest is not drawn
// again.

function Stage() {
  const { queue, at } = usePlayer()
  // With an empty queue there is no item at `at`, and the still art is drawn.
  return queue[at]?.kind === 'video' ? <VideoStage /> : <StageArt />
}

function NextName() {
  const { queue, at } = usePlayer()
  // With five items and `at` 1, three are waiting. At the last item it is 0, and in an empty queue
  // below 0; both hide the number.
  const waiting = queue.length - at - 1
  return <>Next {waiting > 0 && <small>{waiting}</small>}</>
}

function Loudness() {
  const { volume } = usePlayer()
  // Silence gives level 0, a volume of 0.3 gives 1, and 0.5 already gives 2.
  return <VolumeIcon size={20} level={volume === 0 ? 0 : volume < 0.5 ? 1 : 2} />
}
