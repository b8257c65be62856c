// What the network's own people claim, ask, offer and bet on, so that nobody starts on an empty square. Each app has a
// table.
import { publicKeyOf } from '#chain/keys/curve.ts'
import { potScriptHex } from '#chain/scripts/prediction-pot.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { neighbourKey, writeRecord, writeTogether } from '../neighbours.ts'
import type { World } from '../world.ts'
import { writePosts } from './boards.ts'
import { writePages } from './pages.ts'
import { ARBITERS, ago, DAY, introduce, NAMES, type Name } from './people.ts'

/**
 * A claim together with the replies to it. The replies are dated from the claim's own `hoursAgo`,
 * so this has to be larger than the number of `words`, or the last reply would lie in the future.
 */
interface Claim {
  by: Name
  title: string
  about: string
  hoursAgo: number
  /**
   * The order counts: the first reply is dated one hour after the claim, and each further one an
   * hour later.
   */
  words: readonly (readonly [by: Name, kind: 'back' | 'crush', why: string])[]
}

/**
 * A title may occur twice, as "whistling" does. Then the order decides which claim a challenge is
 * aimed at: Wanja's stands before Oda's, so Wanja is challenged.
 */
const CLAIMS: readonly Claim[] = [
  {
    by: 'Emil',
    title: 'judging honey blindfolded',
    hoursAgo: 80,
    about: 'Forty jars. I named thirty-seven of the meadows.',
    words: [
      ['Ines', 'back', 'I poured. He did.'],
      ['Oda', 'crush', 'He asked me about three of them the day before.'],
    ],
  },
  {
    by: 'Wanja',
    title: 'whistling',
    about: 'Across the lake, against the wind.',
    hoursAgo: 30,
    words: [
      ['Kofi', 'back', 'I was on the other side. I waved.'],
      ['Sanna', 'back', 'The dog came back, too.'],
    ],
  },
  {
    by: 'Oda',
    title: 'whistling',
    about: 'In tune. That should count for something.',
    hoursAgo: 12,
    words: [['Emil', 'back', 'Nobody else does the second voice.']],
  },
  {
    by: 'Sanna',
    title: 'being early',
    about: 'I was there before the ferry, before the baker, and once before the sun.',
    hoursAgo: 7,
    words: [
      ['Kofi', 'crush', 'The heron was there when she came.'],
      ['Juno', 'back', 'I have only ever seen her waiting.'],
    ],
  },
]

/**
 * Who challenges a claim, which is the first one with this title. A vote is for the claimant (0) or for the challenger
 * (1).
 */
const CHALLENGES: readonly { by: Name; title: string; daysOpen: number; votes: Partial<Record<Name, 0 | 1>> }[] = [
  { by: 'Sanna', title: 'whistling', daysOpen: 3, votes: { Kofi: 0, Emil: 1, Ines: 0, Juno: 0 } },
  { by: 'Ines', title: 'judging honey blindfolded', daysOpen: 5, votes: { Oda: 1, Wanja: 0 } },
]

/**
 * A poll and its ballots. writePolls dates the question two days back and the ballots one day
 * back, so a poll that should look properly voted on must not have closed more than a day ago.
 */
interface Question {
  by: Name
  ask: string
  /**
   * The votes point into this list by position, so a new option belongs at the end. Inserted
   * earlier, it would shift ballots to other answers.
   */
  options: readonly string[]
  /** Who voted for which option, counted from 0. */
  votes: Partial<Record<Name, number>>
  /**
   * Counted from the start of the network, not from the time of the question. A negative number
   * means that the poll is over: -0.5 closed it half a day ago, which is still after its ballots.
   */
  daysOpen: number
  about: string
}

/**
 * The ballots of the first poll add up to one for "At seven" (Emil), two for "At nine" (Ines and
 * Juno) and three for "When the first is awake" (Oda, Kofi and Wanja).
 */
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
  {
    by: 'Juno',
    ask: 'What shall the new ferry be called?',
    options: ['Patience', 'The Other One', 'Heron'],
    about: 'The old one was called Patience, too.',
    daysOpen: 12,
    votes: { Juno: 2, Sanna: 1, Kofi: 1, Emil: 1, Oda: 0 },
  },
  {
    by: 'Oda',
    ask: 'May the bakery open before the harbour?',
    options: ['Yes', 'No', 'It does already'],
    about: 'Asked because of the smell at five.',
    daysOpen: -0.5,
    votes: { Oda: 0, Emil: 2, Kofi: 0, Wanja: 0, Ines: 2, Sanna: 0 },
  },
]

/**
 * Apart from `by` and `hoursAgo`, the fields go into the signed record under the names that they
 * have here, so renaming one changes what is written on chain. Prices are in US dollars, and 0 is
 * used where nothing is charged or offered.
 */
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
    by: 'Kofi',
    title: 'Somebody who can splice rope',
    category: 'gigs',
    price: 60,
    hoursAgo: 30,
    body: 'Two afternoons. I have the rope, the coffee, and no idea.',
  },
  {
    by: 'Wanja',
    title: 'Sledge, one runner a little sad',
    category: 'free',
    price: 0,
    hoursAgo: 19,
    body: 'It turns left. Choose your hill accordingly.',
  },
  {
    by: 'Juno',
    title: 'Looking for a tripod that holds in wind',
    category: 'wanted',
    price: 0,
    hoursAgo: 7,
    body: 'Heavy is fine. I have a donkey.',
  },
  {
    by: 'Sanna',
    title: 'Choir for people who cannot sing',
    category: 'community',
    price: 0,
    hoursAgo: 4,
    body: 'Thursdays at seven, behind the boathouse. We are getting worse.',
  },
]

/**
 * A market and the bets on it. The market is dated one day back, so the `hoursAgo` of a bet has to
 * stay below 24 for the bet to come after it; the largest here is 23.
 */
interface Wager {
  by: Name
  q: string
  /**
   * Days from now until betting closes, not from the time at which the market was written.
   */
  days: number
  bets: readonly (readonly [who: Name, side: 'yes' | 'no', satoshis: number, hoursAgo: number])[]
}

/**
 * The amounts are paid into the pots for real, so they set the odds. For the snow, yes holds
 * 2,100,000 + 150,000 = 2,250,000 satoshis and no holds 700,000 + 500,000 = 1,200,000.
 */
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
  {
    by: 'Juno',
    q: 'Will it snow at the harbour within a week?',
    days: 7,
    bets: [
      ['Sanna', 'no', 700_000, 23],
      ['Wanja', 'yes', 2_100_000, 18],
      ['Oda', 'no', 500_000, 11],
      ['Emil', 'yes', 150_000, 2],
    ],
  },
  {
    by: 'Kofi',
    q: 'Will the heron stand on the breakwater three weeks in a row?',
    days: 21,
    bets: [
      ['Kofi', 'yes', 800_000, 16],
      ['Sanna', 'no', 250_000, 5],
    ],
  },
]

/** What people taught the assistant: a question and its answer. */
const LESSONS: readonly (readonly [by: Name, q: string, a: string])[] = [
  ['Kofi', 'Why is the sea salty?', 'Rivers carry salt from the rocks, and only the water leaves again.'],
  ['Wanja', 'Which way does moss grow?', 'Toward the shade. Ask the sun, not the tree.'],
  ['Ines', 'How warm is a kiln?', 'Up to 1,240 °C for stoneware.'],
  ['Juno', 'What is a district?', 'The land of one block. There is a new one every ten minutes.'],
  ['Oda', 'How many keys has a piano?', 'Eighty-eight. Eighty-seven, in the house by the lake.'],
  ['Emil', 'When does lime blossom?', 'In June, for about two weeks.'],
]

/**
 * Works in two passes, since a challenge names the txid of the claim that it is against: first all
 * claims with their replies, then the polls that challenge some of them.
 */
async function writeClaims(world: World): Promise<void> {
  const app = 'declare'
  const claims = new Map<string, { txid: string; by: Name }>()
  for (const { by, title, about, hoursAgo, words } of CLAIMS) {
    const claim = await writeRecord(world, neighbourKey(by), {
      p: 'morvik-assert',
      type: 'declare',
      payload: { title, about },
      app,
      t: ago(hoursAgo),
    })
    // The first claim with a title keeps its place. Without this check, Oda's later "whistling"
    // would replace Wanja's, and Sanna's challenge would go to Oda.
    if (!claims.has(title)) claims.set(title, { txid: claim, by })
    // Emil's claim is 80 hours old, so its two replies are dated 79 and 78 hours ago. Both `reply`
    // and `declare.on` carry the claim's txid, so it has to be written first.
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
  for (const { by, title, daysOpen, votes } of CHALLENGES) {
    const claim = claims.get(title)
    // A challenge whose title matches no claim is dropped without an error, so a typing mistake in
    // the table shows only as a missing poll.
    if (!claim) continue
    // The claimant comes first in `options` and the challenger second, which is what the votes 0
    // and 1 rely on. The poll is dated six hours back, after the claims it is about and before its
    // votes at three hours.
    const poll = await writeRecord(world, neighbourKey(by), {
      p: 'morvik-post',
      b: `Who is the best at ${title}?`,
      app,
      t: ago(6),
      poll: { options: [claim.by, by], mode: 'open', who: 'numbers', closes: ago(-DAY * daysOpen) },
      declare: { claim: claim.txid, contender: { self: 1 } },
    })
    // For "whistling", Kofi, Ines and Juno choose 0 and Emil chooses 1, so Wanja leads Sanna by
    // three to one.
    for (const [who, choice] of Object.entries(votes))
      await writeRecord(world, neighbourKey(who), { p: 'morvik-vote', poll, choice, app, t: ago(3) })
  }
}

async function writePolls(world: World): Promise<void> {
  for (const { by, ask, options, votes, daysOpen, about } of POLLS) {
    // The sign is turned because `ago` counts backwards: nine days open gives a time nine days
    // ahead, and -0.5 gives one that has already passed.
    const closes = ago(-DAY * daysOpen)
    const poll = await writeRecord(world, neighbourKey(by), {
      p: 'morvik-post',
      b: ask,
      app: 'vote',
      t: ago(2 * DAY),
      poll: { options, closes, mode: 'open', who: 'anyone', desc: about },
    })
    // Each ballot names the poll by its txid, so the ballots can be written only after the poll,
    // one transaction for each voter.
    for (const [who, choice] of Object.entries(votes))
      await writeRecord(world, neighbourKey(who), { p: 'morvik-vote', poll, choice, app: 'vote', t: ago(DAY) })
  }
}

async function writeAds(world: World): Promise<void> {
  // Takes out the two fields that are not part of the ad; the rest is spread into the record.
  for (const { by, hoursAgo, ...ad } of ADS)
    await writeRecord(world, neighbourKey(by), {
      p: 'morvik-classified',
      ...ad,
      currency: 'USD',
      location: 'the harbour',
      t: ago(hoursAgo),
    })
}

/**
 * Writes each market before its bets, because the script of the pot is made from the market's
 * txid.
 */
async function writeWagers(world: World): Promise<void> {
  // One list serves both the market's record and the pot's script. If they differed, the script
  // would name other arbiters than the market announces.
  const arbiters = ARBITERS.map((name) => toHex(publicKeyOf(neighbourKey(name))))
  const said = { p: 'morvik-assert', app: 'quenrix' }
  for (const { by, q, days, bets } of WAGERS) {
    const parent = await writeRecord(world, neighbourKey(by), {
      ...said,
      type: 'market',
      t: ago(DAY),
      payload: { q, closes: ago(-days * DAY), fee: 200, arbiters },
    })
    // Every bet on this market pays to this one script, whichever side it takes. Another market
    // has another txid, and so a pot of its own.
    const script = fromHex(potScriptHex(parent, arbiters))
    for (const [who, side, satoshis, hoursAgo] of bets) {
      // `sats` repeats the amount of the output that is paid along with the record, so both have
      // to come from the same value.
      const bet = { ...said, type: 'bet', parent, t: ago(hoursAgo), payload: { side, v: 0, sats: satoshis } }
      // The stake is passed as an extra payment, which puts the record and its money into one
      // transaction: neither can be on chain without the other.
      await writeRecord(world, neighbourKey(who), bet, { script, satoshis })
    }
  }
}

/**
 * Dates the lessons a day apart, the first nine days ago and the sixth four days ago. A list of
 * more than ten would run into the future.
 */
const writeLessons = (world: World): Promise<void> =>
  writeTogether(
    world,
    LESSONS.map(([by, q, a], at) => [neighbourKey(by), { p: 'morvik-oramel', q, a, t: ago(DAY * (9 - at)) }]),
  )

/**
 * Gives everybody a domain made from the name in lower case, as "Kofi" becomes "kofi.vyk". They
 * share one transaction, since no record here needs the txid of another.
 */
const writeDomains = (world: World): Promise<void> =>
  writeTogether(
    world,
    NAMES.map((name) => [
      neighbourKey(name),
      { p: 'morvik-domain', name: `${name.toLowerCase()}.vyk`, target: '', t: ago(40 * DAY) },
    ]),
  )

/** Writes claims, polls, small ads, bets and whatever else people write in public. */
export async function fillTheSquare(world: World): Promise<void> {
  // The steps are awaited one after another, so their transactions reach the chain in this order
  // on every start.
  await introduce(world)
  await writePosts(world)
  await writeClaims(world)
  await writePolls(world)
  await writePages(world)
  await writeAds(world)
  await writeWagers(world)
  await writeLessons(world)
  await writeDomains(world)
  // Comes last, because payments stay unconfirmed until a block is mined, and this block takes in
  // what was written above.
  world.main.mine()
}
