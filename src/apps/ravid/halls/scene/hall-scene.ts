// Builds a hall as a 3D scene. Floor, ceiling, walls, frames and lights are one mesh each, however long the hall is.
import {
  AmbientLight,
  Color,
  Fog,
  Group,
  HemisphereLight,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  type Scene,
} from 'three'
import { Quads } from '#games/world3d/quads.ts'
import { belongings } from '#games/world3d/track.ts'
import type { HallSlot, InsideHall } from '../hall.ts'
import type { HallTarget } from '../walking.ts'
import { HallBoards } from './boards.ts'
import { linkArcs } from './links.ts'
import { buildShell } from './shell.ts'
import { hallSurfaces } from './surfaces.ts'

interface HallPictureSource {
  /** The address of the picture that hangs in a slot; null if there is none. */
  of(slot: HallSlot): Promise<string | null> | string | null
  /** Loads a picture; returns null if that fails. */
  load(address: string): Promise<HTMLImageElement | null>
  onHung?(slot: HallSlot, address: string): void
}

export interface HallScene {
  group: Group
  /** What can be tapped: signs, doorways and cards. */
  pickables: readonly Object3D[]
  targetOf(object: Object3D): HallTarget | null
  /** Call this for each frame, with the time in milliseconds. */
  tick(time: number): void
  dispose(): void
}

/** `hue` is the house's hue, in degrees. */
export function lightHall(scene: Scene, hue: number): void {
  const dark = new Color().setHSL(hue / 360, 0.25, 0.08)
  scene.background = dark
  scene.fog = new Fog(dark, 30, 150)
  scene.add(new HemisphereLight('#fff1dc', '#4a3a52', 1.2), new AmbientLight(0xffffff, 0.35))
}

export function buildHallScene(hall: InsideHall, hue: number, pictures?: HallPictureSource): HallScene {
  const { track, free } = belongings()
  const targets = new Map<Object3D, HallTarget>()
  const group = new Group()
  const frames = new Quads()
  const washes = new Quads()
  const surfaces = hallSurfaces(hue, track)
  buildShell(group, hall, hue, { surfaces, frames, washes, track })
  const boards = new HallBoards(group, hall, hue, { frames, washes, track, targets })
  boards.hang()
  for (const [quads, material] of [
    [frames, surfaces.frame],
    [washes, surfaces.wash],
  ] as const) {
    const geometry = quads.geometry()
    if (geometry) group.add(new Mesh(track(geometry), material))
  }
  const arcs = linkArcs(hall, hue, track)
  if (arcs) group.add(arcs)
  // The doorway itself can be tapped, too.
  const unseen = track(new MeshBasicMaterial({ visible: false }))
  for (const slot of hall.slots) if (slot.to) targets.set(boards.doorway(slot, unseen), { slot })

  let stands = true
  if (pictures) for (const slot of hall.slots) if (!slot.to) void hangPicture(slot, pictures)

  async function hangPicture(slot: HallSlot, { of, load, onHung }: HallPictureSource): Promise<void> {
    const address = await of(slot)
    const picture = address && stands ? await load(address) : null
    if (!address || !picture || !stands) return
    boards.showPicture(slot, picture)
    onHung?.(slot, address)
  }

  return {
    group,
    pickables: [...targets.keys()],
    targetOf: (object) => targets.get(object) ?? null,
    tick(time) {
      surfaces.door.color.setScalar(0.9 + 0.1 * Math.sin(time / 700))
    },
    dispose() {
      stands = false
      group.removeFromParent()
      free()
    },
  }
}
