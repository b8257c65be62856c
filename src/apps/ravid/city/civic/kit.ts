// Tools to build the four civic buildings. A building stands at (0, 0) with its front towards +z.
import {
  BoxGeometry,
  BufferGeometry,
  CylinderGeometry,
  Float32BufferAttribute,
  type Group,
  type Material,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
  type Texture,
} from 'three'
import type { Breathe } from '#common/clock.ts'
import { TONES } from '#games/world3d/evening.ts'
import { Pieces, type Plain, placeAt } from '#games/world3d/merge.ts'
import { blankTexture, fitText, type Painter, type Pen } from '#games/world3d/painting.ts'
import type { Track } from '#games/world3d/track.ts'

type Surface = Material | Plain

export class CivicKit {
  readonly pieces: Pieces
  /** Moves the parts of the building that can move, such as a clock. Call it in each frame. */
  frame: (() => void) | undefined

  private readonly paintings: (() => void)[] = []

  constructor(readonly track: Track) {
    this.pieces = new Pieces(track)
  }

  /** Builds the model from as few meshes as possible. */
  async build(breathe: Breathe): Promise<Group> {
    await breathe()
    for (const paint of this.paintings) {
      paint()
      await breathe()
    }
    return this.pieces.groupSlowly(breathe)
  }

  /** A texture that is painted when the model is built. */
  private painted(
    [width, height]: readonly [number, number],
    painter: Painter,
    repeat?: readonly [number, number],
  ): Texture {
    const texture = blankTexture(width, height, { sharp: 8, ...(repeat && { repeat }) })
    const pen = () => texture.image.getContext('2d')
    // The browser finds memory for a canvas when it is first used. Do only that in the first step, because it takes
    // long.
    this.paintings.push(
      () => pen()?.clearRect(0, 0, width, height),
      () => {
        const ready = pen()
        if (ready) painter(ready, width, height)
      },
    )
    return this.track(texture)
  }

  /** Adds a box between two corners. `cap` is a different surface for the top. With `cap`, the box has no underside. */
  block(x0: number, y0: number, z0: number, x1: number, y1: number, z1: number, surface: Surface, cap?: Surface): this {
    const middle = placeAt((x0 + x1) / 2, (y0 + y1) / 2, (z0 + z1) / 2)
    if (!cap) {
      this.pieces.add(new BoxGeometry(x1 - x0, y1 - y0, z1 - z0), surface, middle)
      return this
    }
    const sides = new BoxGeometry(x1 - x0, y1 - y0, z1 - z0)
    // Leave out the top and the bottom, which are the third and fourth side of the box.
    const index = sides.index ? Array.from(sides.index.array) : []
    sides.setIndex([...index.slice(0, 12), ...index.slice(24)])
    sides.clearGroups()
    this.pieces.add(sides, surface, middle)
    const top = new PlaneGeometry(x1 - x0, z1 - z0).rotateX(-Math.PI / 2)
    this.pieces.add(top, cap, placeAt((x0 + x1) / 2, y1, (z0 + z1) / 2))
    return this
  }

  panel(width: number, height: number, x: number, y: number, z: number, surface: Surface, turn = 0): this {
    this.pieces.add(new PlaneGeometry(width, height), surface, placeAt(x, y, z, turn))
    return this
  }

  column(x: number, z: number, y0: number, height: number, radius: number, surface: Plain): this {
    const slab = (wide: number, y: number) =>
      this.block(x - wide / 2, y, z - wide / 2, x + wide / 2, y + 0.25, z + wide / 2, surface)
    this.pieces.add(
      new CylinderGeometry(0.88 * radius, radius, height, 12, 1, true),
      { ...surface, foot: 0.74 },
      placeAt(x, y0 + height / 2, z),
    )
    slab(2.5 * radius, y0)
    slab(2.4 * radius, y0 + height - 0.25)
    return this
  }

  /** Adds a gable roof from `z` to `z + depth`, with a triangular wall at each end. */
  pediment(
    x0: number,
    x1: number,
    y: number,
    height: number,
    z: number,
    depth: number,
    surface: Surface,
    roof = surface,
  ): this {
    const middle = (x0 + x1) / 2
    const top = y + height
    const end = z + depth
    this.faces(surface, [
      [x0, y, end, x1, y, end, middle, top, end],
      [x1, y, z, x0, y, z, middle, top, z],
    ])
    this.faces(roof, [
      [x1, y, end, x1, y, z, middle, top, z],
      [x1, y, end, middle, top, z, middle, top, end],
      [x0, y, z, x0, y, end, middle, top, end],
      [x0, y, z, middle, top, end, middle, top, z],
    ])
    return this
  }

  private faces(surface: Surface, triangles: readonly (readonly number[])[]): void {
    const geometry = new BufferGeometry()
    const positions = triangles.flat()
    geometry.setAttribute('position', new Float32BufferAttribute(positions, 3))
    geometry.setAttribute('uv', new Float32BufferAttribute(new Float32Array((positions.length / 3) * 2), 2))
    geometry.computeVertexNormals()
    this.pieces.add(geometry, surface)
  }

  /** A door that glows, in its frame. */
  doorway(width: number, height: number, frame: Plain, z = 7): this {
    const half = width / 2
    this.block(-half - 0.2, 0, z - 0.1, half + 0.2, height + 0.2, z + 0.05, frame)
    this.panel(width, height, 0, height / 2, z + 0.07, { color: '#ffb45e', glows: true, foot: 0.55 })
    const leaf = { color: '#5b3327', glows: true }
    for (const x of [-half, -0.09, half - 0.18]) this.panel(0.18, height, x + 0.09, height / 2, z + 0.08, leaf)
    for (const y of [0.45, height * 0.68]) this.panel(width, 0.16, 0, y, z + 0.085, leaf)
    return this.panel(width, 0.9, 0, 0.45, z + 0.075, leaf)
  }

  steps(width: number, z: number, count: number, surface: Plain): this {
    for (let k = 0; k < count; k++)
      this.block(-width / 2, 0, z + 0.45 * k, width / 2, (count - k) * 0.17, z + 0.45 * (k + 1), {
        ...surface,
        foot: 0.7,
      })
    return this
  }

  /**
   * Creates the material for a sign. `size` is in pixels, and needs the same proportions as the sign, or the letters
   * are stretched.
   */
  sign(
    text: string,
    { ground, ink, font, border }: { ground: string; ink: string; font: string; border?: string },
    size: readonly [number, number],
  ): Material {
    return this.unlit(...size, (pen, width, height) => {
      pen.fillStyle = ground
      pen.fillRect(0, 0, width, height)
      if (border) {
        pen.strokeStyle = border
        pen.lineWidth = 8
        pen.strokeRect(12, 12, width - 24, height - 24)
      }
      writeMiddle(pen, text, width, height, ink, font)
    })
  }

  unlit(width: number, height: number, painter: Painter): Material {
    return this.track(new MeshBasicMaterial({ map: this.painted([width, height], painter) }))
  }

  /** Creates the material for a painted wall. What `glow` paints, such as lit windows, shines by itself. */
  wall(size: readonly [number, number], repeat: readonly [number, number], painter: Painter, glow?: Painter): Material {
    const map = this.painted(size, painter, repeat)
    const emissiveMap = glow ? this.painted(size, glow, repeat) : null
    return this.track(
      new MeshLambertMaterial(emissiveMap ? { map, emissiveMap, emissive: 0xffffff, emissiveIntensity: 0.8 } : { map }),
    )
  }
}

function writeMiddle(pen: Pen, text: string, width: number, height: number, ink: string, font: string): void {
  pen.fillStyle = ink
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  const size = fitText(pen, text, width - 60, 800, font, Math.round(0.62 * height), 12)
  pen.fillText(text, width / 2, height / 2 + 0.04 * size)
}

/** Paints a tall window as it looks on the wall. With `isGlow`, paints only the light in it. */
export function tallWindow(
  pen: Pen,
  x: number,
  y: number,
  width: number,
  height: number,
  bars: number,
  isGlow: boolean,
): void {
  if (!isGlow) {
    pen.fillStyle = 'rgb(40 20 30 / 0.35)'
    pen.fillRect(x - 10, y - 6, width + 24, height + 20)
    pen.fillStyle = TONES.stone
    pen.fillRect(x - 10, y - 10, width + 20, height + 20)
  }
  const light = pen.createLinearGradient(0, y, 0, y + height)
  light.addColorStop(0, isGlow ? '#ffdf9e' : '#7a5a4a')
  light.addColorStop(1, isGlow ? '#c9803f' : '#4e3a44')
  pen.fillStyle = light
  pen.fillRect(x, y, width, height)
  pen.fillStyle = isGlow ? '#000' : TONES.stone
  for (let bar = 1; bar <= bars; bar++) pen.fillRect(x, y + (height * bar) / (bars + 1) - 3, width, 6)
  pen.fillRect(x + width / 2 - 3, y, 6, height)
}
