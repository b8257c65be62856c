// A region as the map page reads it: nodes with their places and light, what ties them, and the way back up.
import { hashUnit } from '#common/seeded.ts'
import type { World } from '../../../../world.ts'
import { atlas, countOf, type Region } from './atlas.ts'
import { galaxy, onBall, type Spot } from './galaxy.ts'
import { edgesOf, isSorting, titleOf } from './kinds.ts'
import { type Thing, writtenIn } from './things.ts'

type Node = Readonly<Record<string, unknown>> & { readonly id: string }
/** `kind` is 0 for "mentioned", 1 for "part of", and 2 for "comes from". */
type Link = [from: number, to: number, weight: number, kind: number]

interface SkyLevel {
  readonly at: string
  readonly title: string
  readonly nodes: readonly Node[]
  readonly links: readonly Link[]
  readonly placed: true
  readonly trail: readonly { readonly at: string; readonly title: string }[]
  readonly more: number
}

const STARS_MOST = 600

const clusterNode = (one: Region, spot: Spot | undefined): Node => ({
  id: one.at.split('/').at(-1) ?? '',
  label: one.title,
  kind: 'cluster',
  at: one.at,
  n: countOf(one),
  about: one.about,
  r: 1 + Math.sqrt(countOf(one)),
  ...spot,
})

const thingNode = ({ id, label, about, txid, img }: Thing, spot: Spot | undefined): Node => ({
  id,
  label,
  kind: 'item',
  r: 1 + 2 * hashUnit(id, 'size'),
  ...spot,
  ...(about && { about, lit: about.startsWith('Not ') ? 0.1 : 1 }),
  ...(txid && { txid }),
  ...(img && { img }),
})

/** All things below a region. Some of them swarm around its cluster. */
const sampleOf = (one: Region): readonly Thing[] => [...one.things, ...one.regions.flatMap(sampleOf)]

function plainLevel(own: Region, trail: SkyLevel['trail']): SkyLevel {
  const regions = [...own.regions].sort((a, b) => countOf(b) - countOf(a))
  const room = Math.floor((STARS_MOST - regions.length) / Math.max(1, regions.length))
  const samples = regions.map((one) => (own.at === '' ? sampleOf(one).slice(-Math.min(room, 26)) : []))
  const spots = galaxy(samples.map((sample) => sample.length))
  const nodes = regions.map((one, i) => clusterNode(one, spots[i]?.group))
  const links: Link[] = regions.slice(3).map((_, i) => [i + 3, i, 1, 0])
  for (const [i, sample] of samples.entries())
    for (const [j, thing] of sample.entries()) {
      links.push([nodes.length, i, 1, 1])
      if (j % 3 === 1) links.push([nodes.length, nodes.length - 1, 1, 0])
      // The same thing may be around two clusters, so its id names the cluster, too.
      nodes.push({ ...thingNode(thing, spots[i]?.things[j]), id: own.at === '' ? `part:${i}:${thing.id}` : thing.id })
    }
  const things = own.things.slice(-(STARS_MOST - nodes.length))
  for (const [i, thing] of things.entries())
    nodes.push(thingNode(thing, onBall(i, things.length, 78 + 22 * hashUnit(thing.id, 'away'))))
  const more = Math.max(0, countOf(own) - nodes.length)
  return { at: own.at, title: own.title, nodes, links, placed: true, trail, more }
}

const RELATIONS: Readonly<Record<string, readonly [rel: string, kind: number]>> = {
  'part-of': ['part of', 1],
  'comes-from': ['comes from', 2],
}

/**
 * A kind of the encyclopedia: its own page in the middle, what belongs to it around that, and farther out what is
 * linked to those.
 */
function kindLevel(world: World, own: Region, trail: SkyLevel['trail']): SkyLevel {
  const subject = own.at.slice('dravo/'.length)
  const inner = [...own.regions, ...own.things]
  const centre: Node = {
    id: subject,
    label: own.title,
    center: true,
    kind: 'item',
    x: 0,
    y: 0,
    z: 0,
    hue: 250,
    r: 4,
  }
  const nodes: Node[] = [centre]
  const links: Link[] = []
  for (const [i, one] of inner.entries()) {
    const spot = onBall(i, inner.length, 30 + 16 * hashUnit(own.title, String(i)))
    links.push([0, nodes.length, 1, 1])
    nodes.push('at' in one ? clusterNode(one, spot) : thingNode(one, spot))
  }
  const edges = edgesOf(world)
  const sortOf = (thing: string) => edges.find((edge) => isSorting(edge) && edge.subject === thing)?.object
  const ties = edges.filter((edge) => !isSorting(edge))
  for (const [i, { id }] of nodes.slice(1).entries())
    for (const { subject: from, predicate, object } of ties.filter((tie) => tie.subject === id || tie.object === id)) {
      const other = from === id ? object : from
      if (nodes.some((node) => node.id === other)) continue
      const [rel, kind] = RELATIONS[predicate] ?? ['mentioned', 0]
      const home = sortOf(other)
      links.push([i + 1, nodes.length, 1, kind])
      nodes.push({
        id: other,
        label: titleOf(other),
        kind: 'item',
        r: 1,
        rel,
        how: from === id ? 'to' : 'from',
        via: i + 1,
        ...(home && { dom: titleOf(home), sub: `related, in ${titleOf(home)}` }),
        ...onBall(nodes.length, 40, 84),
      })
    }
  return { at: own.at, title: own.title, nodes, links, placed: true, trail, more: 0 }
}

/** One subject in the middle, and everything that it is linked to. */
function tiesLevel(world: World, subject: string): SkyLevel | undefined {
  const ties = edgesOf(world).filter((edge) => edge.subject === subject || edge.object === subject)
  if (ties.length === 0) return undefined
  const others = new Map(ties.map((tie) => [tie.subject === subject ? tie.object : tie.subject, tie]))
  const nodes = [...others].map(([other, tie], i) => ({
    id: other,
    label: titleOf(other),
    kind: 'item',
    r: 1.5,
    about: `${titleOf(tie.subject)} ${tie.predicate.replaceAll('-', ' ')} ${titleOf(tie.object)}`,
    ...onBall(i, others.size, 80),
  }))
  const centre = {
    id: subject,
    label: titleOf(subject),
    kind: 'item',
    center: true,
    x: 0,
    y: 0,
    z: 0,
    hue: 250,
    r: 4,
  }
  return {
    at: `ties/${subject}`,
    title: titleOf(subject),
    placed: true,
    more: 0,
    nodes: [centre, ...nodes],
    links: nodes.map((_, i): Link => [0, i + 1, 1, 0]),
    trail: [
      { at: '', title: 'Sumaris' },
      { at: 'dravo', title: 'Dravo' },
    ],
  }
}

const LOBBY_DOORS = 4

/**
 * The hall of an app that has no region: what was written in the app, and a few doors to regions, which differ from app
 * to app.
 */
function lobbyLevel(world: World, app: string): SkyLevel {
  const luck = ({ at }: Region) => hashUnit(app, at)
  const doors = atlas(world).top.regions.filter((one) => countOf(one) > 0)
  const lobby = {
    at: `lobby/${app}`,
    title: titleOf(app),
    about: '',
    regions: doors.sort((a, b) => luck(a) - luck(b)).slice(0, LOBBY_DOORS),
    things: writtenIn(world, app),
  }
  return plainLevel(lobby, [{ at: '', title: 'Sumaris' }])
}

/** The regions from the top down to a path; none when it leads nowhere. */
function wayTo(at: string, regions: readonly Region[]): readonly Region[] {
  for (const one of regions) {
    if (one.at === at) return [one]
    // What the top shows is also in a region of its own, and the way leads through that one.
    const below = one.at === '' ? [] : wayTo(at, one.regions)
    if (below.length > 0) return [one, ...below]
  }
  return []
}

export function levelAt(world: World, at: string): SkyLevel | undefined {
  const [first, ...rest] = at.split('/')
  if (first === 'ties') return tiesLevel(world, rest.join('/'))
  if (first === 'lobby' && rest[0]) return lobbyLevel(world, rest[0])
  const way = wayTo(at, atlas(world).all)
  const own = way.at(-1)
  if (!own) return undefined
  const above = way.slice(0, -1).map(({ at, title }) => ({ at, title }))
  const trail = at === '' || first === 'sorvane' ? above : [{ at: '', title: 'Sumaris' }, ...above]
  return at.startsWith('dravo/') && at !== 'dravo/~' ? kindLevel(world, own, trail) : plainLevel(own, trail)
}
