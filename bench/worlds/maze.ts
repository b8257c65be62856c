// The Maze on a processor slowed down four times: how long its layout holds the page, and what is drawn and built from
// two hundred places, with all doors open and everybody there awake and shot at.
import type { Browser, Page } from 'playwright-core'
import { calmest, calmestOfEach, type Figure } from '../measure.ts'
import { loadParts, withStageOpen } from '../page/with-stage-open.ts'

/**
 * The rate given to the browser's CPU throttling, so 4 makes scripts in the page take about four
 * times as long.
 */
const SLOWED_DOWN = 4
/**
 * The page can't see these constants, since functions given to `evaluate` run in the browser. They
 * are passed as arguments instead.
 */
const DISTRICTS = 2_401
const PLACES = 200
const ROOMS_ABOVE = 6

type Parts = typeof import('../../src/apps/maze/above/view.ts') &
  typeof import('../../src/apps/maze/foes/foes.ts') &
  typeof import('../../src/apps/maze/layout/build.ts') &
  typeof import('../../src/apps/maze/layout/layout.testing.ts') &
  typeof import('../../src/apps/maze/scene/marks.ts') &
  typeof import('../../src/apps/maze/scene/maze-scene.ts') &
  typeof import('../../src/apps/maze/shots/shots.ts') &
  typeof import('../../src/apps/maze/world.testing.ts') &
  typeof import('../../src/common/clock.ts') &
  typeof import('../../src/games/pixels/sheets.ts') &
  typeof import('../../src/games/arms/weapons.ts') &
  typeof import('../../src/games/world3d/view.ts')

/**
 * `Parts` is only a type, and each cast of `window` to it goes unchecked. A module that is named
 * there but not loaded from this list would fail only when the page runs.
 */
const MODULES = [
  'apps/maze/above/view',
  'apps/maze/foes/foes',
  'apps/maze/layout/build',
  'apps/maze/layout/layout.testing',
  'apps/maze/scene/marks',
  'apps/maze/scene/maze-scene',
  'apps/maze/shots/shots',
  'apps/maze/world.testing',
  'games/pixels/sheets',
  'common/clock',
  'games/arms/weapons',
  'games/world3d/view',
].map((file) => `/src/${file}.ts`)

/** The longest time in which the page could draw nothing, while the whole maze was laid out. */
const holdOfLayout = (page: Page): Promise<number> =>
  page.evaluate(async (count) => {
    const { parts } = window as unknown as { parts: Parts }
    const districts = parts.someDistricts(count)
    let longest = 0
    let last = performance.now()
    const building = parts.buildMaze(districts)
    const breathe = parts.breather()
    // Each `next` does one piece of the layout. When `breathe` returns something to wait for, the
    // stretch since the last rest ends and is compared with the longest. The clock starts anew
    // after the wait, so resting itself doesn't count.
    while (!building.next().done) {
      const rest = breathe()
      if (!rest) continue
      longest = Math.max(longest, performance.now() - last)
      await rest
      last = performance.now()
    }
    // No rest follows the last pieces, so their stretch is compared here.
    return Math.max(longest, performance.now() - last)
  }, DISTRICTS)

/**
 * `built` gets twelve entries for each place and `frames` gets one, so 50 places give 600 and 50.
 */
interface Tour {
  /** The most draw calls from any place; 0 when nothing is drawn. */
  calls: number
  /** Each frame in which a new place came into sight. */
  built: number[]
  /** The mean frame of each place where all is in sight already. */
  frames: number[]
}

/** Stands in some of the rooms and looks about. */
const tour = (page: Page, places: number, draws: boolean): Promise<Tour> =>
  page.evaluate(
    async ([count, places, draws]) => {
      const { parts } = window as unknown as { parts: Parts }
      const maze = parts.mazeOf(parts.someDistricts(count))
      const world = parts.testWorld(maze)
      world.inSight.clear()
      // Opens all doors before the scene is made.
      for (const key of maze.doors.keys()) world.ground.openings.set(key, 1)
      const root = document.createElement('div')
      Object.assign(root.style, { position: 'fixed', inset: '0' })
      document.body.append(root)
      const view = parts.openView(root, () => {}, { fov: 72, near: 0.1, far: 400 })
      if (!view) throw new Error('Nothing can be drawn here.')
      view.rest(true)
      const scene = new parts.MazeScene(view, world, world.ground)
      const { billboards } = scene
      world.show = (name, x, y, z, tall, light, isMirrored, red, fade) =>
        billboards.show(name, x, y, z, tall, light, isMirrored, 0, 0, red, fade)
      Object.assign(world, { scene: view.scene, chance: Math.random })
      const foes = new parts.Foes(world)
      const shots = new parts.Shots(world)
      const pieces = [shots, foes, new parts.Marks(world)]
      const shotgun = parts.weaponById('shotgun')
      let frames = 0
      // One frame of the fight, without the drawing by the graphics card, so what it returns is
      // script time only. The shotgun fires in each sixth frame, counted through the whole tour:
      // that is four shots in the 24 frames of a place.
      const step = () => {
        const began = performance.now()
        scene.step(1 / 60)
        if (frames++ % 6 === 0) shots.fire(shotgun)
        for (const piece of pieces) piece.step(1 / 60)
        scene.send()
        return performance.now() - began
      }
      const seen: Tour = { calls: 0, built: [], frames: [] }
      const rooms = [...maze.rooms.values()]
      // The first builds what all others share.
      step()
      for (let at = 0; at < places; at++) {
        // Spreads the places evenly over the list of rooms: with 1,000 rooms and 50 places it
        // takes every twentieth.
        const room = rooms[Math.floor((at * rooms.length) / places)]
        if (!room) continue
        // Grid square 200 lies at zero and a square is 10 wide, so an `ox` of 203 gives an `x` of
        // 30.
        Object.assign(world.player, { x: (room.ox - 200) * 10, z: (room.oy - 200) * 10 })
        scene.jump()
        foes.restart()
        // These twelve are kept one by one, since a mean would hide the single slow frame in which
        // something new is built.
        for (let frame = 0; frame < 12; frame++) seen.built.push(step())
        foes.taunt()
        let spent = 0
        for (let frame = 0; frame < 12; frame++) spent += step()
        seen.frames.push(spent / 12)
        view.rig.position.set(world.player.x, 4.2, world.player.z)
        // Looks in four directions, a quarter turn apart. This happens after the timed steps, so
        // drawing doesn't add to them.
        for (let turn = 0; draws && turn < 4; turn++) {
          view.camera.rotation.set(0, (turn * Math.PI) / 2, 0)
          view.renderer.render(view.scene, view.camera)
          seen.calls = Math.max(seen.calls, view.renderer.info.render.calls)
        }
        // Lets the page do other work after every twentieth place, between timed steps.
        if (at % 20 === 0) await new Promise((done) => setTimeout(done))
      }
      // The tour runs several times in the same page, so each one takes down what it put there.
      scene.end()
      view.end()
      root.remove()
      return seen
    },
    [DISTRICTS, places, draws] as const,
  )

/** Walks through rooms and the ways between them, seen from above; returns how long each frame took. */
const fromAbove = (page: Page, places: number): Promise<number[]> =>
  page.evaluate(
    async ([count, places]) => {
      const { parts } = window as unknown as { parts: Parts }
      const world = parts.testWorld(parts.mazeOf(parts.someDistricts(count)))
      world.inSight.clear()
      await parts.TOP_SPRITES.ready('rock')
      const view = new parts.TopView(world, { doing: null, emoteAt: null }, () => [])
      Object.assign(view.canvas.style, { position: 'fixed', inset: '0', width: '412px', height: '915px' })
      document.body.append(view.canvas)
      await new Promise((done) => setTimeout(done, 100))
      const spent: number[] = []
      for (let height = 0; height < places; height++) {
        world.inSight.clear()
        // Only two neighbouring rooms are in sight at a time, so each new `height` brings another
        // one into view.
        for (const near of [height, height + 1]) world.inSight.add(near)
        const way = [...(world.maze.corridors.get(height) ?? [])]
        for (const [at, key] of way.entries()) {
          // A key holds `x` above its lowest 12 bits and `z` in them: 831686 is 203 * 4096 + 198,
          // which puts the player at 30 and -20. The yaw grows by one radian with each square.
          Object.assign(world.player, { x: ((key >> 12) - 200) * 10, z: ((key & 4095) - 200) * 10, yaw: at })
          for (let frame = 0; frame < 10; frame++) {
            const began = performance.now()
            view.frame(1 / 60)
            spent.push(performance.now() - began)
          }
          // Gives the browser a chance to show the picture before the next square, outside the
          // measured time.
          await new Promise((done) => requestAnimationFrame(done))
        }
      }
      view.end()
      return spent
    },
    [DISTRICTS, places] as const,
  )

async function measureIn(browser: Browser, address: string): Promise<Figure[]> {
  const page = await browser.newPage()
  await loadParts(page, address, MODULES)
  const devtools = await page.context().newCDPSession(page)
  // Slowed down only now, so that loading the modules runs at full speed.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
  const hold = await calmest(() => holdOfLayout(page))
  // Only the draw calls are used from this long tour. The times come from shorter ones that don't
  // draw.
  const { calls } = await tour(page, PLACES, true)
  const places = PLACES / 4
  const steps = await calmestOfEach(async () => {
    const { frames, built } = await tour(page, places, false)
    // The order matters: the first 50 entries are the means of the places, the 600 after them are
    // frames of coming in. The slices below cut at `places`, which holds only if each place adds
    // exactly one mean.
    return [...frames, ...built]
  })
  const above = await calmestOfEach(() => fromAbove(page, ROOMS_ABOVE))
  return [
    { what: 'the layout holds the page', value: hold, atMost: 50, unit: 'ms' },
    { what: `the most that is drawn from ${PLACES} places, all doors open`, value: calls, atMost: 150, unit: 'calls' },
    { what: 'coming into a place takes', value: Math.max(...steps.slice(places)), atMost: 50, unit: 'ms' },
    { what: 'a frame of a fight there takes', value: Math.max(...steps.slice(0, places)), atMost: 4, unit: 'ms' },
    {
      what: 'a frame seen from above takes',
      value: above.reduce((sum, one) => sum + one, 0) / above.length,
      atMost: 8,
      unit: 'ms',
    },
    { what: 'coming into another room takes, seen from above', value: Math.max(...above), atMost: 50, unit: 'ms' },
  ]
}

export const theMaze = { name: 'the Maze on a slow phone', measure: () => withStageOpen(measureIn) }
