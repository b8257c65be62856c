// Seeded random numbers and smooth noise: everything that must look grown comes from here.
import { mulberry32 } from '#common/seeded.ts'

/**
 * A random source: the same seed gives the same picture. Keep its own hash: with another one, every place would come
 * out differently.
 */
export function seeded(seed: string | number) {
  let a = 0x9e3779b9
  for (const ch of String(seed)) a = Math.imul(a ^ ch.charCodeAt(0), 0x85ebca6b) ^ (a >>> 13)
  return mulberry32(a)
}

export const mix = (a: number, b: number, t: number) => a + (b - a) * t
export const clamp = (v: number, lo = 0, hi = 1) => (v < lo ? lo : Math.min(v, hi))
export const ramp = (lo: number, hi: number, v: number) => {
  const t = clamp((v - lo) / (hi - lo))
  return t * t * (3 - 2 * t)
}

const rnd = seeded('lattice')
const order = new Uint8Array(512)
for (let i = 0; i < 256; i++) order[i] = i
for (let i = 255; i > 0; i--) {
  const j = Math.floor(rnd() * (i + 1))
  const t = order[i] ?? 0
  order[i] = order[j] ?? 0
  order[j] = t
}
order.copyWithin(256, 0, 256)
const gx = new Float32Array(256)
const gz = new Float32Array(256)
for (let i = 0; i < 256; i++) {
  gx[i] = Math.cos(i * 2.399963) * 1.5
  gz[i] = Math.sin(i * 2.399963) * 1.5
}

/** Gradient noise, about -1 to 1. */
export function noise(x: number, z: number) {
  const ix = Math.floor(x)
  const iz = Math.floor(z)
  const fx = x - ix
  const fz = z - iz
  const u = fx * fx * fx * (fx * (fx * 6 - 15) + 10)
  const v = fz * fz * fz * (fz * (fz * 6 - 15) + 10)
  const a = (order[ix & 255] ?? 0) + (iz & 255)
  const b = (order[(ix + 1) & 255] ?? 0) + (iz & 255)
  const h00 = order[a & 255] ?? 0
  const h10 = order[b & 255] ?? 0
  const h01 = order[(a + 1) & 255] ?? 0
  const h11 = order[(b + 1) & 255] ?? 0
  const n00 = (gx[h00] ?? 0) * fx + (gz[h00] ?? 0) * fz
  const n10 = (gx[h10] ?? 0) * (fx - 1) + (gz[h10] ?? 0) * fz
  const n01 = (gx[h01] ?? 0) * fx + (gz[h01] ?? 0) * (fz - 1)
  const n11 = (gx[h11] ?? 0) * (fx - 1) + (gz[h11] ?? 0) * (fz - 1)
  const lo = n00 + u * (n10 - n00)
  return lo + v * (n01 + u * (n11 - n01) - lo)
}

/** Noise over `octaves` sizes, each half as large and half as strong: hills, cloud edges, soil. */
export function fbm(x: number, z: number, octaves = 5) {
  let sum = 0
  let amp = 0.5
  for (let o = 0; o < octaves; o++) {
    sum += amp * noise(x, z)
    const t = x * 1.6 - z * 1.2 + 17.3
    z = x * 1.2 + z * 1.6 - 9.1
    x = t
    amp *= 0.5
  }
  return sum
}

/** Sharp crests between round hollows, 0 to 1: rock, ice. */
export function ridged(x: number, z: number, octaves = 5) {
  let sum = 0
  let amp = 0.5
  let prev = 1
  for (let o = 0; o < octaves; o++) {
    const n = 1 - Math.abs(noise(x, z)) * 1.3
    const r = n * n
    sum += r * amp * prev
    prev = r
    const t = x * 1.6 - z * 1.2 + 5.7
    z = x * 1.2 + z * 1.6 + 3.3
    x = t
    amp *= 0.5
  }
  return sum
}

const N3 = 64
const cube = new Float32Array(N3 * N3 * N3).map(() => rnd())
/** Smooth noise in space, 0 to 1: the bodies of clouds. */
export function noise3(x: number, y: number, z: number) {
  const ix = Math.floor(x)
  const iy = Math.floor(y)
  const iz = Math.floor(z)
  let u = x - ix
  let v = y - iy
  let w = z - iz
  u = u * u * (3 - 2 * u)
  v = v * v * (3 - 2 * v)
  w = w * w * (3 - 2 * w)
  const x0 = ix & 63
  const x1 = (ix + 1) & 63
  const y0 = (iy & 63) << 6
  const y1 = ((iy + 1) & 63) << 6
  const z0 = (iz & 63) << 12
  const z1 = ((iz + 1) & 63) << 12
  const a = (cube[x0 + y0 + z0] ?? 0) + u * ((cube[x1 + y0 + z0] ?? 0) - (cube[x0 + y0 + z0] ?? 0))
  const b = (cube[x0 + y1 + z0] ?? 0) + u * ((cube[x1 + y1 + z0] ?? 0) - (cube[x0 + y1 + z0] ?? 0))
  const c = (cube[x0 + y0 + z1] ?? 0) + u * ((cube[x1 + y0 + z1] ?? 0) - (cube[x0 + y0 + z1] ?? 0))
  const d = (cube[x0 + y1 + z1] ?? 0) + u * ((cube[x1 + y1 + z1] ?? 0) - (cube[x0 + y1 + z1] ?? 0))
  const lo = a + v * (b - a)
  return lo + w * (c + v * (d - c) - lo)
}
