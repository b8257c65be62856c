// Hangs signs over the doors of a hall, and framed cards on its walls.
import {
  type CanvasTexture,
  Color,
  type Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  PlaneGeometry,
} from 'three'
import { groupDigits } from '#common/texts/numbers.ts'
import { type Painter, paintedTexture } from '#games/world3d/painting.ts'
import type { Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import type { HallSlot, InsideHall } from '../hall.ts'
import { DOOR_HEIGHT, DOOR_WIDTH, HALL_WIDTH, type HallTarget } from '../walking.ts'
import { drawDoorSign, drawItemCard, drawItemPicture } from './signs.ts'

const SIDE = HALL_WIDTH / 2
const CARD = { width: 1.6, height: 1.15, high: 1.7 } as const
const CARD_PIXELS = [512, 368] as const
/**
 * In a hall with up to this many cards, the cards are painted with twice the resolution. With more cards, this would
 * take too much memory on a phone.
 */
const FINE_UP_TO = 14

type Way = readonly [nx: number, nz: number]

interface Parts {
  frames: Quads
  washes: Quads
  track: Track
  /** What each surface stands for when it is pressed. */
  targets: Map<Object3D, HallTarget>
}

interface SignText {
  text: string
  note?: string
  /** Whether the sign uses the strong version of the house's colour. */
  strong?: boolean
}

const LAMP = new Color('#ffb35e').multiplyScalar(0.8)

export class HallBoards {
  private readonly cards = new Map<HallSlot, CanvasTexture>()
  private readonly fine: number
  private readonly wood: Color

  constructor(
    private readonly group: Group,
    private readonly hall: InsideHall,
    private readonly hue: number,
    private readonly parts: Parts,
  ) {
    this.fine = hall.slots.filter(({ to }) => !to).length > FINE_UP_TO ? 1 : 2
    this.wood = new Color().setHSL(hue / 360, 0.35, 0.26)
  }

  hang(): void {
    const { hall } = this
    const { targets } = this.parts
    for (const slot of hall.slots) targets.set(slot.to ? this.hangDoor(slot) : this.hangCard(slot), { slot })
    const end = hall.length / 2
    this.frameEnd(end - 0.05)
    targets.set(this.sign(3.2, [0, 3.38, end - 0.06], [0, -1], { text: hall.back }), { back: true })
    const far = 0.06 - end
    const notes = [
      hall.pages > 1 && `${hall.page} of ${hall.pages}`,
      hall.more > 0 && `and ${groupDigits(hall.more)} more not shown`,
    ]
    const title = { text: hall.title, note: notes.filter(Boolean).join(' · '), strong: true }
    this.sign(hall.ahead ? 4.4 : 5.2, [0, hall.ahead ? 4 : 2.6, far], [0, 1], title)
    if (!hall.ahead) return
    this.frameEnd(0.05 - end)
    targets.set(this.sign(2.2, [0, 3.13, far + 0.04], [0, 1], { text: hall.ahead, strong: true }), { app: true })
  }

  /** An invisible surface in a doorway, which is only there for taps. */
  doorway({ side, z }: HallSlot, unseen: Material): Mesh {
    return this.plane(DOOR_WIDTH, DOOR_HEIGHT, [(SIDE + 0.05) * side, DOOR_HEIGHT / 2, z], [-side, 0], unseen)
  }

  showPicture(slot: HallSlot, picture: HTMLImageElement): void {
    const texture = this.cards.get(slot)
    const pen = texture?.image.getContext('2d')
    if (!texture || !pen) return
    drawItemPicture(pen, ...CARD_PIXELS, this.hue, slot, picture)
    texture.needsUpdate = true
  }

  private hangDoor({ side, z, label, note }: HallSlot): Mesh {
    const x = (SIDE - 0.05) * side
    for (const jamb of [-1.07, 1.07]) this.beam(x, 1.4, z + jamb, 0.12, 2.8, 0.14)
    this.beam(x, 2.87, z, 0.12, 0.14, 2.28)
    return this.sign(2.6, [(SIDE - 0.06) * side, 3.3, z], [-side, 0], { text: label, note })
  }

  private hangCard(slot: HallSlot): Mesh {
    const { side, z } = slot
    const x = (out: number) => (SIDE - out) * side
    this.beam(x(0.03), CARD.high, z, 0.06, 1.31, 1.76)
    const [width, height] = CARD_PIXELS
    const map = this.painted([width * this.fine, height * this.fine], (pen) => {
      pen.scale(this.fine, this.fine)
      drawItemCard(pen, width, height, this.hue, slot)
    })
    this.cards.set(slot, map)
    const shine = { emissive: 0xffffff, emissiveMap: map, emissiveIntensity: 0.42 }
    const paper = this.parts.track(new MeshLambertMaterial({ map, ...shine }))
    const card = this.plane(CARD.width, CARD.height, [x(0.075), CARD.high, z], [-side, 0], paper)
    // A lamp over each frame: its light on the wall, and then the lamp itself.
    this.parts.washes.board([x(0.012), 1.98, z], [-side, 0], 3.5, 3.3, undefined, LAMP)
    this.beam(x(0.14), 2.52, z, 0.22, 0.05, 0.7)
    return card
  }

  private frameEnd(z: number): void {
    for (const x of [-1.37, 1.37]) this.beam(x, 1.4, z, 0.14, 2.8, 0.12)
    this.beam(0, 2.87, z, 2.88, 0.14, 0.12)
  }

  private sign(
    width: number,
    at: readonly [number, number, number],
    way: Way,
    { text, note = '', strong = false }: SignText,
  ) {
    const map = this.painted([768, 192], (pen, w, h) => drawDoorSign(pen, w, h, this.hue, text, note, strong))
    return this.plane(width, width / 4, at, way, this.parts.track(new MeshBasicMaterial({ map })))
  }

  private painted([width, height]: readonly [number, number], painter: Painter): CanvasTexture {
    return this.parts.track(paintedTexture(width, height, painter, { sharp: 8 }))
  }

  private plane(
    width: number,
    height: number,
    [x, y, z]: readonly [number, number, number],
    [nx, nz]: Way,
    material: Material,
  ): Mesh {
    const mesh = new Mesh(this.parts.track(new PlaneGeometry(width, height)), material)
    mesh.position.set(x, y, z)
    mesh.rotation.y = Math.atan2(nx, nz)
    this.group.add(mesh)
    return mesh
  }

  private beam(x: number, y: number, z: number, w: number, h: number, d: number): void {
    this.parts.frames.block(x - w / 2, y - h / 2, z - d / 2, x + w / 2, y + h / 2, z + d / 2, this.wood, 0.6)
  }
}
