// Draws pins for players of the maze, skulls where they died, and a flag for the furthest run of each skier.
import { groupDigits } from '#common/texts/numbers.ts'
import { districtRing } from '#games/land/cells.ts'
import type { RankedSkier } from '#games/trail/ski-board.ts'
import { whoLabel } from '#games/trail/who.ts'
import type { Facts } from '../../data/facts.ts'
import { byStanding, type Runner } from '../../data/people.ts'
import type { Point } from '../camera.ts'
import { COLORS } from '../colors.ts'
import { type Group, gather, isInSight, marginOf, middleOf } from './gather.ts'
import { type Canvas, COUNT_FONT, disc, LINE_FONT, type Pen, SMALL_COUNT_FONT } from './pen.ts'
import { ringSquare } from './ring-square.ts'

const PIN_MARGIN = { left: 30, top: 10, right: 30, bottom: 40 }
const PIN_REACH = 20
const FLAG_REACH = 18

/** Names the first person of a group and counts the others: "Lena +2". */
const titleOf = <Person extends Runner | RankedSkier>({ members: [first, ...others] }: Group<Person>): string =>
  `${first ? whoLabel(first) : ''}${others.length > 0 ? ` +${others.length}` : ''}`

function drawPin(pen: Pen, { at: { x, y }, members }: Group<Runner>): void {
  const online = members.some((runner) => runner.online)
  const head = { x, y: y - 18 }
  pen.fillStyle = 'rgba(0,0,0,.25)'
  pen.fillRect(x - 4, y - 1, 8, 2)
  if (online) {
    disc(pen, head, 15)
    pen.fillStyle = 'rgba(255,77,77,.3)'
    pen.fill()
  }
  pen.beginPath()
  pen.arc(head.x, head.y, 10, 0.8 * Math.PI, 0.2 * Math.PI)
  pen.lineTo(x, y)
  pen.closePath()
  pen.lineWidth = 2
  pen.strokeStyle = COLORS.mine
  pen.stroke()
  pen.fillStyle = online ? COLORS.runner : COLORS.runnerAway
  pen.fill()
  pen.fillStyle = COLORS.mine
  if (members.length === 1) {
    disc(pen, head, 3.5)
    pen.fill()
    return
  }
  pen.font = COUNT_FONT
  pen.textAlign = 'center'
  pen.fillText(String(members.length), x, y - 14)
}

function drawSkull(pen: Pen, at: Point, cell: number): void {
  const radius = Math.max(7, Math.min(11, 0.42 * cell))
  disc(pen, at, radius)
  pen.fillStyle = 'rgba(14,14,22,.88)'
  pen.fill()
  pen.lineWidth = 1
  pen.strokeStyle = 'rgba(235,229,244,.75)'
  pen.stroke()
  pen.font = `${1.3 * radius}px system-ui, sans-serif`
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  pen.fillStyle = '#f2f2f7'
  pen.fillText('☠', at.x, at.y + 0.5)
  pen.textBaseline = 'alphabetic'
}

/** Draws a dashed square around all districts that players of the maze have reached. */
function drawFurthest({ pen, camera, size }: Canvas, furthest: number): void {
  const square = ringSquare(camera, size, districtRing(furthest))
  if (square.side >= 6 * size.width) return
  pen.setLineDash([6, 4])
  pen.lineWidth = 1.5
  pen.strokeStyle = 'rgba(255,77,77,.7)'
  pen.strokeRect(square.x, square.y, square.side, square.side)
  pen.setLineDash([])
  pen.font = LINE_FONT
  pen.textAlign = 'left'
  pen.fillStyle = COLORS.runner
  const x = Math.max(6, Math.min(size.width - 180, square.x))
  const y = Math.max(14, Math.min(size.height - 6, square.y - 5))
  const words = `furthest anyone has gone: district ${groupDigits(furthest)}`
  // Give the words a dark outline, because red alone is hard to see on the land.
  pen.lineWidth = 4
  pen.lineJoin = 'round'
  pen.strokeStyle = 'rgba(14,14,22,.85)'
  pen.strokeText(words, x, y)
  pen.fillText(words, x, y)
}

/** Draws the maze's players; returns how many pins, players and skulls are in view. */
export function drawMaze(canvas: Canvas, { runners, skulls, furthest }: Facts) {
  const { pen, camera, size, plates } = canvas
  if (furthest > 0) drawFurthest(canvas, furthest)
  const fallen = skulls
    .map(({ district }) => middleOf(camera, size, district))
    .filter((at) => isInSight(at, size, marginOf(14)))
  for (const at of fallen) drawSkull(pen, at, camera.cell)
  const groups = gather(byStanding(runners), PIN_REACH, ({ district }) => {
    const at = middleOf(camera, size, district)
    return isInSight(at, size, PIN_MARGIN) ? at : null
  })
  // Draw the pins from last to first, so that the first is on top.
  for (const group of groups.toReversed()) drawPin(pen, group)
  for (const { at } of groups) plates.keep({ left: at.x - 10, top: at.y - 28, wide: 20, high: 28 })
  for (const group of groups) {
    const online = group.members.some((runner) => runner.online)
    plates.place(
      pen,
      size,
      { x: group.at.x, y: group.at.y - 18 },
      {
        title: titleOf(group),
        second: groupDigits(group.members[0]?.district ?? 0),
        color: online ? COLORS.runner : 'rgba(255,120,120,.55)',
        offset: 15,
      },
    )
  }
  return {
    pins: groups.length,
    runners: groups.reduce((sum, { members }) => sum + members.length, 0),
    skulls: fallen.length,
  }
}

function drawFlag(pen: Pen, { at: { x, y }, members }: Group<RankedSkier>): void {
  pen.lineWidth = 2
  pen.strokeStyle = COLORS.skierInk
  pen.beginPath()
  pen.moveTo(x, y)
  pen.lineTo(x, y - 20)
  pen.stroke()
  pen.beginPath()
  pen.moveTo(x, y - 20)
  pen.lineTo(x + 15, y - 15)
  pen.lineTo(x, y - 10)
  pen.closePath()
  pen.fillStyle = COLORS.skier
  pen.fill()
  pen.lineWidth = 1
  pen.stroke()
  if (members.length === 1) return
  pen.font = SMALL_COUNT_FONT
  pen.textAlign = 'center'
  pen.fillStyle = COLORS.skierInk
  pen.fillText(String(members.length), x + 5, y - 12)
}

/** Draws a flag where each skier's best run ended. Returns how many skiers are in view. */
export function drawSkiers({ pen, camera, size, plates }: Canvas, { skiers }: Facts): number {
  const best = [...skiers].sort((a, b) => b.best - a.best)
  const groups = gather(best, FLAG_REACH, (skier) => {
    const at = middleOf(camera, size, skier.best)
    return isInSight(at, size, PIN_MARGIN) ? at : null
  })
  for (const group of groups) drawFlag(pen, group)
  for (const { at } of groups) plates.keep({ left: at.x, top: at.y - 20, wide: 15, high: 20 })
  for (const group of groups)
    plates.place(
      pen,
      size,
      { x: group.at.x, y: group.at.y - 15 },
      {
        title: titleOf(group),
        second: groupDigits(group.members[0]?.best ?? 0),
        color: COLORS.skier,
        offset: 18,
      },
    )
  return groups.reduce((sum, { members }) => sum + members.length, 0)
}
