// The painter: a piece of land, its plants and its weather become one picture. Everything that stands on the land is
// made of brush strokes in space; the light is worked out afterwards, for all at once.
import type { Vec } from '../solid/place.ts'
import { beams, develop } from './develop.ts'
import { clamp, fbm, mix, noise, noise3, ramp, seeded } from './noise.ts'
import { blend, CHANNELS, type Light, lightOf, type Pen, type Scene, times } from './scene.ts'
import { skyOver } from './sky.ts'

const NEAR = 1.2
const FAR = 42000
const ROWS = 2400 // steps of the land from near to far, each a little longer than the last
const GROWTH = Math.log(FAR / NEAR) / ROWS
const STEP = 1 // columns of the land in fine pixels
const GROUND = 1
const LEAF = 2
const SOLID = 3
const WATER = 4
const BARK = 5

/** Paints `place` at `width` x `height`; returns RGB bytes. The same `seed` gives the same picture. */
export function paint(place: Scene, seed: string, width: number, height: number, fine = 2) {
  const W = width * fine
  const H = height * fine
  const { hour, eye: eyeOver = 2.2, lens = 0.95, horizon = 0.52 } = place
  const F = lens * W
  const CX = W / 2
  const CY = H * horizon
  const rnd = seeded(seed)
  const rad = (degrees: number) => (degrees * Math.PI) / 180
  const az = rad(hour.sun[0])
  const el = rad(hour.sun[1])
  const sun: Vec = [Math.sin(az) * Math.cos(el), Math.sin(el), Math.cos(az) * Math.cos(el)]
  const water = place.water?.level ?? -1e9
  const eye = Math.max(place.land(0, 0), water) + eyeOver

  // The land, as heights on lines of sight, wider than the picture so that shadows can fall in from its sides.
  const cols = Math.ceil((W * 1.6) / STEP)
  const left = (cols - W / STEP) / 2
  const heights = new Float32Array(cols * ROWS)
  const crownTop = new Float32Array(cols * ROWS).fill(-1e9)
  const crownLow = new Float32Array(cols * ROWS).fill(1e9)
  const depthOf = new Float32Array(ROWS).map((_, i) => NEAR * Math.exp(i * GROWTH))
  for (let i = 0; i < ROWS; i++) {
    const z = depthOf[i] ?? 0
    for (let c = 0; c < cols; c++) heights[i * cols + c] = place.land((((c - left) * STEP - CX) / F) * z, z)
  }
  /** The cell of a place on those lines of sight, or -1 outside. */
  const cellOf = (x: number, z: number) => {
    if (z < NEAR) return -1
    const i = (Math.log(z / NEAR) / GROWTH + 0.5) | 0
    const c = (((x / z) * F + CX) / STEP + left + 0.5) | 0
    return i >= ROWS || c < 0 || c >= cols ? -1 : i * cols + c
  }

  // What each fine pixel shows.
  const size = W * H
  const depth = new Float32Array(size).fill(Infinity)
  const kind = new Uint8Array(size)
  const colour = new Float32Array(size * 3)
  const normal = new Float32Array(size * 3)
  const open = new Float32Array(size).fill(1) // how much sky it sees

  for (let px = 0; px < W; px++) {
    let filled = H
    let lastY = H + 1e4
    let lastZ = NEAR
    const at = px / STEP + left
    const c = at | 0
    const t = at - c
    for (let i = 0; i < ROWS && filled > 0; i++) {
      const h = Math.max(water, (heights[i * cols + c] ?? 0) * (1 - t) + (heights[i * cols + c + 1] ?? 0) * t)
      const z = depthOf[i] ?? 0
      const y = CY - ((h - eye) * F) / z
      if (y < filled) {
        for (let py = Math.max(0, Math.ceil(y)); py < filled; py++) {
          const p = py * W + px
          depth[p] = mix(z, lastZ, clamp((py - y) / (lastY - y)))
          kind[p] = GROUND
        }
        filled = Math.max(0, Math.ceil(y))
      }
      lastY = y
      lastZ = z
    }
  }

  /** One brush stroke in space, from a to b. With `n` it is a flat leaf facing that way, without it a round stick. */
  function stroke(
    ax: number,
    ay: number,
    az: number,
    bx: number,
    by: number,
    bz: number,
    ra: number,
    rb: number,
    col: Readonly<Light>,
    n: Vec | null,
    look = LEAF,
    openA = 1,
    openB = 1,
    casts = true,
  ) {
    if (az < NEAR || bz < NEAR) return
    const sa = F / az
    const sb = F / bz
    const x0 = CX + ax * sa
    const y0 = CY - (ay - eye) * sa
    const dx = CX + bx * sb - x0
    const dy = CY - (by - eye) * sb - y0
    let wa = ra * sa
    let wb = rb * sb
    if (casts) {
      const cell = cellOf((ax + bx) / 2, (az + bz) / 2)
      if (cell >= 0) {
        const top = Math.max(ay, by) + ra
        const low = Math.min(ay, by) - ra
        const reach = Math.min(4, (wa / STEP) | 0)
        for (let c = cell - reach; c <= cell + reach; c++) {
          if (top > (crownTop[c] ?? 0)) crownTop[c] = top
          if (low < (crownLow[c] ?? 0)) crownLow[c] = low
        }
      }
    }
    const thick = Math.max(wa, wb)
    if (thick < 0.55) {
      if (rnd() > thick / 0.55) return
      wa = Math.max(wa, 0.5)
      wb = Math.max(wb, 0.5)
    }
    const w = Math.max(wa, wb)
    const loX = Math.max(0, Math.ceil(Math.min(x0, x0 + dx) - w))
    const hiX = Math.min(W - 1, Math.floor(Math.max(x0, x0 + dx) + w))
    const loY = Math.max(0, Math.ceil(Math.min(y0, y0 + dy) - w))
    const hiY = Math.min(H - 1, Math.floor(Math.max(y0, y0 + dy) + w))
    const len2 = dx * dx + dy * dy + 1e-6
    for (let y = loY; y <= hiY; y++) {
      for (let x = loX; x <= hiX; x++) {
        const t = clamp(((x - x0) * dx + (y - y0) * dy) / len2)
        const ex = x - x0 - t * dx
        const ey = y - y0 - t * dy
        const r = wa + (wb - wa) * t
        const off = ex * ex + ey * ey
        if (off > r * r) continue
        const z = az + (bz - az) * t
        const p = y * W + x
        if (z >= (depth[p] ?? 0)) continue
        depth[p] = z
        kind[p] = look
        open[p] = openA + (openB - openA) * t
        const q = p * 3
        colour[q] = col[0]
        colour[q + 1] = col[1]
        colour[q + 2] = col[2]
        if (n) {
          normal[q] = n[0]
          normal[q + 1] = n[1]
          normal[q + 2] = n[2]
        } else {
          const back = off / (r * r)
          normal[q] = ex / r
          normal[q + 1] = -ey / r
          normal[q + 2] = -Math.sqrt(1 - back)
        }
      }
    }
  }

  const pen: Pen = {
    rnd,
    stroke,
    water,
    eye,
    SOLID,
    LEAF,
    BARK,
    height: place.land,
    /** Half the width of the view at depth z, with a margin. */
    reach: (z: number, margin = 1.1) => (z * W * 0.5 * margin) / F,
    /** How many fine pixels one metre takes at depth z. */
    scale: (z: number) => F / z,
  }
  for (const cover of place.covers ?? []) cover(pen)

  const roughness = (x: number, y: number, z: number) => {
    const level = Math.log2(z * 0.011)
    const near = 2 ** -Math.floor(level)
    const at = (k: number) =>
      noise3(x * k + 500, y * k + 500, z * k) + 0.6 * noise3(x * k * 2.3 + 500, y * k * 2.3 + 500, z * k * 2.3) - 0.8
    return 1.6 * mix(at(near), at(near / 2), level - Math.floor(level))
  }
  // The ground: its slope and its colour where it shows.
  for (let p = 0; p < size; p++) {
    if (kind[p] !== GROUND) continue
    const z = depth[p] ?? 0
    const x = (((p % W) - CX) / F) * z
    const h = place.land(x, z)
    const q = p * 3
    if (h < water) {
      kind[p] = WATER
      continue
    }
    const e = Math.max(0.03, z * 0.0014)
    const nx = h - place.land(x + e, z)
    const nz = h - place.land(x, z + e)
    const l = 1 / Math.hypot(nx, e, nz)
    const up = e * l
    const c = place.ground(x, h, z, up, nx * l)
    // Steep ground is rough, as fine as the eye can see at that distance.
    const rough = ramp(0.88, 0.6, up) * (place.rough ?? 0.32)
    const grain = rough && roughness(x, h, z)
    normal[q] = nx * l + rough * grain
    normal[q + 1] = up + rough * 0.7 * grain
    normal[q + 2] = nz * l
    const k = 1 / Math.hypot(normal[q], normal[q + 1] ?? 0, normal[q + 2] ?? 0)
    for (let i = q; i < q + 3; i++) {
      normal[i] = (normal[i] ?? 0) * k
      colour[i] = (c[i - q] ?? 0) * (1 + 0.6 * rough * grain)
    }
  }

  const { glow, light, shade, toSun, sky, throughAir } = skyOver(place, sun, eye, { W, H, F, CX, CY }, rnd)
  const mist = { top: 0, billow: 60, size: 600, thick: 90, ...place.mist }
  /** The top of the mist: round billows with sharp creases between them. */
  const mistTop = (x: number, z: number) => {
    const u = x / mist.size
    const v = z / mist.size
    const round =
      Math.abs(noise(u, v)) + 0.5 * Math.abs(noise(u * 2.3 + 3, v * 2.3)) + 0.25 * Math.abs(noise(u * 5.1, v * 5.1 + 5))
    return mist.top + mist.billow * (1.7 * round - 0.75 + 0.5 * noise(u * 0.3 + 9, v * 0.3))
  }
  /**
   * Lays the sea of mist over the colour `c` of a point at depth `z`. Follows the line of sight from where it enters
   * the mist.
   */
  function throughMist(c: Light, vx: number, vy: number, z: number, jitter: number) {
    const high = mist.top + mist.billow * 1.4
    if (eye > high && vy > -1e-4) return
    let t = eye > high ? (high - eye) / vy : NEAR
    const end = Math.min(z, FAR)
    const seen: Light = [0, 0, 0]
    let through = 1
    let first = 0
    const toLight = mist.size * 0.12
    while (t < end && through > 0.02) {
      const step = Math.max(mist.thick * 0.14, t * 0.011)
      t += step * (first ? 1 : 0.5 + jitter)
      const x = vx * t
      const y = eye + vy * t
      if (vy > 0 && y > high) break
      const under = mistTop(x, t) - y
      if (under <= 0) continue
      first ||= t
      const above = mistTop(x + sun[0] * toLight, t + sun[2] * toLight) - y - sun[1] * toLight
      const lit = Math.exp(-Math.max(0, above) / (mist.billow * 0.32))
      const a = 1 - Math.exp((-step / mist.thick) * clamp(under / (mist.billow * 0.3)))
      for (const i of CHANNELS) seen[i] += through * a * (light[i] * 0.3 * lit + shade[i] * 0.72)
      through *= 1 - a
    }
    if (!first) return
    const veiled = times(seen, 1 / (1 - through))
    throughAir(veiled, vx, vy, first, mist.top)
    for (const i of CHANNELS) c[i] = mix(veiled[i], c[i], through)
  }

  /** How much sun reaches a point: 0 behind a hill, 1 in the open, something between under leaves. */
  function sunAt(x: number, y: number, z: number, start: number, jitter: number) {
    let lit = 1
    let t = start * (0.85 + 0.3 * jitter)
    const limit = Math.min(9000, Math.max(60, z * 1.5))
    while (t < limit) {
      const sx = x + sun[0] * t
      const sy = y + sun[1] * t
      const cell = cellOf(sx, z + sun[2] * t)
      if (cell < 0) break
      const gap = sy - (heights[cell] ?? 0) + z * 0.003 // the land is known in steps only
      if (gap < 0) return 0
      lit = Math.min(lit, 0.1 + (gap / t) * 13)
      if (sy < (crownTop[cell] ?? 0) && sy > (crownLow[cell] ?? 0)) lit *= 0.74
      if (lit < 0.04) return 0
      t *= 1.11
    }
    return clamp(lit)
  }
  const patchy = place.patches ?? 0 // shadows of clouds that wander over the land

  /** Evenly spread random numbers, so that the brush smooths away the grain they cause. */
  const jitterAt = (px: number, py: number) => (52.9829189 * ((0.06711056 * px + 0.00583715 * py) % 1)) % 1

  const out = new Float32Array(size * 3)
  for (let p = 0; p < size; p++) {
    const px = p % W
    const py = (p / W) | 0
    const jitter = jitterAt(px, py)
    const vx = (px - CX) / F
    const vy = (CY - py) / F
    const q = p * 3
    const k = kind[p] ?? 0
    if (!k || k === WATER) {
      if (k) continue
      const c = sky(vx, vy, 1)
      if (place.mist) throughMist(c, vx, vy, FAR, jitter)
      out.set(c, q)
      continue
    }
    const z = depth[p] ?? 0
    const x = vx * z
    const y = eye + vy * z
    let nx = normal[q] ?? 0
    const ny = normal[q + 1] ?? 0
    const nz = normal[q + 2] ?? 0
    let tone = 1
    if (k === BARK) {
      // A pale bark has rings, a dark one grooves.
      const near = 1 / (1 + z * 0.02)
      const pale = (colour[q + 1] ?? 0) > 0.3
      const groove = pale
        ? noise(x * 3 + z, y * 13) - 0.12
        : noise(x * 11 + z, y * 1.7) + 0.6 * noise(x * 27 + z, y * 5)
      tone = pale ? 1 - 0.75 * near * ramp(0.1, 0.3, groove) : 1 + 0.55 * near * groove
      nx += pale ? 0 : groove * 0.6 * near
    }
    const facing = nx * sun[0] + ny * sun[1] + nz * sun[2]
    const l = 1 / Math.hypot(vx, vy, 1)
    let lit = k === LEAF ? clamp(facing * 0.7 + 0.3) : Math.max(0, facing)
    const against = k === LEAF ? (0.25 + 0.75 * toSun(vx * l, vy * l, l) ** 3) * clamp(0.5 - facing * 0.5) : 0
    let s = 1
    // from a little off the ground, so that a slope does not shade itself
    const off = k === GROUND ? z * 0.004 : 0
    if (lit + against > 0.01)
      s = sunAt(x + nx * off, y + ny * off, z + nz * off, (k === GROUND ? 0.12 : 0.5) + z * 0.002, jitter)
    if (patchy) s *= 1 - patchy * ramp(-0.1, 0.2, fbm(x / 900 + 3, z / 1500 + 8, 3))
    lit *= s
    const cell = cellOf(x, z)
    let sees = (open[p] ?? 0) * (0.62 + 0.38 * ny)
    if (k === GROUND && cell >= 0 && (crownTop[cell] ?? 0) > y + 0.5) sees *= 0.6
    // light that the sunny ground reflects onto the undersides of crowns
    const bounce = k === GROUND ? 0 : 0.24 * sun[1] * (0.5 - 0.5 * ny) * (0.35 + 0.65 * (open[p] ?? 0))
    const c: Light = [0, 0, 0]
    for (const i of CHANNELS) {
      const a = (colour[q + i] ?? 0) * tone
      c[i] =
        a * (light[i] * (lit * (0.4 + 0.6 * (open[p] ?? 0)) + 0.1 * (1 - Math.abs(ny)) * s + bounce) + shade[i] * sees)
      if (against) c[i] += a * (i === 2 ? 0.4 : 1) * light[i] * against * s * (open[p] ?? 0)
    }
    throughAir(c, vx, vy, z, y)
    if (place.mist) throughMist(c, vx, vy, z, jitter)
    out.set(c, q)
  }

  // Water mirrors what is already painted.
  if (place.water) {
    const { deep = '#12313a', wave = 0.02, clear = 0.6, shallow = '#5a7a5a' } = place.water
    const deepCol = lightOf(deep)
    const bedCol = lightOf(shallow)
    for (let p = 0; p < size; p++) {
      if (kind[p] !== WATER) continue
      const vx = ((p % W) - CX) / F
      const vy = (CY - ((p / W) | 0)) / F
      const z = depth[p] ?? 0
      const x = vx * z
      const jitter = jitterAt(p % W, (p / W) | 0)
      const l = 1 / Math.hypot(vx, vy, 1)
      const calm = 1 / (1 + z * 0.004)
      const wx =
        wave * calm * (noise(x * 0.9, z * 0.5) + 0.7 * noise(x * 2.3 + 5, z * 1.3) + 0.5 * noise(x * 0.13, z * 0.07))
      const wz =
        wave *
        2.2 *
        calm *
        (noise(x * 0.7 + 40, z * 0.8) + 0.8 * noise(x * 1.9, z * 2.6 + 9) + 0.6 * noise(x * 0.11 + 7, z * 0.09))
      // Follows the mirrored line of sight through the painted depth.
      const rx = vx * l + wx
      const ry = Math.max(0.004, -vy * l + wz * 0.5)
      const rz = l + wz * 0.3
      let t = z * 0.01 + 0.2
      let seen: number | null = null
      while (t < 30000) {
        const hz = z + rz * t
        const hx = CX + ((x + rx * t) / hz) * F
        const hy = CY - ((water + ry * t - eye) / hz) * F
        if (hy < 0) break
        const i = Math.min(H - 1, hy | 0) * W + clamp(hx | 0, 0, W - 1)
        if ((depth[i] ?? 0) < hz && (depth[i] ?? 0) > Math.max(z * 0.96, hz - 1 - t * 0.08) && kind[i] !== WATER) {
          seen = i * 3
          break
        }
        t *= 1.06
      }
      const c = seen === null ? sky(rx, ry, rz) : [out[seen], out[seen + 1], out[seen + 2]]
      const fresnel = 0.04 + 0.96 * (1 - clamp(-vy * l + wz * 0.4)) ** 5
      const bed = Math.exp(-(water - place.land(x, z)) / clear)
      const body = blend(deepCol, bedCol, bed)
      const glint = toSun(rx, ry, rz) ** 300 * 3
      const lightHere = sunAt(x, water + 0.05, z, 0.5 + z * 0.002, jitter)
      const q = p * 3
      const o: Light = [0, 0, 0]
      for (const i of CHANNELS)
        o[i] =
          mix(body[i] * (light[i] * 0.35 * lightHere + shade[i] * 0.8), c[i] ?? 0, fresnel) +
          glint * light[i] * 0.3 * lightHere
      throughAir(o, vx, vy, z, water)
      if (place.mist) throughMist(o, vx, vy, z, jitter)
      out.set(o, q)
    }
  }
  if (place.rays)
    beams(
      out,
      depth,
      W,
      H,
      CX + (sun[0] / Math.max(0.05, sun[2])) * F,
      CY - (sun[1] / Math.max(0.05, sun[2])) * F,
      glow,
      place.rays,
    )
  return develop(out, W, H, fine, place)
}
