// What the walkable city asks for beside the index: how busy the apps are, and the ads of the house.
import { now } from '#common/clock.ts'
import { neighbourKey, writeRecord } from '../../../neighbours.ts'
import type { World } from '../../../world.ts'
import { genuineRecords } from '../records/index.ts'
import type { AppService } from './apps.ts'

interface HouseAd {
  id: string
  /** A web address, a path of the reader, an inscription or a picture in itself. */
  image: string
  url?: string
  alt: string
}

/** A town of the town game; `plan` names what stands in it. */
interface Town {
  name: string
  slug: string
  plan: readonly string[]
  people: number
}

const BUILT = { home: '🏡', tree: '🌳', shop: '🏪', well: '⛲', school: '🏫', church: '⛪', train: '🚂', folk: '🧑‍🌾' }

interface RavidDesk {
  readonly towns: Town[]
  readonly houseAds: HouseAd[]
  /** Apps of others, by the name under which they are counted. */
  readonly outside: Map<string, number>
  readonly outsideApps: Map<string, number>
}

const counted = (counts: ReadonlyMap<string, number>) => Array.from(counts, ([app, n]) => ({ app, n }))

/** Posts by the app in which they were written, and what the network counts of others. */
export function appCounts({ main, apps: { ravid } }: Pick<World, 'main' | 'apps'>) {
  const posts = new Map<string, number>()
  for (const { record } of genuineRecords(main, 'morvik-post')) {
    const app = String(record.app ?? 'morvik')
    posts.set(app, (posts.get(app) ?? 0) + 1)
  }
  return { apps: counted(posts), outside: counted(ravid.outside), outsideApps: counted(ravid.outsideApps) }
}

export const ravid: AppService<RavidDesk> = {
  desk: () => ({
    towns: [
      { name: 'Millbrook', slug: 'millbrook', plan: ['home', 'tree', 'shop', 'well', 'school', 'folk'], people: 3 },
      { name: 'Upper Ferry', slug: 'upper-ferry', plan: ['home', 'church', 'tree', 'train'], people: 0 },
      { name: 'Saltwick', slug: 'saltwick', plan: [], people: 0 },
    ],
    houseAds: [],
    outside: new Map(),
    outsideApps: new Map(),
  }),
  routes: (_, { houseAds, towns }) => ({
    'GET /api/house-ads': () => ({ ads: houseAds }),
    'GET /api/towns': () => ({ towns, plan: Object.entries(BUILT).map(([key, icon]) => ({ key, icon })) }),
  }),
}

const WRITERS = ['Sanna', 'Kofi', 'Wanja', 'Juno', 'Ines', 'Emil', 'Oda']

/** Somebody writes something: one look at the city shows that the network lives. */
export async function writeSomething(world: World): Promise<void> {
  const posts = genuineRecords(world.main, 'morvik-post')
  const turn = Math.floor(now() / 1000)
  const post = posts[turn % posts.length]
  const by = WRITERS[turn % WRITERS.length] ?? ''
  if (post) await writeRecord(world, neighbourKey(by), { p: 'morvik-reaction', post: post.txid, kind: 'like' })
}

const REMARKS = [
  'The lamps on the long pier are on again.',
  'First ferry left two minutes early. Nobody minded.',
  'Somebody left a blue scarf at the bakery.',
  'The tide was higher than the chart said.',
  'Three herons on the breakwater this morning.',
  'The clock at the market is slow, not you.',
  'New rope for the bell. It sounds the same.',
  'The kettle at the harbour office works again.',
  'Snow on the north hill, none down here.',
  'Who painted the bench green? It looks good.',
  'The library keeps its stove lit until nine.',
  'Fresh bread by six, as long as it lasts.',
] as const

/** Somebody says what nobody has said yet; each remark is made once. */
export async function remark(world: World): Promise<void> {
  const said = new Set(genuineRecords(world.main, 'morvik-post').map(({ record }) => record.b))
  const at = REMARKS.findIndex((one) => !said.has(one))
  const by = WRITERS[at % WRITERS.length]
  if (by) await writeRecord(world, neighbourKey(by), { p: 'morvik-post', b: REMARKS[at] })
}
