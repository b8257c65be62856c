// Prepares one level of the map for drawing, from the reader's answer. The stars on a level are groups to enter, called
// clusters, and single things.

import { listIn } from '#common/json.ts'
import { clamp } from '#common/numbers.ts'
import { steady, TURN } from '../numbers.ts'

/**
 * A level as the reader sends it. `prepare` makes whatever is missing or wrong harmless, so that nothing else has to
 * check it.
 */
export interface LevelAnswer {
  readonly at?: unknown
  readonly title?: unknown
  readonly nodes: readonly unknown[]
  readonly links?: unknown
  readonly placed?: unknown
  readonly trail?: unknown
  readonly more?: unknown
}

/** The path and the title of a level above the present one. */
export interface Place {
  readonly at: string
  readonly title: string
}

/**
 * All stars have the same fields from the start, which keeps the loops over them fast. The fields after the empty line
 * are updated while the map is drawn.
 */
export interface Star {
  readonly index: number
  readonly id: string
  readonly label: string
  readonly isCluster: boolean
  /** Whether this star stands for the level's own page. */
  readonly isCentre: boolean
  readonly n: number
  readonly at: string
  open: string
  sub: string
  about: string
  readonly rel: string
  readonly how: string
  readonly dom: string
  readonly kin: string
  readonly img: string
  lit: number
  readonly isMarked: boolean
  readonly hue: number
  readonly phase: number
  readonly ties: { readonly star: Star; readonly kind: number }[]
  via: Star | null
  x: number
  y: number
  z: number
  base: number
  group: Sort | null

  sx: number
  sy: number
  depth: number
  radius: number
  seen: number
  named: number
  side: number
  isWanted: boolean
  isHeld: boolean
  tiedAt: number
}

interface Link {
  readonly a: Star
  readonly b: Star
  readonly kind: number
  /** Which colour the link has: 0 to 11 by the hue of its stars, or 12 if their hues are very different. */
  readonly band: number
}

/** What kind of thing a star is, such as "Organism". Only the levels of the encyclopedia have this. */
export interface Sort {
  readonly label: string
  readonly isHome: boolean
  n: number
  colour: string
}

export interface Level {
  readonly at: string
  readonly title: string
  readonly trail: readonly Place[]
  readonly more: number
  readonly isTop: boolean
  readonly stars: readonly Star[]
  /**
   * The stars, sorted from far to near in each frame. The list is kept, because one that is nearly in order is quick to
   * sort.
   */
  readonly order: Star[]
  readonly links: readonly Link[]
  readonly x: number
  readonly y: number
  readonly z: number
  readonly radius: number
  readonly hue: number
  readonly purity: number
  readonly glow: number
  readonly sorts: readonly Sort[]
}

type Fields = Readonly<Record<string, unknown>>
const fieldsOf = (value: unknown): Fields => (typeof value === 'object' && value !== null ? (value as Fields) : {})
const text = (value: unknown) => (typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '')
const number = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0)

/**
 * Returns the texts about a star, its link, and how much of the star is on chain. `live.ts` reads these again from time
 * to time, because parts of the assistant's model may be put on chain in the meantime.
 */
export const tellingOf = (node: unknown) => {
  const { lit, sub, about, open } = fieldsOf(node)
  return {
    /** How much of the star is on chain, from 0 to 1. */
    lit: lit === undefined || lit === null ? 1 : clamp(number(lit), 0, 1),
    sub: text(sub),
    about: text(about),
    open: /^https?:\/\//i.test(text(open)) ? text(open) : '',
  }
}
const wrapped = (hue: number) => ((hue % 360) + 360) % 360

const RELATIONS = ['mentioned', 'part of', 'comes from']
const SORT_HUES = [172, 36, 328, 204, 96, 266, 12, 52]
const UNSORTED = 'Not sorted yet'

export function prepare(answer: LevelAnswer, asked: string): Level {
  const at = typeof answer.at === 'string' ? answer.at : asked
  const title = typeof answer.title === 'string' ? answer.title : 'Sumaris'
  const nodes = answer.nodes.map(fieldsOf)
  const stars = nodes.map(starOf)
  for (const [i, { via: index }] of nodes.entries()) {
    const star = stars[i]
    const via = stars[Number.isInteger(index) ? Number(index) : -1]
    if (star && via !== star) star.via = via ?? null
  }

  const centre = stars.find((star) => star.isCentre)
  const mean = (axis: 'x' | 'y' | 'z') => stars.reduce((sum, star) => sum + star[axis], 0) / Math.max(1, stars.length)
  const [x, y, z] = centre ? [centre.x, centre.y, centre.z] : [mean('x'), mean('y'), mean('z')]
  const away = (star: Star) => Math.hypot(star.x - x, star.y - y, star.z - z)
  const radius = stars.reduce((most, star) => Math.max(most, away(star)), 1)
  if (answer.placed !== true) for (const star of stars) if (star !== centre) spread(star, away(star))

  /** Moves a star away from the middle, where it is always crowded. Stars that are far out hardly move. */
  function spread(star: Star, distance: number) {
    if (distance < 1e-9) return
    const k = (radius * (distance / radius) ** 0.45) / distance
    star.x = x + (star.x - x) * k
    star.y = y + (star.y - y) * k
    star.z = z + (star.z - z) * k
  }

  const links = linksOf(listIn(answer.links), stars)
  const sorts = at.startsWith('dravo/') ? sortsOf(stars, at, title) : []
  setSizes(stars, at === '')
  const clusters = stars.filter((star) => star.isCluster).length
  const [hue, purity] = meanHue(stars)
  return {
    at,
    title,
    trail: trailOf(listIn(answer.trail), at),
    x,
    y,
    z,
    radius,
    stars,
    links,
    sorts,
    hue,
    purity,
    order: [...stars],
    more: Math.max(0, number(answer.more)),
    isTop: at === '',
    glow: clamp(Math.sqrt(16 / Math.max(1, clusters)), 0.3, 1),
  }
}

export const isSorvane = (at: string): boolean => /^sorvane(\/|$)/.test(at)

/**
 * Returns the levels above this one, each once. Adds the top level if the reader left it out, except for the Sorvane
 * Network, which is not below it.
 */
function trailOf(rows: readonly unknown[], own: string): Place[] {
  const trail = new Map<string, Place>()
  for (const row of rows) {
    const { at, title } = fieldsOf(row)
    if (typeof at === 'string' && at !== own && !trail.has(at))
      trail.set(at, { at, title: text(title) || at || 'Sumaris' })
  }
  const places = [...trail.values()]
  return own === '' ? [] : isSorvane(own) || trail.has('') ? places : [{ at: '', title: 'Sumaris' }, ...places]
}

function starOf(node: Fields, index: number): Star {
  const id = text(node.id) || String(index)
  const isCluster = node.kind === 'cluster'
  const rel = text(node.rel)
  return {
    index,
    id,
    isCluster,
    label: text(node.label) || text(node.id),
    ...tellingOf(node),
    isCentre: node.center === true,
    n: number(node.n),
    at: typeof node.at === 'string' ? node.at : '',
    rel: RELATIONS.includes(rel) ? rel : '',
    how: text(node.how),
    dom: text(node.dom).slice(0, 80),
    kin: text(node.kin).slice(0, 80),
    img: /^\/api\/(content|b)\/[0-9a-f_]+$/i.test(text(node.img)) ? text(node.img) : '',
    isMarked: node.mark === true,
    hue: wrapped(number(node.hue)),
    phase: steady(id, 5) * TURN,
    ties: [],
    via: null,
    x: number(node.x),
    y: number(node.y),
    z: number(node.z),
    base: number(node.r) || 1,
    group: null,
    sx: 0,
    sy: 0,
    depth: 0,
    radius: 0,
    seen: 0,
    named: 0,
    side: -1,
    isWanted: false,
    isHeld: false,
    tiedAt: 0,
  }
}

const isIndex = (value: unknown): value is number => Number.isInteger(value)

function linksOf(rows: readonly unknown[], stars: readonly Star[]): Link[] {
  const seen = new Set<number>()
  const links: Link[] = []
  for (const row of rows) {
    const [from, to, , told] = listIn(row)
    if (!isIndex(from) || !isIndex(to)) continue
    const kind = told === 0 || told === 1 || told === 2 ? told : -1
    const a = stars[from]
    const b = stars[to]
    const key = Math.min(from, to) * stars.length + Math.max(from, to)
    if (!a || !b || a === b || seen.has(key)) continue
    seen.add(key)
    const turn = ((b.hue - a.hue + 540) % 360) - 180
    links.push({ a, b, kind, band: Math.abs(turn) > 70 ? 12 : Math.floor(wrapped(a.hue + turn / 2) / 30) })
    a.ties.push({ star: b, kind })
    b.ties.push({ star: a, kind })
  }
  return links
}

function sortsOf(stars: readonly Star[], at: string, title: string): Sort[] {
  const own = at === 'dravo/~' ? UNSORTED : title.startsWith('Part of ') ? title : `Kind of ${title}`
  const sorts = new Map<string, Sort>()
  for (const star of stars) {
    const isHome = star.isCentre || star.rel === ''
    const label = star.isCentre
      ? star.label
      : isHome
        ? star.kin || own
        : star.dom || (star.isCluster ? star.label : UNSORTED)
    const sort = sorts.get(label) ?? { label, isHome, n: 0, colour: isHome ? '#efedff' : 'hsl(238,10%,60%)' }
    sort.n++
    sorts.set(label, sort)
    star.group = sort
  }
  const list = [...sorts.values()]
  const ranked = list.filter((sort) => !sort.isHome && sort.label !== UNSORTED)
  ranked.sort((a, b) => b.n - a.n || (a.label < b.label ? -1 : 1))
  for (const [rank, sort] of ranked.entries()) {
    const hue = SORT_HUES[rank]
    sort.colour = hue === undefined ? 'hsl(238,16%,72%)' : `hsl(${hue},80%,68%)`
  }
  return list
}

/**
 * Turns the reader's sizes into pixels. Clusters and single items are each scaled over their own range; the centre
 * always has the same size.
 */
function setSizes(stars: readonly Star[], isTop: boolean) {
  const boost = isTop ? 1 : 1 + 0.8 * clamp((26 - stars.length) / 24, 0, 1)
  for (const isCluster of [true, false]) {
    const these = stars.filter((star) => !star.isCentre && star.isCluster === isCluster)
    const sizes = these.map((star) => star.base)
    const low = Math.min(...sizes)
    const high = Math.max(...sizes)
    const [least, more] = !isCluster ? [1.7, 1.8] : isTop ? [7, 9] : [4.2, 5.6]
    for (const star of these) {
      star.base = (least + more * (high > low ? clamp((star.base - low) / (high - low), 0, 1) : 0.5)) * boost
    }
  }
  for (const star of stars) if (star.isCentre) star.base = 5.6
}

function meanHue(stars: readonly Star[]): [hue: number, purity: number] {
  let x = 0
  let y = 0
  let total = 0
  for (const star of stars) {
    const weight = star.isCluster ? 1 + Math.log2(1 + star.n) : 1
    x += weight * Math.cos((star.hue / 360) * TURN)
    y += weight * Math.sin((star.hue / 360) * TURN)
    total += weight
  }
  return [wrapped((Math.atan2(y, x) / TURN) * 360), total ? Math.hypot(x, y) / total : 0]
}
