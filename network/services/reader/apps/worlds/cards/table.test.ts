// Holds the network's dealer against the app's own rules. They share no code for shuffling, totals or payouts.
import { beforeEach, expect, test, vi } from 'vitest'
import { checkRound } from '#apps/casino/together/check.ts'
import { SharedView, type TableRound } from '#apps/casino/together/view.ts'
import { useRandom as drawBytes } from '#common/random.ts'
import { mulberry32 } from '#common/seeded.ts'
import { readAs } from '#common/shape.ts'
import { Careers } from '../careers.ts'
import type { Member } from '../members.ts'
import { CardCompany } from './card-company.ts'
import { CARD_ROOM, CardRoom } from './card-room.ts'
import { type CardsDesk, CardTable } from './table.ts'

// Deadlines pass only when a test moves the clock itself.
beforeEach(() => {
  vi.useFakeTimers()
  // Use the same shoes each time, so that the rare hands come up.
  const next = mulberry32(3)
  return drawBytes((bytes) => {
    for (let at = 0; at < bytes.length; at++) bytes[at] = Math.floor(next() * 256)
  })
})

/**
 * One desk for each table, since nextHand clears its seed. With 1000 ms for betting, the last call
 * of 3000 ms never shortens the wait: the deal is due 1000 ms after the first bet.
 */
const newDesk = (): CardsDesk => ({
  times: { betting: 1000, turn: 1000, over: 1000 },
  seed: null,
  retell: (round) => round,
})
const player = (at: number) => ({ id: `p${at}`, signed: true, name: null, number: at, pfp: null })

/** What somebody on the floor is told, as the app reads it. */
function seen(table: CardTable, id = 'p0'): SharedView {
  // Going through JSON cuts the view loose from the arrays that the table goes on changing, and
  // drops undefined fields.
  const view = readAs(SharedView, JSON.parse(JSON.stringify(table.viewFor(id))))
  if (!view) throw new Error('The app can not read the table.')
  return view
}

/**
 * Plays a round in which everybody picks from their choices at random. Returns the round as the table told it, and the
 * commitment announced before it.
 */
function playHand(table: CardTable, next: () => number, players: number): { round: TableRound; announced: string } {
  // Read before the bets, since the last tick below brings a new seed and with it a new
  // commitment.
  const announced = seen(table).commit
  // The first player always bets, because without a bet the table would stay in waiting and deal
  // nothing.
  for (let at = 0; at < players; at++) if (at === 0 || next() < 0.8) table.act(player(at), { do: 'bet', amount: 10 })
  vi.advanceTimersByTime(1000)
  table.tick()
  // Skipped when the deal itself ends the hand, as a dealer's blackjack does. The clock stands
  // still in here, so nobody's turn runs out.
  while (seen(table).phase === 'playing') {
    const at = seen(table).seats.findIndex((seat) => seat?.turn)
    const id = seen(table).seats[at]?.id ?? ''
    const may = Object.entries(seen(table, id).you?.choices ?? {}).filter(([, isOpen]) => isOpen)
    const [choice] = may[Math.floor(next() * may.length)] ?? []
    // A refusal fails here, so whatever the view shows as open must also be accepted.
    expect(table.act(player(Number(id.slice(1))), { do: choice })).toBeNull()
  }
  const { last } = seen(table)
  if (!last) throw new Error('The table tells no end.')
  vi.advanceTimersByTime(1000)
  table.tick()
  return { round: last, announced }
}

/**
 * Fills the seats from the far end: p0 gets seat 4, p1 seat 3. Turns follow the seats, so the last
 * to sit acts first.
 */
function seated(desk: CardsDesk, players: number): CardTable {
  const table = new CardTable('casino-3', desk)
  for (let at = 0; at < players; at++) expect(table.act(player(at), { do: 'sit', seat: 4 - at })).toBeNull()
  return table
}

test('every hand that the network deals checks out: splits, doubles, busts and blackjacks of up to five players', () => {
  const next = mulberry32(7)
  const kinds = new Set<string>()
  const table = seated(newDesk(), 5)
  for (let hand = 0; hand < 150; hand++) {
    const { round, announced } = playHand(table, next, 5)
    expect(checkRound(round, announced), `hand ${round.hand}`).toBe('fair')
    // The reported bet includes doubling: a won double of 10 reads '20 40', a blackjack '10 25'.
    for (const { split, bet, returns } of round.seats) kinds.add(`${split ? 'split ' : ''}${bet} ${returns}`)
  }
  // Without these rarer results, 150 fair verdicts would say little about splits, doubles and
  // blackjacks.
  expect([...kinds]).toEqual(expect.arrayContaining(['10 25', '20 40', 'split 10 0', 'split 20 40']))
})

/**
 * A name, a change to a true round, and the verdict due: null is neither fair nor unfair. A return
 * of 11 is wrong however the hand went, as a bet of 10 can only bring back 0, 10, 20, 25 or 40.
 */
const lies: readonly (readonly [string, (round: TableRound) => TableRound, string | null])[] = [
  [
    'the seed in capitals',
    (round) => ({ ...round, seed: round.seed?.toUpperCase(), commit: round.commit.toUpperCase() }),
    'fair',
  ],
  ['no seed', ({ seed: _, ...round }) => round, null],
  [
    'a card that the shoe did not hold there',
    (round) => ({
      ...round,
      dealer: [
        { rank: 1, suit: 0 },
        { rank: 1, suit: 0 },
      ],
    }),
    'unfair',
  ],
  ['a wrong pay', (round) => ({ ...round, seats: round.seats.map((seat) => ({ ...seat, returns: 11 })) }), 'unfair'],
  [
    'three hands at one seat',
    (round) => ({ ...round, seats: [...round.seats, ...round.seats, ...round.seats] }),
    'unfair',
  ],
]
test.each(lies)('the app judges a hand that is reported with %s', (_, retell, verdict) => {
  const { round, announced } = playHand(seated(newDesk(), 1), () => 0.3, 1)
  expect(checkRound(retell(round) as TableRound, announced)).toBe(verdict)
})

test('a hand from another seed than the announced one is unfair, even if it fits its own seed', () => {
  const table = seated(newDesk(), 1)
  const first = playHand(table, () => 0.3, 1)
  // The second round fits its own commitment, but is held against the one announced for the first.
  expect(checkRound(playHand(table, () => 0.3, 1).round, first.announced)).toBe('unfair')
})

test('a player who asks for a taken seat gets the next one, until the table is full', () => {
  const table = new CardTable('casino-3', newDesk())
  // p1 finds seats 1 and 3 equally near and gets 1, as the sort keeps their order. Then p2 gets 3,
  // p3 gets 0 before 4, and p4 the rest.
  const answers = [0, 1, 2, 3, 4, 5].map((at) => table.act(player(at), { do: 'sit', seat: 2 }))
  expect(answers).toEqual([null, null, null, null, null, 'All seats are taken.'])
  expect(seen(table).seats.map((seat) => seat?.id)).toEqual(['p3', 'p1', 'p0', 'p2', 'p4'])
})

test('a player who does nothing stands, and a player who leaves keeps their seat until the hand is over', () => {
  const desk = newDesk()
  // Set before the table is made, because its constructor already takes the seed for the first
  // hand.
  desk.seed = '11'.repeat(32)
  const table = seated(desk, 2)
  for (const at of [0, 1]) table.act(player(at), { do: 'bet', amount: 25 })
  vi.advanceTimersByTime(1000)
  table.tick()
  expect(seen(table).phase).toBe('playing')
  // Seat 3 acts first, so p0 in seat 4 leaves out of turn and is only marked as leaving. When p1's
  // time runs out, goOn ends p0's hand too, so one tick finishes the round.
  table.leave('p0')
  vi.advanceTimersByTime(1000)
  table.tick()
  expect([seen(table).phase, seen(table).last?.seats.map(({ cards }) => cards.length)]).toEqual(['over', [2, 2]])
  vi.advanceTimersByTime(1000)
  table.tick()
  expect(seen(table, 'p1').seats.map((seat) => seat?.id)).toEqual([undefined, undefined, undefined, 'p1', undefined])
})

test('a guest who sits down at the table plays with the simulated players', () => {
  const room = new CardRoom(CARD_ROOM, new Careers(), { back: 0, countdown: 0, round: 0, results: 0 }, newDesk())
  room.join(player(0), () => {})
  const me = room.members.get('p0') as Member
  room.move(me, { x: 4.5, y: 0, z: 8.75, yaw: 2, anim: 'sit' })
  room.table(me, { do: 'sit', seat: 2 })
  const company = new CardCompany(room)
  let most = 0
  for (let tick = 0; tick < 3000; tick++) {
    vi.advanceTimersByTime(200)
    company.step(4)
    room.move(me, { x: 4.5, y: 0, z: 8.75, yaw: 2, anim: 'sit' })
    me.heardAt = Date.now()
    const { phase, seats, last } = room.viewFor(me)
    if (phase === 'waiting' && seats.filter(Boolean).length > 1) room.table(me, { do: 'bet', amount: 5 })
    // Counts people, not hands, as a split lists the same id twice. Until a hand is finished, the
    // set is empty.
    most = Math.max(most, new Set((last as TableRound | null)?.seats.map(({ id }) => id)).size)
    room.tick()
  }
  expect(most).toBeGreaterThan(1)
})
