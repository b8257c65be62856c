// The arena, as it stands outside one corner of the city.
import {
  BoxGeometry,
  CircleGeometry,
  Color,
  CylinderGeometry,
  type DataTexture,
  DoubleSide,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
  RingGeometry,
} from 'three'
import type { Breathe } from '#common/clock.ts'
import { TONES } from '#games/world3d/evening.ts'
import { lying, Pieces, placeAt } from '#games/world3d/merge.ts'
import { type Pen, paintedTexture } from '#games/world3d/painting.ts'
import { addMesh, Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import type { OasisLayout } from '../layout/layout.ts'
import { paved } from './ground/detail.ts'
import type { Moving } from './moving.ts'

/**
 * Builds the arena in steps, with pauses through `breathe` between the heavy ones, and returns its
 * group with a `tick` that makes the rim glow. What stands upright is collected in `solid`; the
 * paving goes into `floor` and becomes a mesh of its own.
 */
export async function arenaOutside(
  { arena, edge }: OasisLayout,
  detail: DataTexture,
  track: Track,
  breathe: Breathe,
): Promise<Moving> {
  const { x, z, r, h, door } = arena
  // The picture holds two arches side by side and goes round the wall 24 times, which makes 48
  // arches in each row.
  const arches = track(paintedTexture(256, 256, paintArches, { repeat: [24, 1], sharp: 8 }))
  await breathe()
  const wall = track(new MeshLambertMaterial({ map: arches, side: DoubleSide }))
  // The band round the top and the ring on the sand share this material, so `tick` changes both at
  // once. Without fog the glow keeps its colour from afar.
  const rim = track(
    new MeshBasicMaterial({
      color: '#c9a6ff',
      transparent: true,
      opacity: 0.85,
      side: DoubleSide,
      fog: false,
      forceSinglePass: true,
    }),
  )
  // The turn about the upright axis that points a front facing +z along the door's normal: a
  // normal of (1, 0) gives a quarter turn.
  const turn = Math.atan2(door.nx, door.nz)
  // The path joins the door and the city's corner at (edge, -edge), with 2 to spare at both ends.
  // With edge 60 and the door at (100, -100), it is about 56.6 + 4 = 60.6 long, and its middle,
  // (px, pz), is (80, -80).
  const path = Math.hypot(door.x - edge, door.z + edge) + 4
  const px = (door.x + edge) / 2
  const pz = (door.z - edge) / 2
  // Draw flat things slightly nearer to the camera than the ground below them. Otherwise, the two would flicker from a
  // distance.
  const pulled = { polygonOffset: true, polygonOffsetFactor: -2, polygonOffsetUnits: -8 }
  const flat = paved(track(new MeshLambertMaterial({ vertexColors: true, ...pulled })), detail)
  const picture = track(paintedTexture(192, 240, paintArenaDoor))
  await breathe()
  const entry = track(new MeshBasicMaterial({ map: picture, transparent: true }))
  // The offsets along the normal depend on each other. The front block is 1.6 deep and set back by
  // 0.47, so its face is 0.33 before the door's point; the picture at 0.36 stays just ahead of it.
  // A deeper block would swallow the picture.
  const solid = new Pieces(track)
    .add(new CylinderGeometry(r, r * 1.02, h, 72, 1, true), wall, placeAt(x, h / 2, z))
    // The wall is round, so the door and the name get a flat front.
    .add(
      new BoxGeometry(11, 11.6, 1.6),
      { color: '#e2c39a', foot: 0.7 },
      placeAt(door.x - door.nx * 0.47, 5.8, door.z - door.nz * 0.47, turn),
    )
    .add(
      new BoxGeometry(11.6, 0.5, 2),
      { color: TONES.stone },
      placeAt(door.x - door.nx * 0.47, 11.8, door.z - door.nz * 0.47, turn),
    )
    .add(lying(new CircleGeometry(r - 0.1, 48)), { color: TONES.sandLight }, placeAt(x, h - 1.2, z))
    .add(new PlaneGeometry(6, 7.5), entry, placeAt(door.x + door.nx * 0.36, 3.75, door.z + door.nz * 0.36, turn))
    .add(new CylinderGeometry(r + 0.15, r + 0.15, 1.1, 72, 1, true), rim, placeAt(x, h - 0.4, z))
    .add(lying(new RingGeometry(0.5 * r, 0.53 * r, 48)), rim, placeAt(x, h - 1.15, z))
  const floor = new Quads()
  const foot = new Color(TONES.pavement).multiplyScalar(0.45)
  const out = new Color(TONES.pavement)
  // A point on a circle round the arena, with the full turn cut into 64 parts. Part 64 falls on
  // part 0 again, so the last quad closes the ring.
  const round = (part: number, radius: number) => {
    const angle = (part / 64) * Math.PI * 2
    return [x + Math.sin(angle) * radius, 0.02, z + Math.cos(angle) * radius] as const
  }
  // Two rings of paving: the inner one goes from dark at the wall to the plain colour 2.5 farther
  // out, like a shadow at its foot, and the outer one is plain. The colours follow the order of
  // the corners: inner, outer, outer, inner.
  for (let part = 0; part < 64; part++)
    for (const [from, to, low, high] of [
      [r, r + 2.5, foot, out],
      [r + 2.5, r + 7, out, out],
    ] as const)
      floor.quad(round(part, from), round(part, to), round(part + 1, to), round(part + 1, from), [0, 1, 0], undefined, [
        low,
        high,
        high,
        low,
      ])
  // Turns a place on the path, measured from its middle, into a place in the world. Its height of
  // 0.025 is just above the rings at 0.02, which it overlaps near the door.
  const strip = (across: number, along: number) =>
    [px + door.nz * across + door.nx * along, 0.025, pz - door.nx * across + door.nz * along] as const
  floor.quad(
    strip(-3, path / 2),
    strip(3, path / 2),
    strip(3, -path / 2),
    strip(-3, -path / 2),
    [0, 1, 0],
    undefined,
    out,
  )
  const group = await solid.groupSlowly(breathe)
  addMesh(group, floor, flat, track)
  return {
    group,
    // The opacity swings between 0.5 and 0.9 and is worked out from `time` alone, so skipped
    // frames don't shift the rhythm.
    tick(time) {
      rim.opacity = 0.7 + 0.2 * Math.sin(time / 600)
    },
  }
}

/** Sandstone in courses, with two rows of arches that are lit from inside. */
function paintArches(pen: Pen): void {
  pen.fillStyle = '#d8b58c'
  pen.fillRect(0, 0, 256, 256)
  // Sixteen courses of 16 pixels fill the height. Odd courses move their joints by 16, half a
  // stone of 32, so the joints don't line up.
  for (let course = 0; course < 16; course++) {
    pen.fillStyle = 'rgb(96 58 60 / 0.16)'
    pen.fillRect(0, course * 16, 256, 2)
    for (let joint = 0; joint < 8; joint++) pen.fillRect(joint * 32 + (course % 2) * 16, course * 16, 2, 16)
  }
  for (const [top, high] of [
    [40, 88],
    [150, 80],
  ] as const)
    for (const left of [0, 128]) {
      // Fills an arch that is 80 wide at inset 0, centred 64 from `left`. The inset makes the
      // radius smaller and moves the sides in by the same amount, so the curve still meets them.
      const arch = (inset: number) => {
        const radius = 40 - inset
        pen.beginPath()
        pen.moveTo(left + 24 + inset, top + high)
        pen.lineTo(left + 24 + inset, top + 40)
        pen.arc(left + 64, top + 40, radius, Math.PI, 0)
        pen.lineTo(left + 104 - inset, top + high)
        pen.fill()
      }
      pen.fillStyle = '#5b3644'
      arch(0)
      const light = pen.createLinearGradient(0, top, 0, top + high)
      light.addColorStop(0, '#ffd391')
      light.addColorStop(1, '#9a4f46')
      pen.fillStyle = light
      // Painted over the dark arch and 7 smaller, which leaves a dark frame at the sides and the
      // top. The foot has none, since the inset doesn't raise it.
      arch(7)
    }
}

function paintArenaDoor(pen: Pen, width: number, height: number): void {
  // The radius follows from the width: at 192 wide it is 96 for inset 0 and 82 for inset 14. The
  // corners above the arch stay unpainted, which is why the door's material is transparent.
  const arch = (inset: number) => {
    pen.beginPath()
    pen.moveTo(inset, height)
    pen.lineTo(inset, width / 2)
    pen.arc(width / 2, width / 2, width / 2 - inset, Math.PI, 0)
    pen.lineTo(width - inset, height)
    pen.fill()
  }
  pen.fillStyle = '#e9cfa8'
  arch(0)
  pen.fillStyle = '#241531'
  arch(14)
  // Laid over the dark arch. The last colour is only 0.3 opaque, so the glow sinks into the dark
  // towards its edge.
  const glow = pen.createRadialGradient(width / 2, height * 0.62, 8, width / 2, height * 0.6, height * 0.55)
  glow.addColorStop(0, '#f0dcff')
  glow.addColorStop(0.3, '#b07cf5')
  glow.addColorStop(1, 'rgb(70 34 110 / 0.3)')
  pen.fillStyle = glow
  arch(20)
}
