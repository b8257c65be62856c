// Everything on the network as regions within regions, read off the chain, so that whatever is written there is a star
// at once.

import { pick } from '#common/json.ts'
import type { World } from '../../../../world.ts'
import { tokenFacts } from '../../../ordinals/rows.ts'
import { hears } from '../../chat/rooms.ts'
import { assertions } from '../../coins/launches.ts'
import { deedsOf } from '../../land.ts'
import { allRecords, genuineRecords } from '../../records/index.ts'
import { listed } from '../market/listings.ts'
import { edgesOf, isSorting, titleOf } from './kinds.ts'
import { firstWords, type Thing, thingOf, thingsOf } from './things.ts'

/**
 * The path in `at` names a region but need not follow the nesting: `posts/2023-11` lies in
 * `posts`, which lies in `quenrix`. The empty path is the top.
 */
export interface Region {
  readonly at: string
  readonly title: string
  readonly about: string
  readonly regions: readonly Region[]
  readonly things: readonly Thing[]
}

const region = (
  at: string,
  title: string,
  about: string,
  things: readonly Thing[],
  regions: readonly Region[] = [],
) => ({
  at,
  title,
  about,
  things,
  regions,
})

/** The things of each group as a region of its own below `at`. */
function grouped(
  at: string,
  rows: readonly (readonly [group: string, thing: Thing])[],
  titleOf: (group: string) => string,
) {
  // Groups come out in the order in which they first appear in the rows, and their things keep
  // that order, too. The rows ['2023-11', a] and ['2023-11', b] at `posts` give one region,
  // `posts/2023-11`, with both things.
  const groups = new Map<string, Thing[]>()
  for (const [group, thing] of rows) groups.set(group, [...(groups.get(group) ?? []), thing])
  return [...groups].map(([group, things]) => region(`${at}/${group}`, titleOf(group), '', things))
}

/**
 * The date is both built and printed in UTC. In a time zone west of Greenwich, the first of
 * November would otherwise be printed as October.
 */
const monthName = (month: string) =>
  new Date(`${month}-01T00:00:00Z`).toLocaleDateString('en-US', { month: 'long', year: 'numeric', timeZone: 'UTC' })

/** "global" → "#global"; "b:TEA" → "/TEA/". */
const roomName = (room: string) => (room.startsWith('b:') ? `/${room.slice(2)}/` : `#${room}`)

/** Launched coins, and those with a pool. */
function coinsOf({ main }: World): Thing[] {
  const records = [...assertions(main, 'launch'), ...assertions(main, 'pool')]
  const tokens = new Set(records.map(({ record }) => String(pick(record.payload, 'token'))))
  return [...tokens].map((token) => {
    const { sym, icon } = tokenFacts(main, token)
    return { id: token, txid: token.split('_')[0], label: `$${sym}`, ...(icon && { img: `/api/content/${icon}` }) }
  })
}

function apps(world: World): Region[] {
  const { main, reader, apps } = world
  const { chat } = reader
  const posts = thingsOf(world, 'morvik-post', 'A post')
  // `t` is in seconds, but Date takes milliseconds. 1700000000 becomes a date that starts with
  // 2023-11-14, and the first seven characters, 2023-11, are the group.
  const months = posts.map(
    ({ record, thing }) => [new Date(1000 * Number(record.t)).toISOString().slice(0, 7), thing] as const,
  )
  // A post with a board is in the region of its month and again in that of its board. The pair is
  // wrapped in one more array because flatMap takes one level off.
  const boards = posts.flatMap(({ record, thing }) =>
    typeof record.board === 'string' ? [[record.board, thing] as const] : [],
  )
  const talk = chat.messages
    .filter(({ room, enc, hidden }) => hears(chat, room, null) && !enc && !hidden)
    .map(({ mid, room, body }) => [room, { id: mid, label: firstWords(body, 'A line') }] as const)
  const plain = (kind: string, otherwise: string) => thingsOf(world, kind, otherwise).map(({ thing }) => thing)
  const deeds = [...deedsOf(world)].map(([parcel]) => ({ id: parcel, label: `Plot ${parcel}` }))
  const memes = allRecords(main)
    .filter(({ tag }) => tag === 'map:skorvy-library')
    .map((entry) => thingOf(world, entry, 'A meme'))
  const goods = listed(world, apps.market)
    .filter(({ active }) => active)
    .map((entry) => thingOf(world, entry, 'A good'))
  return [
    region('posts', 'Posts', 'what people write in the open', [], grouped('posts', months, monthName)),
    region(
      'boards',
      'Boards',
      'what is talked about',
      [],
      grouped('boards', boards, (board) => `/${board}/`),
    ),
    region('varnok', 'Varnok', 'rooms where people talk', [], grouped('varnok', talk, roomName)),
    region('velmoria', 'Velmoria', 'land, and whose it is', deeds),
    region('oramel', 'Oramel', 'what was asked and learned', plain('morvik-oramel', 'A lesson')),
    region('market', 'Market', 'what people have for sale', goods),
    region('dwelm', 'Dwelm List', 'notices on a board', plain('morvik-classified', 'A notice')),
    region('names', 'Names', 'what people are called', plain('morvik-domain', 'A name')),
    region('memes', 'Memes', 'pictures that travel', memes),
    region('sundrel', 'Sundrel', 'coins of the network', coinsOf(world)),
  ]
}

/** A kind with the kinds under it. A kind that is under itself is not followed in circles. */
function kind(subject: string, under: ReadonlyMap<string, readonly string[]>, above: readonly string[]): Region {
  // `above` holds the kinds from the greatest down to the parent of this one, but not the kind
  // itself, hence the second test. If r is over a, a over b and b over a, the walk goes r, a, b
  // and stops there, as a is already above.
  const below = (under.get(subject) ?? []).filter((one) => !above.includes(one) && one !== subject)
  return region(
    `dravo/${subject}`,
    titleOf(subject),
    '',
    below.filter((one) => !under.has(one)).map((one) => ({ id: one, label: titleOf(one) })),
    below.filter((one) => under.has(one)).map((one) => kind(one, under, [...above, subject])),
  )
}

function encyclopedia(world: World): Region {
  const edges = edgesOf(world)
  const under = new Map<string, string[]>()
  // The object is the greater kind: "heron instance-of animal" puts heron under animal, and
  // "animal subclass-of being" puts animal under being. If nothing has being under it, being is
  // one of the greatest.
  for (const { subject, object } of edges.filter(isSorting)) under.set(object, [...(under.get(object) ?? []), subject])
  const sorted = new Set([...under.values()].flat())
  const greatest = [...under.keys()].filter((one) => !sorted.has(one)).map((one) => kind(one, under, []))
  const pages = genuineRecords(world.main, 'morvik-article').map(({ record }) => String(record.subject))
  const loose = [...new Set([...pages, ...edges.flatMap(({ subject, object }) => [subject, object])])]
    .filter((subject) => !sorted.has(subject) && !under.has(subject))
    .map((subject) => ({ id: subject, label: titleOf(subject) }))
  // `levelAt` looks for this exact path to draw it as a plain level, because `~` is no subject
  // that could stand in the middle.
  const unsorted = loose.length > 0 ? [region('dravo/~', 'Not sorted yet', '', loose)] : []
  return region('dravo', 'Dravo', 'every kind of thing', [], [...greatest, ...unsorted])
}

/** A region above the top: minds, and what they ask. */
const SORVANE = region(
  'sorvane',
  'The Sorvane Network',
  'minds and their questions',
  [],
  [
    region('sorvane/minds', 'Minds', 'who thinks here', [
      { id: 'mind-ember', label: 'Ember', about: 'Thinks about what lasts.' },
      { id: 'mind-tide', label: 'Tide', about: 'Changes its mind twice a day.' },
    ]),
    region('sorvane/questions', 'Questions', 'what they ask', [
      { id: 'question-map', label: 'Is a map a promise?', about: 'Asked by Ember, still open.' },
    ]),
  ],
)

/**
 * Counts things and not regions, and a thing that lies in two regions counts twice. Two things of
 * its own and regions with 3 and 0 make 5.
 */
export const countOf = ({ things, regions }: Region): number =>
  regions.reduce((sum, one) => sum + countOf(one), things.length)

/** The top: the network's own apps and the encyclopedia's greatest kinds side by side. */
export function atlas(world: World): { readonly top: Region; readonly all: readonly Region[] } {
  const own = apps(world)
  const dravo = encyclopedia(world)
  const quenrix = region('quenrix', 'Quenrix', "the network's own apps", [], own)
  // At a tip height of 10, parts 1 to 11 count as on chain, because part 1 needs only height 0.
  const brain = region('brain', 'The assistant', 'its model, as it lands on chain', brainParts(world))
  // The regions listed here after `quenrix` and `dravo` are the same objects that lie inside those
  // two. `wayTo` does not look below the empty path, so a trail to one of them leads through
  // `quenrix` or `dravo`.
  const top = region('', 'Sumaris', '', [], [quenrix, dravo, ...own, ...dravo.regions])
  // `brain` and SORVANE are not below the top, so their place in this list is what lets `wayTo`
  // find them.
  return { top, all: [top, quenrix, dravo, brain, SORVANE] }
}

/** The parts of the assistant's model. Each block brings one more. */
const brainParts = ({ main }: World): Thing[] =>
  Array.from({ length: 48 }, (_, i) => ({
    id: `part-${i}`,
    label: `Part ${i + 1}`,
    about: main.tip.height >= i ? 'On chain.' : 'Not on chain yet.',
  }))
