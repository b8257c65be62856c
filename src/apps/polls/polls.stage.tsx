// Pravel in its states: ?at=poll|result|asking opens another page.
import type { ComponentProps } from 'react'
import { unixNow } from '#common/clock.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import { IDENTITY } from '../../../test/samples.ts'
import Polls from './polls.tsx'

/**
 * Gives 64 characters, the length of a transaction id in hex. Each poll takes another digit, since
 * the answers below are keyed by txid.
 */
const txid = (digit: string) => digit.repeat(64)
const DAY = 86_400
/**
 * The extra minute keeps a poll that closes in one day at "tomorrow". Without it, a second after
 * the start the time left would be under a day and relativeText would give "in 24 hours". Negative
 * days give a time in the past.
 */
const later = (days: number) => unixNow() + days * DAY + 60

const LANTERN = {
  txid: txid('a'),
  question: 'Who keeps the lantern money this winter?',
  mode: 'encrypted',
  who: 'numbers',
  desc: 'The box holds 2.4 BSV. Whoever keeps it buys oil and rope, and shows the book in March.',
  options: ['Lena', 'Hugo', 'Sanna'],
  about: [
    'Up before everybody, home after the last light.',
    'Owns the ladder. Admits it now.',
    'Kept the book of the bakers for nine years.',
  ],
  org: { name: 'Velmora Landholders' },
  asker: { number: 845 },
  closes: later(2),
  status: 'open',
  votes: 312,
}
/**
 * The counts add up to the 312 votes taken over from LANTERN. An encrypted poll shows its result
 * only if final is true, so closing it is not enough.
 */
const COUNTED = {
  ...LANTERN,
  txid: txid('b'),
  status: 'closed',
  closes: later(-1),
  final: true,
  counts: [141, 118, 53],
  revealed: 3,
  trusteesRequired: 3,
  author: IDENTITY.address,
}
const BREAD = {
  txid: txid('c'),
  question: 'Which bread on Friday?',
  mode: 'open',
  who: 'anyone',
  kind: 'multi',
  max: 2,
  options: ['Rye with caraway', 'Plain white', 'Spelt'],
  counts: [46, 31, 23],
  voters: 100,
  votes: 100,
  asker: { name: 'Mira' },
  closes: later(1),
  status: 'open',
}
const FOX = {
  txid: txid('d'),
  question: 'What is the fox on the desk called?',
  mode: 'sealed',
  who: 'anyone',
  options: ['Vyk', 'Emil'],
  asker: { name: 'fernweh' },
  closes: later(5),
  status: 'open',
  votes: 128,
}
const POLLS = [LANTERN, BREAD, FOX, COUNTED]

/**
 * Polls asked for with "by" get only COUNTED, the one sample with an author. Each poll also has
 * its own answer, so any of them can be opened from the list.
 */
const STAGE: ComponentProps<typeof AppStage> = {
  answers: {
    '/api/polls': (query: URLSearchParams) => ({ polls: query.has('by') ? [COUNTED] : POLLS }),
    ...Object.fromEntries(POLLS.map((poll) => [`/api/poll/${poll.txid}`, poll])),
  },
  empty: { '/api/polls': { polls: [] } },
  ways: {
    poll: ['Who keeps the lantern'],
    result: ['Closed', 'Who keeps the lantern'],
    asking: ['New election'],
  },
  app: () => <Polls walletName="Vyk" />,
}

export const Pravel = () => <AppStage {...STAGE} />
