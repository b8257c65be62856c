// Plans a hall inside an app's house. A hall shows one page of a level of the network's map: some entries are doors to
// other halls, the others hang on the walls in frames.
import { groupDigits } from '#common/texts/numbers.ts'
import type { SumarisLevel, SumarisNode } from '../data/level.ts'
import type { InsideStart } from './starts.ts'

/** The distance between two entries on a wall, and the space at both ends of the hall. */
const SLOT_PITCH = 3.6
const HALL_END_MARGIN = 4.5
const LEAST_LENGTH = 16
const HALL_PAGE_SIZE = 40
const LINKS_MAX = 80

export interface HallPlace {
  at: string
  /** The page number, beginning with 1. */
  page: number
}

export interface HallSlot {
  i: number
  node: SumarisNode
  /** The hall behind the door; null if the entry hangs in a frame. */
  to: HallPlace | null
  /** The side of the hall (the wall at x = -6 or x = 6), and the place along that wall. */
  side: -1 | 1
  z: number
  label: string
  note: string
  /** The name of the entry's page in the encyclopedia; null if it has none. */
  subject: string | null
}

export interface InsideHall extends HallPlace {
  pages: number
  title: string
  /** How many things of this level the network left out of its answer. */
  more: number
  /** The length of the hall along z. The way back is at the +z end. */
  length: number
  slots: readonly HallSlot[]
  /** The sign over the way back. */
  back: string
  /** The sign over the door that opens the app; null except in the first hall of a house. */
  ahead: string | null
  /** Pairs of entries that are connected on the network, with the strength of the connection. */
  links: readonly { a: number; b: number; w: number }[]
}

interface Options {
  /** The sign over the way back, on the first page of a level. */
  back: string
  /** The app's name; set only for the first hall of its house. */
  lobby?: string
  also?: InsideStart['also']
}

const isTiesPlace = (at: string): boolean => at.startsWith('ties/')
/** The hall with everything that a subject is tied to. */
export const tiesPlace = (subject: string): HallPlace => ({ at: `ties/${subject}`, page: 1 })

const SUBJECT = /^[a-z\d][\w:%-]{0,120}$/i

/** The name of a thing's page in the encyclopedia; null if it has none. */
export function dravoSubject(levelAt: string, { kind, id }: SumarisNode): string | null {
  const isListed = levelAt === '' || levelAt === 'dravo' || levelAt.startsWith('dravo/') || isTiesPlace(levelAt)
  if (kind !== 'item' || !isListed || id === 'quenrix' || id.startsWith('part:')) return null
  return SUBJECT.test(id) ? id : null
}

/** The short line under an entry's name. */
export function slotNote(node: SumarisNode, levelAt: string): string {
  if (isTiesPlace(levelAt)) {
    if (node.center) return 'everything here is tied to it'
    return node.about ? `tied by: ${node.about}` : 'tied to it'
  }
  if (node.kind === 'cluster') return node.n ? `${groupDigits(node.n)} inside` : 'a way in'
  if (node.sub?.startsWith('related')) return 'related, from elsewhere'
  if (dravoSubject(levelAt, node)) return 'a page in Dravo'
  return node.open ? 'on chain' : ''
}

function clipLabel(label: string, longest = 90): string {
  const line = label.replace(/\s+/g, ' ').trim()
  return line.length > longest ? `${line.slice(0, longest - 1)}…` : line
}

function destinationOf(node: SumarisNode, levelAt: string): HallPlace | null {
  if (node.kind === 'cluster' && node.at !== undefined) return { at: node.at, page: 1 }
  const subject = isTiesPlace(levelAt) && !node.center ? dravoSubject(levelAt, node) : null
  return subject === null ? null : tiesPlace(subject)
}

interface Entry {
  node: SumarisNode
  label: string
  /** The node's index in the level; missing for doors that don't come from the level. */
  index?: number
  to: HallPlace | null
  note: string
}

function entriesOf({ at, nodes }: SumarisLevel, also: InsideStart['also'] = []): Entry[] {
  const entry = (node: SumarisNode, label: string): Entry => ({
    node,
    label,
    to: destinationOf(node, at),
    note: slotNote(node, at),
  })
  return [
    ...also.map(({ label, at }, n) => entry({ id: `also:${n}`, label, kind: 'cluster', at }, label)),
    ...nodes.flatMap((node, index) => (node.label === undefined ? [] : [{ ...entry(node, node.label), index }])),
  ]
}

export function buildHall(level: SumarisLevel, asked: number, { back, lobby, also }: Options): InsideHall {
  const { at, title, more } = level
  const entries = entriesOf(level, also)
  const pages = Math.max(1, Math.ceil(entries.length / HALL_PAGE_SIZE))
  const page = Math.min(pages, Math.max(1, Math.floor(asked) || 1))
  const here = entries.slice((page - 1) * HALL_PAGE_SIZE, page * HALL_PAGE_SIZE)
  if (page < pages) {
    const label = `More of ${title}`
    const to = { at, page: page + 1 }
    here.push({ node: { id: 'more', label, kind: 'cluster', at }, label, to, note: `${page + 1} of ${pages}` })
  }
  const rows = Math.ceil(here.length / 2)
  const length = Math.max(LEAST_LENGTH, 2 * HALL_END_MARGIN + rows * SLOT_PITCH)
  const first = length / 2 - HALL_END_MARGIN - SLOT_PITCH / 2
  const slots = here.map(
    ({ node, label, to, note }, i): HallSlot => ({
      i,
      node,
      to,
      note,
      side: i % 2 ? 1 : -1,
      z: first - Math.floor(i / 2) * SLOT_PITCH,
      label: clipLabel(label),
      subject: dravoSubject(at, node),
    }),
  )
  return {
    at,
    page,
    pages,
    title,
    more,
    length,
    slots,
    back: page > 1 ? `Back to ${title} (${page - 1} of ${pages})` : back,
    ahead: lobby && page === 1 ? `Open ${lobby}` : null,
    links: linksOf(level, here),
  }
}

function linksOf({ links }: SumarisLevel, here: readonly Entry[]): InsideHall['links'] {
  const slotOf = new Map(here.flatMap(({ index }, slot) => (index === undefined ? [] : [[index, slot] as const])))
  return links
    .flatMap(([from = -1, to = -1, weight]) => {
      const a = slotOf.get(from)
      const b = slotOf.get(to)
      return a === undefined || b === undefined || a === b ? [] : [{ a, b, w: weight || 1 }]
    })
    .slice(0, LINKS_MAX)
}
