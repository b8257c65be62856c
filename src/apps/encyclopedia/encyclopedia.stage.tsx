// Dravo in its states: ?at=page|edit|history opens another page.
import type { ComponentProps } from 'react'
import { AppStage } from '../../../test/app-stage.tsx'
import Encyclopedia from './encyclopedia.tsx'

/**
 * A transaction id in hex is 64 characters long, so one repeated digit gives an id that is easy to
 * tell apart.
 */
const txid = (digit: string) => digit.repeat(64)
/**
 * The older version below is made from this by replacing "December" and "nine days". If either
 * phrase goes, that replacement does nothing, and the two versions differ less or not at all.
 */
const TEXT = `**Lantern Week** is the last week of December in [[Velmora]], when every street that has an owner is lit by hand and every street that has none is lit by whoever lives nearest.

== Origin ==
The first lanterns hung in the winter of the [[long outage]], when the map went dark for nine days and neighbours found each other by [[oil lamp]].

> We did not plan a feast. We could not find the door.

== The hanging ==
Ropes go up at noon. Nobody pays for a ladder.

=== Who hangs which street ===
- Mill Lane: the bakers
- Bridge Street: [[rowing-club|rowers]]`

/**
 * The parents form a tree with a fork: 2 and 3 both follow 1, and 4 follows 2. Only 4 has a
 * `coord`, and its value "now" is the last part of the path that answers with TEXT.
 */
const versions = [
  { txid: txid('1'), ts: 1_797_000_000, title: 'Lantern week', author: '1Tm77pRw2J', parent: null },
  { txid: txid('2'), ts: 1_797_600_000, title: 'Lantern Week', author: '1Kf3aQ9xTq', parent: txid('1') },
  { txid: txid('3'), ts: 1_797_800_000, title: 'Lanterns', author: '1Tm77pRw2J', parent: txid('1') },
  { txid: txid('4'), ts: 1_798_000_000, title: 'Lantern Week', author: '1Kf3aQ9xTq', parent: txid('2'), coord: 'now' },
]
/**
 * The times run 9, 8, 7, 6, 5, so no two pages tie and the list is already newest first. The page
 * long-outage is missing on purpose of the answers below, which list it as linked to but not
 * written.
 */
const written = ['lantern-week', 'velmora', 'oil-lamp', 'ladder', 'ladder-law'].map((subject, at) => ({
  subject,
  title: subject.replaceAll('-', ' '),
  ts: 9 - at,
}))

/**
 * The answers are keyed by the path asked for and have to agree with each other: the edges lead to
 * two written pages and to the one in the frontier. The steps in `ways` repeat texts on the
 * screen, a title from `written` and the labels "Edit" and "View history", so changing such a
 * label means changing it here too.
 */
const STAGE: ComponentProps<typeof AppStage> = {
  answers: {
    '/api/wiki/snapshot/9999999999': { articles: written },
    '/api/wiki/frontier': { frontier: [{ subject: 'long-outage', edges: 3 }] },
    '/api/wiki/lantern-week': {
      history: versions,
      edges: ['velmora', 'oil-lamp', 'long-outage'].map((object) => ({
        subject: 'lantern-week',
        predicate: 'links-to',
        object,
        state: object === 'velmora' ? 'canonical' : '',
      })),
    },
    '/api/dravo/read/now': { text: TEXT },
    [`/api/wiki/version/${txid('2')}`]: {
      text: TEXT.replace('December', 'November').replace('nine days', 'a fortnight'),
    },
  },
  empty: { '/api/wiki/snapshot/9999999999': { articles: [] } },
  ways: {
    page: ['lantern week'],
    edit: ['lantern week', 'Edit'],
    history: ['lantern week', 'View history'],
  },
  app: () => <Encyclopedia walletName="Ada" />,
}

export const Dravo = () => <AppStage {...STAGE} />
