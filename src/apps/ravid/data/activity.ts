// Tells which app a record or a post belongs to, and counts how busy each app is.
import { printed } from '#common/json.ts'
import { ZORTA_APP_ID } from '#ui/icons/districts.ts'
import type { ActivityByApp } from '../layout/layout.ts'

const KINDS_BY_APP: Readonly<Record<string, string>> = {
  morvik: 'morvik-like morvik-repost morvik-tip morvik-follow morvik-reaction morvik-pin morvik-report morvik-award',
  profile: 'morvik-profile morvik-handle map:morvik-handle morvik-flag map:morvik-flag',
  varnok: 'morvik-chat morvik-chat-edit morvik-chat-react varnok-anchor varnok-channel',
  dravo: 'morvik-article morvik-endorse',
  sumaris: 'morvik-edge morvik-edgestate',
  clicker: 'morvik-blast',
  map: 'morvik-deed map:morvik-deed morvik-lease',
  library: 'map:skorvy-library morvik-meme map:ord map:morvik-picture',
  workshop: 'morvik-build',
  names: 'morvik-domain map:morvik-domain morvik-name morvik-retarget',
  oramel: 'morvik-oramel',
  market:
    'morvik-order morvik-fulfil morvik-receive morvik-dispute morvik-review morvik-listing morvik-offer morvik-bid morvik-accept morvik-shop morvik-resolve',
  mint: 'morvik-piece morvik-series',
  player: 'morvik-playlist morvik-show',
  vote: 'morvik-vote morvik-tally morvik-delegate morvik-reveal',
  maze: 'map:maze-treasure',
  ski: 'map:ski-medal',
  allapps: 'morvik-app morvik-delist morvik-list',
  classifieds: 'morvik-classified morvik-renew',
  hexrel: 'morvik-board map:morvik-board',
  den: 'morvik-tod',
}

/** The app that each kind of record belongs to. */
const RECORD_KIND_APPS: ReadonlyMap<string, string> = new Map(
  Object.entries(KINDS_BY_APP).flatMap(([app, kinds]) => kinds.split(' ').map((kind) => [kind, app] as const)),
)

/** The app that a post counts for, by the name of the app in which it was written. */
const POST_APP_IDS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    morvik: 'morvik',
    ploove: 'ploove',
    hexrel: 'hexrel',
    snivvit: 'snivvit',
    music: 'player',
    podcast: 'player',
    vote: 'vote',
    varnok: 'varnok',
    'quenrix-wallet': 'wallet',
    brakewood: 'snivvit',
    tazzlevid: 'ploove',
  }),
)

/** The ids of some outside apps, by the name that the network uses for them. */
export const OUTSIDE_APP_PLACES: Readonly<Record<string, string>> = { zorta: ZORTA_APP_ID, twetch: 'twetch' }

const POST = 'morvik-post'

/** The app that a record belongs to; null if it belongs to none. */
export function appOfRecord(tag: string, record?: Readonly<Record<string, unknown>> | null): string | null {
  if (tag !== POST) return RECORD_KIND_APPS.get(tag) ?? null
  return POST_APP_IDS.get(printed(record?.app).toLowerCase()) ?? 'morvik'
}

interface CountedApp {
  app?: string
  n: number
}

interface NetworkCounts {
  /** How many records there are of each kind. */
  byTag?: ReadonlyMap<string, number>
  /** How many posts were written in each app. */
  apps?: readonly CountedApp[]
  /** How busy each outside app is, by its name. */
  outside?: readonly CountedApp[]
  /** How busy each app on chain is, by its id. With this list, apps on chain in `outside` are ignored. */
  outsideApps?: readonly CountedApp[]
}

const ON_CHAIN = /^app:[0-9a-f]{64}$/

/** Adds up how busy each app is. */
export function appActivity({ byTag, apps = [], outside = [], outsideApps }: NetworkCounts): ActivityByApp {
  const counts = new Map<string, number>()
  const add = (id: string | null | undefined, many: number) => {
    if (id && many > 0) counts.set(id, (counts.get(id) ?? 0) + many)
  }
  // Posts are counted by app below.
  for (const [tag, many] of byTag ?? []) if (tag !== POST) add(appOfRecord(tag), many)
  for (const { app, n } of apps) add(appOfRecord(POST, { app }), n)
  for (const { app = '', n } of outsideApps ?? []) if (ON_CHAIN.test(app)) add(app, n)
  for (const { app = '', n } of outside) {
    const name = app.toLowerCase()
    const id = Object.hasOwn(OUTSIDE_APP_PLACES, name) ? OUTSIDE_APP_PLACES[name] : null
    if (!(outsideApps && id?.startsWith('app:'))) add(id, n)
  }
  return Object.fromEntries(counts)
}
