// The screen on which people walk through the halls.
import { useMemo, useRef, useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { WorldKey } from '#games/rooms/frame/world-key.tsx'
import type { joinWorldRoom } from '#games/rooms/join-world-room.ts'
import { worldRoomName } from '#games/rooms/room-name.ts'
import { WorldScreen } from '#games/rooms/world-screen.tsx'
import type { Read } from '#ui/use-read.ts'
import { WorkCard } from '../card/work-card.tsx'
import { Dusk } from '../dusk.tsx'
import type { HallsItem } from '../exhibits/exhibit.ts'
import { ExhibitRing } from '../exhibits/ring.ts'
import type { HallsHost } from '../exhibits/source.ts'
import { hallsHint } from '../hint.ts'
import styles from './halls-screen.module.css'
import { type HallsNow, type HallsWorld, openHalls } from './halls-world.ts'

/**
 * Used when no seed is given, and also when the seed field is sent blank.
 */
const SEED = 'quenrix'
/**
 * Limits only what can be typed into the field. A seed that comes in through the props is not
 * shortened.
 */
const SEED_LENGTH = 64

export interface HallsScreenProps {
  /** The first seed; it can be changed on the screen. */
  readonly seed?: string
  /** Whether this page itself can show the halls in a headset. */
  readonly vr?: boolean
  readonly onLeave?: () => void
  readonly toOasis?: () => void
  /**
   * True if left out. With false the room stays null, so the player walks without joining others.
   */
  readonly together?: boolean
  /**
   * Handed on to `WorldScreen`. Giving one also switches `hunts` off.
   */
  readonly join?: typeof joinWorldRoom
}

interface FurnishedHalls extends HallsScreenProps {
  readonly host: HallsHost
  readonly works: Read<HallsItem[]>
  /** The lines that the janitor may say. */
  readonly lines: readonly string[]
  /** Whether the halls are ready to be shown. */
  readonly stands: boolean
  /**
   * The world calls this with false when it starts to build halls and with true when they are
   * ready. This screen keeps no copy, so the owner must pass the value back as `stands`; until
   * then the dusk covers the view and no room is joined.
   */
  readonly onStands: (stands: boolean) => void
}

/**
 * Holds what the page shows around the world, while the world itself lives outside React. Data
 * goes in through `now`, which `WorldScreen` takes as its state, and comes back through the
 * setters that `build` puts into the links.
 */
export default function HallsScreen(props: FurnishedHalls) {
  const { host, works, lines, stands, onStands, vr = false, onLeave, toOasis, together = true, join } = props
  const [seed, setSeed] = useState(props.seed ?? SEED)
  const [place, setPlace] = useState('The way in')
  const [item, setItem] = useState<HallsItem | null>(null)
  // Replaced by a new set on each report, never changed in place, because the memo below only
  // notices a different object. It is kept when the seed changes, so a reported work stays away in
  // the next halls too.
  const [reported, setReported] = useState<ReadonlySet<string>>(new Set())
  const [hasMap, setMap] = useState(false)
  const [isJanitorNear, setJanitorNear] = useState(false)
  const map = useRef<HTMLCanvasElement>(null)
  // Filled by `build`, so that the janitor's button can reach the world. It is null before that,
  // hence the optional call.
  const world = useRef<HallsWorld>(null)

  // Keeps the same object and ring until the seed, works, reports or lines change. Without the
  // memo, every new place name or press of the map key would make another ring. `lines` is
  // compared by identity, so an owner that passes a new array on each render undoes this.
  const now = useMemo<HallsNow>(() => {
    // Without data there is no ring at all, which differs from a ring with no works. If one of 12
    // works is reported, the next ring is made from 11.
    const hanging = works.data?.filter(({ id }) => !reported.has(id))
    return { seed, reported, lines, ring: hanging ? new ExhibitRing(hanging) : null }
  }, [seed, works.data, reported, lines])
  // Changes the halls: " abc " becomes "abc", and only spaces become the default seed. The world
  // compares the seed with its present one, so sending the same seed again builds nothing.
  const go = (wanted: string) => {
    setSeed(wanted.trim() || SEED)
    // The open card belongs to a work picked in the old halls, so it closes with them.
    setItem(null)
  }
  // The seed is free text, so it is encoded: "a&b" becomes "a%26b" and stays one value in the
  // link. Nothing happens if the host has no `open`.
  const openInVr = () => host.open?.({ id: 'vr', link: `${host.vrPage}?seed=${encodeURIComponent(seed)}` })

  return (
    <WorldScreen
      // Join the other players only when the halls are visible. Before that, the player could be attacked without
      // seeing anybody.
      room={together && stands ? worldRoomName('halls', seed) : null}
      vr={vr}
      join={join}
      fov={72}
      far={90}
      music="monument"
      people={{ shade: 0xb4accb }}
      hunts={!join}
      bodiless={!stands}
      title={place}
      line={worksLine(works.state, now.ring?.size ?? 0)}
      hint={stands ? hallsHint(together) : undefined}
      state={now}
      build={(kit) => {
        // The world keeps this function for as long as it lives, so it must flip the latest state.
        // Reading `hasMap` here would use the value from the render in which the world was built.
        const onMapKey = () => setMap((shown) => !shown)
        const links = { host, map, onMapKey, onPlace: setPlace, onPick: setItem, onJanitor: setJanitorNear, onStands }
        world.current = openHalls(kit, links)
        return world.current
      }}
      prompt={
        works.state === 'failed' ? (
          <WorldKey onClick={works.again}>Try again</WorldKey>
        ) : (
          isJanitorNear &&
          !vr && (
            <WorldKey sign="say" title="Or press G, or click him" onClick={() => world.current?.talkToJanitor()}>
              Talk to the janitor
            </WorldKey>
          )
        )
      }
      tools={
        <>
          <SeedField seed={seed} onGo={go} />
          {!vr && host.vrPage && (
            <WorldKey rare title="Open the halls in a browser, where a headset can walk them" onClick={openInVr}>
              Open in VR
            </WorldKey>
          )}
          <WorldKey
            sign="map"
            pressed={hasMap}
            title="Rur idezo around you, from above (M)"
            onClick={() => setMap(!hasMap)}
          >
            Map
          </WorldKey>
          {toOasis && (
            <WorldKey sign="city" title="Out to the Ravid, the city of every app" onClick={toOasis}>
              Ravid
            </WorldKey>
          )}
          {onLeave && <WorldKey sign="close" aria-label="Leave the halls" onClick={onLeave} />}
        </>
      }
    >
      {!stands && <Dusk />}
      {hasMap && (
        <canvas
          ref={map}
          width={440}
          height={440}
          role="img"
          aria-label="Rur idezo around you, from above"
          className={styles.map}
        />
      )}
      {item && (
        <WorkCard
          key={item.id}
          item={item}
          host={host}
          onReported={() => setReported(new Set([...reported, item.id]))}
          onClose={() => setItem(null)}
        />
      )}
    </WorldScreen>
  )
}

/**
 * "empty" and "there" both reach the count, so no works gives "0 works hang here". The caller also
 * passes 0 while there is no ring, but the loading and failed texts come first.
 */
function worksLine(state: 'loading' | 'failed' | 'empty' | 'there', count: number): string {
  if (state === 'loading') return 'Hanging the work…'
  if (state === 'failed') return 'Rur idezo are empty: the network did not answer.'
  return count === 1 ? '1 work hangs here' : `${groupDigits(count)} works hang here`
}

/**
 * Keeps the typed text apart from the seed in use, so that halls are built when the form is sent
 * and not at every letter.
 */
function SeedField({ seed, onGo }: { seed: string; onGo: (seed: string) => void }) {
  const [typed, setTyped] = useState(seed)
  const box = useRef<HTMLInputElement>(null)
  return (
    <form
      data-rare
      className={styles.seed}
      onSubmit={(event) => {
        // Otherwise the browser would send the form itself and load the page anew, which ends the
        // walk.
        event.preventDefault()
        // Gives the keyboard back to the game, so that keys make the player walk again.
        box.current?.blur()
        // Passes the text on as typed; `go` trims it and fills in the default.
        onGo(typed)
      }}
    >
      <input
        ref={box}
        aria-label="The seed: the same seed is always the same halls"
        placeholder="seed"
        maxLength={SEED_LENGTH}
        enterKeyHint="go"
        autoComplete="off"
        spellCheck={false}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      <WorldKey type="submit" disabled={typed.trim() === seed}>
        Go
      </WorldKey>
    </form>
  )
}
