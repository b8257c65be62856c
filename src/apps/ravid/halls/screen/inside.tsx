// The inside of an app's house. Its halls show what the network has about the app.
import { useMemo, useState } from 'react'
import { plainErrorText } from '#common/errors.ts'
import { WorldKey } from '#games/rooms/frame/world-key.tsx'
import type { joinWorldRoom } from '#games/rooms/join-world-room.ts'
import { worldRoomName } from '#games/rooms/room-name.ts'
import { WorldScreen } from '#games/rooms/world-screen.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useSteady } from '#ui/use-steady.ts'
import type { OasisHost } from '../../data/reader.ts'
import type { OasisBuilding } from '../../layout/layout.ts'
import { PanelGround } from '../../panel/panel.tsx'
import type { HallPlace, HallSlot, InsideHall } from '../hall.ts'
import { insideStart } from '../starts.ts'
import { hallOf, placeOf, placeWords, type Trail, trailWords } from '../trail.ts'
import type { HallTarget } from '../walking.ts'
import { HallCard } from './hall-card.tsx'
import { type HallsNow, openHallsOf } from './halls-world.ts'
import styles from './inside.module.css'
import { useLevels } from './use-levels.ts'

/**
 * Both texts are shown only while a hall is there and nothing is faced or opened. The parts are
 * joined with a space, so no part should begin or end with one.
 */
const HINT = {
  keys: [
    'W A S D to walk, W twice to run · Space to jump, Shift to crouch · walk through a doorway, or click it · click a frame close by to',
    'see it · click anywhere else to take the mouse, then look around and click to punch or fire at the crosshair (Esc gives the mouse',
    'back; hands up, you fight whoever has theirs up) · 1 to 9 or the wheel for another weapon, H to put them away · F to emote · T to',
    'say something, hold V to talk · N for music · Directory lists the hall',
  ].join(' '),
  touch: [
    'The left side walks (all the way runs), the right side looks · tap a doorway or a frame close by, anywhere else to punch or fire at',
    'the crosshair',
  ].join(' '),
}

interface InsideProps {
  readonly building: OasisBuilding
  readonly host: OasisHost
  readonly together: boolean
  /**
   * When this is left out, `WorldScreen` is told that it `hunts`.
   */
  readonly join: typeof joinWorldRoom | undefined
  readonly onLeave: () => void
  readonly onOpenApp: () => void
}

/**
 * The trail decides what is shown: its last place names the level to read, and that level becomes
 * the hall that the world draws. The world reports presses, the faced target and hung pictures
 * through `links`. A press changes the trail or opens a card, and the result goes back to the
 * world as `now`.
 */
export default function Inside({ building, host, together, join, onLeave, onOpenApp }: InsideProps) {
  const { app, hue } = building
  // Made once per mount. For a lobby, `insideStart` returns a new object on each call, and a new
  // object here would make the memo below build the hall again on each render.
  const [start] = useState(() => insideStart(app.id))
  const [trail, setTrail] = useState<Trail>([{ at: start.at, page: 1 }])
  // Set only on going back, so that `hallSpawn` can put the player in front of the door that they
  // had taken. After going forward it is null, and the player starts at the entrance.
  const [cameFrom, setCameFrom] = useState<HallPlace | null>(null)
  const [facing, setFacing] = useState<HallTarget | null>(null)
  const [opened, setOpened] = useState<HallSlot | null>(null)
  const [hasDirectory, setDirectory] = useState(false)
  // The keys are the slot objects themselves, so a lookup works only with the same objects that
  // the world reported.
  const [pictures, setPictures] = useState<ReadonlyMap<HallSlot, string>>(new Map())
  const place = placeOf(trail)
  const { levels, error } = useLevels(place.at, host)
  // The hall must stay the same object while nothing about it changes. The world compares it by
  // identity and, for a new one, builds the scene again and moves the player.
  const hall = useMemo(() => hallOf(trail, levels, app.name, start), [trail, levels, app.name, start])
  const now = useMemo<HallsNow>(() => ({ hall, cameFrom, isOpened: opened !== null }), [hall, cameFrom, opened])
  const isFirst = trail.length === 1

  const close = () => {
    setOpened(null)
    setDirectory(false)
  }
  // `facing` has to be cleared here because the world resets its own copy in a new hall without
  // reporting it. The old target would otherwise keep its card until the player faces something
  // else.
  const move = (to: Trail, from: HallPlace | null) => {
    close()
    setFacing(null)
    setPictures(new Map())
    setCameFrom(from)
    setTrail(to)
  }
  // Drops the last place but keeps the first, so the trail is never empty. From a, b, c, `rest` is
  // b, c and the new trail is a, b, while c becomes `cameFrom`.
  const goBack = () => {
    const [first, ...rest] = trail
    if (isFirst) onLeave()
    else move([first, ...rest.slice(0, -1)], place)
  }
  const goTo = (to: HallPlace) => move([...trail, to], null)
  const act = (target: HallTarget) => {
    // Ignore presses while the next hall is being read.
    if (!hall) return
    if (target.back) goBack()
    else if (target.app) {
      close()
      onOpenApp()
    } else if (target.slot.to) goTo(target.slot.to)
    else {
      // `close` also clears `opened`, so it must run before the new slot is set: the last value
      // wins.
      close()
      setOpened(target.slot)
    }
  }
  const links = useSteady({
    onAct: act,
    onFacing: setFacing,
    onClose: close,
    // Several pictures can arrive before the next render. Each update copies the latest map, so
    // none is lost, and the new map makes React render again.
    onPicture: (slot: HallSlot, address: string) => setPictures((old) => new Map(old).set(slot, address)),
  })
  // An opened card takes precedence over what the player faces, so turning round doesn't replace
  // it.
  const target: HallTarget | null = opened ? { slot: opened } : facing
  const name = levels[place.at]?.title ?? (isFirst ? app.name : 'the next hall')

  return (
    <PanelGround>
      {(onHeight) => (
        <WorldScreen
          // Join the other players only when the hall is visible. Before that, the player could be attacked without
          // seeing anybody.
          room={together && hall ? worldRoomName('in', app.id, place.at, String(place.page)) : null}
          join={join}
          fov={72}
          far={400}
          music="descent"
          canUse={facing !== null}
          onBack={opened ? close : goBack}
          hunts={!join}
          title={trailWords(app.name, trail, levels)}
          line={hall && placeWords(trail, hall)}
          hint={hall && !target ? HINT : undefined}
          state={now}
          build={(kit) => openHallsOf(kit, { host, hue, ...links })}
          tools={
            <>
              <WorldKey pressed={hasDirectory} disabled={!hall} onClick={() => setDirectory(true)}>
                Directory
              </WorldKey>
              <WorldKey onClick={onLeave}>Out to the city</WorldKey>
            </>
          }
        >
          {!hall && !error && (
            <p className={styles.waits}>
              <Spinner label={`Opening ${name}…`} size={20} />
            </p>
          )}
          {!hall && error && (
            <div role="alert" className={styles.waits}>
              <p>{plainErrorText(error)}</p>
              <Button onClick={goBack}>{isFirst ? 'Out to the city' : 'Go back'}</Button>
            </div>
          )}
          {hall && target && (
            <HallCard
              target={target}
              hall={hall}
              building={building}
              isFirst={isFirst}
              onOpenApp={onOpenApp}
              onHeight={onHeight}
              picture={target.slot && pictures.get(target.slot)}
              onGo={goTo}
              onBack={goBack}
              onClose={close}
            />
          )}
          {hall && hasDirectory && <Directory hall={hall} onAct={act} onClose={() => setDirectory(false)} />}
        </WorldScreen>
      )}
    </PanelGround>
  )
}

interface DirectoryProps {
  readonly hall: InsideHall
  readonly onAct: (target: HallTarget) => void
  readonly onClose: () => void
}

/**
 * Rows go through the same `onAct` as presses in the hall. An arrow to the right marks a slot that
 * leads to another hall; the other slots open a card.
 */
const Directory = ({ hall, onAct, onClose }: DirectoryProps) => (
  <Sheet title={`In ${hall.title}`} onClose={onClose}>
    <Rows label={`In ${hall.title}`}>
      {hall.ahead && <Row title={hall.ahead} onPress={() => onAct({ app: true })} />}
      {hall.slots.map((slot) => (
        <Row
          key={slot.i}
          title={slot.to ? `→ ${slot.label}` : slot.label}
          line={slot.note}
          onPress={() => onAct({ slot })}
        />
      ))}
      <Row title={`← ${hall.back}`} onPress={() => onAct({ back: true })} />
    </Rows>
  </Sheet>
)
