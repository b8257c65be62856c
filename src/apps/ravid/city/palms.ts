// Twelve palms round the monument; each leans as its place says.
import { Color, DoubleSide, Mesh, MeshLambertMaterial } from 'three'
import { hashUtf16 } from '#common/seeded.ts'
import { TONES } from '#games/world3d/evening.ts'
import { type Pen, paintedTexture } from '#games/world3d/painting.ts'
import { type Point, Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import type { OasisLayout } from '../layout/layout.ts'

/** A coordinate as the palms' seed has it. */
const one = (value: number) => value.toFixed(1)

export function palms(layout: OasisLayout, track: Track): Mesh[] {
  const [trunks, fronds] = [new Quads(), new Quads()]
  const [bark, leaf, tip] = [new Color(TONES.trunk), new Color(TONES.frond), new Color(TONES.frondTip)]
  for (const { x, z } of layout.palms) {
    const seed = hashUtf16(`${one(x)},${one(z)}`)
    const height = 6 + (seed % 200) / 100
    const lean = (((seed >>> 8) % 100) / 100) * 0.5 - 0.25
    const angle = ((seed >>> 16) % 628) / 100
    const far = lean * height * 0.25
    const crown = [x + Math.cos(angle) * far, z + Math.sin(angle) * far] as const
    trunk(trunks, [x, z], crown, height, bark)
    for (let k = 0; k < 10; k++) {
      const turn = (k / 10) * Math.PI * 2 + (seed % 7) * 0.1
      const long = 2.9 + ((seed >>> (k % 16)) % 5) * 0.12
      frond(fronds, crown, height, turn, long, leaf, tip)
    }
  }
  const lit = track(new MeshLambertMaterial({ vertexColors: true }))
  const leaves = track(paintedTexture(128, 256, paintFrond, { sharp: 8 }))
  const both = track(new MeshLambertMaterial({ map: leaves, alphaTest: 0.4, vertexColors: true, side: DoubleSide }))
  return [[trunks, lit] as const, [fronds, both] as const].flatMap(([quads, material]) => {
    const geometry = quads.geometry()
    return geometry ? [new Mesh(track(geometry), material)] : []
  })
}

function trunk(
  quads: Quads,
  foot: readonly [number, number],
  crown: readonly [number, number],
  height: number,
  bark: Color,
): void {
  const ring = (part: number, side: number): Point => {
    const angle = (side / 6) * Math.PI * 2
    const radius = 0.3 - 0.14 * part
    const along = (axis: 0 | 1) => foot[axis] + (crown[axis] - foot[axis]) * part
    return [along(0) + Math.cos(angle) * radius, height * part, along(1) + Math.sin(angle) * radius]
  }
  for (let part = 0; part < 4; part++)
    for (let side = 0; side < 6; side++) {
      const angle = ((side + 0.5) / 6) * Math.PI * 2
      // Each piece grew out of the one below: dark where it begins.
      const [low, high] = [bark.clone().multiplyScalar(0.62), bark.clone().multiplyScalar(1.15)]
      quads.quad(
        ring(part / 4, side + 1),
        ring(part / 4, side),
        ring((part + 1) / 4, side),
        ring((part + 1) / 4, side + 1),
        [Math.cos(angle), 0, Math.sin(angle)],
        undefined,
        [low, low, high, high],
      )
    }
}

/** The leaf's diamond on its picture, from the crown at the bottom to the tip. */
const FROND_CORNERS = [
  [0.5, 0],
  [1, 0.55],
  [0.5, 1],
  [0, 0.55],
] as const

/** A rib and its leaflets, cut out of the diamond. */
function paintFrond(pen: Pen, width: number, height: number): void {
  pen.strokeStyle = '#fff'
  pen.lineCap = 'round'
  for (let at = 0.1; at < 0.98; at += 0.04) {
    const y = height * (1 - at)
    // How far the diamond reaches here, and a little more, as the leaflets point to the tip.
    const reach = (at < 0.55 ? at / 0.55 : (1 - at) / 0.45) * 0.5 * width
    for (const side of [-1, 1]) {
      pen.lineWidth = 6.4
      pen.beginPath()
      pen.moveTo(width / 2, y)
      pen.quadraticCurveTo(width / 2 + side * reach * 0.55, y - 8, width / 2 + side * reach * 0.94, y - 30)
      pen.stroke()
    }
  }
  pen.lineWidth = 7
  pen.beginPath()
  pen.moveTo(width / 2, height)
  pen.lineTo(width / 2, 4)
  pen.stroke()
}

function frond(
  quads: Quads,
  [x, z]: readonly [number, number],
  height: number,
  turn: number,
  long: number,
  leaf: Color,
  tip: Color,
) {
  const [dx, dz] = [Math.sin(turn), Math.cos(turn)]
  const spot = (out: number, up: number, across: number): Point => [
    x + dx * out + dz * across,
    height + up,
    z + dz * out - dx * across,
  ]
  const dark = leaf.clone().multiplyScalar(0.55)
  quads.quad(
    spot(0, 0.1, 0),
    spot(long * 0.55, 0.55, 0.34),
    spot(long, -0.9, 0),
    spot(long * 0.55, 0.55, -0.34),
    [0, 1, 0],
    FROND_CORNERS,
    [dark, leaf, tip, leaf],
  )
}
