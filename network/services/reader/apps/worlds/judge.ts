// What a hit does: who may be hit with what, from where, and how hard.
import { WEAPON_BEHAVIOUR } from '#games/arms/behaviour.ts'
import type { FightHit } from '#games/rooms/world-room.ts'
import { distance, isFighting, type Member } from './members.ts'

/** How much farther away a target may be, because people move on before the news of it arrives. */
const SLACK = 3
const FAR_THROW = 100

/** The harm of one hit, of one pellet, or in the middle of a blast. A flame hits again and again. */
const HARM: Readonly<Record<string, number>> = {
  fists: 8,
  knife: 14,
  dagger: 15,
  sword: 26,
  'spiked-bat': 24,
  axe: 30,
  chainsaw: 6,
  flamethrower: 5,
  pistol: 16,
  shotgun: 9,
  smg: 8,
  rifle: 13,
  sniper: 70,
  minigun: 7,
  crossbow: 45,
  laser: 11,
  spear: 55,
  grenade: 80,
  molotov: 7,
  launcher: 80,
  rpg: 95,
  timebomb: 95,
  proxmine: 80,
  landmine: 70,
  remotemine: 90,
}

/** Why a hit does not count, in words, or its harm. */
export function judge(from: Member, target: Member | undefined, hit: FightHit): string | number {
  const behaviour = WEAPON_BEHAVIOUR[hit.w]
  const harm = HARM[hit.w]
  if (!isFighting(from)) return 'Your hands are down.'
  if (!target || target === from || !isFighting(target)) return 'They are not fighting.'
  if (!behaviour || !harm) return 'That is no weapon.'
  if ('radius' in behaviour && behaviour.radius) {
    const away = distance(hit.at ?? null, target.pose)
    if (away > behaviour.radius + SLACK || distance(hit.at ?? null, from.pose) > FAR_THROW * 2)
      return 'They are too far away.'
    return hit.w === 'molotov' ? harm : Math.max(1, Math.round(harm * (1 - away / (behaviour.radius + SLACK))))
  }
  const reach = 'reach' in behaviour ? behaviour.reach : FAR_THROW
  if (distance(from.pose, target.pose) > reach + SLACK) return 'They are too far away.'
  return behaviour.kind === 'pellets' ? harm * Math.min(8, Math.max(1, hit.n ?? 1)) : harm
}
