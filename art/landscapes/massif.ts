// Mountains that grew: the ground rises, rivers cut it, slopes slide when they get too steep.
import { clamp, fbm, mix, noise, ramp, seeded } from './noise.ts'

const dice = seeded('rock')
/**
 * One table serves every range, and its 4096 entries let drain wrap an index with & 4095.
 */
const chance = new Float32Array(4096).map(() => dice())
/**
 * Neighbours in a circle: odd k are the diagonals, which is why drain multiplies their step by the
 * square root of 2.
 */
const DX = [1, 1, 0, -1, -1, -1, 0, 1]
const DZ = [0, 1, 1, 1, 0, -1, -1, -1]

const at = (list: Float32Array | Int32Array, i: number) => list[i] ?? 0

/** Where the water of each cell runs: to the steepest lower neighbour, or nowhere. */
function drain(h: Float32Array, n: number, cell: number) {
  // A cell that is its own target drains nowhere. Border cells are never visited below, so they
  // stay that way and act as river mouths.
  const target = Int32Array.from(h, (_, i) => i)
  const fall = new Float32Array(n * n)
  for (let z = 1; z < n - 1; z++)
    for (let x = 1; x < n - 1; x++) {
      const i = z * n + x
      let best = 0
      DX.forEach((dx, k) => {
        const j = i + dx + (DZ[k] ?? 0) * n
        const step = (k & 1 ? Math.SQRT2 : 1) * cell
        // Uneven rock: no straight valleys.
        const slope = ((at(h, i) - at(h, j)) / step) * (0.7 + 0.6 * at(chance, (i * 7 + k * 13) & 4095))
        // Only a strictly lower neighbour passes, so water can never run in a circle; upstream
        // needs this to reach every cell.
        if (slope <= best) return
        best = slope
        target[i] = j
        fall[i] = step
      })
    }
  return { target, fall }
}

/** All cells from the mouths of the rivers up to their springs. */
function upstream(target: Int32Array): Int32Array {
  const total = target.length
  const first = new Int32Array(total + 1)
  target.forEach((j, i) => {
    if (j !== i) first[j + 1] = at(first, j + 1) + 1
  })
  // Running sums turn the counts into ranges: the donors of i lie from first[i] up to first[i +
  // 1]. Targets [0, 0, 1, 1] give first [0, 1, 3, 3, 3] and donors 1, 2, 3.
  for (let i = 0; i < total; i++) first[i + 1] = at(first, i + 1) + at(first, i)
  const next = first.slice()
  const donors = new Int32Array(total)
  const order = new Int32Array(total)
  let count = 0
  target.forEach((j, i) => {
    if (j === i) {
      order[count++] = i
      return
    }
    donors[at(next, j)] = i
    next[j] = at(next, j) + 1
  })
  // The list is its own queue: each cell appends its donors, so a target always stands before the
  // cells that drain into it.
  for (let done = 0; done < count; done++) {
    const i = at(order, done)
    for (let d = at(first, i); d < at(first, i + 1); d++) order[count++] = at(donors, d)
  }
  return order
}

/** Lets rain and uplift work `rounds` times on the heights `h` (n x n cells of `cell` metres). */
function erode(h: Float32Array, n: number, cell: number, rise: Float32Array, rounds: number, steep: Float32Array) {
  const area = new Float32Array(n * n)
  for (let round = 0; round < rounds; round++) {
    const { target, fall } = drain(h, n, cell)
    const order = upstream(target)
    area.fill(cell * cell)
    // Backwards, from springs to mouths, so a cell has collected all its inflow before it passes
    // its area on.
    for (let k = order.length - 1; k >= 0; k--) {
      const i = at(order, k)
      const j = at(target, i)
      if (j !== i) area[j] = at(area, j) + at(area, i)
    }
    // Forwards, so the target j already has its new height when cell i is cut towards it.
    for (const i of order) {
      const x = i % n
      const z = Math.floor(i / n)
      if (x === 0 || z === 0 || x === n - 1 || z === n - 1) continue
      const high = at(h, i) + at(rise, i)
      h[i] = high
      const j = at(target, i)
      // A pit only rises, until a neighbour is lower and it drains again.
      if (j === i) continue
      const cut = (0.14 * Math.sqrt(at(area, i))) / at(fall, i)
      // The weighted mean stays between the two heights however large the cut, so a river cannot
      // dig below its target. With high 100, target 60 and cut 1 it gives 80; steep 0.95 over a
      // fall of 16 then limits it to 75.2.
      h[i] = Math.min((high + cut * at(h, j)) / (1 + cut), at(h, j) + at(steep, i) * at(fall, i))
    }
  }
}

function doubled(h: Float32Array, n: number) {
  const m = n * 2
  const out = new Float32Array(m * m)
  for (let z = 0; z < m; z++) {
    for (let x = 0; x < m; x++) {
      // Lines up cell centres: new cell 3 reads old place 1.25. The upper limit keeps the
      // neighbours i + 1 and i + n + 1 inside the grid.
      const sx = clamp((x - 0.5) / 2, 0, n - 1.001)
      const sz = clamp((z - 0.5) / 2, 0, n - 1.001)
      const i = Math.floor(sz) * n + Math.floor(sx)
      const u = sx % 1
      const v = sz % 1
      out[z * m + x] =
        ((h[i] ?? 0) * (1 - u) + (h[i + 1] ?? 0) * u) * (1 - v) +
        ((h[i + n] ?? 0) * (1 - u) + (h[i + n + 1] ?? 0) * u) * v
    }
  }
  return out
}

/**
 * A range `width` metres wide with peaks of `height` metres: a function from place to height, 0 outside. With `lone`
 * (share of the width) it is one mountain in the middle.
 */
export function massif(seed: string, width: number, height: number, { sharp = 1, lone = 0 } = {}) {
  // All draws come from this one source in a fixed order; an extra draw in between changes the
  // whole range.
  const r = seeded(seed)
  const ox = r() * 200
  const oz = r() * 200
  let n = 128
  let h = new Float32Array(n * n).map(() => r())
  // The grid grows from 128 to 256 to 512 cells a side, with most rounds on the coarse one, where
  // they cost least.
  for (const rounds of [160, 60, 24]) {
    const cell = width / n
    const rise = new Float32Array(n * n)
    const steep = new Float32Array(n * n)
    for (let z = 0, i = 0; z < n; z++) {
      for (let x = 0; x < n; x++, i++) {
        const u = x / n
        const v = z / n
        // Uplift fades to 0 at the border and is full from a fifth of the width inwards.
        const edge = Math.min(1, 5 * Math.min(u, 1 - u, v, 1 - v))
        // The ramp runs backwards: 1 in the middle, down to 2% of the uplift at distance lone.
        const only = lone ? mix(0.02, 1, ramp(lone, 0, Math.hypot(u - 0.5, v - 0.5))) : 1
        rise[i] = 34 * edge * only * clamp(0.45 + 0.9 * fbm(u * 4 + ox, v * 4 + oz, 3), 0.03, 1)
        steep[i] = sharp * (0.95 + 0.5 * noise(u * 23 + oz, v * 23 + ox))
      }
    }
    erode(h, n, cell, rise, rounds, steep)
    // Leaves before doubling, so that h and n still belong together in the function returned
    // below.
    if (rounds === 24) break
    h = doubled(h, n)
    n *= 2
    // Up to 4 metres either way roughens the interpolated surface, so that new small streams can
    // find a way.
    for (let i = 0; i < h.length; i++) h[i] = (h[i] ?? 0) + (r() - 0.5) * 8
  }
  const top = h.reduce((a, b) => Math.max(a, b), 0)
  const scale = height / top
  // Reused by every call: four weights for x, then four for z.
  const weights = new Float32Array(8)
  return (x: number, z: number) => {
    const u = (x / width + 0.5) * n + 2.2 * noise(x / 260, z / 260)
    const v = (z / width + 0.5) * n + 2.2 * noise(z / 260 + 50, x / 260)
    // The margin keeps the 4 x 4 cells read below inside the grid.
    if (u < 2 || v < 2 || u > n - 3 || v > n - 3) return 0
    const ix = Math.floor(u)
    const iz = Math.floor(v)
    for (let k = 0; k < 2; k++) {
      const t = k ? v - iz : u - ix
      const s = 1 - t
      // Cubic B-spline weights, which add up to 1; t = 0 gives 1/6, 4/6, 1/6, 0. They smooth the
      // cells instead of passing through them, so a peak can end up a little under height.
      weights[k * 4] = (s * s * s) / 6
      weights[k * 4 + 1] = (4 - 6 * t * t + 3 * t * t * t) / 6
      weights[k * 4 + 2] = (4 - 6 * s * s + 3 * s * s * s) / 6
      weights[k * 4 + 3] = (t * t * t) / 6
    }
    let sum = 0
    for (let b = 0; b < 4; b++) {
      const row = (iz + b - 1) * n + ix - 1
      sum +=
        (weights[4 + b] ?? 0) *
        ((weights[0] ?? 0) * (h[row] ?? 0) +
          (weights[1] ?? 0) * (h[row + 1] ?? 0) +
          (weights[2] ?? 0) * (h[row + 2] ?? 0) +
          (weights[3] ?? 0) * (h[row + 3] ?? 0))
    }
    return sum * scale
  }
}
