// Turns the path of a drawing into points, from which the relief is made. It knows M L H V Q A Z, absolute and
// relative.
import type { Flat } from '../solid/shapes.ts'

/** Numbers that each command takes. */
const TAKES: Readonly<Record<string, number>> = { M: 2, L: 2, H: 1, V: 1, Q: 4, A: 7, Z: 0 }
const STEPS = 24

const curve = (from: Flat, bend: Flat, to: Flat): Flat[] =>
  Array.from({ length: STEPS }, (_, i) => {
    const t = (i + 1) / STEPS
    const mix = (a: number, b: number, c: number) => (1 - t) ** 2 * a + 2 * t * (1 - t) * b + t * t * c
    return [mix(from[0], bend[0], to[0]), mix(from[1], bend[1], to[1])]
  })

/** An arc of a circle. */
function arc([ax, ay]: Flat, r: number, isLong: boolean, isClockwise: boolean, [bx, by]: Flat): Flat[] {
  const half = Math.hypot(bx - ax, by - ay) / 2
  const radius = Math.max(r, half)
  const away = Math.sqrt(radius ** 2 - half ** 2) * (isLong === isClockwise ? -1 : 1)
  const cx = (ax + bx) / 2 - (away * (by - ay)) / 2 / half
  const cy = (ay + by) / 2 + (away * (bx - ax)) / 2 / half
  const begin = Math.atan2(ay - cy, ax - cx)
  const turn = Math.atan2(by - cy, bx - cx) - begin
  const whole = isClockwise ? (turn <= 0 ? turn + 2 * Math.PI : turn) : turn >= 0 ? turn - 2 * Math.PI : turn
  return Array.from({ length: STEPS }, (_, i) => {
    const at = begin + (whole * (i + 1)) / STEPS
    return [cx + radius * Math.cos(at), cy + radius * Math.sin(at)]
  })
}

/** The path's lines, one for each M. */
function linesOf(path: string): Flat[][] {
  const lines: Flat[][] = []
  let x = 0
  let y = 0
  for (const [, letter = '', rest = ''] of path.matchAll(/([a-z])([^a-z]*)/gi)) {
    const command = letter.toUpperCase()
    const numbers = (rest.match(/-?(\d+\.?\d*|\.\d+)/g) ?? []).map(Number)
    const [ox, oy] = letter === command ? [0, 0] : [x, y]
    const takes = TAKES[command]
    if (takes === undefined) throw new Error(`A path may not say ${letter}.`)
    for (let at = 0; at < Math.max(1, numbers.length); at += takes || 1) {
      const given = (i: number) => numbers[at + i] ?? 0
      const line = lines.at(-1) ?? []
      const here: Flat = [x, y]
      if (command === 'H') x = ox + given(0)
      else if (command === 'V') y = oy + given(0)
      else if (command === 'Z') [x, y] = line[0] ?? here
      else [x, y] = [ox + given(takes - 2), oy + given(takes - 1)]
      const to: Flat = [x, y]
      if (command === 'M' && at === 0) lines.push([to])
      else if (command === 'Q') line.push(...curve(here, [ox + given(0), oy + given(1)], to))
      else if (command === 'A') line.push(...arc(here, given(0), given(3) === 1, given(4) === 1, to))
      else line.push(to)
    }
  }
  return lines
}

/**
 * All lines as one outline. It goes to each line and back the same way, which cancels out; a line inside another is a
 * hole.
 */
export function outlineOf(path: string): Flat[] {
  const lines = linesOf(path)
  const start = lines[0]?.[0]
  return start ? lines.flatMap((line) => [start, ...line, line[0] ?? start]).concat([start]) : []
}

/** The outlines that a round pen of this width leaves, one for each straight part. */
export const strokesOf = (path: string, width: number): Flat[][] =>
  linesOf(path).flatMap((line) =>
    line.slice(1).map(([bx, by], i): Flat[] => {
      const [ax, ay] = line[i] ?? [bx, by]
      const way = Math.atan2(by - ay, bx - ax)
      const cap = (x: number, y: number, from: number): Flat[] =>
        Array.from({ length: STEPS + 1 }, (_, step) => {
          const at = from + (Math.PI * step) / STEPS
          return [x + (width / 2) * Math.cos(at), y + (width / 2) * Math.sin(at)]
        })
      return [...cap(bx, by, way - Math.PI / 2), ...cap(ax, ay, way + Math.PI / 2)]
    }),
  )
