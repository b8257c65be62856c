// Beards. Stubble is painted on the face.
import { type BufferGeometry, Color, type Vector3 } from 'three'
import { hashUtf16, mulberry32 } from '#common/seeded.ts'
import type { AvatarLook } from '../../looks/avatar-look.ts'
import { HEAD_MIDDLE } from '../body/head.ts'
import { both } from '../solids/solids.ts'
import { hairStrand } from './strand.ts'
import { headPoint, surface, vec } from './surface.ts'

const { PI, abs, cos, max, min, sin } = Math

export function buildBeard({ beard, hairColor }: Pick<AvatarLook, 'beard' | 'hairColor'>, r: number): BufferGeometry[] {
  if (beard === 'none' || beard === 'stubble') return []
  const next = mulberry32(hashUtf16(`beard-2/${beard}${hairColor}`))
  const on = headPoint(r)
  const middle = vec(0, HEAD_MIDDLE * r, 0)
  const colour = new Color(hairColor).multiplyScalar(0.92)
  const out = (place: Vector3) => place.clone().sub(middle)
  const moustache = both((side) =>
    hairStrand(
      [
        on(0.6 * PI, -0.07 * side, 0.06),
        on(0.598 * PI, 0.12 * side, 0.09),
        on(0.612 * PI, 0.32 * side, 0.08),
        on(0.645 * PI, 0.46 * side, 0.035),
      ],
      0.17 * r,
      0.08 * r,
      colour,
      { out, u: next(), taper: 1, tip: 0.1, v: 0.6, dark: 0 },
    ),
  )
  if (beard === 'mustache') return moustache
  if (beard === 'goatee') {
    const chin = surface(8, 10, colour, (row, column) => {
      const across = column / 5 - 1
      const down = row / 8
      // The beard's top and sides go under the skin. Otherwise they would look like cut paper.
      const thick = -0.03 + 0.13 * sin(0.9 * PI * down) * (1 - across * across)
      return { at: on(PI * (0.69 + 0.2 * down), 0.36 * across, thick), texture: [0.12 * column, down] }
    })
    return [...moustache, chin]
  }
  const cheeks = surface(12, 30, colour, (row, column) => {
    const across = column / 15 - 1
    const down = row / 12
    const top = PI * (0.585 + 0.08 * max(0, 1 - abs(across) / 0.7) ** 1.3)
    const thick = 0.018 + 0.11 * down ** 0.9 * (0.55 + 0.45 * cos(0.98 * across))
    const grown = min(1, (1 - abs(across)) / 0.16) * min(1, 3 * down + 0.15)
    return {
      at: on(top + (0.93 * PI - top) * down, 1.4 * across, thick * grown),
      texture: [0.1 * column, 0.9 * down],
      tone: 0.96 + 0.04 * down,
    }
  })
  return [...moustache, cheeks]
}
