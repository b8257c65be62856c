// Builds the twelve palms around the monument. Height and angle of a palm follow from its position.
import { Color, DoubleSide, Group, MeshLambertMaterial } from 'three'
import type { Breathe } from '#common/clock.ts'
import { hashUtf16 } from '#common/seeded.ts'
import { TONES } from '#games/world3d/evening.ts'
import { type Pen, paintedTexture } from '#games/world3d/painting.ts'
import { addMesh, type Point, Quads, type Uv } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import type { OasisLayout } from '../layout/layout.ts'

const FRONDS = 10
/** How many parts a leaf consists of, from the trunk to its tip. */
const PARTS = 5
const WHITE = new Color(1, 1, 1)
/** The colours of a leaf: dark at the crown, dry at the tip. */
const LEAF = Array.from({ length: PARTS + 1 }, (_, at) => {
  const leaf = new Color(TONES.frond)
  const tip = new Color(TONES.frondTip)
  return leaf.lerp(tip, (at / PARTS) ** 2).multiplyScalar(0.55 + (0.6 * at) / PARTS)
})

/** Writes a coordinate for the seed that decides how a palm looks. */
const one = (value: number) => value.toFixed(1)

export async function palms(layout: OasisLayout, track: Track, breathe: Breathe): Promise<Group> {
  const trunks = new Quads()
  const fronds = new Quads()
  const bark = new Color(TONES.trunk)
  for (const { x, z } of layout.palms) {
    const seed = hashUtf16(`${one(x)},${one(z)}`)
    const height = 6 + (seed % 200) / 100
    const lean = (((seed >>> 8) % 100) / 100) * 0.5 - 0.25
    const angle = ((seed >>> 16) % 628) / 100
    const far = lean * height * 0.25
    const crown: Point = [x + Math.cos(angle) * far, height, z + Math.sin(angle) * far]
    trunk(trunks, [x, z], crown, bark)
    for (let k = 0; k < FRONDS; k++) {
      const turn = (k / FRONDS) * Math.PI * 2 + (seed % 7) * 0.1
      // Every second leaf is older, and hangs lower.
      frond(fronds, crown, turn, 2.9 + ((seed >>> (k % 16)) % 5) * 0.12, k % 2 ? 0.9 : 0)
    }
    await breathe()
  }
  const leaves = track(paintedTexture(128, 256, paintFrond, { sharp: 8 }))
  const group = new Group()
  addMesh(group, trunks, track(new MeshLambertMaterial({ vertexColors: true })), track)
  const cut = { map: leaves, alphaTest: 0.4, vertexColors: true, side: DoubleSide }
  addMesh(group, fronds, track(new MeshLambertMaterial(cut)), track)
  return group
}

function trunk(quads: Quads, foot: readonly [number, number], [crownX, height, crownZ]: Point, bark: Color): void {
  const crown = [crownX, crownZ] as const
  const ring = (part: number, side: number): Point => {
    const angle = (side / 6) * Math.PI * 2
    const radius = 0.3 - 0.14 * part
    const along = (axis: 0 | 1) => foot[axis] + (crown[axis] - foot[axis]) * part
    return [along(0) + Math.cos(angle) * radius, height * part, along(1) + Math.sin(angle) * radius]
  }
  for (let part = 0; part < 4; part++)
    for (let side = 0; side < 6; side++) {
      const angle = ((side + 0.5) / 6) * Math.PI * 2
      // The trunk consists of parts that are darker at the bottom.
      const low = bark.clone().multiplyScalar(0.62)
      const high = bark.clone().multiplyScalar(1.15)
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

/** Paints the middle line of a leaf and the narrow leaflets on both sides. */
function paintFrond(pen: Pen, width: number, height: number): void {
  pen.strokeStyle = '#fff'
  pen.lineCap = 'round'
  for (let at = 0.1; at < 0.98; at += 0.04) {
    const y = height * (1 - at)
    // Half the width of the leaf at this height.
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

/**
 * Returns how wide a leaf is at a point between its beginning (0) and its tip (1). The result is 1 where it is widest.
 */
const widthAt = (part: number): number => (part < 0.55 ? part / 0.55 : (1 - part) / 0.45)

/**
 * Adds a bent leaf. It is folded along its middle line, so that its two halves are lit differently. `old` is how much
 * lower its tip hangs than that of a young leaf.
 */
function frond(quads: Quads, [x, y, z]: Point, turn: number, long: number, old: number): void {
  const dx = Math.sin(turn)
  const dz = Math.cos(turn)
  const spot = (part: number, side: number): Point => {
    const out = long * part
    const across = 0.42 * widthAt(part) * side
    const arch = 0.1 + 3.04 * part - (4.04 + old) * part * part
    const fold = 0.5 * Math.abs(across)
    return [x + dx * out + dz * across, y + arch - fold, z + dz * out - dx * across]
  }
  const tone = (part: number) => LEAF[Math.round(part * PARTS)] ?? WHITE
  for (const side of [-1, 1])
    for (let at = 0; at < PARTS; at++) {
      const from = at / PARTS
      const to = (at + 1) / PARTS
      const uv = (part: number, edge: number): Uv => [0.5 + 0.5 * widthAt(part) * edge, part]
      quads.quad(
        ...([spot(from, 0), spot(from, side), spot(to, side), spot(to, 0)] as const),
        [0.55 * side * dz, 0.83, -0.55 * side * dx],
        [uv(from, 0), uv(from, side), uv(to, side), uv(to, 0)],
        [tone(from), tone(from), tone(to), tone(to)],
      )
    }
}
