// Shows the maze from above, on a canvas over the 3D view. It never changes the maze.
import { isThumbed } from '#common/thumbed.ts'
import { isDarkDistrict } from '#games/draws/variety.ts'
import type { HandsView } from '#games/first-person/hands/hands-view.ts'
import { spritePicture } from '#games/pixels/atlas.ts'
import { CELL_SIZE, GRID_CENTRE, toCell } from '../layout/ground/grid.ts'
import { TopGatherer } from '../top/gather.ts'
import { paintFigures } from '../top/paint.ts'
import type { TopCamera, TopPerson } from '../top/state.ts'
import type { Ground as WalkedGround } from '../walk/ground.ts'
import type { MazeWorld } from '../world.ts'
import { Areas, Framing, isShown } from './areas.ts'
import { Camera, type Room } from './camera.ts'
import { OPEN, styleOf } from './cells.ts'
import { Ground, wipe } from './ground.ts'
import { paintDark, paintGlows, paintVignette } from './light.ts'
import { TopThings } from './things.ts'
import { fillWith } from './tiles.ts'

type Pen = CanvasRenderingContext2D

/**
 * Returns the height of the strip at the bottom that the maze leaves free, for the status bar and, on a phone, a row of
 * buttons.
 */
const footOf = (height: number): number => Math.min(132, (isThumbed() ? 0.22 : 0.17) * height)
const SHARPEST = 2
const STAIN_HIGH = 1.25
const STAIN_FLAT = 0.72
/** The largest size of a picture on a wall, in cells. */
const PICTURE = 0.8

const toGrid = (at: number): number => at / CELL_SIZE + GRID_CENTRE

export class TopView {
  readonly canvas = document.createElement('canvas')
  /** The camera's position in the last frame. */
  camera: TopCamera = { ox: 0, oy: 0, tile: 1 }
  private readonly pen = this.canvas.getContext('2d')
  private readonly gatherer: TopGatherer
  private readonly things: TopThings
  private readonly framing: Framing
  private readonly eye = new Camera()
  private readonly ground: Ground
  private readonly sizes: ResizeObserver
  private room: Room = { width: 1, height: 1 }
  private foot = 0
  private sharpness = 1

  constructor(
    private readonly world: MazeWorld & { readonly ground: WalkedGround },
    hands: Pick<HandsView, 'doing' | 'emoteAt'>,
    /** The other players, as this view shows them. */
    private readonly people: () => readonly TopPerson[],
  ) {
    const { maze, player } = world
    this.gatherer = new TopGatherer(world, hands)
    this.things = new TopThings(world)
    this.framing = new Framing(new Areas(maze), toCell(player.x), toCell(player.z))
    this.ground = new Ground(world)
    this.canvas.className = 'maze-above'
    this.sizes = new ResizeObserver(() => this.size())
    this.sizes.observe(this.canvas)
  }

  /** Call this when the use key is pressed. */
  use(): void {
    this.gatherer.use()
  }

  frame(dt: number): void {
    const { pen, world, room, framing, sharpness } = this
    if (!pen) return
    const figures = this.gatherer.step(dt)
    const { time, player } = figures
    const gx = toCell(world.player.x)
    const gy = toCell(world.player.z)
    framing.step(gx, gy, time)
    const camera = this.eye.step(framing.area, player.x, player.z, room, time, world.player.shake, sharpness)
    this.camera = camera
    const areas = framing.before ? [framing.area, framing.before] : [framing.area]
    const isSeen = (x: number, y: number) => areas.some((area) => isShown(area, x, y))
    const { district } = world.maze.grid.at(gx, gy)
    const ground = { areas, style: styleOf(district), camera, doors: this.openDoors(), sharpness }
    if (this.ground.grow(ground)) return

    // Clear the last picture before the ground is painted again. Otherwise, the browser may first copy the old ground.
    wipe(pen)
    pen.setTransform(sharpness, 0, 0, sharpness, 0, 0)
    pen.imageSmoothingEnabled = false
    pen.fillStyle = '#05030a'
    pen.fillRect(0, 0, room.width, room.height + this.foot)
    if (!fillWith(pen, 'rock', camera)) return
    pen.save()
    pen.beginPath()
    pen.rect(0, 0, room.width, room.height)
    pen.clip()
    pen.fillRect(0, 0, room.width, room.height)
    pen.fillStyle = 'rgba(4,3,8,0.42)'
    pen.fillRect(0, 0, room.width, room.height)
    this.ground.paint(pen, ground, time)
    const hasGoggles = world.boosts.has('goggles')
    if (hasGoggles) this.ground.paintSecrets(pen, camera, time)
    this.paintPictures(pen, isSeen)
    this.paintStains(pen, isSeen)
    const { things, torches } = this.things.now(time)
    paintFigures(pen, camera, { ...figures, things, people: this.people() }, isSeen)
    if (district && isDarkDistrict(district) && !hasGoggles) paintDark(pen, camera, player, room)
    else {
      const lit = torches.filter(({ x, z }) => isSeen(Math.round(x), Math.round(z)))
      paintGlows(pen, camera, lit, time)
    }
    if (hasGoggles) {
      pen.fillStyle = 'rgba(40,255,90,0.08)'
      pen.fillRect(0, 0, room.width, room.height)
    }
    paintVignette(pen, room)
    pen.restore()
  }

  end(): void {
    this.sizes.disconnect()
    this.canvas.remove()
  }

  private size(): void {
    const { canvas } = this
    const { clientWidth: width, clientHeight: height } = canvas
    if (!width || !height) return
    this.sharpness = Math.min(SHARPEST, devicePixelRatio || 1)
    canvas.width = Math.round(width * this.sharpness)
    canvas.height = Math.round(height * this.sharpness)
    // Makes the browser look for memory now, and not together with the first picture.
    if (this.pen) wipe(this.pen)
    this.foot = footOf(canvas.offsetHeight)
    this.room = { width, height: height - this.foot }
  }

  /** Returns a number that changes whenever a door opens or shuts. */
  private openDoors(): number {
    let sum = 0
    for (const [key, opening] of this.world.ground.openings) if (opening >= OPEN) sum += key
    return sum
  }

  private paintPictures(pen: Pen, isSeen: (gx: number, gy: number) => boolean): void {
    const { ox, oy, tile } = this.camera
    const { inSight, hangings } = this.world
    for (const height of inSight) {
      for (const { spot, wide, picture } of hangings.get(height) ?? []) {
        const { gx, gy, dx, dy } = spot
        if (!picture || !isSeen(gx, gy)) continue
        const scale = tile * (dy < 0 ? 1 : PICTURE)
        const w = scale * Math.min(PICTURE, wide / CELL_SIZE)
        const h = scale * Math.min(PICTURE, (wide * picture.height) / picture.width / CELL_SIZE)
        const x = ox + (gx + dx) * tile
        const y = oy + (gy + dy) * tile + (dy < 0 ? 0.12 * tile : 0)
        pen.drawImage(picture, Math.round(x - w / 2), Math.round(y - h / 2), Math.round(w), Math.round(h))
      }
    }
  }

  private paintStains(pen: Pen, isSeen: (gx: number, gy: number) => boolean): void {
    const { ox, oy, tile } = this.camera
    for (const { x, z, size, sprite, turn } of this.world.fight.stains.items) {
      const picture = spritePicture(sprite)
      const gx = toGrid(x)
      const gy = toGrid(z)
      if (!picture || !isSeen(Math.round(gx), Math.round(gy))) continue
      const high = (STAIN_HIGH * size * tile) / CELL_SIZE
      const wide = (high * picture.width) / picture.height
      pen.save()
      pen.globalAlpha = 0.82
      pen.translate(ox + gx * tile, oy + gy * tile)
      pen.scale(1, STAIN_FLAT)
      pen.rotate(turn)
      pen.drawImage(picture, -wide / 2, -high / 2, wide, high)
      pen.restore()
    }
  }
}
