// Creates the materials of the screensaver: three patterns that move over walls, floors and ceilings, in colours that
// follow from a district's block.
import {
  CanvasTexture,
  Color,
  type Material,
  MeshBasicMaterial,
  NearestFilter,
  RepeatWrapping,
  SRGBColorSpace,
  type Texture,
} from 'three'
import type { Track } from '#games/world3d/track.ts'
import type { MazeDistrict } from '../layout/types.ts'
import type { Surfaces } from '../scene/surfaces.ts'

const SIZE = 128
const PARTS = ['wall', 'floor', 'ceiling'] as const
type Part = (typeof PARTS)[number]
type Hsl = readonly [hue: number, saturation: number, lightness: number]

/** Returns the colours of a district's walls, floors and ceilings, as hue, saturation and lightness. */
export function dreamColors({ height, hash = '' }: Pick<MazeDistrict, 'height' | 'hash'>): Record<Part, Hsl> {
  // A block's hash begins with zeros, so only its end tells blocks apart.
  const seed = hash.slice(-12)
  // Reads four hex digits. If they are missing (NaN) or all zero, the height steps in, with a
  // different factor for each draw: height 7 gives 49, 77 and 105.
  const draw = (at: number) => Number.parseInt(seed.slice(at, at + 4), 16) || height * (at + 7)
  const hue = (draw(0) % 360) / 360
  // The floor's hue lies 0.18 to 0.479 of the colour circle after the wall's, and the ceiling's
  // twice as far. A seed of 1f21b4e09f2a gives hue 0.136 and step 0.284, so the floor gets 0.42
  // and the ceiling 0.704.
  const step = 0.18 + (draw(4) % 300) / 1000
  const saturation = 0.45 + (draw(8) % 25) / 100
  return {
    wall: [hue, saturation, 0.58],
    floor: [(hue + step) % 1, saturation, 0.3],
    ceiling: [(hue + 2 * step) % 1, saturation * 0.8, 0.6],
  }
}

/**
 * The patterns are drawn in greys because the material multiplies them by the district's colour.
 * White shows that colour in full, and darker greys dim it.
 */
const PATTERNS: Readonly<Record<Part, (pen: CanvasRenderingContext2D) => void>> = {
  /** The wall has three bands of light. */
  wall(pen) {
    for (let row = 0; row < SIZE; row++) {
      // The sine runs through three whole periods in 128 rows, so the last row meets the first
      // without a seam when the texture repeats. The grey stays between 48 and 100 percent.
      const grey = 100 * (0.74 + 0.26 * Math.sin((row / SIZE) * 6 * Math.PI))
      pen.fillStyle = `hsl(0 0% ${grey}%)`
      pen.fillRect(0, row, SIZE, 1)
    }
  },
  floor(pen) {
    const square = SIZE / 8
    for (let at = 0; at < 64; at++) {
      const x = at % 8
      const y = Math.floor(at / 8)
      pen.fillStyle = (x + y) % 2 === 0 ? '#fff' : '#b4b4b4'
      pen.fillRect(x * square, y * square, square, square)
    }
  },
  /** Stars. */
  ceiling(pen) {
    pen.fillStyle = '#1c1c1c'
    pen.fillRect(0, 0, SIZE, SIZE)
    for (let star = 0; star < 70; star++) {
      pen.fillStyle = Math.random() > 0.8 ? '#fff' : '#9a9a9a'
      const size = Math.random() > 0.9 ? 2 : 1
      pen.fillRect(Math.floor(Math.random() * SIZE), Math.floor(Math.random() * SIZE), size, size)
    }
  },
}

function patternOf(part: Part): Texture {
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = SIZE
  const pen = canvas.getContext('2d')
  if (pen) PATTERNS[part](pen)
  const texture = new CanvasTexture(canvas)
  // `drift` moves the offsets, which needs repeating textures. With three's default wrapping, the
  // edge pixels would be smeared over the surface instead.
  texture.wrapS = texture.wrapT = RepeatWrapping
  texture.magFilter = NearestFilter
  texture.colorSpace = SRGBColorSpace
  return texture
}

/**
 * All districts share the three textures, so one call of `drift` moves the patterns everywhere.
 * Materials are made for each call of `surfaces` and go to the track given there, so they can be
 * released without the shared textures.
 */
export class DreamPaint {
  private readonly patterns: Readonly<Record<Part, Texture>>

  constructor(track: Track) {
    this.patterns = {
      wall: track(patternOf('wall')),
      floor: track(patternOf('floor')),
      ceiling: track(patternOf('ceiling')),
    }
  }

  /** The materials that a district is built of. */
  surfaces(district: MazeDistrict, track: Track): Pick<Surfaces, 'lit' | 'glowing' | 'sheet'> {
    const colors = dreamColors(district)
    // Keeps one material per part, so a district gets three at most, however many names are asked
    // for.
    const made = new Map<Part, Material>()
    const paint = (part: Part): Material => {
      const known = made.get(part)
      if (known) return known
      const color = new Color().setHSL(...colors[part], SRGBColorSpace)
      const material = track(new MeshBasicMaterial({ map: this.patterns[part], color, side: 2 }))
      made.set(part, material)
      return material
    }
    return {
      // The first part whose word occurs in the name wins, and a name without such a word is
      // painted as a wall.
      lit: (name) => paint(PARTS.find((part) => name.includes(part)) ?? 'wall'),
      glowing: () => paint('floor'),
      sheet: () => paint('floor'),
    }
  }

  /** `time` in milliseconds. */
  drift(time: number): void {
    const { wall, floor, ceiling } = this.patterns
    // A texture looks the same after a shift by 1, so the remainder causes no jump and keeps the
    // offset small. The wall takes 4 seconds for a full round, the floor 25 and the ceiling 50.
    wall.offset.y = (time * 0.00025) % 1
    floor.offset.x = (time * 0.00004) % 1
    ceiling.offset.x = (time * 0.00002) % 1
  }
}
