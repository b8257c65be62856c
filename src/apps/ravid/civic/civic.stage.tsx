// The houses by the square: ?civic=hall (library, market, net), ?state=empty|failed|slow.
import { unixNow } from '#common/clock.ts'
import { AppStage, LANDSCAPE } from '../../../../test/app-stage.tsx'
import type { CivicKey } from '../layout/places.ts'
import CivicDialog from './civic-dialog.tsx'

/**
 * The cast checks nothing at run time, so the parameter has to be one of the four keys. Without
 * the parameter, the city hall is shown.
 */
const civic = (new URLSearchParams(location.search).get('civic') ?? 'hall') as CivicKey
/**
 * `txid(1)` is 64 ones. The length is right for a single digit only: 10 would give 128 characters.
 */
const txid = (digit: number) => String(digit).repeat(64)

/**
 * The towns cover the cases of `townWords`: Millbrook has five buildings, townsfolk and three
 * people, Upper Ferry has three buildings and nobody there, and Saltwick is bare land. The outer
 * `plan` gives the icon for each key that the towns use.
 */
const TOWNS = {
  towns: [
    { name: 'Millbrook', slug: 'millbrook', plan: ['home', 'tree', 'shop', 'well', 'school', 'folk'], people: 3 },
    { name: 'Upper Ferry', slug: 'upper-ferry', plan: ['home', 'tree', 'train'], people: 0 },
    { name: 'Saltwick', slug: 'saltwick', plan: [], people: 0 },
  ],
  plan: Object.entries({ home: '🏡', tree: '🌳', shop: '🏪', well: '⛲', school: '🏫', folk: '🧑‍🌾', train: '🚂' }).map(
    ([key, icon]) => ({ key, icon }),
  ),
}
/**
 * The open poll has counts that add up to its total, 214 + 98 = 312, and its closing time is set
 * from the clock so that it starts at "9 hours". The scheduled one has neither counts nor a
 * closing time.
 */
const POLLS = [
  {
    txid: txid(1),
    question: "Should the arena's rounds start every five minutes?",
    status: 'open',
    mode: 'open',
    options: ['Yes, always on the five', 'When enough are ready'],
    counts: [214, 98],
    total: 312,
    closes: unixNow() + 9 * 3600,
  },
  { txid: txid(2), question: 'Who paints the ferry?', status: 'scheduled', mode: 'sealed', options: ['Ines', 'Emil'] },
]
/**
 * Each title is turned into its subject below, so "Barn owl" becomes `barn-owl`. That is the one
 * book whose page has an answer.
 */
const BOOKS = ['Bakery ferment', 'Barn owl', 'Bay of Fundy', 'Bees of the Saltwick shore', 'Bell founding', 'Birch']
/**
 * Holds a link with its own label, headings and a list. The first two lines have no blank line
 * between them, so they join into one paragraph.
 */
const PAGE = `A pale owl of open country, at home in [[Barn|barns]] and hollow trees.
It hunts by ear.

== Voice ==
No hoot. It screams, hisses, and clicks.

== Where to put a box ==
- High, dry, and away from the road
- Patience: two winters are usual`
/**
 * The ids start at 3, which keeps them apart from the polls' 1 and 2. The pictures count from 0.
 */
const GOODS = [
  ['Speckled stoneware mug', 3800, 'home', 3],
  ['Lime honey, 500 g', 1200, 'food', 14],
  ['Harbour lamp', 7400, 'home', 1],
].map(([title, price, category, left], at) => ({
  txid: txid(at + 3),
  title,
  price,
  currency: 'USD',
  category,
  left,
  imgs: [`${txid(at)}_0`],
}))

/**
 * The two callbacks do nothing, so the dialog stays on the stage when a link or its close button
 * is used.
 */
export const CivicHouse = () => (
  <AppStage
    picture={LANDSCAPE}
    answers={{
      '/api/towns': TOWNS,
      '/api/polls': { polls: POLLS },
      '/api/dravo/library': {
        pages: BOOKS.map((title) => ({ title, subject: title.toLowerCase().replaceAll(' ', '-') })),
        total: 1482,
        more: true,
      },
      '/api/dravo/library/page/barn-owl': { title: 'Barn owl', text: PAGE },
      '/api/market': { listings: GOODS },
      '/api/apps': {
        apps: ['Cedar notes', 'Tide tables', 'Ferry times'].map((name) => ({ name, url: 'https://a.example' })),
      },
    }}
    empty={{ '/api/towns': { towns: [] }, '/api/polls': { polls: [] }, '/api/market': { listings: [] } }}
    app={() => <CivicDialog civic={civic} openApp={() => {}} onClose={() => {}} />}
  />
)
