// A round of the Arena with made-up people: ?phase=waiting, countdown, live or over; ?out watches from the stands.
import { now } from '#common/clock.ts'
import { joinStagePeople } from '#games/people/people.testing.ts'
import type { ArenaState } from '#games/rooms/events.ts'
import { AppFrame } from '#ui/frame/app-frame.tsx'
import { fakeFacade } from '../../../../../test/fake-facade.ts'
import Arena from './arena.tsx'

fakeFacade()
const asked = new URLSearchParams(location.search)
const phase = asked.get('phase') ?? 'live'
const isOut = asked.has('out')

function round(): ArenaState {
  const clock = now()
  return {
    phase,
    min: 4,
    ready: 3,
    round: 1,
    alive: 5,
    players: 8,
    now: clock,
    startsAt: clock + 60_000,
    startedAt: clock - 20_000,
    endsAt: clock + 12_000,
    ring: [
      [0, 0, 0, 40, 2],
      [85_000, 0, 0, 40, 2],
      [120_000, 4, -6, 20, 4],
    ],
    you: {
      in: true,
      alive: !isOut,
      kills: 2,
      place: isOut ? 6 : null,
      how: isOut ? 'ring' : null,
      spawn: { x: 0, z: 12, yaw: 0 },
      ammo: null,
    },
    winner: { id: 'ann', name: 'Ann', number: 12 },
    top: ['Ann', 'Kofi', 'Wren'].map((name, at) => ({ id: name, name, number: at + 12, place: at + 1, kills: 3 - at })),
  }
}

const join: typeof joinStagePeople = (room, handlers = {}) => {
  queueMicrotask(() => handlers.onArena?.(round()))
  return joinStagePeople(room, handlers)
}

export const ArenaRound = () => (
  <main style={{ display: 'flex', height: '100dvh' }}>
    <AppFrame>
      <Arena join={join} onLeave={() => {}} />
    </AppFrame>
  </main>
)
