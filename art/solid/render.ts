// From a model to pixels of a fixed palette: traced, lit by the one lamp, brought down to eight tones, outlined.
import { LAMP, RIM, TONES } from '../light.ts'
import { distance, type Flash, type Group, hit, type Look, type Model } from './model.ts'
import { blank, bounds, INK, type Palette, type Picture } from './picture.ts'
import { add, dot, unit, type Vec } from './place.ts'
import type { Shape } from './shapes.ts'

/**
 * `at` [x, y] is where the world's middle lies in the picture, `scale` how many pixels a unit takes there; `eye` is how
 * far away the viewer is (the nearer, the stronger the perspective) and `near` how far the model reaches towards them;
 * each pixel takes `fine` x `fine` rays.
 */
export interface View {
  w: number
  h: number
  at: readonly [number, number]
  scale: number
  eye?: number
  near?: number
  fine?: number
  outline?: boolean
  /** How far (in pixels) a part must lie behind another to get a dark line beside it. */
  gap?: number
  flash?: Flash
}

/** Where a ray met the model, the surface's normal there, and what it belongs to. */
interface Meeting {
  p: Vec
  n: Vec
  group: Group
  look: Look
  shape: Shape
}

/** How much of the lamp reaches a point just above the surface, 0 to 1. */
function lamplight(groups: readonly Group[], [x, y, z]: Vec, size: number) {
  let open = 1
  for (let t = 2 * size; t < 60 * size && open > 0.02; ) {
    const d = distance(groups, x + LAMP[0] * t, y + LAMP[1] * t, z + LAMP[2] * t, 10 * size)
    open = Math.min(open, (7 * d) / t)
    t += Math.max(d, size)
  }
  return Math.max(0, open)
}

/** How open a place is, from 0.2 in a deep corner to 1 where nothing is close. */
function openness(groups: readonly Group[], p: Vec, n: Vec, size: number) {
  let hollow = 0
  for (const t of [1.5 * size, 4 * size, 8 * size])
    hollow += Math.max(0, 1 - distance(groups, ...add(p, n, t), 10 * size) / t)
  return 1 - 0.27 * hollow
}

/** The light on a point that `ray` has met, 0 to 1. */
function shade(groups: readonly Group[], met: Meeting, ray: Vec, size: number, flash: Flash | undefined) {
  const { p, n, look, shape } = met
  const mark = look.mark ? look.mark(...shape.local(...p)) : 0
  if (look.glow !== undefined) return (look.glow + mark + 0.5) / TONES
  const facing = dot(n, LAMP)
  const open = facing > 0 ? lamplight(groups, add(p, n, size), size) : 1
  const room = openness(groups, p, n, size)
  const back: Vec = [-ray[0], -ray[1], -ray[2]]
  const direct = 0.62 * Math.max(0, facing * 0.9 + 0.1) * (0.15 + 0.85 * open)
  const light = 0.06 + direct + 0.24 * (0.6 + 0.4 * n[1]) * room * room
  const shine = look.gloss * Math.max(0, dot(n, unit(add(LAMP, back)))) ** look.tight * open
  const rim = 0.3 * Math.max(0, dot(n, RIM)) * (1 - Math.max(0, dot(n, back))) ** 2 * room
  let blaze = 0
  if (flash) {
    const way = add(flash.at, p, -1)
    const far = Math.hypot(...way)
    blaze = (flash.power * Math.max(0, dot(n, way) / far + 0.2)) / (1 + (far / flash.reach) ** 2)
  }
  return light + look.fill * Math.max(0, 0.55 - light) + shine + rim + blaze + (look.tone + mark) / TONES
}

/** Where a ray from the eye first meets the model. */
function meet(groups: readonly Group[], ray: Vec, eye: number, near: number, size: number): Meeting | undefined {
  const end = (eye + near * 2) / -ray[2]
  for (let t = (eye - near) / -ray[2], k = 0; k < 90 && t < end; k++) {
    const p: Vec = [ray[0] * t, ray[1] * t, eye + ray[2] * t]
    const d = distance(groups, ...p, 10 * size)
    if (d > size * 0.08) {
      t += d * 0.9
      continue
    }
    const { group, look, shape } = hit
    if (!group || !look || !shape) return
    const e = size * 0.35
    const a = distance(groups, p[0] + e, p[1] - e, p[2] - e)
    const b = distance(groups, p[0] - e, p[1] - e, p[2] + e)
    const c = distance(groups, p[0] - e, p[1] + e, p[2] - e)
    const g = distance(groups, p[0] + e, p[1] + e, p[2] + e)
    return { p, group, look, shape, n: unit([a - b - c + g, -a - b + c + g, -a + b - c + g]) }
  }
}

/** What a pixel shows, before it gets its colour. */
interface Cell {
  look: Look
  group: Group
  tone: number
  z: number
}

const BLOCK = 8

export function draw(model: Model, view: View, palette: Palette): Picture {
  const { w, h, at, scale, eye = 1e4, fine = 3, near = 60, outline = true, gap = 10, flash = model.flash } = view
  const size = 1 / scale
  const ray = (x: number, y: number) => unit([(x - at[0]) * size, (at[1] - y) * size, -eye])
  const cells: (Cell | null)[] = Array(w * h).fill(null)

  /** The material that most rays meet wins the pixel, with the mean of its light. */
  const cell = (groups: readonly Group[], x: number, y: number): Cell | null => {
    const votes = new Map<Look, { group: Group; rays: number; light: number; z: number }>()
    let met = 0
    for (let i = 0; i < fine * fine; i++) {
      const way = ray(x + ((i % fine) + 0.5) / fine, y + (Math.floor(i / fine) + 0.5) / fine)
      const found = meet(groups, way, eye, near, size)
      if (!found) continue
      const vote = votes.get(found.look) ?? { group: found.group, rays: 0, light: 0, z: 0 }
      votes.set(found.look, vote)
      vote.rays++
      vote.light += shade(groups, found, way, size, flash)
      vote.z += found.p[2]
      met++
    }
    const [most] = [...votes].sort(([, p], [, q]) => q.rays - p.rays)
    if (!most || met * 2 < fine * fine) return null
    const [look, { group, rays, light, z }] = most
    const tone = Math.max(0, Math.min(TONES - 1, Math.floor((light / rays) * TONES)))
    return { look, group, tone, z: z / rays }
  }

  for (let top = 0; top < h; top += BLOCK)
    for (let left = 0; left < w; left += BLOCK) {
      const middle = ray(left + BLOCK / 2, top + BLOCK / 2)
      const here = model.groups.filter((group) => {
        const to = add(group.middle, [0, 0, eye], -1)
        const far = dot(to, middle)
        return Math.hypot(...add(to, middle, -far)) < group.reach + (BLOCK * size * far) / eye
      })
      if (!here.length) continue
      for (let y = top; y < Math.min(h, top + BLOCK); y++)
        for (let x = left; x < Math.min(w, left + BLOCK); x++) cells[y * w + x] = cell(here, x, y)
    }
  return inked(cells, { w, h, gap: gap * size, outline }, palette)
}

const SIDES = [
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
] as const

/**
 * Drops lone specks, draws a dark line where one part passes behind another, and the ink around all that doesn't glow.
 */
function inked(
  cells: readonly (Cell | null)[],
  { w, h, gap, outline }: { w: number; h: number; gap: number; outline: boolean },
  palette: Palette,
): Picture {
  const out = blank(w, h)
  const cellAt = (x: number, y: number) => (x >= 0 && y >= 0 && x < w && y < h ? cells[y * w + x] : null)
  out.px.forEach((_, i) => {
    const x = i % w
    const y = Math.floor(i / w)
    const sides = SIDES.flatMap(([u, v]) => cellAt(x + u, y + v) ?? [])
    const here = cells[i]
    if (!here) {
      if (outline && sides.some(({ look }) => look.glow === undefined)) out.px[i] = INK
      return
    }
    const same = sides.filter(({ look }) => look === here.look)
    const lone = same.length > 2 && same.every(({ tone }) => tone !== here.tone)
    const tone = lone && same[0] ? same[0].tone : here.tone
    const behind =
      here.look.glow === undefined && sides.some(({ group, z }) => group !== here.group && z - here.z > gap)
    out.px[i] = palette.number(here.look.ramp, behind ? Math.max(0, Math.min(tone - 3, 1)) : tone)
  })
  return out
}

/** The view in which a model fills its rectangle, standing on the lower edge. */
export function fitted(model: Model, view: Omit<View, 'at'>, palette: Palette): View {
  const { w, h } = view
  const scale = view.scale * 0.8
  const trial = draw(model, { ...view, w: w * 2, h: h * 2, at: [w, h * 1.5], fine: 1, scale }, palette)
  const [x0, y0, x1, y1] = bounds(trial)
  const k = Math.min((w - 4) / (x1 - x0 - 2), (h - 4) / (y1 - y0 - 2))
  return { ...view, scale: scale * k, at: [w / 2 - ((x0 + x1) / 2 - w) * k, h - 1 - (y1 - 1 - h * 1.5) * k] }
}
