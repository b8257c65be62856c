// Draws people, foes and things in the view from above, starting at the top of the picture. Shots, explosions and smoke
// come last.
import { spritePicture } from '#games/pixels/atlas.ts'
import { TOP_SPRITES } from '#games/pixels/sheets.ts'
import { smoothstep } from './names.ts'
import { FIGURE_TALL, paintPlayer } from './player.ts'
import type { TopCamera, TopExtra, TopFigures, TopFoe, TopLoot, TopPerson, TopShot, TopThing } from './state.ts'

type Pen = CanvasRenderingContext2D
/** The names of the pictures that were drawn for the player and the foes. A foe who fell over is "fallen:gray:1.00". */
interface TopDrawn {
  /**
   * Stays "" until the row of the player is painted, since the row's own function fills it in.
   */
  player: string
  /**
   * Foes in the order in which they were painted, smallest z first. A foe in a cell that is not
   * visible has no entry.
   */
  readonly foes: string[]
}

/**
 * The feet are 88% of the way down a picture, so the last 12% hangs below the position. At 100
 * pixels per cell a figure is 62 tall: it starts 54.56 above its position and ends 7.44 below.
 */
const FOOT = 0.88

/** Returns the name of the picture for a foe. Returns "" for a dead foe who is not charred: `topple` draws those. */
export function foeFrameAbove({ who, state, t, dir, isBurning, isBlind, isCharred, isMoving, ...foe }: TopFoe): string {
  // Loops through `count` pictures at `rate` per second. With t = 0.3, a walk at 8 per second
  // gives floor(2.4) % 4 = 2.
  const frame = (rate: number, count: number) => Math.floor(t * rate) % count
  // The order of these checks is the order of importance: a dead foe no longer burns, and a
  // burning foe shows neither blindness nor a blow. The charred death takes 0.22 seconds per
  // picture and stays on picture 5 from 1.1 seconds on.
  if (state === 'down') return isCharred ? `${who}-death-${Math.min(5, Math.floor(t / 0.22))}` : ''
  if (isBurning) return `${who}-burn-${frame(10, 8)}`
  if (isBlind) return `${who}-blind-${frame(6, 4)}`
  if (state === 'hit') return `${who}-hurt-${Math.min(3, Math.floor(t / 0.09))}`
  // Picture 0 lasts until 0.55, which is also when `paintFoe` has the load fully raised. Change
  // both limits together, or arms and load come apart.
  if (foe.throwing !== null) return `${who}-attack-${dir}-${foe.throwing < 0.55 ? 0 : foe.throwing < 0.7 ? 1 : 2}`
  // The limit of 2 matters for a windup of exactly 1, which would otherwise give picture 3. A
  // windup of 0.8 gives floor(2.4) = 2.
  if (state === 'fight' && foe.windup !== null) return `${who}-attack-${dir}-${Math.min(2, Math.floor(3 * foe.windup))}`
  if (state === 'chase' && isMoving) return `${who}-walk-${dir}-${frame(8, 4)}`
  // Also reached by a foe who fights without a windup, or who chases but stands still.
  return `${who}-idle-${dir}-${frame(4, 4)}`
}

/** `isSeen` returns whether a cell is visible. */
export function paintFigures(
  pen: Pen,
  camera: TopCamera,
  figures: TopFigures,
  isSeen: (gx: number, gy: number) => boolean,
): TopDrawn {
  const drawn: TopDrawn = { player: '', foes: [] }
  const { time, player } = figures
  // Painting is put off until the rows are sorted by z. A larger z is lower in the picture and
  // nearer to the viewer, so it has to cover what is behind it.
  const rows: { z: number; paint: () => void }[] = []
  // Whole numbers are the middles of cells, so rounding a position gives its cell: x = 2.4 belongs
  // to cell 2, x = 2.6 to cell 3.
  const add = <Item extends { x: number; z: number }>(items: readonly Item[], paint: (item: Item) => void) => {
    for (const item of items)
      if (isSeen(Math.round(item.x), Math.round(item.z))) rows.push({ z: item.z, paint: () => paint(item) })
  }
  add(figures.people, (person) => paintPerson(pen, camera, person, time))
  add(figures.loot, (loot) => paintLoot(pen, camera, loot, time))
  add(figures.foes, (foe) => drawn.foes.push(paintFoe(pen, camera, foe, player.x)))
  add(figures.things, (thing) => paintThing(pen, camera, thing))
  // The player is added without asking `isSeen`, and so is drawn whatever the cell's visibility.
  rows.push({
    z: player.z,
    paint: () => {
      drawn.player = paintPlayer(pen, camera, player, time)
    },
  })
  add(figures.thrown, (extra) => paintExtra(pen, camera, extra, 0.85))
  // Figures at the same height in the picture are drawn in the order in which they were added.
  rows.sort((a, b) => a.z - b.z)
  // The names in `drawn` are filled in here, so it must not be read before this loop.
  for (const { paint } of rows) paint()
  // Shots are not tested with `isSeen`, because a line can cross many cells. They come after the
  // rows and so lie over the figures.
  for (const shot of figures.shots) paintShot(pen, camera, shot)
  // A share of 0.5 centres an effect on its position, while thrown things use 0.85 and so stand on
  // theirs.
  for (const effect of figures.effects)
    if (isSeen(Math.round(effect.x), Math.round(effect.z))) paintExtra(pen, camera, effect, 0.5)
  return drawn
}

const pointOf = ({ ox, oy, tile }: TopCamera, { x, z }: { x: number; z: number }) =>
  [ox + x * tile, oy + z * tile] as const

/**
 * Keeps one red copy per picture, so that a flash does not build a new canvas in each frame. The
 * weak keys let a copy go once its picture is no longer used.
 */
const reddened = new WeakMap<HTMLCanvasElement, HTMLCanvasElement>()

/** A red copy of a picture, for somebody who was just hit. */
function redden(picture: HTMLCanvasElement): HTMLCanvasElement {
  const known = reddened.get(picture)
  if (known) return known
  const red = document.createElement('canvas')
  red.width = picture.width
  red.height = picture.height
  const pen = red.getContext('2d')
  if (pen) {
    pen.drawImage(picture, 0, 0)
    // Colours only where the picture already has pixels. With the default mode, the transparent
    // surroundings would become a red rectangle. At 70% opacity the drawing still shows through.
    pen.globalCompositeOperation = 'source-atop'
    pen.fillStyle = 'rgb(255 48 24 / 70%)'
    pen.fillRect(0, 0, red.width, red.height)
  }
  reddened.set(picture, red)
  return red
}

/** Draws a picture of a person or a foe whose feet are at this position. */
function paintFrame(pen: Pen, camera: TopCamera, name: string, at: { x: number; z: number }, isRed = false): void {
  const plain = TOP_SPRITES.picture(name)
  const picture = plain && isRed ? redden(plain) : plain
  // A picture that is not available is skipped without an error, and the next frame asks for it
  // again.
  if (!picture) return
  const [x, y] = pointOf(camera, at)
  const tall = FIGURE_TALL * camera.tile
  // The height is the same for all figures; the width follows from the shape of the picture, so
  // nothing is stretched.
  const wide = (tall * picture.width) / picture.height
  pen.drawImage(picture, x - wide / 2, y - FOOT * tall, wide, tall)
}

function paintShadow(pen: Pen, camera: TopCamera, at: { x: number; z: number }, scale = 1): void {
  const [x, y] = pointOf(camera, at)
  pen.fillStyle = 'rgb(0 0 0 / 30%)'
  pen.beginPath()
  pen.ellipse(x, y, 0.2 * camera.tile * scale, 0.07 * camera.tile * scale, 0, 0, 2 * Math.PI)
  pen.fill()
}

function paintPerson(pen: Pen, camera: TopCamera, person: TopPerson, time: number): void {
  const { dir, isMoving, name } = person
  paintShadow(pen, camera, person)
  // People share the "you" pictures with the player. At time 1.3 the walk shows floor(11.7) % 4 =
  // 3.
  paintFrame(pen, camera, isMoving ? `you-walk-${dir}-${Math.floor(9 * time) % 4}` : `you-idle-${dir}`, person)
  if (!name) return
  const [x, y] = pointOf(camera, person)
  const size = Math.max(10, Math.round(0.13 * camera.tile))
  // Spreading the name splits it by code points, so the cut after 18 cannot halve a surrogate pair
  // as slicing the string could.
  const label = [...name].slice(0, 18).join('')
  // The middle of the label. At 100 pixels per cell the text size is 13, which puts it 58.9 + 11.7
  // = 70.6 above the feet, and the box clears the head.
  const at = Math.round(y - FIGURE_TALL * camera.tile * 0.95 - 0.9 * size)
  pen.font = `700 ${size}px system-ui, sans-serif`
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  // The font has to be set before this, because the measured width depends on it. The extra `size`
  // leaves half a letter height free at both ends.
  const wide = pen.measureText(label).width + size
  pen.fillStyle = 'rgb(10 6 20 / 72%)'
  pen.fillRect(x - wide / 2, at - 0.65 * size, wide, 1.3 * size)
  pen.fillStyle = '#fff6e8'
  pen.fillText(label, x, at)
}

function paintLoot(pen: Pen, camera: TopCamera, loot: TopLoot, time: number): void {
  const { tile } = camera
  const [x, y] = pointOf(camera, loot)
  const high = loot.tall * tile
  // Loot bobs by 3% of a cell. Adding x to the phase keeps neighbours from moving in step. The
  // shadow does not use this value and stays on the floor.
  const top = y - 0.9 * high + 0.03 * tile * Math.sin(4 * time + loot.x)
  paintShadow(pen, camera, loot, 0.6)
  const picture = loot.icon ? TOP_SPRITES.picture(loot.icon) : spritePicture(loot.sprite)
  if (picture) {
    const ratio = picture.width / picture.height
    // A wide icon is squeezed to 1.6 times its height: at 30 pixels high, a ratio of 3 gives 48
    // pixels instead of 90.
    const wide = high * (loot.icon ? Math.min(1.6, ratio) : ratio)
    pen.drawImage(picture, x - wide / 2, top, wide, high)
    return
  }
  // Without a picture, a violet diamond marks the spot and bobs in the same way.
  const middle = top + 0.9 * high
  pen.fillStyle = '#c1a6f2'
  pen.beginPath()
  pen.moveTo(x, middle - 0.4 * high)
  pen.lineTo(x + 0.28 * high, middle)
  pen.lineTo(x, middle + 0.4 * high)
  pen.lineTo(x - 0.28 * high, middle)
  pen.fill()
}

function paintFoe(pen: Pen, camera: TopCamera, foe: TopFoe, playerX: number): string {
  const name = foeFrameAbove(foe)
  // An empty name means a dead foe who is not charred.
  if (!name) return topple(pen, camera, foe, playerX)
  if (foe.state !== 'down') paintShadow(pen, camera, foe)
  paintFrame(pen, camera, name, foe)
  // The red copy goes over the plain picture and fades with `flash`. The opacity must return to 1,
  // or whatever is painted next would be faint too.
  if (foe.flash > 0) {
    pen.globalAlpha = 0.75 * foe.flash
    paintFrame(pen, camera, name, foe, true)
    pen.globalAlpha = 1
  }
  const load = foe.carries ? spritePicture(foe.carries) : null
  if (load) {
    const { tile } = camera
    const [x, y] = pointOf(camera, foe)
    const high = 0.34 * tile
    const wide = (high * load.width) / load.height
    // A throw begins with the load at 0.55 of the figure's height and raises it to full height by
    // 0.55. Without a throw the load is held overhead.
    const lifted = foe.throwing !== null && foe.throwing < 0.55 ? smoothstep(foe.throwing / 0.55) : 1
    pen.drawImage(load, x - wide / 2, y - FIGURE_TALL * tile * (0.55 + 0.45 * lifted) - 0.6 * high, wide, high)
  }
  return name
}

/** Draws a foe who falls over, away from the player. */
function topple(pen: Pen, camera: TopCamera, foe: TopFoe, playerX: number): string {
  const part = Math.min(1, foe.t / 0.35)
  const [x, y] = pointOf(camera, foe)
  pen.save()
  // Moves the origin to the feet, so that the body turns around them. That is why the picture is
  // then drawn with a camera and a position of zero.
  pen.translate(x, y)
  // Positive angles turn clockwise, so a foe to the right of the player, or at the same x, falls
  // to the right. The end is a quarter turn, reached after 0.35 seconds.
  pen.rotate(((foe.x >= playerX ? 1 : -1) * smoothstep(part) * Math.PI) / 2)
  paintFrame(pen, { ox: 0, oy: 0, tile: camera.tile }, `${foe.who}-hurt-1`, { x: 0, z: 0 })
  pen.restore()
  return `fallen:${foe.who}:${part.toFixed(2)}`
}

function paintThing(pen: Pen, camera: TopCamera, { sprite, tall, lift, alpha = 1, wall, ...at }: TopThing): void {
  const picture = spritePicture(sprite)
  if (!picture) return
  const { tile } = camera
  const [x, y] = pointOf(camera, at)
  const high = tall * tile
  const wide = (high * picture.width) / picture.height
  // Without a wall, the step [0, -1] makes `lift` raise the picture straight up, by half its
  // value: a lift of 0.4 is 0.2 cells.
  const [dx, dy] = wall ?? [0, -1]
  // A thing on the wall nearest the viewer is moved down by another 35% of its height. With wall
  // [0, 1], lift 0.5, tall 0.4 and 100 pixels per cell, its lower edge is 25 + 14 = 39 pixels
  // below the position.
  const foot = y + 0.5 * lift * tile * dy + (wall && dy > 0 ? 0.35 * high : 0)
  pen.globalAlpha = alpha
  pen.drawImage(picture, x + 0.5 * lift * tile * dx - wide / 2, foot - high, wide, high)
  pen.globalAlpha = 1
}

/** `above` is the share of the picture that is drawn above its position. */
function paintExtra(pen: Pen, camera: TopCamera, { sprite, size, alpha, ...at }: TopExtra, above: number): void {
  const picture = spritePicture(sprite)
  if (!picture) return
  const [x, y] = pointOf(camera, at)
  const high = 0.6 * size * camera.tile
  const wide = (high * picture.width) / picture.height
  pen.globalAlpha = alpha
  pen.drawImage(picture, x - wide / 2, y - above * high, wide, high)
  pen.globalAlpha = 1
}

/** How the lines of shots look: their width in cells, and the colour and opacity at both ends. */
const LINES = {
  laser: { width: 0.05, from: ['255 60 40', 0.9], to: ['255 20 20', 0.8] },
  foe: { width: 0.035, from: ['255 200 120', 0.9], to: ['255 140 60', 0.35] },
  gun: { width: 0.035, from: ['255 236 170', 0.9], to: ['255 190 90', 0.35] },
} as const

function paintShot(pen: Pen, camera: TopCamera, { from, to, kind, age }: TopShot): void {
  const { tile } = camera
  const { width, ...ends } = LINES[kind]
  const [x0, y0] = pointOf(camera, from)
  const [x1, y1] = pointOf(camera, to)
  // Raises both ends by 0.3 cells, so that the line runs at body height and not along the floor.
  const up = 0.3 * tile
  const line = pen.createLinearGradient(x0, y0 - up, x1, y1 - up)
  // The indexes 0 and 1 serve as the places of the two colours in the gradient. Both fade with
  // age: a gun's shot at age 0.5 goes from 0.45 to 0.175.
  for (const [at, [color, strength]] of [ends.from, ends.to].entries())
    line.addColorStop(at, `rgb(${color} / ${strength * (1 - age)})`)
  pen.strokeStyle = line
  // Below about 43 pixels per cell, a gun's line would be thinner than 1.5 pixels, so the minimum
  // applies.
  pen.lineWidth = Math.max(1.5, width * tile)
  pen.lineCap = 'round'
  pen.beginPath()
  pen.moveTo(x0, y0 - up)
  pen.lineTo(x1, y1 - up)
  pen.stroke()
}
