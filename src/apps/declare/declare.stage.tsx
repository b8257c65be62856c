// ZEZ with made-up answers. ?at=title|claim|reason|challenge|declare opens another page or form,
// ?state=empty|failed|slow shows another state, ?number=none shows what somebody without a number sees.
import type { ComponentProps } from 'react'
import { unixNow } from '#common/clock.ts'
import { AppStage, LANDSCAPE } from '../../../test/app-stage.tsx'
import { IDENTITY } from '../../../test/samples.ts'
import Declare from './declare.tsx'

/**
 * Read once when the module loads, so a changed query needs a reload.
 */
const wanted = new URLSearchParams(location.search)

/**
 * Repeats one character to the 64 that a txid has. Use a single hex digit, and a different one for
 * each item, because lists use txids as React keys.
 */
const txid = (digit: string) => digit.repeat(64)
/**
 * The address is made from the name, as in "1Lena". The trend uses it as the key of a person, so
 * names there must differ.
 */
const person = (name: string, number: number) => ({ name, number, addr: `1${name}` })
const LENA = person('Lena', 203)
const JUNO = person('Juno', 1204)
const RAFI = person('Rafi', 1377)
const KOFI = person('Kofi', 12)

/**
 * The position gives each file its own reference: the first is 64 zeros followed by "_0", the form
 * that a file proof must have.
 */
const FILES = ['first light.jpg', 'still.jpg'].map((name, at) => ({
  kind: 'file',
  ref: `${txid(String(at))}_0`,
  type: 'image/jpeg',
  name,
}))
/**
 * 16 hex digits four times make the 64 that the fingerprint check asks for.
 */
const PRINT = { kind: 'fingerprint', sha256: '9f3c21a07be45d18'.repeat(4), name: 'alpine award.pdf' }

/**
 * A reason without a person is an anonymous one, so passing null is enough to show that case.
 */
const reason = (digit: string, who: object | null, body: string, proofs: object[] = []) => ({
  txid: txid(digit),
  anon: who === null,
  who,
  body,
  proofs,
})

/**
 * Used twice below: as the answer for the claim's own page and as a row on its title's page. The
 * totals stand apart from the lists, so 34 backs go with two written reasons. In each challenge
 * the two counts add up to the voters, as 41 + 37 = 78. The open one closes in 2.5 days, which
 * shows as "2 days left".
 */
const CLAIM = {
  txid: txid('c'),
  slug: 'photographing-mountains',
  title: 'photographing mountains',
  claimant: LENA,
  about: 'Up at four, no drone, no filter. Eleven winters on the same ridge, and I still carry the tripod myself.',
  proofs: [...FILES, PRINT],
  backs: 34,
  crushes: 9,
  backing: [reason('1', KOFI, 'Eleven winters. I have seen the boots.'), reason('2', null, 'She taught half of us.')],
  crushing: [reason('3', RAFI, 'It is one mountain. Many times.')],
  challenges: [
    {
      txid: txid('d'),
      challenger: JUNO,
      contender: JUNO,
      status: 'open',
      closes: unixNow() + 2.5 * 86_400,
      voters: 78,
      counts: [41, 37],
      reasons: [[reason('4', KOFI, 'Juno is fast. Lena is there before the light is.')], []],
    },
    {
      txid: txid('e'),
      challenger: RAFI,
      contender: RAFI,
      status: 'closed',
      winner: 'claimant',
      closes: 1,
      voters: 52,
      counts: [31, 21],
      reasons: [[], []],
    },
  ],
}

/**
 * One row for each point in time, oldest first, with the shares of Lena, Juno and Rafi in that
 * order. Each row adds up to 100. The dates below count back from 8, the number of rows, so adding
 * a row means changing that too: the first lies 40 days back, the last 5.
 */
const SHARES = [
  [100, 0, 0],
  [72, 28, 0],
  [55, 45, 0],
  [40, 48, 12],
  [38, 38, 24],
  [44, 31, 25],
  [45, 33, 22],
  [48, 34, 18],
]

/**
 * Answers by request path. The slugs are built from the titles, so "photographing mountains" leads
 * to the one title page answered here. Juno's claim there gives `agrees` instead of `backs`, which
 * covers the other name for that count, and its challenges are bare numbers because only their
 * length is used.
 */
const ANSWERS: Readonly<Record<string, unknown>> = {
  '/api/declare/titles': {
    titles: [
      ['photographing mountains', LENA, 5, 3, 1, [40, 52, 48, 60, 57, 70, 66, 74]],
      ['Velmora Downhill', JUNO, 11, 9, 2, [20, 60, 50, 72, 48, 66, 52, 60]],
      ['sourdough', person('Mira', 41), 6, 4, 0, [20, 30, 42, 36, 55, 52, 64]],
      ['fixing old radios', KOFI, 2, 1, 0, [30, 30, 50, 42, 60]],
      ['losing at chess politely', RAFI, 1, 0, 0, []],
    ].map(([title, leader, claims, challenges, open, spark]) => ({
      slug: String(title).replaceAll(' ', '-'),
      title,
      leader,
      claims,
      challenges,
      open,
      spark,
    })),
  },
  '/api/declare/title/photographing-mountains': {
    title: CLAIM.title,
    trend: {
      people: [LENA, JUNO, RAFI].map((who) => ({ who, key: who.addr })),
      points: SHARES.map((v, at) => ({ t: unixNow() - (8 - at) * 5 * 86_400, v, s: v })),
    },
    leaderboard: [
      { rank: 1, who: LENA, wins: 2, losses: 0, backs: 34, crushes: 9, open: 1 },
      { rank: 2, who: JUNO, wins: 1, losses: 1, backs: 21, crushes: 6, open: 1 },
      { rank: 3, who: RAFI, wins: 0, losses: 1, backs: 11, crushes: 5, open: 0 },
    ],
    claims: [CLAIM, { txid: txid('f'), claimant: JUNO, agrees: 21, crushes: 6, challenges: [1, 2], proofs: [] }],
  },
  [`/api/declare/claim/${CLAIM.txid}`]: CLAIM,
  [`/api/declare/me/${IDENTITY.address}`]: { number: wanted.get('number') === 'none' ? null : 7 },
  '/api/faces': { faces: [] },
}

/**
 * The steps under `ways` are texts on the page, so they must change together with the labels, the
 * claimant's name and number, and the title. The empty state replaces only the list of titles.
 */
const STAGE: ComponentProps<typeof AppStage> = {
  answers: ANSWERS,
  empty: { '/api/declare/titles': { titles: [] } },
  // The buttons to press to get to the page that was asked for.
  ways: {
    title: ['photographing mountains'],
    claim: ['photographing mountains', 'Lena #203 says they are the best'],
    reason: ['photographing mountains', 'Lena #203 says they are the best', 'Back it up'],
    challenge: ['photographing mountains', 'Lena #203 says they are the best', 'Challenge'],
    declare: ['Declare'],
  },
  picture: LANDSCAPE,
  app: () => <Declare />,
}

export const Zez = () => <AppStage {...STAGE} />
