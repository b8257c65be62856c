// Shows the network's ads on screens in the city and on banners behind planes. All screens share one texture and one
// mesh.
import {
  type Camera,
  type CanvasTexture,
  Color,
  Group,
  type Intersection,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  type Raycaster,
  Vector2,
  Vector3,
  type WebGLRenderer,
} from 'three'
import type { Breathe } from '#common/clock.ts'
import { TONES } from '#games/world3d/evening.ts'
import { blankTexture, type Pen } from '#games/world3d/painting.ts'
import { addMesh, Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import type { OasisAd } from '../../data/ads.ts'
import type { OasisLayout } from '../../layout/layout.ts'
import type { LoadPicture, Picture } from '../glyphs.ts'
import { AD_TURN_MS, AdDisplay } from './display.ts'
import { BANNER, paintBanner, paintScreen, SCREEN } from './paint.ts'
import { type BillboardSpot, billboardSpots, orbitPoint } from './places.ts'
import { type Plane, plane } from './plane.ts'

const PLANES = 2

export interface OasisBillboards {
  group: Group
  /** Sets the ads to show. With an empty list, the current ads stay. */
  show(ads: readonly OasisAd[]): void
  /** Call this for each frame, with the animation's clock in milliseconds. */
  tick(time: number): void
  /** Finds the nearest screen or banner that a ray hits. Returns null if the ray hits none within `far`. */
  pick(ray: Raycaster, far?: number): { ad: OasisAd | null; distance: number } | null
  /**
   * For tests: returns the ad nearest to the middle of the view, out of those that can be opened. `x` and `y` are its
   * place in the view, from -1 to 1. Null if there is no such ad in view.
   */
  aim(camera: Camera): { x: number; y: number; key: string } | null
  showing(): { on: 'screen' | 'banner'; key: string | null }[]
  /** Fills all screens and banners with the city's name. This is shown until there are ads. */
  begin(breathe: Breathe): Promise<void>
}

export function buildBillboards(
  layout: OasisLayout,
  loadPicture: LoadPicture,
  renderer: Pick<WebGLRenderer, 'copyTextureToTexture' | 'initTexture'>,
  track: Track,
): OasisBillboards {
  const group = new Group()
  let stands = true
  track({
    dispose() {
      stands = false
    },
  })
  const pictures = new Map<string, Promise<Picture | null>>()
  const load: LoadPicture = async (address) => {
    const loading = pictures.get(address) ?? loadPicture(address)
    pictures.set(address, loading)
    const picture = await loading
    // Don't hang anything in a city that is gone.
    return stands ? picture : null
  }

  const spots = billboardSpots(layout)
  const rows = Math.ceil(spots.length / 2)
  const atlas = track(blankTexture(2 * SCREEN.width, rows * SCREEN.height))
  // Don't upload the whole texture at once, because that would take too long on a phone. Each screen is uploaded on its
  // own.
  atlas.source.dataReady = false
  const easel = track(blankTexture(SCREEN.width, SCREEN.height))
  const screens = new Quads()
  const frames = new Quads()
  for (const [k, spot] of spots.entries()) {
    addScreen(screens, spot, k, rows)
    addFrame(frames, spot)
  }
  const geometry = screens.geometry()
  const wall = new Mesh(geometry ? track(geometry) : undefined, track(new MeshBasicMaterial({ map: atlas })))
  group.add(wall)
  addMesh(group, frames, track(new MeshBasicMaterial({ vertexColors: true })), track)

  const planes: Plane[] = []
  /** Puts what is painted on the easel onto a screen. */
  const hang = (k: number) => {
    // The graphics card counts the rows of a texture from the bottom.
    const cell = new Vector2(SCREEN.width * (k % 2), SCREEN.height * (rows - 1 - Math.floor(k / 2)))
    renderer.copyTextureToTexture(easel, atlas, null, cell)
  }
  const displays = spots.map(({ x, y, z }, k) => {
    const middle = [new Vector3(x, y, z)]
    const surface = {
      ...({ kind: 'screen', draw: paintScreen, offset: (7919 * k) % AD_TURN_MS, spots: () => middle } as const),
      paint(painter: (pen: Pen) => void) {
        paintOn(easel, painter)
        hang(k)
      },
    }
    return new AdDisplay(surface, load)
  })
  for (let k = 0; k < PLANES; k++) {
    const cloth = track(blankTexture(BANNER.width, BANNER.height))
    const towing = plane(cloth, track)
    planes.push(towing)
    group.add(towing.body)
    const sides = towing.banners.map((banner) => ({ banner, at: new Vector3() }))
    const surface = {
      ...({ kind: 'banner', draw: paintBanner, offset: (11_003 * k + 5_000) % AD_TURN_MS } as const),
      spots: () => sides.map(({ banner, at }) => banner.getWorldPosition(at)),
      paint(painter: (pen: Pen) => void) {
        paintOn(cloth, painter)
        cloth.needsUpdate = true
      },
    }
    displays.push(new AdDisplay(surface, load))
  }

  /** The display that a ray has hit. In the screens' mesh, each screen is two triangles. */
  const displayOf = ({ object, faceIndex }: Intersection<Object3D>): AdDisplay | undefined =>
    object === wall
      ? displays[Math.floor((faceIndex ?? 0) / 2)]
      : displays[spots.length + planes.findIndex(({ banners }) => banners.some((banner) => banner === object))]

  let ads: readonly OasisAd[] = []
  return {
    group,
    show(next) {
      ads = [...next]
      // Load the pictures again, because some may have failed.
      pictures.clear()
      for (const display of displays) display.reset()
    },
    tick(time) {
      for (const [k, { body, propeller }] of planes.entries()) {
        body.position.set(...orbitPoint(k, layout, time / 1000))
        body.lookAt(...orbitPoint(k, layout, time / 1000 + 0.25))
        // The plane leans to one side, because it flies in a circle.
        body.rotateZ(k % 2 ? 0.18 : -0.18)
        propeller.rotation.z = time / 30
      }
      if (ads.length) for (const [at, display] of displays.entries()) display.tick(ads, time, at)
    },
    pick(ray, far = 400) {
      const [hit] = ray.intersectObjects([wall, ...planes.flatMap(({ banners }) => banners)], false)
      if (!hit || hit.distance > far) return null
      return { ad: displayOf(hit)?.ad ?? null, distance: hit.distance }
    },
    aim(camera) {
      const seen = displays.flatMap(({ ad, surface }) =>
        ad?.url ? surface.spots().map((spot) => ({ key: ad.key, at: spot.clone().project(camera) })) : [],
      )
      const inView = seen.filter(({ at }) => at.z <= 1 && Math.abs(at.x) <= 0.9 && Math.abs(at.y) <= 0.9)
      const [nearest] = inView.sort((a, b) => Math.hypot(a.at.x, a.at.y) - Math.hypot(b.at.x, b.at.y))
      return nearest ? { x: nearest.at.x, y: nearest.at.y, key: nearest.key } : null
    },
    showing: () => displays.map(({ ad, surface }) => ({ on: surface.kind, key: ad?.key ?? null })),
    async begin(breathe) {
      // All screens show the same at first, so paint it only once.
      paintOn(easel, (pen) => paintScreen(pen, null, null))
      await breathe()
      renderer.initTexture(atlas)
      await breathe()
      const { generateMipmaps } = atlas
      for (const k of spots.keys()) {
        // Making the smaller versions of the texture takes long, so make them only once, after the last screen.
        atlas.generateMipmaps = generateMipmaps && k === spots.length - 1
        hang(k)
        await breathe()
      }
      for (const banner of displays.slice(spots.length)) {
        banner.begin()
        await breathe()
      }
    },
  }
}

function paintOn(texture: CanvasTexture, painter: (pen: Pen) => void): void {
  const pen = texture.image.getContext('2d')
  if (pen) painter(pen)
}

function addScreen(screens: Quads, { x, y, z, nx, nz, w, h }: BillboardSpot, k: number, rows: number): void {
  const u = (k % 2) / 2
  const low = 1 - (Math.floor(k / 2) + 1) / rows
  const high = 1 - Math.floor(k / 2) / rows
  screens.board([x + nx * 0.02, y, z + nz * 0.02], [nx, nz], w, h, [
    [u, low],
    [u + 0.5, low],
    [u + 0.5, high],
    [u, high],
  ])
}

const IRON = new Color(TONES.iron)

/** Adds a board behind the screen, and two legs down to the roof. */
function addFrame(frames: Quads, { x, y, z, nx, nz, w, h, foot }: BillboardSpot): void {
  const box = (across: number, from: number, to: number, half: number, deep: number) => {
    const mx = x - nx * 0.25 + nz * across
    const mz = z - nz * 0.25 - nx * across
    const [hx, hz] = nx ? [deep, half] : [half, deep]
    frames.block(mx - hx, from, mz - hz, mx + hx, to, mz + hz, IRON)
  }
  const low = y - h / 2
  box(0, low - 0.3, y + h / 2 + 0.3, w / 2 + 0.3, 0.2)
  for (const side of [-1, 1]) box(side * 0.33 * w, foot, low, 0.175, 0.175)
}
