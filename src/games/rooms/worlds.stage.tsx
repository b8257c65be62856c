// Three very different worlds with the same frame: a town with other people, a maze in that town (E opens it, V shows
// it from above), and an empty street where dragging turns the view. For tests, `window.seen` lists what has happened
// in each world.
import { useState } from 'react'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { joinStagePeople } from '../people/people.testing.ts'
import { openAir } from '../world3d/open-air.ts'
import { playHeadset } from '../world3d/play-headset.testing.ts'
import type { View3d } from '../world3d/view.ts'
import { raiseWalls, type Wall } from '../world3d/walls.ts'
import type { Kit, World } from './frame/world.ts'
import { WorldKey } from './frame/world-key.tsx'
import { WorldScreen } from './world-screen.tsx'

fakeFacade()
/**
 * The name alone counts, so `?vr=0` turns it on too. It is read once, while the module loads and
 * before anything is rendered, so another choice needs a reload.
 */
const vr = new URLSearchParams(location.search).has('vr')
if (vr) playHeadset()

/**
 * `built`, `frames` and `picked` only count up, while `joined` goes down again on each close and
 * so tells how many connections are open now.
 */
interface Deeds {
  built: number
  frames: number
  joined: number
  picked: number
  x: number
  z: number
  yaw: number
}
const seen: Record<string, Deeds> = {}
Object.assign(window, { seen })
/**
 * Makes the record on first use and hands out the same object from then on. Counts therefore carry
 * on when a world is built again, and a reader of `window.seen` sees live numbers.
 */
const deedsOf = (world: string): Deeds => {
  seen[world] ??= { built: 0, frames: 0, joined: 0, picked: 0, x: 0, z: 0, yaw: 0 }
  return seen[world]
}

/** Adds open ground with walls on it to the scene, for houses or for hedges. */
function stand({ scene }: View3d, houses: readonly Wall[], high: number, colors: readonly [string, string, string]) {
  // All three are plain strings, so the compiler would not notice a swapped order: sky, ground,
  // walls.
  const [sky, ground, color] = colors
  const walls = raiseWalls(houses, { high, color })
  openAir(scene, { sky, ground })
  scene.add(walls.model)
  return walls
}

/**
 * Four rows of four houses, each 8 by 8, at steps of 14. The columns start at x = -25, -11, 3 and
 * 17, which leaves a street from -3 to 3 around the starting x of 0. The nearest row ends at z =
 * 8, so a start at z = 12 is clear of the walls.
 */
const HOUSES: readonly Wall[] = Array.from({ length: 16 }, (_, at): Wall => {
  const x = ((at % 4) - 2) * 14 + 3
  const z = (Math.floor(at / 4) - 3) * 14
  return [x, z, x + 8, z + 8]
})
/**
 * Since 7 and 8 share no factor, eight hedges in a row get eight different columns, from x = -20
 * to 15, while z steps back by 5 after every fifth. Odd ones run along x, even ones along z:
 * number 1 is [15, 0, 20, 0.6].
 */
const HEDGES: readonly Wall[] = Array.from({ length: 40 }, (_, at): Wall => {
  const x = ((at * 7) % 8) * 5 - 20
  const z = Math.floor(at / 5) * -5
  return at % 2 ? [x, z, x + 5, z + 0.6] : [x, z, x + 0.6, z + 5]
})

/** A world that moves the player by its own rules, and can show a map instead of the scene. */
function buildMaze({ root, view, controls }: Kit, onLeave: () => void): World {
  const deeds = deedsOf('maze')
  deeds.built++
  const { move } = stand(view, HEDGES, 4, ['#1a2a1e', '#2c4030', '#6f9a5c'])
  const map = document.createElement('canvas')
  Object.assign(map.style, { position: 'absolute', inset: '0', pointerEvents: 'none' })
  map.hidden = true
  root.append(map)
  // Just outside the hedges, which reach no further than z = 5. `frame` writes each new place into
  // this same object.
  const at = { x: 0, z: 6 }
  const player = controls({
    keys: {
      v() {
        // The map is hidden exactly when the scene is drawn, so one key press swaps the two.
        view.drawn = !view.drawn
        map.hidden = view.drawn
      },
      q: onLeave,
    },
  })
  return {
    frame(dt) {
      const { ahead } = player.wish(dt)
      const { yaw, pitch } = player.look
      // Only the wish to go ahead is used, so there are no side steps. A full wish for 0.016
      // seconds gives 0.2 units; at yaw 0 they go towards negative z, into the maze.
      const far = 12.5 * ahead * dt
      Object.assign(at, move(at.x, at.z, -Math.sin(yaw) * far, -Math.cos(yaw) * far))
      view.rig.position.set(at.x, 1.7, at.z)
      view.camera.rotation.set(pitch, yaw, 0)
      Object.assign(deeds, at, { yaw, frames: deeds.frames + 1 })
      // The walking above comes first, so the player can still move while the map is shown.
      if (view.drawn) return
      const pen = map.getContext('2d')
      pen?.clearRect(0, 0, map.width, map.height)
      // Four pixels stand for one unit, and x = 0 is at pixel 150, half the default width of a
      // canvas. The player's square starts 2 pixels earlier so that its middle marks the place.
      for (const [x, z, x1, z1] of HEDGES) pen?.fillRect(150 + x * 4, 140 + z * 4, (x1 - x) * 4, (z1 - z) * 4)
      pen?.fillRect(148 + at.x * 4, 138 + at.z * 4, 4, 4)
    },
    // The canvas was added to `root` here, so it has to be taken away here, or each visit would
    // leave another one.
    end: () => map.remove(),
  }
}

/**
 * The town's screen stays mounted under the maze and is only told to rest. Putting the page away
 * hides both with `display: none` and unmounts neither.
 */
export function Town() {
  const [inside, setInside] = useState(false)
  const [isAway, setAway] = useState(false)
  const build = (kit: Kit): World => {
    const deeds = deedsOf('town')
    deeds.built++
    const walls = stand(kit.view, HOUSES, 7, ['#8d7ab8', '#b79a80', '#c9a48c'])
    const player = kit.walk({
      start: { x: 0, z: 12 },
      speed: 4.2,
      ...walls,
      keys: { e: () => setInside(true) },
    })
    return {
      frame(dt, time) {
        player.step(dt, time)
        Object.assign(deeds, player.at, { frames: deeds.frames + 1 })
      },
    }
  }
  // Wraps the real join to count open connections. `close` has to come after the spread, or the
  // original would replace it and the count would never fall.
  const join: typeof joinStagePeople = (...asked) => {
    const joined = joinStagePeople(...asked)
    deedsOf('town').joined++
    return {
      ...joined,
      close() {
        deedsOf('town').joined--
        joined.close()
      },
    }
  }
  return (
    <>
      <div hidden={isAway} style={{ position: 'fixed', inset: 0, ...(isAway && { display: 'none' }) }}>
        <WorldScreen
          room="oasis"
          join={join}
          build={build}
          hunts
          rests={inside}
          title="The town"
          line="16 houses stand here"
          tools={
            <WorldKey title="E" onClick={() => setInside(true)}>
              To the maze
            </WorldKey>
          }
          hint={{
            keys: 'W A S D to walk, W twice to run · Space to jump, Shift to crouch · E for the maze',
            touch: 'The left side walks (all the way runs), the right side looks',
          }}
        />
        {inside && (
          <div style={{ position: 'absolute', inset: 0, zIndex: 9 }}>
            <WorldScreen
              title="The maze"
              line="V shows it from above, Q leaves"
              tools={<WorldKey onClick={() => setInside(false)}>Back to the town</WorldKey>}
              build={(kit) => buildMaze(kit, () => setInside(false))}
            />
          </div>
        )}
      </div>
      <button
        type="button"
        style={{ position: 'fixed', right: 0, bottom: 0, zIndex: 99 }}
        onClick={() => setAway(!isAway)}
      >
        {isAway ? 'Show' : 'Put away'}
      </button>
    </>
  )
}

export const Street = () => (
  <WorldScreen
    title="A street"
    line="Nobody is here"
    vr={vr}
    build={({ view, walk }) => {
      const deeds = deedsOf('street')
      deeds.built++
      const { model, move } = stand(view, HOUSES, 9, ['#a9c8e4', '#5a5f4a', '#9aa3ad'])
      const player = walk({
        start: { x: 0, z: 12 },
        speed: 4.2,
        lift: 0.14,
        move,
        takesMouse: false,
        pick(point) {
          // A press counts only if it meets the walls' model, but it is reported as handled either
          // way.
          if (view.pick(point, [model], 400)) deeds.picked++
          return true
        },
      })
      return {
        frame(dt, time) {
          player.step(dt, time)
          Object.assign(deeds, player.at, { frames: deeds.frames + 1 })
        },
      }
    }}
  />
)
