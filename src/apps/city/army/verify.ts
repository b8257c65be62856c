// Checks a filed raid by fighting it again, because a stranger's device may file anything.
import { pick } from '#common/json.ts'
import { cleanArmy } from '../sim/army/army.ts'
import { TROOP_KINDS } from '../sim/rules/troops.ts'
import type { Army, CityState } from '../sim/state.ts'
import { BATTLE_MAX_STEPS } from './measures.ts'
import { decodeRaidCommands } from './orders.ts'
import { raidLoot, raidLosses, startRaidBattle } from './raid.ts'

/**
 * A raid as the network lists it. The edge and seed come from the ticket that the network gave for it; the rest is
 * whatever the raider's device filed.
 */
export interface FiledRaid {
  edge?: unknown
  seed?: unknown
  era?: unknown
  army?: unknown
  commands?: unknown
  result?: unknown
  loot?: unknown
  lost?: unknown
}

type RaidVerdict = { ok: true } | { ok: false; why: string }

const no = (why: string): RaidVerdict => ({ ok: false, why })

/**
 * Checks a filed raid, and fights it again. Returns whether everything filed is true and, if not, what isn't. Pass the
 * defending city, and the raider's army and era, as they are in the saves that the raid names.
 */
export function verifyRaid(raid: FiledRaid, defender: CityState, army: unknown, era: unknown): RaidVerdict {
  const standing = cleanArmy(army)
  for (const kind of TROOP_KINDS) {
    const marched = pick(raid.army, kind)
    if (!(typeof marched === 'number' && marched >= 0 && marched <= standing[kind]))
      return no(`it marched with more ${kind} than the raider's city had`)
  }
  if (raid.era !== era) return no("its era is not the raider's")

  const { battle } = startRaidBattle(defender, raid.edge, raid.seed, raid.army, era)
  for (const command of decodeRaidCommands(raid.commands)) battle.command(command)
  const calledOff = pick(raid.result, 'calledOff')
  const isCalledOff = calledOff !== undefined && calledOff !== null
  const end = isCalledOff ? calledOff : BATTLE_MAX_STEPS
  if (!(typeof end === 'number' && end >= 0 && end <= BATTLE_MAX_STEPS))
    return no('it was called off at no time at all')
  while (!battle.result && battle.t < end) battle.step()

  const { winner, hash, ticks } = battle.result ?? { winner: 'defender', hash: battle.hash(), ticks: battle.t }
  const filed = ['winner', 'hash', 'ticks'].map((field) => pick(raid.result, field))
  if (filed[0] !== winner || filed[1] !== hash || filed[2] !== ticks) return no('replayed, it does not end as it says')
  if (raid.loot !== raidLoot(winner, defender.funds)) return no('it takes other than a tenth')
  const lost = raidLosses(battle, cleanArmy(defender.army))
  const isLost = (side: 'raiders' | 'defenders') =>
    TROOP_KINDS.every((kind: keyof Army) => pick(raid.lost, side, kind) === lost[side][kind])
  return isLost('raiders') && isLost('defenders') ? { ok: true } : no("its losses are not the battle's")
}
