// The textures for the land seen from above. They have one pixel for each district, with district 0 in the middle, and
// grow when the chain does.
import { BIOME_TABLE } from '#games/land/biomes.ts'
import { districtCell, districtRing } from '#games/land/cells.ts'
import { FLAGS } from '#games/land/district.ts'
import type { DistrictStore } from '#games/land/district-store.ts'
import { type Rgb, rgbOf } from '../map/ground/ink.ts'
import { COUNTRY_SIDE, Country } from './country.ts'

const FIRST_SIDE = 256
const PALETTE = BIOME_TABLE.map(([, color]) => rgbOf(color))
const SEA: Rgb = [30, 68, 102]
const ALPINE: Rgb = [158, 156, 152]
const VOID: Rgb = [138, 130, 112]
const CLOUD: Rgb = [150, 154, 160]
/** Marks a district that is on the chain but was not read yet. */
const KNOWN = 128

/** A colour to lay over a district. `strength` is how much of it to mix in, from 0 to 1. */
export type Mark = readonly [height: number, red: number, green: number, blue: number, strength: number]

function farColor(flags: number, row: number): Rgb {
  if (flags & FLAGS.sea) return SEA
  if (flags & FLAGS.alpine) return ALPINE
  if (flags & FLAGS.void) return VOID
  return PALETTE[row] ?? CLOUD
}

/** Returns the colours of the biomes, and the kinds of ground that the shader draws for them. */
export function paletteTexels(): Uint8Array {
  const texels = new Uint8Array(4 * 32)
  for (const [row, [, , material]] of BIOME_TABLE.entries())
    texels.set([...(PALETTE[row] ?? CLOUD), 16 * material], 4 * row)
  return texels
}

/** Packs the four bytes of a pixel into one number. The first byte is the lowest. */
const texel = (red: number, green: number, blue: number, alpha: number): number =>
  ((alpha << 24) | (blue << 16) | (green << 8) | red) >>> 0
const opaque = ([red, green, blue]: Rgb): number => texel(red, green, blue, 255)

const CLOUDS = opaque(CLOUD)
const UNREAD = texel(0, 0, 0, KNOWN)

const isRead = (cell: number): boolean => cell >>> 24 === 255

type Texels = Uint32Array<ArrayBuffer>

export class CellTextures {
  /** The width of the textures in districts; 0 until `size` is first called. */
  side = 0
  /** The row of district 0 in the textures, which is also its column. */
  middle = 0
  /** For each district: its biome, its flags, the size of its town, and whether it was read. */
  cells: Texels = new Uint32Array()
  /** For each district: its colour from far away. */
  far: Texels = new Uint32Array()
  marked: Texels = new Uint32Array()
  readonly country = new Country()
  /** Which textures have changed since they were last sent to the graphics card. */
  dirty = { cells: false, marks: false }
  #known = -1

  /** Makes room for a district, and keeps everything that is already there. */
  size(height: number): void {
    const ring = Math.max(1, districtRing(Math.max(1, height)) + 1)
    if (this.side > 0 && ring <= this.middle) return
    let side = FIRST_SIDE
    while (side < 2 * ring + 1) side *= 2
    const middle = Math.floor((side - 1) / 2)
    const oldSide = this.side
    const shift = middle - this.middle
    const rows = Math.min(oldSide, 2 * this.middle + 1)
    const grown = (old: Texels): Texels => {
      const texels = new Uint32Array(side * side)
      for (let row = 0; row < rows; row++)
        texels.set(old.subarray(row * oldSide, row * oldSide + rows), (row + shift) * side + shift)
      return texels
    }
    this.cells = grown(this.cells)
    this.far = grown(this.far)
    this.marked = grown(this.marked)
    this.side = side
    this.middle = middle
    this.dirty = { cells: true, marks: true }
    this.country.clear()
    if (oldSide === 0) return
    this.cells.forEach((cell, at) => {
      if (isRead(cell)) this.country.count(this.#square(at), cell, 1)
    })
  }

  /** Returns the square of the `Country` grid that a pixel lies in. */
  #square(at: number): number {
    const wide = this.side / COUNTRY_SIDE
    return Math.floor(at / this.side / wide) * COUNTRY_SIDE + Math.floor((at % this.side) / wide)
  }

  /** Returns the index of a district's pixel; -1 if the textures are too small for it. */
  #place(height: number): number {
    const { x, y, ring } = districtCell(height)
    return ring > this.middle ? -1 : (y + this.middle) * this.side + x + this.middle
  }

  /** Covers the districts up to this one with clouds, except those that were read. */
  world(height: number): void {
    const last = Math.floor(height)
    if (this.side === 0 || last <= this.#known) return
    const ring = districtRing(last)
    const whole = Math.min(this.middle, (2 * ring + 1) ** 2 - 1 === last ? ring : ring - 1)
    for (let y = -whole; y <= whole; y++) {
      const row = (y + this.middle) * this.side + this.middle
      for (let at = row - whole; at <= row + whole; at++) this.#cloud(at)
    }
    for (let one = (2 * whole + 1) ** 2; one <= last; one++) this.#cloud(this.#place(one))
    this.#known = last
    this.dirty.cells = true
  }

  #cloud(at: number): void {
    if (at < 0 || this.cells[at] !== 0) return
    this.cells[at] = UNREAD
    this.far[at] = CLOUDS
  }

  /** Copies what the store knows about the districts from `from` up to but not including `end`. */
  put({ flags, biomes, tiers }: DistrictStore, from: number, end: number): void {
    if (this.side === 0) return
    for (let height = from; height < end; height++) {
      const own = flags[height] ?? 0
      const at = own ? this.#place(height) : -1
      if (at < 0) continue
      const row = biomes[height] ?? 0
      const before = this.cells[at] ?? 0
      const cell = texel(row, own, 32 * (tiers[height] ?? 0), 255)
      if (cell === before) continue
      const square = this.#square(at)
      if (isRead(before)) this.country.count(square, before, -1)
      this.country.count(square, cell, 1)
      this.cells[at] = cell
      this.far[at] = opaque(farColor(own, row))
    }
    this.dirty.cells = true
  }

  marks(marks: readonly Mark[]): void {
    this.marked.fill(0)
    for (const [height, red, green, blue, strength] of marks) {
      const at = this.#place(height)
      if (at < 0) continue
      const [r = 0, g = 0, b = 0, a = 0] = [red, green, blue, 255].map((part) => Math.round(part * strength))
      this.marked[at] = texel(r, g, b, a)
    }
    this.dirty.marks = true
  }
}
