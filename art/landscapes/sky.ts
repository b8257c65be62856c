// The sky of a scene, its clouds, and the air between the eye and the land.
import type { Vec } from '../solid/place.ts'
import { clamp, fbm, mix, noise3, ramp } from './noise.ts'
import { blend, CHANNELS, type Light, lightOf, type Scene, times } from './scene.ts'

/** The picture's size, how narrow the view is, and where its middle lies; all in fine pixels. */
interface Lens {
  W: number
  H: number
  /**
   * Fine pixels for one unit of sideways or upward slope at depth 1; a larger value narrows the
   * view.
   */
  F: number
  CX: number
  CY: number
}

/**
 * Paints the clouds once into a coarse map while it is set up; the functions it returns then only
 * look them up. `sun` must have length 1 for the angles to hold.
 */
export function skyOver(place: Scene, sun: Vec, eye: number, { W, H, F, CX, CY }: Lens, rnd: () => number) {
  const { hour } = place
  const skyTop = lightOf(hour.sky[0])
  const skyMid = lightOf(hour.sky[1])
  const skyLow = lightOf(hour.sky[2])
  const glow = times(lightOf(hour.glow), hour.glowing ?? 1)
  const light = times(lightOf(hour.light), hour.bright)
  const clouded = times(lightOf(hour.cloud ?? hour.shade), hour.soft)
  const shade = times(lightOf(hour.shade), hour.soft)
  // Cosine of the angle to the sun, 0 for directions facing away. It expects a direction of length
  // 1.
  const toSun = (dx: number, dy: number, dz: number) => Math.max(0, dx * sun[0] + dy * sun[1] + dz * sun[2])
  function air(dx: number, dy: number, dz: number): Light {
    const s = toSun(dx, dy, dz)
    const up = Math.max(0, dy)
    // The middle colour comes in fast above the horizon and the top one late: at 0.1 up they have
    // 59% and 7%.
    const c = blend(blend(skyLow, skyMid, 1 - Math.exp(-up * 9)), skyTop, 1 - Math.exp(-up * up * 7))
    const near =
      0.55 * s ** 6 * Math.exp(-up * 2.5) + 0.5 * s ** 40 + 1.2 * s ** 400 + (hour.disc ?? 0) * ramp(0.99982, 0.9999, s)
    return [c[0] + glow[0] * near, c[1] + glow[1] * near, c[2] + glow[2] * near]
  }
  /** A place without clouds gets ones that cover nothing. */
  const clouds = place.clouds ?? { base: 1, thick: 1, size: 1, cover: 0 }
  function cloudDepth(x: number, y: number, z: number, detail: boolean) {
    const up = (y - clouds.base) / clouds.thick
    if (up <= 0 || up >= 1) return 0
    const s = clouds.size
    const cover = 0.5 + 0.75 * fbm(x / s + 31.7, z / s + (clouds.seed ?? 0), 2)
    // Cover lost to height and to a thin fringe at the base. Cover noise 0.5, `cover` 0.6 and half
    // height leave 0.0125, where the finer noise decides between cloud and gap.
    const body = cover - (1 - clouds.cover) - 0.35 * up * up - 0.25 * (1 - ramp(0, 0.12, up))
    // Leaves before the costly 3D noise where the sky is mostly empty.
    if (body < -0.22) return 0
    const k = 7 / s
    let n = noise3(x * k, y * k, z * k) * 0.55 + noise3(x * k * 2.3 + 9, y * k * 2.3, z * k * 2.3) * 0.28
    // Fine detail is for the line of sight; the samples towards the sun go without it to save
    // time.
    if (detail)
      n += noise3(x * k * 5.1, y * k * 5.1 + 7, z * k * 5.1) * 0.16 + noise3(x * k * 11, y * k * 11, z * k * 11) * 0.07
    return clamp((body + (n - 0.5) * 0.75) * 5)
  }
  /** Colour and cover of the clouds in one direction. */
  function cloudAt(dx: number, dy: number, dz: number, jitter: number) {
    // Directions near or below the horizon get no cloud, which also keeps the divisions by `dy`
    // from growing huge.
    if (!place.clouds || dy < 0.012) return [0, 0, 0, 0]
    const from = (clouds.base - eye) / dy
    // A slanting ray would cross the layer for very long, so it is cut at 5 times the thickness:
    // 400 thick at `dy` 0.1 gives 2000 metres instead of 4000.
    const to = Math.min((clouds.base + clouds.thick - eye) / dy, from + clouds.thick * 5)
    const steps = 56
    const dt = (to - from) / steps
    const s = toSun(dx, dy, dz)
    const silver = 0.75 + 1.6 * s ** 12
    let through = 1
    const out: [...Light, number] = [0, 0, 0, 0]
    const thick = 9 / clouds.thick
    for (let i = 0; i < steps && through > 0.03; i++) {
      // The random offset turns the bands that even steps would leave into fine grain.
      const t = from + (i + jitter) * dt
      const x = dx * t
      const y = eye + dy * t
      const z = dz * t
      const d = cloudDepth(x, y, z, true)
      if (d <= 0) continue
      let above = 0
      for (let k = 1; k <= 3; k++) {
        // Samples lie 0.045, 0.18 and 0.405 of the thickness away towards the sun, and the farther
        // ones weigh more.
        const r = (clouds.thick * 0.09 * k * k) / 2
        above += cloudDepth(x + sun[0] * r, y + sun[1] * r + r * 0.25, z + sun[2] * r, false) * k
      }
      const lit = Math.exp(-above * 0.75) * silver
      const up = (y - clouds.base) / clouds.thick
      const a = 1 - Math.exp(-d * dt * thick)
      // Front to back: each step is weighed by what still shines through, so `through` may shrink
      // only afterwards.
      for (const k of CHANNELS)
        out[k] += through * a * (light[k] * 0.34 * lit * (clouds.sun ?? 1) + clouded[k] * (0.75 + 0.7 * up))
      through *= 1 - a
    }
    const fade = Math.exp(-from / 38000)
    const back = air(dx, dy, dz)
    // Far clouds take on the colour of the sky behind them. The colour is already weighed by
    // cover, so the sky is weighed in the same way.
    for (const k of CHANNELS) out[k] = mix(back[k] * (1 - through), out[k], fade)
    out[3] = 1 - through
    return out
  }
  // One cell for 3 by 3 fine pixels, with one more at the end as a neighbour for mixing.
  const cw = Math.ceil(W / 3) + 1
  const chh = Math.ceil(H / 3) + 1
  const cloudMap = new Float32Array(cw * chh * 4)
  for (let y = 0; y < chh; y++) {
    for (let x = 0; x < cw; x++) {
      const vx = (x * 3 - CX) / F
      const vy = (CY - y * 3) / F
      const l = 1 / Math.hypot(vx, vy, 1)
      cloudMap.set(cloudAt(vx * l, vy * l, l, rnd()), (y * cw + x) * 4)
    }
  }
  /** The whole sky in one direction. It looks up the clouds that are already painted, for reflections, too. */
  function sky(vx: number, vy: number, vz: number) {
    const l = 1 / Math.hypot(vx, vy, vz)
    const c = air(vx * l, vy * l, vz * l)
    // `heaven` must come before the clouds so that they hide its lights; `rain` comes after and
    // lies in front.
    if (place.heaven) place.heaven(c, vx * l, vy * l, vz * l, (vx / vz) * F + CX, CY - (vy / vz) * F)
    if (place.clouds) overcast(c, vx, vy, vz)
    place.rain?.(c, vx * l, vy * l, vz * l, sun)
    return c
  }
  function overcast(c: Light, vx: number, vy: number, vz: number) {
    // Stopping at 1.01 from the end keeps the right and lower neighbours inside the map.
    // Directions outside the picture take the clouds at its edge.
    const u = clamp(((vx / vz) * F + CX) / 3, 0, cw - 1.01)
    const v = clamp((CY - (vy / vz) * F) / 3, 0, chh - 1.01)
    const i = ((v | 0) * cw + (u | 0)) * 4
    const fu = u % 1
    const fv = v % 1
    const at = (k: number) =>
      mix(
        mix(cloudMap[i + k] ?? 0, cloudMap[i + 4 + k] ?? 0, fu),
        mix(cloudMap[i + cw * 4 + k] ?? 0, cloudMap[i + cw * 4 + 4 + k] ?? 0, fu),
        fv,
      )
    const cover = at(3)
    // The clouds' colour is added whole, as it was weighed by cover when painted.
    for (const k of CHANNELS) c[k] = c[k] * (1 - cover) + at(k)
  }
  const haze = { far: 16000, top: 900, ...place.haze }
  const hazeCol = haze.colour ? lightOf(haze.colour) : skyLow
  /** Lays the air between the eye and a point over the colour `c` of that point. */
  function throughAir(c: Light, vx: number, vy: number, z: number, y: number) {
    // `z` is depth straight ahead, so a slanting ray is longer: a `vx` of 0.75 makes it 1.25 times
    // `z`.
    const far = z * Math.hypot(vx, vy, 1)
    // thinner with height: the mean density along the way
    const a = Math.exp(-Math.max(0, eye) / haze.top)
    const b = Math.exp(-Math.max(0, y) / haze.top)
    // Mean of the falling density between the two heights: from 0 to 900 with the default top it
    // is 0.63. At nearly equal heights the formula nears 0 / 0, so either end serves.
    const mean = Math.abs(a - b) < 1e-3 ? a : (a - b) / Math.log(a / b)
    const veil = 1 - Math.exp((-far / haze.far) * mean)
    const l = 1 / Math.hypot(vx, vy, 1)
    const s = toSun(vx * l, vy * l, l)
    const k = 0.5 * s ** 5 + 0.35 * s ** 30
    // Changes `c` in place. Haze glows towards the sun, and the veil is 63% at a distance of `far`
    // through air of full density.
    for (const i of CHANNELS) c[i] = mix(c[i], hazeCol[i] + glow[i] * k, veil)
  }
  return { glow, light, shade, toSun, sky, throughAir }
}
