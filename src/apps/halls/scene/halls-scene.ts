// Builds the halls around the player chunk by chunk, removes chunks that are far away, and hangs pictures in the
// nearest frames.
import type { Object3D, Scene } from 'three'
import { breather } from '#common/clock.ts'
import { belongings } from '#games/world3d/track.ts'
import type { HallsItem } from '../exhibits/exhibit.ts'
import type { ExhibitRing } from '../exhibits/ring.ts'
import type { HallsHost } from '../exhibits/source.ts'
import { buildChunk, chunkAt, distanceTo, type HallsChunk, type HangingSpot, isInSight } from './chunk.ts'
import { Hanging, type HungPicture } from './hanging.ts'
import { lightHalls } from './light.ts'
import { makeHallsMaterials } from './materials.ts'
import { ExhibitPictures } from './pictures.ts'

/** Chunks nearer than this are built immediately. */
const AT_ONCE = 16
/** How many milliseconds to build before the page may respond to the user. */
const BREATH = 5
/** How many chunks to build on each side of the player's own one. */
const RADIUS = 2

export interface HallsScene {
  /**
   * Builds the chunks near a spot, with breaks in which the page can respond. The first chunk is built before the first
   * break. Wait until all are built before you call `step`.
   */
  raise(x: number, z: number): Promise<void>
  /** Call this each time the scene is drawn, with the player's place and the time in milliseconds. */
  step(x: number, z: number, now: number): void
  /** Sets the works to hang in the frames. `reported` has the ids of works to take down. */
  show(ring: ExhibitRing<HallsItem> | null, reported: ReadonlySet<string>): void
  /** The pictures that hang in the frames now, used to find out which one was clicked. */
  readonly pictures: readonly Object3D[]
  pictureOf(object: Object3D): HungPicture | null
  dispose(): void
}

/** The chunks around a place, the nearest first. */
function chunksAround(x: number, z: number, radius: number): { cx: number; cz: number }[] {
  const middle = chunkAt(x, z)
  const side = Array.from({ length: 2 * radius + 1 }, (_, at) => at - radius)
  return side
    .flatMap((dz) => side.map((dx) => ({ dx, dz, far: dx * dx + dz * dz })))
    .sort((a, b) => a.far - b.far)
    .map(({ dx, dz }) => ({ cx: middle.cx + dx, cz: middle.cz + dz }))
}

/** `seed` comes from `hallsSeedHash`. With `touch`, pictures are kept small enough for a phone. */
export function createHallsScene(
  scene: Scene,
  seed: number,
  host: Pick<HallsHost, 'picture'>,
  touch: boolean,
): HallsScene {
  const { track, free } = belongings()
  const materials = makeHallsMaterials(track)
  const works = new ExhibitPictures(host, touch)
  const hanging = new Hanging(works)
  const chunks = new Map<string, HallsChunk>()
  let wanted: ReturnType<typeof chunksAround> = []
  let place = ''
  let isOver = false
  const darken = lightHalls(scene)
  scene.add(hanging.group)

  const keyOf = ({ cx, cz }: { cx: number; cz: number }) => `${cx},${cz}`

  function build(at: { cx: number; cz: number }): void {
    const chunk = buildChunk(seed, at.cx, at.cz, materials)
    chunks.set(keyOf(at), chunk)
    scene.add(chunk.group)
  }

  function drop(key: string, chunk: HallsChunk): void {
    scene.remove(chunk.group)
    chunk.dispose()
    chunks.delete(key)
  }

  function stream(x: number, z: number): void {
    const here = keyOf(chunkAt(x, z))
    if (here !== place) {
      place = here
      wanted = chunksAround(x, z, RADIUS)
      const keys = new Set(wanted.map(keyOf))
      for (const [key, chunk] of chunks) if (!keys.has(key)) drop(key, chunk)
      wanted = wanted.filter((at) => !chunks.has(keyOf(at)))
    }
    // Near chunks are built immediately, because the player could see that they are missing. The others are built one
    // at a time, so that walking stays smooth.
    const near = wanted.filter((at) => distanceTo(at, x, z) < AT_ONCE)
    const now = near.length ? near : wanted.slice(0, 1)
    if (!now.length) return
    for (const at of now) build(at)
    wanted = wanted.filter((at) => !now.includes(at))
  }

  function* spots(): Iterable<HangingSpot> {
    for (const chunk of chunks.values()) if (chunk.group.visible) yield* chunk.spots
  }

  return {
    async raise(x, z) {
      const breathe = breather(BREATH)
      for (const at of chunksAround(x, z, RADIUS)) {
        if (distanceTo(at, x, z) >= AT_ONCE) continue
        build(at)
        await breathe()
        if (isOver) return
      }
    },
    step(x, z, now) {
      stream(x, z)
      for (const chunk of chunks.values()) chunk.group.visible = isInSight(chunk, x, z)
      hanging.step(spots, x, z, now)
    },
    show: (ring, reported) => hanging.show(ring, reported),
    pictures: hanging.group.children,
    pictureOf: (object) => hanging.pictureOf(object),
    dispose() {
      isOver = true
      hanging.dispose()
      works.dispose()
      for (const [key, chunk] of chunks) drop(key, chunk)
      scene.remove(hanging.group)
      darken()
      free()
    },
  }
}
