// What people of the network's own say in its public apps, so that nobody begins on an empty square: a table for each app.
import { readFile } from 'node:fs/promises'
import { hashHex } from '#chain/ballots/group.ts'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { potScriptHex } from '#chain/scripts/prediction-pot.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { storeFile } from '../assets.ts'
import { neighbourKey, writeRecord } from '../neighbours.ts'
import type { World } from '../world.ts'

const LANDS = new URL('../../public/land/', import.meta.url)
const HOUR = 3600
const DAY = 24

const PEOPLE = { Sanna: 41, Kofi: 88, Wanja: 307, Juno: 512, Ines: 640, Emil: 913, Oda: 1144 } as const
type Name = keyof typeof PEOPLE
/** They hold #0, #1 and #2, and settle what is bet on. */
const ARBITERS = ['Ada', 'Bo', 'Cleo'] as const

interface Said {
  by: Name
  hoursAgo: number
  text: string
  /** A landscape's file. */
  land?: string
  liked?: readonly Name[]
  answers?: readonly (readonly [by: Name, hoursAgo: number, text: string])[]
}

const BOARD = 'HELLO'

/** By the app whose board it is. */
const POSTS: Readonly<Record<string, readonly Said[]>> = {
  hexrel: [
    {
      by: 'Oda',
      hoursAgo: 50,
      land: 'bog',
      liked: ['Emil'],
      text: 'Post the view from where you are standing.',
      answers: [
        ['Emil', 49, 'A loading bay. Two gulls. One of them owns the place.'],
        ['Wanja', 31, 'Snow up to the second step, and rising.'],
      ],
    },
    {
      by: 'Kofi',
      hoursAgo: 9,
      land: 'mangrove',
      text: 'Low tide at six. Who else gets up for this?',
      answers: [['Sanna', 8, 'I do, and I regret it until about seven.']],
    },
    {
      by: 'Wanja',
      hoursAgo: 3,
      land: 'alpine-taiga',
      text: 'Found the ridge from the old map. It is real.',
      liked: ['Kofi', 'Juno', 'Oda'],
    },
  ],
  snivvit: [
    {
      by: 'Emil',
      hoursAgo: 70,
      liked: ['Ines', 'Juno'],
      text: 'What do you keep in your first hundred sats?\n\nMine are still at the first address I ever made. I look at them sometimes.',
      answers: [
        ['Ines', 69, 'Spent on a mug. The mug broke. No regrets.'],
        ['Sanna', 44, 'A typo. I inscribed a typo, and it will be there when I am not.'],
      ],
    },
    {
      by: 'Ines',
      hoursAgo: 26,
      land: 'wetland',
      liked: ['Emil', 'Kofi', 'Wanja', 'Oda'],
      text: 'The kiln is warm until Sunday\n\nIf you are near the harbour and have something to fire, bring it.',
      answers: [['Oda', 25, 'Two bowls and a whistle. Saturday?']],
    },
    {
      by: 'Juno',
      hoursAgo: 5,
      liked: ['Sanna'],
      text: 'Which walk through the districts is the most beautiful?\n\nI start at Genesis and keep to the water.',
    },
  ],
}

interface Claim {
  by: Name
  title: string
  about: string
  hoursAgo: number
  words: readonly (readonly [by: Name, kind: 'back' | 'crush', why: string])[]
}

const CLAIMS: readonly Claim[] = [
  {
    by: 'Emil',
    title: 'honey judge north of the river',
    hoursAgo: 80,
    about: 'Forty jars, eyes closed. I named thirty-seven of the meadows.',
    words: [
      ['Ines', 'back', 'I poured. He did.'],
      ['Oda', 'crush', 'He asked me about three of them the day before.'],
    ],
  },
  {
    by: 'Wanja',
    title: 'whistler',
    about: 'Across the lake, against the wind.',
    hoursAgo: 30,
    words: [
      ['Kofi', 'back', 'I was on the other side. I waved.'],
      ['Sanna', 'back', 'The dog came back, too.'],
    ],
  },
  {
    by: 'Oda',
    title: 'whistler',
    about: 'In tune. That should count for something.',
    hoursAgo: 12,
    words: [['Emil', 'back', 'Nobody else does the second voice.']],
  },
]

interface Question {
  by: Name
  ask: string
  options: readonly string[]
  /** Whose first vote goes where. */
  votes: Partial<Record<Name, number>>
  daysOpen: number
  about: string
}

const POLLS: readonly Question[] = [
  {
    by: 'Ines',
    ask: 'When should the harbour market open?',
    options: ['At seven', 'At nine', 'When the first is awake'],
    about: 'It counts from spring on.',
    daysOpen: 9,
    votes: { Ines: 1, Emil: 0, Oda: 2, Kofi: 2, Juno: 1, Wanja: 2 },
  },
  {
    by: 'Kofi',
    ask: 'Lamps on the long pier?',
    options: ['All night', 'Until midnight', 'Leave the stars alone'],
    about: 'Four lamps, paid by the harbour.',
    daysOpen: 4,
    votes: { Kofi: 2, Wanja: 2, Sanna: 1 },
  },
]

const PAGES: readonly {
  by: Name
  subject: string
  title: string
  daysAgo: number
  text: string
  links: readonly string[]
}[] = [
  {
    by: 'Wanja',
    subject: 'genesis',
    title: 'Genesis',
    daysAgo: 20,
    links: ['velmora', 'block'],
    text: 'The first district of [[Velmora]], on the height of the first [[block]]. Every walk and every ski run begins here.\n\n## The land\n\nA slope of snow and young trees. It belongs to nobody, so everybody meets on it.',
  },
  {
    by: 'Juno',
    subject: 'velmora',
    title: 'Velmora',
    daysAgo: 18,
    links: ['genesis', 'district'],
    text: 'The land of the network: one [[district]] for each block of the chain. What a block holds decides what grows there.\n\n- Busy blocks are towns.\n- Empty ones are water, ice or sand.\n\nIt begins at [[Genesis]] and grows every ten minutes.',
  },
  {
    by: 'Ines',
    subject: 'sea-glaze',
    title: 'Sea glaze',
    daysAgo: 6,
    links: ['kiln'],
    text: 'A glaze that turns green where it is thick and white where it breaks over an edge. Fire it slowly: the [[kiln]] needs eleven hours to 1,240 °C.',
  },
]

const ADS: readonly { by: Name; title: string; body: string; category: string; price: number; hoursAgo: number }[] = [
  {
    by: 'Emil',
    title: 'Two hives, with their bees',
    category: 'for-sale',
    price: 180,
    hoursAgo: 90,
    body: 'Calm ones. You need a car with windows that close.',
  },
  {
    by: 'Oda',
    title: 'Room over the music shop',
    category: 'housing',
    price: 390,
    hoursAgo: 40,
    body: 'From the first of the month. There will be piano until eight.',
  },
  {
    by: 'Juno',
    title: 'Looking for a tripod that holds in wind',
    category: 'wanted',
    price: 0,
    hoursAgo: 7,
    body: 'Heavy is fine. I have a donkey.',
  },
]

interface Wager {
  by: Name
  q: string
  days: number
  bets: readonly (readonly [who: Name, side: 'yes' | 'no', satoshis: number, hoursAgo: number])[]
}

const WAGERS: readonly Wager[] = [
  {
    by: 'Sanna',
    q: 'Will the long pier be open before the first of May?',
    days: 60,
    bets: [
      ['Kofi', 'yes', 400_000, 20],
      ['Oda', 'no', 900_000, 14],
      ['Juno', 'yes', 250_000, 3],
    ],
  },
  {
    by: 'Emil',
    q: 'Will this year’s honey beat last year’s 412 jars?',
    days: 120,
    bets: [
      ['Ines', 'yes', 1_200_000, 22],
      ['Wanja', 'no', 300_000, 9],
    ],
  },
]

const ago = (hours: number): number => Math.round(unixNow() - hours * HOUR)

async function writePosts(world: World): Promise<void> {
  for (const [app, posts] of Object.entries(POSTS))
    for (const { by, hoursAgo, text, land, liked = [], answers = [] } of posts) {
      const img = land && `b://${storeFile(world.main, 'image/jpeg', await readFile(new URL(`${land}.jpg`, LANDS)))}`
      const post = await writeRecord(world, neighbourKey(by), {
        p: 'morvik-post',
        app,
        board: BOARD,
        b: text,
        t: ago(hoursAgo),
        ...(img && { img }),
      })
      for (const fan of liked)
        await writeRecord(world, neighbourKey(fan), { p: 'morvik-reaction', post, kind: 'like', app })
      for (const [who, hours, b] of answers)
        await writeRecord(world, neighbourKey(who), {
          p: 'morvik-post',
          app,
          board: BOARD,
          b,
          reply: post,
          t: ago(hours),
        })
    }
}

async function writeClaims(world: World): Promise<void> {
  const app = 'declare'
  for (const { by, title, about, hoursAgo, words } of CLAIMS) {
    const claim = await writeRecord(world, neighbourKey(by), {
      p: 'morvik-assert',
      type: 'declare',
      payload: { title, about },
      app,
      t: ago(hoursAgo),
    })
    for (const [at, [who, kind, b]] of words.entries())
      await writeRecord(world, neighbourKey(who), {
        p: 'morvik-post',
        b,
        reply: claim,
        declare: { on: claim, kind },
        app,
        t: ago(hoursAgo - 1 - at),
      })
  }
}

async function writePolls(world: World): Promise<void> {
  for (const { by, ask, options, votes, daysOpen, about } of POLLS) {
    const closes = ago(-DAY * daysOpen)
    const poll = await writeRecord(world, neighbourKey(by), {
      p: 'morvik-post',
      b: ask,
      app: 'vote',
      t: ago(2 * DAY),
      poll: { options, closes, mode: 'open', who: 'anyone', desc: about },
    })
    for (const [who, choice] of Object.entries(votes))
      await writeRecord(world, neighbourKey(who), { p: 'morvik-vote', poll, choice, app: 'vote', t: ago(DAY) })
  }
}

async function writePages(world: World): Promise<void> {
  for (const { by, subject, title, daysAgo, text, links } of PAGES) {
    const coord = hashHex(text)
    const t = ago(daysAgo * DAY)
    world.apps.wiki.texts.set(coord, text)
    await writeRecord(world, neighbourKey(by), { p: 'morvik-article', subject, title, coord, t })
    for (const object of links)
      await writeRecord(world, neighbourKey(by), { p: 'morvik-edge', subject, predicate: 'links-to', object, t })
  }
}

async function writeAds(world: World): Promise<void> {
  for (const { by, hoursAgo, ...ad } of ADS)
    await writeRecord(world, neighbourKey(by), {
      p: 'morvik-classified',
      ...ad,
      currency: 'USD',
      location: 'the harbour',
      t: ago(hoursAgo),
    })
}

async function writeQuestions(world: World): Promise<void> {
  const arbiters = ARBITERS.map((name) => toHex(publicKeyOf(neighbourKey(name))))
  const said = { p: 'morvik-assert', app: 'quenrix' }
  for (const { by, q, days, bets } of WAGERS) {
    const parent = await writeRecord(world, neighbourKey(by), {
      ...said,
      type: 'market',
      t: ago(DAY),
      payload: { q, closes: ago(-days * DAY), fee: 200, arbiters },
    })
    const script = fromHex(potScriptHex(parent, arbiters))
    for (const [who, side, satoshis, hoursAgo] of bets) {
      const bet = { ...said, type: 'bet', parent, t: ago(hoursAgo), payload: { side, v: 0, sats: satoshis } }
      await writeRecord(world, neighbourKey(who), bet, { script, satoshis })
    }
  }
}

/** Fills boards, claims, polls, the encyclopedia, the small ads and the open questions. */
export async function fillTheSquare(world: World): Promise<void> {
  const seats = [...Object.entries(PEOPLE), ...ARBITERS.map((name, number) => [name, number] as const)]
  for (const [name, number] of seats) {
    const key = neighbourKey(name)
    const { reader, numbers } = world
    const address = addressOf(publicKeyOf(key))
    reader.keys.set(address, toHex(publicKeyOf(key)))
    numbers.set(address, [number])
    await writeRecord(world, key, { p: 'morvik-profile', name })
  }
  for (const write of [writePosts, writeClaims, writePolls, writePages, writeAds, writeQuestions]) await write(world)
  world.main.mine()
}
