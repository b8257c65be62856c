// Reduces a picture with soft colours to a palette: boxes of colours are halved where they are widest.
import { blank, type Picture } from './picture.ts'

type Colour = readonly [r: number, g: number, b: number, alpha: number]
interface Box {
  /** A colour, and how many pixels have it. */
  list: [Colour, number][]
  axis: 0 | 1 | 2 | 3
  /** How far its colours lie from their mean along `axis`: squared, and summed over their pixels. */
  weight: number
}
const AXES = [0, 1, 2, 3] as const

function boxOf(list: [Colour, number][]): Box {
  const pixels = list.reduce((sum, [, count]) => sum + count, 0)
  const spreads = AXES.map((axis) => {
    const mean = list.reduce((sum, [colour, count]) => sum + colour[axis] * count, 0) / pixels
    return list.reduce((sum, [colour, count]) => sum + (colour[axis] - mean) ** 2 * count, 0)
  })
  const weight = Math.max(...spreads)
  return { list, weight, axis: AXES[spreads.indexOf(weight)] ?? 0 }
}

function halved({ list, axis }: Box): [Box, Box] {
  const sorted = [...list].sort(([a], [b]) => a[axis] - b[axis])
  const half = sorted.reduce((sum, [, count]) => sum + count, 0) / 2
  let passed = 0
  const middle = sorted.findIndex(([, count]) => {
    passed += count
    return passed >= half
  })
  const cut = Math.min(sorted.length - 1, Math.max(1, middle))
  return [boxOf(sorted.slice(0, cut)), boxOf(sorted.slice(cut))]
}

/** The mean of some colours, weighted by how many pixels have them. */
function meanOf(list: readonly [Colour, number][]): Colour {
  const pixels = list.reduce((sum, [, count]) => sum + count, 0)
  const mean = (axis: 0 | 1 | 2 | 3) =>
    Math.round(list.reduce((sum, [colour, count]) => sum + colour[axis] * count, 0) / pixels)
  return [mean(0), mean(1), mean(2), mean(3)]
}

const apart = (a: Colour, b: Colour) =>
  (a[0] - b[0]) ** 2 + (a[1] - b[1]) ** 2 + (a[2] - b[2]) ** 2 + (a[3] - b[3]) ** 2

/** The number of the palette's nearest colour. */
function nearest(colour: Colour, palette: readonly Colour[]): number {
  let best = Number.POSITIVE_INFINITY
  let number = 0
  palette.forEach((other, i) => {
    const far = apart(colour, other)
    if (far < best) [best, number] = [far, i]
  })
  return number
}

const ROUNDS = 6

/** `rgba` has four bytes for each pixel. */
export function quantised(rgba: Uint8ClampedArray, w: number, h: number): { picture: Picture; colours: Colour[] } {
  const colourAt = (i: number): Colour => {
    const [r = 0, g = 0, b = 0, alpha = 0] = rgba.subarray(i * 4, i * 4 + 4)
    return alpha ? [r, g, b, alpha] : [0, 0, 0, 0]
  }
  const counts = new Map<string, [Colour, number]>()
  for (let i = 0; i < w * h; i++) {
    const colour = colourAt(i)
    const entry = counts.get(colour.join())
    if (entry) entry[1]++
    else counts.set(colour.join(), [colour, 1])
  }
  counts.delete('0,0,0,0')
  let boxes = [boxOf([...counts.values()])]
  while (boxes.length < 255) {
    const widest = boxes.reduce((most, box) => (box.weight > most.weight ? box : most))
    if (widest.list.length < 2) break
    boxes = [...boxes.filter((box) => box !== widest), ...halved(widest)]
  }
  // Each colour then moves to the nearest mean, and the means are taken again. That removes the bands.
  let palette = boxes.map(({ list }) => meanOf(list))
  for (let round = 0; round < ROUNDS; round++) {
    const near = palette.map((): [Colour, number][] => [])
    for (const entry of counts.values()) near[nearest(entry[0], palette)]?.push(entry)
    palette = palette.map((colour, i) => (near[i]?.length ? meanOf(near[i]) : colour))
  }
  const numbers = new Map([...counts].map(([key, [colour]]) => [key, 1 + nearest(colour, palette)]))
  const picture = blank(w, h)
  picture.px.forEach((_, i) => {
    picture.px[i] = numbers.get(colourAt(i).join()) ?? 0
  })
  return { picture, colours: [[0, 0, 0, 0], ...palette] }
}
