// What each kind of weapon does when the player uses it. If a use costs a round, `ArmsController` has already taken it.

import { Vector3 } from 'three'
import { isThumbed } from '#common/thumbed.ts'
import { WEAPON_BEHAVIOUR, type WeaponBehaviour } from '../arms/behaviour.ts'
import type { Weapon } from '../arms/weapons.ts'
import type { FightTarget } from '../people/person-view.ts'
import { playSound } from '../sound/effects.ts'
import { chargePath, flatDistance, HIT_RADIUS, inReach, rayHitsTarget } from './aim.ts'
import { type Battle, pointOf } from './battle.ts'
import type { Flying, OwnCharges } from './charges/own-charges.ts'
import type { Spot } from './world.ts'

const PELLETS = 8
const LAY_REACH = 5
const THROW_SECONDS = 4
/** How near a miss has to be to count as a hit, for each unit of distance. A finger aims less exactly than a mouse. */
const SLACK = { mouse: 0.012, finger: 0.022 }

type Kind = WeaponBehaviour['kind']
type Of<K extends Kind> = Extract<WeaponBehaviour, { kind: K }>
type Use<K extends Kind> = (weapon: string, behaviour: Of<K>, battle: Battle, charges: OwnCharges) => void

const slack = (): number => (isThumbed() ? SLACK.finger : SLACK.mouse)

/** Uses a weapon. While the player can't fight, only guns work: they hit nobody, but most of them leave holes. */
export function wield({ id }: Weapon, battle: Battle, charges: OwnCharges): void {
  const behaviour = WEAPON_BEHAVIOUR[id]
  if (!behaviour || (!battle.on && behaviour.kind !== 'shot' && behaviour.kind !== 'pellets')) return
  const use = USES[behaviour.kind] as Use<Kind>
  use(id, behaviour, battle, charges)
}

const blow: Use<'melee'> = (w, { reach, targets, sound }, battle) => {
  const touched = inReach(battle.world.me(), battle.fighters(), reach, targets)
  for (const target of touched) battle.strike(target, { w }, 160)
  if (touched.length > 0) playSound(sound, { volume: 0.8 })
  battle.outbox.fx({ k: 'swing', w })
}

const shoot: Use<'shot' | 'pellets'> = (w, { kind, reach, spread }, battle) => {
  const { from, dir, muzzle } = battle.sight()
  const targets = battle.on ? battle.fighters() : []
  const forgiven = slack()
  const hits = new Map<FightTarget, number>()
  let end: Vector3 | undefined
  for (let ray = 0; ray < (kind === 'pellets' ? PELLETS : 1); ray++) {
    const way = strayed(dir, spread)
    const surface = battle.world.surface(from, way, reach)
    const most = Math.min(reach, surface?.t ?? Number.POSITIVE_INFINITY)
    const [target, away] = nearestHit(from, way, targets, most, forgiven)
    end ??= way.clone().multiplyScalar(away).add(from)
    if (target) hits.set(target, (hits.get(target) ?? 0) + 1)
    else if (surface && w !== 'crossbow') battle.holes.shot(from, way, surface, ray === 0 || Math.random() < 0.35)
  }
  for (const [target, n] of hits) battle.strike(target, kind === 'pellets' ? { w, n } : { w }, 160)
  if (hits.size > 0) playSound('hit', { volume: 0.55 })
  if (!end) return
  battle.effects.tracer(muzzle, end, w === 'laser')
  if (battle.on) battle.outbox.fx({ k: 'shot', w, f: pointOf(muzzle), t: pointOf(end) })
}

function strayed(dir: Vector3, spread: number): Vector3 {
  if (spread <= 0) return dir.clone()
  const off = () => (2 * Math.random() - 1) * spread
  return new Vector3(dir.x + off(), dir.y + off(), dir.z + off()).normalize()
}

/**
 * Returns the first person that a ray hits and how far away they are. If it hits nobody, returns null and the ray's
 * length.
 */
function nearestHit(from: Spot, way: Spot, targets: readonly FightTarget[], most: number, forgiven: number) {
  let nearest: FightTarget | null = null
  let away = most
  for (const target of targets) {
    const d = rayHitsTarget(from, way, target, away, forgiven)
    if (d === null) continue
    nearest = target
    away = d
  }
  return [nearest, away] as const
}

const burn: Use<'cone'> = (w, { reach, spread }, battle) => {
  const { from, dir, muzzle } = battle.sight()
  battle.effects.flame(muzzle, dir)
  for (const target of battle.fighters()) {
    const way = new Vector3(target.x, target.y + 1, target.z).sub(from)
    const away = way.length()
    if (away > reach + HIT_RADIUS || (away > 1.2 && way.angleTo(dir) > spread)) continue
    if (battle.world.blocked(from, way.normalize(), away) < away - 0.3) continue
    battle.strike(target, { w }, 120)
  }
  battle.outbox.fx({ k: 'flame', f: pointOf(muzzle), d: pointOf(dir) })
}

const hurl: Use<'thrown' | 'launched'> = (w, behaviour: Flying, battle, charges) => {
  const { dir, muzzle } = battle.sight()
  const { up, speed, fall } = behaviour
  if (up > 0) dir.setY(dir.y + up).normalize()
  const seconds = behaviour.kind === 'launched' ? behaviour.reach / speed : THROW_SECONDS
  const { world } = battle
  const path = chargePath(pointsOf(muzzle), dir.multiplyScalar(speed), fall, seconds, (from, way, max) =>
    world.blocked(from, way, max),
  )
  charges.throw(w, behaviour, path)
  const s = Math.max(0.05, (path.length - 1) / 60)
  battle.outbox.fx({ k: 'throw', w, f: pointOf(muzzle), t: pointOf(path.at(-1) ?? muzzle), s })
}

const pointsOf = ({ x, y, z }: Vector3): Spot => ({ x, y, z })

const lay: Use<'laid'> = (w, behaviour, battle, charges) => {
  if (behaviour.remote && charges.laidOf(w) > 0) {
    charges.setOff(w)
    return
  }
  charges.lay(w, behaviour, placeToLay(behaviour, battle))
  playSound('switch', { volume: 0.6 })
}

/**
 * Returns where to lay a charge: on the floor that the player looks at, if it is within reach, or else in front of them
 * or at their feet. Never behind a wall.
 */
function placeToLay({ at }: Of<'laid'>, battle: Battle): Spot {
  const { world } = battle
  const me = world.me()
  const place = floorInSight(battle, me) ?? {
    x: me.x - (at === 'ahead' ? 1.2 * Math.sin(me.yaw) : 0),
    y: me.y,
    z: me.z - (at === 'ahead' ? 1.2 * Math.cos(me.yaw) : 0),
  }
  const away = flatDistance(place, me)
  if (away <= 0.1) return place
  const way = { x: (place.x - me.x) / away, y: 0, z: (place.z - me.z) / away }
  const free = world.blocked({ x: me.x, y: me.y + 0.3, z: me.z }, way, away)
  if (free >= away) return place
  const back = Math.max(0, free - 0.3)
  return { x: me.x + way.x * back, y: me.y, z: me.z + way.z * back }
}

function floorInSight(battle: Battle, me: Spot): Spot | null {
  const { from, dir } = battle.sight()
  const surface = battle.world.surface(from, dir, LAY_REACH + 4)
  if (!surface || surface.n.y <= 0.7) return null
  const { x, y, z } = dir.multiplyScalar(surface.t).add(from)
  return flatDistance({ x, z }, me) <= LAY_REACH && Math.abs(y - me.y) < 2.5 ? { x, y: y + 0.01, z } : null
}

const USES: { readonly [K in Kind]: Use<K> } = {
  melee: blow,
  shot: shoot as Use<'shot'>,
  pellets: shoot as Use<'pellets'>,
  cone: burn,
  thrown: hurl as Use<'thrown'>,
  launched: hurl as Use<'launched'>,
  laid: lay,
}
