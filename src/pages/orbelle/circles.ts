// Lays out the whole network as circles within circles. A circle with others inside is a kind, and an empty one is a
// page.
import { hierarchy, pack } from 'd3-hierarchy'
import { TURN } from '../numbers.ts'
import type { WholeMap } from './whole-map.ts'

export interface Circle {
  readonly index: number
  readonly label: string
  readonly n: number
  readonly at: string
  readonly tx: string
  readonly parent: Circle | null
  readonly kids: Circle[]
  readonly depth: number
  hue: number
  x: number
  y: number
  r: number
  /** How much room the circle's name has in this frame. */
  room: number
}

const GOLDEN = Math.PI * (3 - Math.sqrt(5))

/** A number from 0 to 1 that is always the same for a text. */
function turnOf(text: string): number {
  let h = 2166136261
  for (let i = 0; i < text.length; i++) h = Math.imul(h ^ text.charCodeAt(i), 16777619)
  return ((h >>> 0) % 100_000) / 100_000
}

export function layOut(whole: WholeMap): Circle[] {
  const circles: Circle[] = []
  for (let index = 0; index < whole.count; index++) {
    const parent = index ? (circles[whole.parent[index] ?? 0] ?? null) : null
    const depth = parent ? parent.depth + 1 : 0
    const hue = depth === 0 ? 255 : depth === 1 ? (whole.hue[index] ?? 0) : ((parent?.hue ?? 0) + 9) % 360
    const circle: Circle = {
      index,
      parent,
      depth,
      hue,
      kids: [],
      x: 0,
      y: 0,
      r: 0,
      room: 0,
      label: whole.label[index] ?? '',
      n: whole.n[index] ?? 0,
      at: whole.at[index] ?? '',
      tx: whole.tx[index] ?? '',
    }
    parent?.kids.push(circle)
    circles.push(circle)
  }
  const [root] = circles
  if (!root) return circles
  const tree = hierarchy(root, (circle) => circle.kids)
    .sum((circle) => (circle.kids.length ? 0 : Math.max(1, Math.log2(1 + circle.n))))
    .sort((a, b) => (b.value ?? 0) - (a.value ?? 0))
  const packed = pack<Circle>()
    .size([1000, 1000])
    .padding(({ depth }) => (depth ? 1.6 + 2 / (1 + depth) : 8))(tree)
  packed.each((node) => {
    Object.assign(node.data, { x: node.x - 500, y: node.y - 500, r: node.r })
    if (node.children) node.data.kids.splice(0, Infinity, ...node.children.map((child) => child.data))
  })
  for (const circle of circles)
    if (circle.kids.length >= 5 && circle.kids.every((kid) => !kid.kids.length)) sow(circle, whole.id[circle.index])
  return circles
}

/** Arranges the pages of a kind like the seeds of a sunflower, with the largest in the middle. */
function sow(kind: Circle, id = 'everything') {
  const least = Math.min(...kind.kids.map((kid) => kid.r))
  const gap = (kind.r - least) / Math.sqrt(kind.kids.length)
  if (gap <= 0) return
  const turn = TURN * turnOf(id)
  for (const [j, kid] of kind.kids.entries()) {
    const away = gap * Math.sqrt(j + 0.5)
    kid.x = kind.x + away * Math.cos(turn + j * GOLDEN)
    kid.y = kind.y + away * Math.sin(turn + j * GOLDEN)
    kid.r = Math.min(kid.r, 0.6 * gap)
  }
}
