// From the light of a scene to the bytes of its picture: beams, tone, brush, size.
import type { Vec } from '../solid/place.ts'
import { clamp, mix } from './noise.ts'
import { CHANNELS, type Light, type Scene } from './scene.ts'

/** Beams: the bright sky, smeared away from the sun. */
export function beams(
  out: Float32Array,
  depth: Float32Array,
  W: number,
  H: number,
  sx: number,
  sy: number,
  glow: Readonly<Light>,
  strength: number,
) {
  // The smear is worked out on a grid of a quarter of the width and height, since each cell needs
  // 60 samples, and is then blended back up to full size.
  const q = 4
  const w = Math.ceil(W / q)
  const h = Math.ceil(H / q)
  const bright = new Float32Array(w * h)
  // Sky is whatever lies deeper than 6000; nearer things are dark and will throw the shadows
  // between the beams.
  for (let y = 0; y < h; y++)
    for (let x = 0; x < w; x++)
      bright[y * w + x] = (depth[Math.min(H - 1, y * q) * W + Math.min(W - 1, x * q)] ?? 0) > 6000 ? 1 : 0
  const beam = new Float32Array(w * h)
  for (let y = 0; y < h; y++) {
    for (let x = 0; x < w; x++) {
      let sum = 0
      // Walks from the cell up to 84 per cent of the way to the sun and counts how much of that
      // way is bright.
      for (let k = 0; k < 60; k++) {
        const t = (k / 60) * 0.85
        const u = Math.round(x + (sx / q - x) * t)
        const v = Math.round(y + (sy / q - y) * t)
        // Above the picture counts as mostly sky, beside and below it as mostly dark. The test for
        // above comes first, so a sample that is above and beside gets 0.8.
        sum += v < 0 ? 0.8 : u < 0 || u >= w || v >= h ? 0.25 : (bright[v * w + u] ?? 0)
      }
      // The power thins out weak beams: a mean of 0.25 becomes 0.125, while 1 stays 1. One picture
      // width away from the sun the beam is halved.
      beam[y * w + x] = (sum / 60) ** 1.5 / (1 + Math.hypot(x * q - sx, y * q - sy) / W)
    }
  }
  for (let p = 0; p < W * H; p++) {
    // The 1.01 keeps the right and lower neighbour inside the grid: with w = 10, u ends at 8.99
    // and blends columns 8 and 9.
    const u = Math.min(w - 1.01, (p % W) / q)
    const v = Math.min(h - 1.01, Math.floor(p / W) / q)
    const i = (v | 0) * w + (u | 0)
    const b =
      mix(
        mix(beam[i] ?? 0, beam[i + 1] ?? 0, u % 1),
        mix(beam[Math.min(i + w, w * h - 2)] ?? 0, beam[Math.min(i + w + 1, w * h - 1)] ?? 0, u % 1),
        v % 1,
      ) * strength
    // Changes `out` in place. The picture gives way by half of what the beam brings: at b = 0.4 it
    // keeps 80 per cent and gains 0.4 of the glow.
    for (const k of CHANNELS) out[p * 3 + k] = (out[p * 3 + k] ?? 0) * (1 - b * 0.5) + glow[k] * b
  }
}

/** Brush, tone and size: from light to the bytes of the picture. */
export function develop(out: Float32Array, W: number, H: number, fine: number, place: Scene) {
  // W and H are the size before shrinking and must be whole multiples of `fine`, or the rows of
  // the result no longer line up.
  const size = W * H
  const { expose = 0.62, brush = 3, contrast = 0.3, rich = 0.86 } = place
  const tone = new Float32Array(size * 3)
  for (let i = 0; i < size * 3; i += 3) {
    const grey = (out[i] ?? 0) * 0.25 + (out[i + 1] ?? 0) * 0.6 + (out[i + 2] ?? 0) * 0.15
    for (let k = i; k < i + 3; k++) {
      // `rich` below 1 pulls colours towards their grey. With `rich` above 1 a channel could fall
      // below 0, which the curve's power could not take.
      const v = Math.max(0, (grey + ((out[k] ?? 0) - grey) * rich) * expose)
      // The curve flattens bright light and tends to about 1.03, hence the clamp; the power then
      // encodes it for a screen. A value of 1 comes out near 0.91.
      const t = clamp((v * (v * 2.51 + 0.03)) / (v * (v * 2.43 + 0.59) + 0.14)) ** (1 / 2.2)
      // Blends in an S-curve: at contrast 0.3 a tone of 0.25 drops to about 0.22, and 0, 0.5 and 1
      // stay put.
      tone[k] = mix(t, t * t * (3 - 2 * t), contrast)
    }
  }
  // The brush works before shrinking, so a radius of 3 at `fine` 2 is 1.5 pixels in the result.
  const soft = brush ? brushed(tone, W, H, brush) : tone
  const w = W / fine
  const h = H / fine
  const bytes = new Uint8Array(w * h * 3)
  for (let y = 0; y < h; y++) {
    for (let x = 0; x < w; x++) {
      for (const k of CHANNELS) {
        let sum = 0
        for (let b = 0; b < fine; b++)
          for (let a = 0; a < fine; a++) sum += soft[((y * fine + b) * W + x * fine + a) * 3 + k] ?? 0
        // The array cuts off fractions, so adding 0.5 rounds. Full white gives 255.5, which is
        // stored as 255.
        bytes[(y * w + x) * 3 + k] = clamp(sum / fine / fine) * 255 + 0.5
      }
    }
  }
  return bytes
}

/**
 * A painter's brush: each pixel takes the mean of the calmest of eight directions around it, so patches get smooth and
 * edges stay.
 */
function brushed(src: Float32Array, W: number, H: number, r: number) {
  const out = new Float32Array(src.length)
  const taps: Vec[] = []
  for (let b = -r; b <= r; b++) {
    for (let a = -r; a <= r; a++) {
      if (a * a + b * b > r * r + 1) continue
      // The extra 0.5 puts the axes in the middle of their sectors: straight right gives 4.5, so
      // sector 4. The centre gets -1.
      const sector = a || b ? Math.floor(((Math.atan2(b, a) / Math.PI + 1) * 4 + 0.5) % 8) : -1
      taps.push([a, b, sector])
    }
  }
  // For each sector: the number of taps, the sum of their colours and the sum of their squared
  // brightness. They are reused for each pixel and must be cleared first.
  const n = new Float32Array(8)
  const m = new Float32Array(24)
  const v = new Float32Array(8)
  for (let y = 0; y < H; y++) {
    for (let x = 0; x < W; x++) {
      n.fill(0)
      m.fill(0)
      v.fill(0)
      for (const [a, b, sector] of taps) {
        const i = (clamp(y + b, 0, H - 1) * W + clamp(x + a, 0, W - 1)) * 3
        const lum = (src[i] ?? 0) * 0.3 + (src[i + 1] ?? 0) * 0.6 + (src[i + 2] ?? 0) * 0.1
        // The centre counts in all eight sectors, so no count is 0 when it is divided by below.
        for (let s = Math.max(sector, 0); s < (sector < 0 ? 8 : sector + 1); s++) {
          n[s] = (n[s] ?? 0) + 1
          m[s * 3] = (m[s * 3] ?? 0) + (src[i] ?? 0)
          m[s * 3 + 1] = (m[s * 3 + 1] ?? 0) + (src[i + 1] ?? 0)
          m[s * 3 + 2] = (m[s * 3 + 2] ?? 0) + (src[i + 2] ?? 0)
          v[s] = (v[s] ?? 0) + lum * lum
        }
      }
      let total = 0
      const o = (y * W + x) * 3
      for (let s = 0; s < 8; s++) {
        const k = 1 / (n[s] ?? 0)
        const mean = ((m[s * 3] ?? 0) * 0.3 + (m[s * 3 + 1] ?? 0) * 0.6 + (m[s * 3 + 2] ?? 0) * 0.1) * k
        // A blend rather than a choice: the weight falls with the square of the variance, so a
        // sector with 0.001 outweighs one with 0.01 about 98 times. The 1e-5 prevents a division
        // by zero in flat patches.
        const weight = 1 / (1e-5 + Math.max(0, (v[s] ?? 0) * k - mean * mean)) ** 2
        total += weight
        out[o] = (out[o] ?? 0) + (m[s * 3] ?? 0) * k * weight
        out[o + 1] = (out[o + 1] ?? 0) + (m[s * 3 + 1] ?? 0) * k * weight
        out[o + 2] = (out[o + 2] ?? 0) + (m[s * 3 + 2] ?? 0) * k * weight
      }
      out[o] = (out[o] ?? 0) / total
      out[o + 1] = (out[o + 1] ?? 0) / total
      out[o + 2] = (out[o + 2] ?? 0) / total
    }
  }
  return out
}
