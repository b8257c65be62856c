// The city as a screen, with the worlds and dialogs that open over it.
import { type ComponentType, useEffect, useMemo, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import type { joinWorldRoom } from '#games/rooms/join-world-room.ts'
import { WorldScreen } from '#games/rooms/world-screen.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { useSteady } from '#ui/use-steady.ts'
import { HeroBadge } from '../avatar/hero-badge.tsx'
import type { OasisHost } from '../data/reader.ts'
import type { OasisBuilding, OasisLayout } from '../layout/layout.ts'
import type { CivicKey } from '../layout/places.ts'
import type { OasisTarget } from '../layout/walking.ts'
import { PanelGround } from '../panel/panel.tsx'
import styles from './city.module.css'
import { CityMap } from './city-map.tsx'
import { CityTools, OpenInVr } from './city-tools.tsx'
import { type CityNow, type CityWorld, openCity } from './city-world.ts'
import { Dawn } from './dawn.tsx'
import { DoorPanel } from './door-panel.tsx'
import { CITY_HINT } from './hint.ts'
import { HouseLabels } from './house-labels.tsx'
import { farNote, type Way, wayIn, wayOpen } from './targets.ts'
import { Ticker, useTicker } from './ticker.tsx'

const Arena = lazyScreen(() => import('../arena/screen/arena.tsx'))
const CivicDialog = lazyScreen(() => import('../civic/civic-dialog.tsx'))
const Inside = lazyScreen(() => import('../halls/screen/inside.tsx'))

const FAR_NOTE_MS = 2_600

export interface CityProps {
  readonly openApp: (id: string) => void
  /** The maze, which opens over the city as another world. */
  readonly Maze: ComponentType<{ onLeave: () => void; avatars?: boolean; together?: boolean; vr?: boolean }>
  readonly together?: boolean
  /** Whether a headset can be used on this page. If not, a button opens the city on another page. */
  readonly vr?: boolean
  readonly join?: typeof joinWorldRoom
}

interface PlannedCity extends CityProps {
  readonly host: OasisHost
  readonly layout: OasisLayout | null
  /** Whether the houses are built. */
  readonly stands: boolean
  readonly onStands: (stands: boolean) => void
}

/**
 * What covers the city: another world, or the inside of one house. Only one can be open at a time,
 * and while it is, the city below is inert and rests. Civic dialogs have their own state and cause
 * neither.
 */
type Over = { world: 'arena' | 'maze' } | { inside: OasisBuilding }

/**
 * Keeps the state that the page shows, while the world from `openCity` keeps the player and the
 * scene. The plan and the view go down to the world through `now`; places, presses and news come
 * back through `links`, and `go` turns a press into an app, a dialog or a world.
 */
export default function City(props: PlannedCity) {
  const { host, layout, stands, onStands, openApp, Maze, together = true, vr = false, join } = props
  const [isAbove, setAbove] = useState(false)
  const [hasMap, setMap] = useState(false)
  const [place, setPlace] = useState('The Genesis')
  const [atHand, setAtHand] = useState<OasisTarget | null>(null)
  const [far, setFar] = useState<OasisTarget | null>(null)
  const [over, setOver] = useState<Over | null>(null)
  const [civic, setCivic] = useState<CivicKey | null>(null)
  const [news, addNews] = useTicker()
  const city = useRef<CityWorld>(null)
  const map = useRef<HTMLCanvasElement>(null)
  const labels = useRef<HTMLFieldSetElement>(null)
  useEffect(() => (far ? later(FAR_NOTE_MS, () => setFar(null)) : undefined), [far])

  const go = (way: Way) => {
    if ('app' in way) openApp(way.app)
    else if ('civic' in way) setCivic(way.civic)
    else setOver(way)
  }
  // The world keeps the functions that `build` hands it, though this component renders again many
  // times. They therefore go through `useSteady` instead of being passed as the closures of one
  // render, in which `isAbove` and `together` would be frozen.
  const links = useSteady({
    onStands,
    onPlace: setPlace,
    onTarget: setAtHand,
    // The copy makes a second press on the same place a new value. React then runs the timer's
    // effect again, so the note stays for 2.6 seconds after the latest press and not after the
    // first.
    onFar: (target: OasisTarget) => setFar({ ...target }),
    onOpen: (target: OasisTarget) => go(wayOpen(target, together)),
    onEnter: (target: OasisTarget) => go(wayIn(target, together)),
    onAd: ({ url, alt }: { url: string | null; alt: string }) =>
      url && announce('quenrix:open', { url, title: alt || 'An ad' }),
    onAbove: setAbove,
    onMapKey: () => setMap((shown) => !shown),
    // Undoes one thing at a time: with the map open up above, the first Escape comes down and the
    // second closes the map.
    onEscape: () => (isAbove ? setAbove(false) : setMap(false)),
    onNews: addNews,
  })
  // Does nothing until `build` has set the ref. `HouseLabels` is memoised and takes this function,
  // so a new one in each render would make it draw its buttons again.
  const goTo = useSteady({ goTo: (target: OasisTarget) => city.current?.goTo(target) }).goTo
  /** Goes to a place that was pressed on the map, and closes the map, which would cover the buttons for that place. */
  const goByMap = (target: OasisTarget) => {
    setMap(false)
    goTo(target)
  }
  /** Closes the arena or the maze, and puts the player in front of its door. */
  const comeBack = () => {
    // The arena needs no house, since it has a door of its own. Otherwise the maze's house is
    // looked up, and in a plan without one the player stays in place. Leaving an `Inside` does not
    // come through here: that closes without moving the player.
    const building = layout?.buildings.find(({ app }) => app.id === 'maze')
    if (layout && over && 'world' in over && over.world === 'arena') goTo({ arena: layout.arena })
    else if (building) goTo({ building })
    setOver(null)
  }
  // Changes identity only with the plan or the view, so a line of news or a note does not hand the
  // world a new state.
  const now = useMemo<CityNow>(() => ({ layout, isAbove }), [layout, isAbove])
  // `atHand` can still hold the last door while something else is in front, so it is masked here.
  // This one value decides on the panel, on `canUse` and on whether the hint may show.
  const door = stands && !isAbove && !over ? atHand : null
  // A plan of 12 buildings with one empty lot gives 11. Without a plan, or with a count of 0, the
  // line falls back to the plain name.
  const standing = layout?.buildings.filter(({ lot }) => !lot).length

  return (
    <PanelGround>
      {(onHeight) => (
        <>
          <div className={`${styles.city} ${isAbove ? styles.above : ''}`} inert={over !== null}>
            <WorldScreen
              // Join the other players only when the city is visible. Before that, the player could be attacked without
              // seeing anybody.
              room={together && stands ? 'oasis' : null}
              vr={vr}
              join={join}
              near={0.1}
              far={1800}
              bodiless={isAbove || !stands}
              canUse={door !== null}
              music="genesis"
              hunts={!join}
              boards={{ title: 'Leaderboards: knockouts, wins, K/D, accuracy, all time' }}
              rests={over !== null}
              onBack={isAbove ? () => setAbove(false) : undefined}
              title={place}
              line={standing ? `${standing} apps stand here · lit as the network writes` : 'The Ravid'}
              hint={stands && !isAbove && !door ? CITY_HINT : undefined}
              state={now}
              build={(kit) => {
                // The ref lets `goTo` reach the world. `map` and `labels` are handed over as refs
                // and not as elements, because the map's canvas comes and goes while the world
                // lives on.
                city.current = openCity(kit, { host, map, labels, ...links })
                return city.current
              }}
              prompt={
                <div className={styles.foot}>
                  <p role="status" className={styles.far} hidden={!far}>
                    {far && farNote(far)}
                  </p>
                  <Ticker lines={news} />
                </div>
              }
              tools={
                stands && (
                  <>
                    {together && <HeroBadge />}
                    <CityTools
                      isAbove={isAbove}
                      hasMap={hasMap}
                      onAbove={() => setAbove(!isAbove)}
                      onMap={() => setMap(!hasMap)}
                    />
                    {!vr && <OpenInVr />}
                  </>
                )
              }
            >
              {layout && <HouseLabels ref={labels} layout={layout} onGo={goTo} />}
              {!stands && <Dawn />}
              {hasMap && layout && <CityMap ref={map} layout={layout} onGo={goByMap} />}
              {door && layout && (
                <DoorPanel
                  target={door}
                  layout={layout}
                  onHeight={onHeight}
                  onOpen={() => links.onOpen(door)}
                  onEnter={() => links.onEnter(door)}
                />
              )}
            </WorldScreen>
          </div>
          {civic && <CivicDialog civic={civic} openApp={openApp} onClose={() => setCivic(null)} />}
          {over && (
            <div className={styles.over}>
              {'inside' in over && (
                <Inside
                  host={host}
                  together={together}
                  join={join}
                  building={over.inside}
                  onLeave={() => setOver(null)}
                  onOpenApp={() => openApp(over.inside.app.id)}
                />
              )}
              {'world' in over && over.world === 'arena' && <Arena join={join} onLeave={comeBack} />}
              {'world' in over && over.world === 'maze' && (
                <Maze onLeave={comeBack} avatars together={together} vr={vr} />
              )}
            </div>
          )}
        </>
      )}
    </PanelGround>
  )
}
