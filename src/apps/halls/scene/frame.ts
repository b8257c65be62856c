// The frames on the walls, and the pictures in them.
import { Color, Mesh, MeshBasicMaterial, type Texture } from 'three'
import { type Point, Quads } from '#games/world3d/quads.ts'
import type { FramePoint } from '../layout.ts'

/** The size of the picture's opening, the width of the border, and how far the border stands out from the wall. */
const WIDTH = 1.7
const HEIGHT = 1.5
const EDGE = 0.09
const DEPTH = 0.06

const GOLD = new Color(1.5, 1.35, 1.2)
const SHADE = new Color(0.7, 0.6, 0.62)
const SHINE = new Color(2.3, 2.1, 1.7)
const LAMP = new Color(1, 0.62, 0.34).multiplyScalar(0.62)

/** Builds a frame: its four sides, the back behind the picture, and the light of a lamp on the wall. */
export function hangFrame(
  { x, y, z, nx, nz }: FramePoint,
  { frame, blank, wash }: { frame: Quads; blank: Quads; wash: Quads },
): void {
  const spot = (u: number, v: number, out: number): Point => [x + nz * u + nx * out, y + v, z - nx * u + nz * out]
  const normal: Point = [nx, 0, nz]
  const w = WIDTH / 2
  const h = HEIGHT / 2
  const behind = 0.007
  blank.quad(spot(-w, -h, behind), spot(w, -h, behind), spot(w, h, behind), spot(-w, h, behind), normal)
  const corner = (u: number, v: number) => ({
    inner: spot(u * w, v * h, 0.02),
    outer: spot(u * (w + EDGE), v * (h + EDGE), DEPTH),
    foot: spot(u * (w + EDGE), v * (h + EDGE), 0),
  })
  const a = corner(-1, -1)
  const b = corner(1, -1)
  const c = corner(1, 1)
  const d = corner(-1, 1)
  for (const [from, to, tone] of [
    [a, b, SHINE],
    [b, c, GOLD],
    [c, d, SHADE],
    [d, a, GOLD],
  ] as const) {
    frame.quad(from.outer, to.outer, to.inner, from.inner, normal, undefined, tone)
    frame.quad(from.foot, to.foot, to.outer, from.outer, normal, undefined, SHADE)
  }
  wash.board([x + nx * 0.002, y + 0.3, z + nz * 0.002], [nx, nz], 3.2, 3, undefined, LAMP)
}

/**
 * Returns the largest size at which a picture fits into its frame. `aspect` is the picture's width divided by its
 * height.
 */
function pictureSize(aspect: number): readonly [width: number, height: number] {
  const height = WIDTH / Math.max(0.2, aspect)
  return height > HEIGHT ? [HEIGHT * aspect, HEIGHT] : [WIDTH, height]
}

/** Builds the picture in a frame. Lamps don't change how bright it is, only the fog does. */
export function pictureMesh({ x, y, z, nx, nz }: FramePoint, map: Texture, aspect: number): Mesh | null {
  const quads = new Quads()
  quads.board([x + nx * 0.015, y, z + nz * 0.015], [nx, nz], ...pictureSize(aspect))
  const geometry = quads.geometry()
  return geometry && new Mesh(geometry, new MeshBasicMaterial({ map, toneMapped: false }))
}
