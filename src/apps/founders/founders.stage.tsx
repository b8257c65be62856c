// The founders' books with made-up figures: ?at=people, apps, app, money, house, halls.
import { AppStage, LANDSCAPE } from '../../../test/app-stage.tsx'
import { IDENTITY } from '../../../test/samples.ts'
import Founders from './founders.tsx'
import { ADDRESSES, sampleSplit } from './split/split.testing.ts'

/**
 * Day 28 + i runs past the end of June, and Date.UTC carries it into the later months, up to
 * 2026-12-24. There are 180 days because a range of 90 is compared with the 90 days before it, and
 * sumBefore returns null for a shorter list.
 */
const DAYS = Array.from({ length: 180 }, (_, i) => new Date(Date.UTC(2026, 5, 28 + i)).toISOString().slice(0, 10))
/** Figures that rise, but fall on some days; they are the same every time. */
const wave = (most: number, turn: number) =>
  DAYS.map((_, i) => Math.round(most * (0.5 + i / 400 + 0.18 * Math.sin(i / 2.3 + turn) + 0.1 * Math.sin(i * turn))))
/**
 * The keys are the ranges, because pages look the number up as peopleIn[range]. recent(1204) gives
 * 722, 1204 and 2167.
 */
const recent = (n: number) => ({ '7': Math.round(n * 0.6), '30': n, '90': Math.round(n * 1.8) })
const counts = (all: number, month: number) => ({ all, week: Math.round(month / 4), month, quarter: month * 3 })

const APPS = ['clicker', 'varnok', 'hexrel', 'maze', 'market', 'player', 'map', 'polls', 'casino', 'mail']
/**
 * Each daily list has one value per entry of DAYS, so the same index means the same day in all of
 * them. Pages cut days and values separately from the end and rely on that.
 */
const SERIES = {
  days: DAYS,
  earned: wave(18e6, 1),
  numbers: wave(14, 2),
  peopleIn: recent(1204),
  apps: APPS.map((id, i) => {
    // The first app is scaled to 60,000 and the second to 9000, so that one line towers over the
    // rest. Treating i = 0 apart also avoids a division by zero.
    const tx = wave(i === 0 ? 60_000 : 9000 / i, i + 1)
    // Only the last 90 of the 180 days count, because the page shows this total as "in the last 90
    // days".
    const total = tx.slice(-90).reduce((sum, n) => sum + n, 0)
    return { id, tx, people: wave(i === 0 ? 0 : 90 / i, i), peopleIn: recent(i === 0 ? 0 : 562 / i), total }
  }),
}
/**
 * last_seen is in Unix seconds, and each count moves it back 15 minutes: 41 failures put it 36,900
 * seconds earlier. An empty app is listed as "wallet".
 */
const trouble = (app: string, place: string, message: string, count: number) => ({
  app,
  place,
  message,
  count,
  last_seen: 1_798_100_000 - count * 900,
})
/**
 * Some parts add up and should be changed together: the four ways in `how` make the 1840 owners,
 * and 61 open and 27 invite towns make 88.
 */
const PEOPLE = {
  users: {
    numbers: counts(2911, 318),
    accounts: counts(5127, 402),
    signers: { all: 6408 },
    linked: 1033,
    active: { week: 740, month: 1204, quarter: 2180 },
  },
  brevhold: {
    owners: counts(1840, 171),
    gifts: 212,
    tovenra: 96,
    how: { card: 902, coin: 611, gift: 212, given: 115 },
  },
  towns: {
    main: { citizens: 41, visitors: 18 },
    others: 12,
    all: 88,
    open: 61,
    invite: 27,
    week: 4,
    month: 15,
    hidden: 1,
  },
  series: { days: DAYS, numbers: wave(14, 2), accounts: wave(18, 3), owners: wave(8, 4) },
}
/**
 * The streams under `owed` add up to `two`: 1,200,000 + 500,000 + 140,220 = 1,840,220. In each
 * entry of `money.streams`, `one`, `two` and `house` add up to `all`.
 */
const DASH = {
  seat: 1,
  seats: { two: ADDRESSES.two },
  split: sampleSplit(),
  money: {
    days: DAYS.map((day, i) => ({ day, sats: SERIES.earned[i] })),
    payouts: [],
    forwards: [],
    total: { day: 16_000_000, week: 110_000_000, month: 493_360_484, all: 2_409_600_000 },
    owed: { two: 1_840_220, over: 0, streams: { land: 1_200_000, name: 500_000, mint: 140_220 }, oldPlan: {} },
    streams: ['Clicks', 'Land', 'Names', 'Paint'].map((name, i) => ({
      id: name,
      name,
      month: 90_000_000 / (i + 1),
      all: 800_000_000 / (i + 1),
      payments: 4000 - i * 900,
      one: 360_000_000 / (i + 1),
      two: 360_000_000 / (i + 1),
      house: 80_000_000 / (i + 1),
    })),
  },
  activity: {
    people: { active: { month: 1204 }, numbers: { month: 318, all: 2911 } },
    nodes: { online: 31, all: 44, paidWeek: 210_400 },
    market: { ordersWeek: 61, volumeWeek: 48_200_000, listings: 902 },
    oramel: { answers: 18_204, people: 402 },
    things: { land: { all: 24_810 }, names: { all: 3104 }, boards: 88 },
    errors: [
      trouble('wallet-phone', 'send', 'The network refused the transaction.', 41),
      trouble('', 'varnok/rooms', 'The room did not answer within 20 seconds.', 12),
      trouble('maze', 'door', 'A door led nowhere.', 3),
    ],
  },
  series: SERIES,
  people: PEOPLE,
}
/**
 * These figures agree with each other: spent and left make the budget of 2,000,000, and 4,120,000
 * sats at 100 per KB pay for 41.2 MB. At 1,204,000 a day that lasts a little over three days.
 */
const HOUSE = {
  configured: true,
  low: true,
  lowWhy: "Three days are left at the week's rate.",
  holds: { sats: 4_120_000, usd: 1.03, mb: 41.2 },
  address: '1HoUseKeepsEverybodysRecords9fQe',
  today: { spent: 812_400, budget: 2_000_000, left: 1_187_600 },
  daysLeft: 3,
  aDay: 1_204_000,
  days: DAYS.slice(-8, -1).map((day, i) => ({ day, sats: 900_000 + 110_000 * i })),
  rate: { satsPerKb: 100 },
  waiting: { gifts: { sats: 310_000, usd: 0.08, coins: 3 }, payments: { names: 2 } },
  giftAddress: '1GiftsForTheHouseOfRecordsAb12',
  collectsGifts: true,
  may: { budget: true, collect: true },
}
/**
 * `fields` is spread last, so a caller can replace any default, as the held picture does with its
 * scores and verdict. The ref has 64 digits only while `i` is a single digit.
 */
const picture = (i: number, title: string, fields: object) => ({
  ref: `b://${String(i).repeat(64)}`,
  title,
  verdict: 'ok',
  reports: 0,
  whys: [],
  ruling: null,
  scores: { porn: 0.01, sexy: 0.02, hentai: 0.04 },
  ...fields,
})
/**
 * Pictures that are ok, held or unread add up to those checked: 12,711 + 61 + 32 = 12,804.
 */
const HALLS = {
  status: { ready: true, checked: 12_804, ok: 12_711, held: 61, unread: 32, waiting: 4, reported: 2, up: 11, down: 7 },
  reported: [
    picture(1, 'Heron, red sun', { reports: 2, lastReport: 1_798_099_800_000, whys: ['mine', 'copied'] }),
    picture(2, 'Lanterns', { reports: 1, ruling: 'down' }),
  ],
  held: [picture(3, '', { scores: null, verdict: 'unread' })],
}

/**
 * In the `empty` answers, series and people are null rather than empty lists, which brings up the
 * notice about the charts and the text in place of the people's page. Only "map" has a name here,
 * so the other apps show their capitalised ids.
 */
export const FoundersBooks = () => (
  <AppStage
    answers={{ '/api/admin/dash': DASH, '/api/admin/house/money': HOUSE, '/api/admin/halls/look': HALLS }}
    empty={{
      '/api/admin/dash': { ...DASH, series: null, people: null, activity: { ...DASH.activity, errors: [] } },
      '/api/admin/house/money': { ...HOUSE, low: false, holds: null, daysLeft: null, may: {} },
      '/api/admin/halls/look': { status: {}, reported: [], held: [] },
    }}
    facade={{ wallet: { activity: [], signRecord: (record) => ({ ...record, pub: IDENTITY.pub, sig: '' }) } }}
    picture={LANDSCAPE}
    ways={{
      people: ['People'],
      apps: ['Apps'],
      app: ['Apps', 'own chart'],
      money: ['Money'],
      house: ['House'],
      halls: ['Halls'],
    }}
    app={() => (
      <Founders apps={() => [{ id: 'map', name: 'Velmora', glyph: '', note: '', group: 'app' }]} openApp={() => {}} />
    )}
  />
)
