// Moves the player through the arena, on the floor or on the stands, according to what the server says about the round.
import type { RefObject } from 'react'
import { now } from '#common/clock.ts'
import type { Kit, World } from '#games/rooms/frame/world.ts'
import type { WorldRoomHook } from '#games/rooms/use-world-room.ts'
import { playSound } from '#games/sound/effects.ts'
import { ARENA_ENTRY, ARENA_FLOOR_RADIUS, ARENA_WALL_HEIGHT } from '../floor.ts'
import { drawArenaMap } from '../map.ts'
import { arenaRayHit } from '../rays.ts'
import { type RingNow, ringAt } from '../ring.ts'
import { buildArenaScene, lightArena } from '../scene/arena-scene.ts'
import { arenaSlide, freeSpotNear, outThroughGate, standsMove, standsPlace } from '../walking.ts'
import { type ArenaHud, arenaHud } from './hud.ts'

const SPEED = 4.6
const PITCH = 0.02
/** Spectators look slightly down from the stands. */
const WATCHING_PITCH = -0.2
const HUD_EVERY_MS = 200
const MAP_EVERY_MS = 120
const LAST_SECONDS = [1, 2, 3]

/** The latest news from the server about the round and the player; null before there is any. */
export type ArenaNow = Pick<WorldRoomHook, 'arena' | 'signed' | 'me'> | null

interface Links {
  readonly map: RefObject<HTMLCanvasElement | null>
  readonly onHud: (hud: ArenaHud) => void
  readonly onMapKey: () => void
  readonly onLeave: () => void
}

export function openArena({ root, view, walk }: Kit, { map, onHud, onMapKey, onLeave }: Links): World<ArenaNow> {
  const scene = buildArenaScene()
  lightArena(view.scene)
  view.scene.add(scene.group)
  let told: ArenaNow = null
  let isInStands = false
  let isShut = false
  let isGone = false
  let round: string | number | null = null
  let beeped = -1
  let phase: string | null = null
  let hudAt = 0
  let mapAt = 0
  let shown = ''

  const player = walk({
    start: { ...ARENA_ENTRY, pitch: PITCH },
    speed: SPEED,
    turn: 1.8,
    drag: 0.005,
    tilt: 1.2,
    moves: { turnLeft: ['arrowleft', 'q'], turnRight: ['arrowright', 'e'] },
    keys: { m: onMapKey },
    floor: () => (isInStands ? ARENA_WALL_HEIGHT : 0),
    move: (x, z, dx, dz) => (isInStands ? standsMove(x, z, dx, dz) : arenaSlide(x, z, dx, dz, !isShut)),
    surface: arenaRayHit,
    showsHands: () => !isInStands,
    respawn() {
      const { arena } = told ?? {}
      // A player who is knocked out during a round does not come back, but watches the rest of it.
      if (arena?.phase === 'live' && arena.you.in) return
      const angle = (Math.random() * 2 - 1) * Math.PI
      const far = ARENA_FLOOR_RADIUS * (0.3 + 0.45 * Math.random())
      toFloor({ x: far * Math.sin(angle), z: far * Math.cos(angle), yaw: angle })
    },
  })
  const toFloor = ({ x, z, yaw }: { x: number; z: number; yaw: number }) => {
    isInStands = false
    player.put({ ...freeSpotNear(x, z), yaw, pitch: PITCH })
  }
  const toStands = () => {
    const { x, z } = player.at
    isInStands = true
    player.put({ ...standsPlace(x, z), yaw: Math.atan2(x, z), pitch: WATCHING_PITCH })
  }

  type State = NonNullable<NonNullable<ArenaNow>['arena']>
  const isPlaying = ({ phase, you }: State) => phase === 'live' && you.in && you.alive

  /** Puts the player on the floor or on the stands, depending on their part in the round. */
  const follow = (arena: State) => {
    const { you } = arena
    const plays = isPlaying(arena)
    if (plays && you.spawn && arena.round !== round) {
      round = arena.round
      toFloor(you.spawn)
      player.arms?.refill()
      playSound('teleport', { volume: 0.6 })
    }
    player.arms?.refills(!plays)
    if (plays && you.ammo) player.arms?.left(you.ammo)
    const watches = ['live', 'over'].includes(arena.phase) && !(you.in && you.alive)
    if (watches && !isInStands && !player.fights?.down) toStands()
    else if (!watches && isInStands) toFloor(ARENA_ENTRY)
    isShut = plays
    scene.gate(plays)
  }
  const sound = (arena: State, time: number) => {
    const seconds = arena.phase === 'countdown' ? Math.ceil((arena.startsAt - time) / 1000) : -1
    if (seconds !== beeped && LAST_SECONDS.includes(seconds)) playSound('switch', { volume: 0.7 })
    beeped = seconds
    if (arena.phase !== phase && arena.phase === 'over') playSound('secret', { volume: 0.7 })
    phase = arena.phase
  }
  /** Updates the texts on the screen, and data attributes for tests. */
  const tell = (arena: State | null, time: number, ring: RingNow | null, isOutside: boolean) => {
    const { signed = null, me = null } = told ?? {}
    const hud = arenaHud(arena, { now: time, ring, isOutside, handsUp: player.arms?.state.up ?? false, signed, me })
    const text = JSON.stringify(hud)
    if (text !== shown) onHud(hud)
    shown = text
    const { phase: stage = '', round: number = '', alive = 0 } = arena ?? {}
    Object.assign(root.dataset, {
      phase: stage,
      round: number,
      alive,
      gate: isShut ? 'shut' : 'open',
      stands: Number(isInStands),
      outside: Number(isOutside),
    })
  }

  return {
    update(news) {
      told = news
    },
    frame(dt, time) {
      const arena = told?.arena ?? null
      const clock = now() + (arena?.skew ?? 0)
      if (arena) {
        follow(arena)
        sound(arena, clock)
      }
      player.step(dt, time)
      const { x, z, yaw } = player.at
      if (!isInStands && !isGone && outThroughGate(x, z)) {
        isGone = true
        onLeave()
      }
      const isLive = arena?.phase === 'live'
      const ring = arena && (isLive || arena.phase === 'over') ? ringAt(arena.ring, clock - arena.startedAt) : null
      const isOutside = arena !== null && isPlaying(arena) && !!ring && Math.hypot(x - ring.cx, z - ring.cz) > ring.r
      scene.ring(isLive ? ring : null, isLive ? (ring?.next ?? null) : null)
      scene.tick(time, dt)
      if (time - hudAt >= HUD_EVERY_MS) {
        hudAt = time
        tell(arena, clock, ring, isOutside)
      }
      if (map.current && time - mapAt >= MAP_EVERY_MS) {
        mapAt = time
        drawArenaMap(map.current, x, z, yaw, isLive ? ring : null)
      }
    },
    end: scene.dispose,
  }
}
