import { expect, test } from 'vitest'
import type { ArenaState } from '#games/rooms/events.ts'
import { ringAt } from '../ring.ts'
import { arenaHud, type Onlooker, tournamentLine } from './hud.ts'

const YOU: ArenaState['you'] = { in: true, alive: true, kills: 0, place: null, how: null, spawn: null, ammo: null }
const WINNER = { id: 'ann', name: 'Ann', number: 12 }
const state = (more: Partial<ArenaState>): ArenaState => ({
  phase: 'waiting',
  min: 4,
  ready: 3,
  startsAt: 0,
  startedAt: 0,
  endsAt: 0,
  round: 1,
  alive: 5,
  players: 8,
  ring: [],
  you: YOU,
  winner: null,
  top: [],
  now: 0,
  ...more,
})
const ME: Onlooker = { now: 0, ring: null, isOutside: false, handsUp: true, signed: true, me: 'me' }

test.each<[Partial<ArenaState>, Partial<Onlooker>, object]>([
  [{}, {}, { line: '3 of 4 ready · Waiting for one more player' }],
  [{ ready: 1 }, {}, { line: '1 of 4 ready · Waiting for 3 more players' }],
  [{}, { handsUp: false }, { line: '3 of 4 ready · Put your hands up (H) to play' }],
  [{}, { signed: false }, { line: '3 of 4 ready · Sign in to play; you can watch' }],
  [{ phase: 'countdown', startsAt: 3100 }, {}, { line: 'Starting in 4 · 3 ready', big: '4' }],
  [{ phase: 'countdown', startsAt: 3500 }, {}, { big: '' }],
  [{ phase: 'live' }, { now: 1000 }, { title: '5 left', line: 'Last one standing wins', big: 'Fight' }],
  [{ phase: 'live' }, { now: 2000, isOutside: true }, { big: '', warn: 'Outside the ring: get inside' }],
  [
    { phase: 'live', you: { ...YOU, alive: false, place: 3, how: 'ring' } },
    {},
    { line: 'You are out: 3rd of 8, to the ring · watching from the stands' },
  ],
  [{ phase: 'over', endsAt: 9000, winner: { ...WINNER, id: 'me' } }, {}, { banner: { head: 'You won', rows: [] } }],
  [
    { phase: 'over', winner: WINNER, top: [{ ...WINNER, place: 1, kills: 2 }] },
    {},
    { banner: { head: 'Ann #12 wins', rows: ['1st  Ann #12 · 2 knocked out'] } },
  ],
  [{ phase: 'over' }, {}, { banner: { head: 'Nobody is left standing', rows: [] } }],
])('says how the round stands (case %#)', (round, by, read) =>
  expect(arenaHud(state(round), { ...ME, ...by })).toMatchObject(read),
)

test('says when the ring will close, while it closes, and when it has closed', () => {
  const schedule = [
    [0, 0, 0, 40, 0],
    [70_000, 0, 0, 40, 2],
    [90_000, 0, 0, 0, 9],
  ] as const
  const told = [5_000, 80_000, 95_000].map(
    (now) => arenaHud(state({ phase: 'live' }), { ...ME, now, ring: ringAt(schedule, now) }).ring,
  )
  expect(told).toEqual(['The ring closes in 1:05', 'The ring is closing', 'The ring has closed'])
})

test('sums up the tournament of a block in one line', () => {
  const top = [{ addr: 'a', name: 'Ann', number: 12, points: 9 }]
  expect(tournamentLine({ block: 912345, top, you: null })).toBe('Block 912,345 tournament: Ann #12 leads with 9')
  expect(tournamentLine({ block: 1, top, you: { place: 2, of: 3, points: 1 } })).toBe(
    'Block 1 tournament: you 2nd of 3, 1 point',
  )
})
