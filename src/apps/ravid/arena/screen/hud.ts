// The texts on the Arena's screen: before, during and after a round.
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { ordinalText, playerDisplayName } from '#games/leaders/texts.ts'
import type { ArenaState, BlockTournament } from '#games/rooms/events.ts'
import { personLabel } from '#games/rooms/people.ts'
import type { RingNow } from '../ring.ts'

export interface ArenaHud {
  title: string
  line: string
  /** A word or number in large letters. */
  big: string
  warn: string
  /** Says whether the ring is closing or has closed, or when it will close; "" if there is nothing to say. */
  ring: string
  banner: { head: string; rows: string[] } | null
}

/** The texts before the server has said anything about the arena. */
export const FIRST_HUD: ArenaHud = {
  title: 'The Arena',
  line: 'Finding the others…',
  big: '',
  warn: '',
  ring: '',
  banner: null,
}

/** Formats a time in milliseconds as minutes and seconds, for example "1:05". */
function clockText(ms: number): string {
  const seconds = Math.max(0, Math.ceil(ms / 1000))
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

export function tournamentLine({ block, top, you }: BlockTournament): string {
  const name = `Block ${groupDigits(block)} tournament`
  if (you) return `${name}: you ${ordinalText(you.place)} of ${you.of}, ${counted(you.points, 'point')}`
  const [first] = top
  return first ? `${name}: ${playerDisplayName(first)} leads with ${first.points}` : `${name}: no rounds yet`
}

export interface Onlooker {
  /** The time on the server's clock, in milliseconds. */
  readonly now: number
  readonly ring: RingNow | null
  readonly isOutside: boolean
  readonly handsUp: boolean
  /** Whether the player is signed in; null while this is unknown. */
  readonly signed: boolean | null
  readonly me: string | null
}

/** How long the countdown is shown in large numbers, just before the start. */
const COUNTED_MS = 3_200
/** How long "Fight" is shown after the start. */
const FIGHT_MS = 1_500
const ROWS = 5

export function arenaHud(state: ArenaState | null, by: Onlooker): ArenaHud {
  if (!state) return FIRST_HUD
  if (state.phase === 'waiting')
    return { ...FIRST_HUD, line: `${state.ready} of ${state.min} ready · ${waitingFor(state, by)}` }
  if (state.phase === 'countdown') return countdown(state, by)
  return state.phase === 'live' ? liveRound(state, by) : results(state, by)
}

function waitingFor({ min, ready }: ArenaState, { signed, handsUp }: Onlooker): string {
  if (signed === false) return 'Sign in to play; you can watch'
  if (!handsUp) return 'Put your hands up (H) to play'
  const need = Math.max(0, min - ready)
  if (need === 0) return 'Ready'
  return need === 1 ? 'Waiting for one more player' : `Waiting for ${need} more players`
}

function countdown({ startsAt, ready }: ArenaState, { now, handsUp }: Onlooker): ArenaHud {
  const left = startsAt - now
  const seconds = Math.ceil(left / 1000)
  const line = `Starting in ${Math.max(0, seconds)} · ${ready} ready${handsUp ? '' : ' · hands up (H) to play'}`
  return { ...FIRST_HUD, line, big: left > 0 && left <= COUNTED_MS ? String(seconds) : '' }
}

function ringText(ring: RingNow | null, played: number): string {
  if (!ring) return ''
  if (ring.r <= 0.05) return 'The ring has closed'
  if (ring.closing) return 'The ring is closing'
  return Number.isFinite(ring.until) ? `The ring closes in ${clockText(ring.until - played)}` : ''
}

function liveRound({ alive, players, startedAt, you }: ArenaState, { now, ring, isOutside }: Onlooker): ArenaHud {
  const played = now - startedAt
  const hud = { ...FIRST_HUD, title: `${alive} left`, ring: ringText(ring, played) }
  if (!you.in) return { ...hud, line: 'A round is on: you play the next one · watching from the stands' }
  if (!you.alive) {
    const place = you.place ? `${ordinalText(you.place)} ` : ''
    const how = you.how === 'ring' ? ', to the ring' : ''
    return { ...hud, line: `You are out: ${place}of ${players}${how} · watching from the stands` }
  }
  return {
    ...hud,
    line: you.kills ? `${you.kills} knocked out by you` : 'Last one standing wins',
    big: played < FIGHT_MS ? 'Fight' : '',
    warn: isOutside ? 'Outside the ring: get inside' : '',
  }
}

function results({ endsAt, winner, top }: ArenaState, { now, me }: Onlooker): ArenaHud {
  const won = winner?.id === me ? 'You won' : `${winner && personLabel(winner)} wins`
  const rows = top.slice(0, ROWS).map((one) => {
    const kills = one.kills ? ` · ${one.kills} knocked out` : ''
    return `${ordinalText(one.place ?? 0)}  ${one.id === me ? 'You' : personLabel(one)}${kills}`
  })
  return {
    ...FIRST_HUD,
    line: `The next round counts down in ${clockText(endsAt - now)}`,
    banner: { head: winner ? won : 'Nobody is left standing', rows },
  }
}
