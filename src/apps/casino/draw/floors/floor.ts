// A floor with everybody on it. It is drawn in this order: the upper wall, the background, things on the walls, things
// and people from far to near, words, and the dark into which the floor fades.
import type { PixelSprite } from '#games/pixels/pen/pixel-sprite.ts'
import { type FloorThing, type MachineRow, machineRows } from '../../floor/records.ts'
import { ARCADE_KINDS } from '../arcade/things.ts'
import { INK } from '../base/colours.ts'
import { type Box, brushAt, fillEllipse, fillPixels, type Pen } from '../base/pen.ts'
import { cachedCanvas, drawSprite } from '../base/sprites.ts'
import { drawCentredText, drawOutlinedText, drawText, fittedText, textWidth } from '../base/text.ts'
import { couchFigureSprite, figureSprite, seatedFigureSprite, seatedManSprite } from '../people/figures.ts'
import { manAtlasReady, manSitFrame, manWalkFrame } from '../people/men.ts'
import { furnitureSprite } from '../things/furniture.ts'
import { besideOthers, type Feet } from './beside-others.ts'
import { drawBubbles, type Speaker } from './bubbles.ts'
import type { FloorPerson, FloorScene } from './scene.ts'
import { drawFloorThing } from './things.ts'
import { drawUpperWall } from './upper-wall.ts'
import { drawWallThing } from './wall.ts'

/** The lit sign over a row of machines. Its lights run in three steps, so each sign has three pictures. */
function machineSign({ w: tiles, kind, denom }: MachineRow, phase: number) {
  const w = tiles * 16 - 3
  return cachedCanvas(`sign ${kind} ${denom} ${tiles} ${phase}`, w, 11, (ctx) => {
    const isPoker = kind === 'poker'
    const fill = brushAt(ctx)
    fill(INK, 0, 0, w, 11)
    fill(isPoker ? '#101a40' : '#2a0e1c', 1, 1, w - 2, 9)
    for (let at = 2; at < w - 3; at += 3) {
      const colour = (phase + Math.floor(at / 3)) % 3 === 0 ? '#fff3c0' : '#8a6420'
      fill(colour, at, 0)
      fill(colour, w - 1 - at, 10)
    }
    const words = isPoker ? 'VIDEO POKER' : `${denom >= 25 ? 'HIGH LIMIT' : 'VELMORA GOLD'} $${denom}`
    drawCentredText(ctx, fittedText(words, w - 4), w / 2, 3, isPoker ? '#9ad1ff' : '#ffe7a0')
  })
}

/**
 * How far the picture of a thing can reach beyond its tiles, in pixels: `ASIDE` to the sides and down, `UP` upwards.
 */
const ASIDE = 24
const UP = 64
const isInSight = (thing: FloorThing, { cx, cy, w, h }: FloorScene) =>
  (thing.x + thing.w) * 16 + ASIDE > cx &&
  thing.x * 16 - ASIDE < cx + w &&
  (thing.y + thing.h) * 16 + ASIDE > cy &&
  thing.y * 16 - UP < cy + h

/**
 * Whether somebody stands behind this pillar. They would seem to stand inside it, so the pillar is then drawn half
 * transparent.
 */
const hidesSomebody = ({ kind, x, y }: FloorThing, { people }: FloorScene) =>
  kind === 'pillar' &&
  people.some((one) => Math.abs(one.x - 16 * x - 8) < 14 && one.y > 16 * y - 14 && one.y < 16 * y + 8)

interface Item {
  depth: number
  draw: () => void
}

const standingBack = (look: number) => manWalkFrame(look, 'up', false, 0) ?? figureSprite(look, 'up', 0)

/** The guest who always plays at this machine. */
function guest({ kind, sitter = 0, spot }: FloorThing) {
  const [x, y] = spot ?? [0, 0]
  return ARCADE_KINDS.has(kind)
    ? { sprite: standingBack(sitter), x: x * 16 + 8, y: y * 16 + 12 }
    : { sprite: seatedManSprite(sitter) ?? seatedFigureSprite(sitter), x: x * 16 + 8, y: (y + 1) * 16 - 3 }
}

interface Pose {
  readonly sprite: PixelSprite
  readonly x: number
  readonly y: number
  readonly depth: number
  readonly stands?: boolean
  /**
   * Where the name goes if it is written below the person. Over the head of somebody who plays, it would hide the
   * dealer.
   */
  readonly nameY?: number
}

/** Which picture shows a person, where the feet are on the floor, and how near the person is to the viewer. */
function poseOf({ look, x, y, facing, step, frame, seated }: FloorPerson, things: readonly FloorThing[]): Pose {
  const col = Math.floor(x / 16)
  const row = Math.floor((y - 2) / 16)
  const seat = seated ? things.find(({ spot }) => spot?.[0] === col && spot[1] === row) : undefined
  if (!seat) {
    const sprite = manWalkFrame(look, facing, step !== 0, frame) ?? figureSprite(look, facing, step)
    return { sprite, x: Math.round(x), y: Math.round(y), depth: y, stands: true }
  }
  const bottom = (seat.y + 1) * 16
  if (seat.kind === 'couch') {
    const man = manSitFrame(look)
    return { sprite: man ?? couchFigureSprite(look), x: seat.x * 16 + 8, y: bottom + (man ? 2 : -5), depth: bottom + 1 }
  }
  if (seat.kind === 'stool') {
    const sprite = seatedManSprite(look, false) ?? seatedFigureSprite(look, false)
    return { sprite, x: seat.x * 16 + 8, y: bottom - 12, depth: bottom + 1, nameY: bottom + 1 }
  }
  if (seat.kind === 'slot' || seat.kind === 'poker') {
    const sprite = seatedManSprite(look) ?? seatedFigureSprite(look)
    return { sprite, x: col * 16 + 8, y: (row + 1) * 16 - 3, depth: y }
  }
  return { sprite: standingBack(look), x: Math.round(x), y: Math.round(y), depth: y, nameY: Math.round(y) + 3 }
}

export function drawFloor(ctx: Pen, scene: FloorScene) {
  const { floor, cx, cy, now, w, h } = scene
  fillPixels(ctx, '#0b0712', 0, 0, w, h)
  drawUpperWall(ctx, -cx, -cy)
  ctx.drawImage(scene.background, -cx, -cy)
  for (const thing of floor.things) if (thing.onWall) drawWallThing(ctx, thing, scene)
  if (floor.n === 1) {
    const title = 'VELMORA GRAND CASINO'
    const wide = textWidth(title) + 10
    fillPixels(ctx, '#c9a040', 240 - Math.round(wide / 2) - cx, -cy, wide, 11)
    fillPixels(ctx, '#170c26', 241 - Math.round(wide / 2) - cx, 1 - cy, wide - 2, 9)
    drawOutlinedText(ctx, title, 240 - Math.floor(textWidth(title) / 2) - cx, 3 - cy, '#ffe7a0', 1, '#8a4fd0')
  }

  const items: Item[] = []
  for (const thing of floor.things)
    if (!thing.onWall && thing.kind !== 'stage' && isInSight(thing, scene))
      items.push({
        depth: (thing.y + thing.h) * 16,
        draw() {
          ctx.globalAlpha = hidesSomebody(thing, scene) ? 0.5 : 1
          drawFloorThing(ctx, thing, scene)
          ctx.globalAlpha = 1
        },
      })
  for (const row of machineRows(floor))
    items.push({
      depth: (row.y + 1) * 16 + 0.5,
      draw: () => ctx.drawImage(machineSign(row, Math.floor(now / 150) % 3), row.x * 16 - cx + 1, row.y * 16 - cy - 35),
    })
  for (const { kind, part, x, y } of floor.things)
    if (kind === 'couch' && !manAtlasReady())
      items.push({
        depth: (y + 1) * 16 + 1.5,
        draw: () =>
          drawSprite(
            ctx,
            furnitureSprite(`couch-arm-${part}`),
            x * 16 + (part === 'r' ? 12 : 0) - cx,
            (y + 1) * 16 - 18 - cy,
          ),
      })
  for (const thing of floor.things)
    if (thing.sitter !== undefined && thing.spot) {
      const { sprite, x, y } = guest(thing)
      items.push({ depth: (thing.spot[1] + 1) * 16 - 1, draw: () => drawSprite(ctx, sprite, x - cx, y - cy) })
    }
  // Names are drawn over all things and people, so that a person in front of another does not hide the other's name.
  const labels: (() => void)[] = []
  const speakers = new Map<string, Speaker>()
  const staff = floor.things.filter((thing) => thing.staff !== undefined).map((thing) => staffBox(thing, cx, cy))
  const people: Box[] = []
  const names: Box[] = []
  const standing: Feet[] = []
  for (const person of scene.people) {
    const { sprite, x: feet, y, depth, stands, nameY } = poseOf(person, floor.things)
    const x = person.step === 0 ? besideOthers(feet, y, standing) : feet
    const top = y - cy - sprite.ay
    const name = person.label ? labelBox(person.label, x - cx, nameY === undefined ? top - 8 : nameY - cy, w) : null
    if (name) {
      // If two names would overlap, write one above the other.
      while (names.some((other) => isOver(name, other))) name.y -= name.h
      names.push(name)
    }
    speakers.set(person.id, { x: x - cx, top: name && nameY === undefined ? name.y : top })
    people.push({ x: x - cx - 7, y: top, w: 14, h: 15 }, ...(name ? [name] : []))
    items.push({
      depth,
      draw: () => {
        if (stands) fillEllipse(ctx, x - cx, y - cy, 6, 2, 'rgba(0,0,0,.3)')
        drawSprite(ctx, sprite, x - cx, y - cy)
      },
    })
    if (name) labels.push(() => drawLabel(ctx, person.label ?? '', name))
  }
  items.sort((a, b) => a.depth - b.depth)
  for (const { draw } of items) draw()
  for (const draw of labels) draw()

  drawBubbles(ctx, scene.said ?? [], speakers, { people, staff }, { w, top: scene.top ?? 0 })
  if (scene.goal)
    fillPixels(ctx, 'rgba(240,192,64,.7)', scene.goal[0] * 16 + 6 - cx, scene.goal[1] * 16 + 10 - cy, 4, 2)
  const me = scene.people.find(({ id }) => id === 'me')
  if (scene.atHand?.use && me) drawAtHand(ctx, scene.atHand.use.name.toUpperCase(), Math.round(me.x) - cx, me.y - cy, w)
  if (scene.fade > 0) fillPixels(ctx, `rgba(8,5,12,${scene.fade})`, 0, 0, w, h)
}

/** The area in which the staff behind a thing is seen. */
function staffBox({ kind, x, y, w, h }: FloorThing, cx: number, cy: number): Box {
  // A booth's dealer stands a step aside, below the sign.
  if (kind === 'booth') return { x: x * 16 - cx, y: (y + h) * 16 - 64 - cy, w: 20, h: 50 }
  return { x: x * 16 + 10 - cx, y: y * 16 - 4 - cy, w: w * 16 - 20, h: 18 }
}

const isOver = (one: Box, other: Box) =>
  Math.abs(one.y - other.y) < one.h && one.x < other.x + other.w && other.x < one.x + one.w

/**
 * Returns where to write a person's name. If the person is near the edge, the name moves so that all of it can be read.
 */
function labelBox(label: string, x: number, y: number, w: number) {
  const wide = textWidth(label.slice(0, 14)) + 2
  const left = Math.round(x - wide / 2)
  return { x: x < 0 || x >= w ? left : Math.max(1, Math.min(w - wide - 1, left)), y, w: wide, h: 7 }
}

function drawLabel(ctx: Pen, label: string, { x, y, w, h }: Box) {
  fillPixels(ctx, 'rgba(20,16,24,.72)', x, y, w, h)
  drawText(ctx, label.slice(0, 14), x + 1, y + 1, '#f4eefc')
}

/** Writes over the player's head what they can use here. */
function drawAtHand(ctx: Pen, text: string, x: number, feet: number, w: number) {
  const wide = textWidth(text)
  const left = Math.max(2, Math.min(w - wide - 6, x - Math.floor(wide / 2) - 2))
  const top = Math.round(feet) - 51
  fillPixels(ctx, 'rgba(20,16,24,.88)', left, top, wide + 4, 9)
  fillPixels(ctx, '#c9a040', left, top + 9, wide + 4)
  drawText(ctx, text, left + 2, top + 2, '#ffe7a0')
}
