// Forty people in one room, all with weapons, who walk and fight: what they cost the graphics card, how much memory
// each frame leaves behind, and how long the room's messages take.
import type { Browser, Page } from 'playwright-core'
import { calmest, type Figure } from '../measure.ts'
import { loadParts, withStageOpen } from '../page/with-stage-open.ts'

const PEOPLE = 40
const FRAMES = 100

type Parts = typeof import('three') &
  typeof import('../../src/games/arms/weapons.ts') &
  typeof import('../../src/games/fights/fight-layer.ts') &
  typeof import('../../src/games/first-person/mount-arms.ts') &
  typeof import('../../src/games/looks/default-look.ts') &
  typeof import('../../src/games/people/people-layer.ts') &
  typeof import('../../src/games/pixels/sheets.ts') &
  typeof import('../../src/games/rooms/events.ts') &
  typeof import('../../src/games/rooms/people.ts')

const MODULES = [
  '/@id/three',
  ...[
    'arms/weapons',
    'fights/fight-layer',
    'first-person/mount-arms',
    'looks/default-look',
    'people/people-layer',
    'pixels/sheets',
    'rooms/events',
    'rooms/people',
  ].map((file) => `/src/games/${file}.ts`),
]

/** The room, which stays in the page. `times` says how often to do the work. */
interface Room {
  /** Frames of everybody, and of a fight. */
  pose(times: number): void
  /** Returns the number of draw calls. */
  draw(): number
  dress(): void
  /** Messages as they come over the line, of forty people who have moved. */
  people(times: number): void
  /** Shots, blows and pain of others. */
  fights(times: number): void
  says(times: number): void
}

/** Puts everybody before a camera. */
const fillRoom = (page: Page): Promise<void> =>
  page.evaluate(async (count) => {
    const { parts } = window as unknown as { parts: Parts }
    await parts.BADGES.ready('bronze-1-1')
    const look = (at: number) => parts.defaultAvatarLook(`person ${at}`)
    const looks = Array.from({ length: count }, (_, at) => look(at))
    const rowsOf = (step: number) =>
      looks.map((_, at) => [
        ...[`person ${at}`, (at % 8) - 3.5 + 0.01 * (step % 9), 0, -3 - Math.floor(at / 8), 0],
        ...[at % 2 ? 'walk' : 'stand', `Person ${at}`, at, null, 1, 100, at % 3 ? 'rifle' : 'sword', at],
      ])
    const scene = new parts.Scene()
    const camera = new parts.PerspectiveCamera(75, 1, 0.05, 100)
    camera.position.y = 1.6
    scene.add(new parts.HemisphereLight(), new parts.DirectionalLight())
    const people = parts.createPeopleLayer(scene)
    const me = { x: 0, y: 0, z: 0, yaw: 0 }
    const world = {
      scene,
      camera,
      me: () => me,
      respawn: () => {},
      surface: () => null,
      blocked: () => Number.POSITIVE_INFINITY,
    }
    const host = document.createElement('div')
    const arms = parts.mountArms(host)
    const layer = parts.createFightLayer(...([host, world, arms, () => null, () => people, parts.weaponById] as const))
    layer.you({ id: 'me', fights: true, hp: 100, rank: null, hands: null, kit: null })

    const hearPeople = (text: string, withLooks = looks) => {
      const rows = parts.PersonRows(JSON.parse(text))
      if (typeof rows !== 'symbol') people.people(rows.map((row, at) => ({ ...row, look: withLooks[at] ?? null })))
    }
    const news = Array.from({ length: 9 }, (_, step) => JSON.stringify(rowsOf(step)))
    const shot = JSON.stringify({ id: 'person 3', k: 'shot', w: 'rifle', f: [0, 1, -3], t: [0, 1, 5] })
    const pain = JSON.stringify({ to: 'person 4', hp: 80, w: 'rifle', harm: 13, by: 'person 3' })
    const repeat = (times: number, work: (at: number) => void) => {
      for (let at = 0; at < times; at++) work(at)
    }
    const renderer = new parts.WebGLRenderer()
    renderer.setSize(64, 64)
    const room: Room = {
      pose: (times) =>
        repeat(times, () => {
          people.tick(0.016, camera.position)
          layer.frame(0.016)
        }),
      draw() {
        renderer.render(scene, camera)
        return renderer.info.render.calls
      },
      dress() {
        const others = looks.map((_, at) => look(at + count))
        hearPeople(news[0] ?? '', others)
        // Each frame builds one person, so this takes as many frames as there are people.
        room.pose(count)
        hearPeople(news[0] ?? '')
        room.pose(count)
      },
      people: (times) => repeat(times, (at) => hearPeople(news[at % 9] ?? '')),
      fights: (times) =>
        repeat(times, (at) => {
          const fx = parts.WorldFx(JSON.parse(shot))
          const hurt = parts.WorldHurt(JSON.parse(pain))
          if (at % 2 && typeof fx !== 'symbol') layer.fx(fx)
          else if (typeof hurt !== 'symbol') layer.hurt(hurt)
        }),
      says: (times) => repeat(times, (at) => people.say(`person ${at % count}`, 'Hands up, if you dare.')),
    }
    Object.assign(window, { room })
    hearPeople(news[0] ?? '')
    room.pose(100)
  }, PEOPLE)

type Timed = Exclude<keyof Room, 'draw'>

/** Milliseconds that something takes in the page, once. */
const timeOf = async (page: Page, what: Timed, times = FRAMES) => {
  const all = await calmest(() =>
    page.evaluate(
      ([name, count]) => {
        const { room } = window as unknown as { room: Room }
        const began = performance.now()
        room[name](count)
        return performance.now() - began
      },
      [what, times] as const,
    ),
  )
  return all / times
}

/** How many bytes these frames leave behind. */
async function leftBy(page: Page, frames: number): Promise<number> {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('HeapProfiler.collectGarbage')
  const before = await devtools.send('Runtime.getHeapUsage')
  await page.evaluate((count) => (window as unknown as { room: Room }).room.pose(count), frames)
  const after = await devtools.send('Runtime.getHeapUsage')
  await devtools.detach()
  return after.usedSize - before.usedSize
}

async function measureIn(browser: Browser, address: string): Promise<Figure[]> {
  const page = await browser.newPage()
  await loadParts(page, address, MODULES)
  await fillRoom(page)
  const calls = await page.evaluate(() => (window as unknown as { room: Room }).room.draw())
  const posing = await timeOf(page, 'pose')
  // Until the browser has compiled a frame for speed, its numbers are objects. Next to other work, compiling takes a
  // while.
  await timeOf(page, 'pose', 20 * FRAMES)
  // Measuring leaves something behind, too. So measure that alone, and subtract it.
  const asking = await calmest(() => leftBy(page, 0))
  const made = ((await calmest(() => leftBy(page, FRAMES))) - asking) / FRAMES / PEOPLE
  const message = (what: string, value: number) => ({ what, value, atMost: 1, unit: 'ms' })
  return [
    {
      what: `draw calls for ${PEOPLE} people with labels, badges and health`,
      value: calls,
      atMost: 250,
      unit: 'calls',
    },
    { what: 'moving all of them takes', value: posing, atMost: 1, unit: 'ms a frame' },
    // More than this would mean that a list is made for each person in each frame.
    { what: 'made anew for each of them', value: made, atMost: 24, unit: 'bytes a frame' },
    message('a message of where everybody is takes', await timeOf(page, 'people')),
    message('a message of a fight takes', await timeOf(page, 'fights')),
    message('a message of what somebody said takes', await timeOf(page, 'says')),
    // Everybody changes their look twice.
    { what: 'building one takes', value: (await timeOf(page, 'dress', 1)) / PEOPLE / 2, atMost: 60, unit: 'ms' },
  ]
}

export const aRoomOfPeople = { name: 'a room of forty people', measure: () => withStageOpen(measureIn) }
