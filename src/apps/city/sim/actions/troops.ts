// Trains troops, sends them home, and adds the outcome of raids.
import { baseGoesUp, readyBases, troopsOverRoom } from '../army/army.ts'
import { addEvent } from '../city.ts'
import { CIVIC_BY_KIND } from '../rules/civic.ts'
import {
  MAX_RAID_AMOUNT,
  MAX_TRAIN_BATCH,
  TRAIN_TICKS,
  TROOP_KINDS,
  troopPhrase,
  troopTrainCost,
} from '../rules/troops.ts'
import type { CityState } from '../state.ts'
import { moneyText, pluralS, withArticle } from '../texts.ts'
import type { ActionOf } from './action.ts'
import { freeOfCharge, isHexId, isWhole, type Plan, paidFor, refuse } from './plan.ts'

const NO_SUCH_TROOP = 'There is no such troop.'
/** The most troops of one kind that a city can lose in a raid. */
export const MAX_LOST = 10_000

export function planTrain(state: CityState, { unit, n }: ActionOf<'train'>): Plan {
  if (!TROOP_KINDS.includes(unit)) return refuse(NO_SUCH_TROOP)
  if (!isWhole(n, 1, MAX_TRAIN_BATCH)) return refuse(`Troops train 1 to ${MAX_TRAIN_BATCH} at a time.`)
  if (readyBases(state) === 0) {
    const base = CIVIC_BY_KIND.get('base')?.name(state.era).toLowerCase() ?? ''
    return refuse(baseGoesUp(state) ? `The ${base} is still going up.` : `Build ${withArticle(base)} first.`)
  }
  const room = -troopsOverRoom(state)
  if (n > room)
    return refuse(
      room > 0 ? `Room for ${room} more: build another base for more.` : 'The bases are full: build another for more.',
    )
  return paidFor(state, n * troopTrainCost(unit, state.era), { k: 'train', unit, n }, () => {
    state.drill.push({ kind: unit, n, done: state.tick + TRAIN_TICKS })
    addEvent(state, 'army', `${troopPhrase(unit, state.era, n, 'begin', 'begins')} training.`)
  })
}

export function planDisband(state: CityState, { unit, n }: ActionOf<'disband'>): Plan {
  if (!TROOP_KINDS.includes(unit)) return refuse(NO_SUCH_TROOP)
  if (!isWhole(n, 1, Number.POSITIVE_INFINITY)) return refuse('How many?')
  const standing = state.army[unit]
  if (n > standing) return refuse(`There ${standing === 1 ? 'is' : 'are'} only ${standing}.`)
  return freeOfCharge({ k: 'disband', unit, n }, () => {
    state.army[unit] -= n
    addEvent(state, 'army', `${troopPhrase(unit, state.era, n, 'go', 'goes')} home.`)
  })
}

/**
 * Adds the outcome of a raid that the city made (`loot`) or that was made on it (`raided`). Each raid counts only once.
 */
export function planRaid(state: CityState, action: ActionOf<'loot'> | ActionOf<'raided'>): Plan {
  const { k, raid, amount, lost } = action
  if (!isHexId(raid, 32)) return refuse('That is not a raid.')
  if (state.raids.includes(raid)) return refuse('That raid is in the city already.')
  if (!isWhole(amount, 0, MAX_RAID_AMOUNT)) return refuse('That is not an amount a raid takes.')
  if (typeof lost !== 'object' || !lost || !TROOP_KINDS.every((kind) => isWhole(lost[kind], 0, MAX_LOST)))
    return refuse('How many fell?')
  const { militia, archer, brute } = lost
  return freeOfCharge({ k, raid, amount, lost: { militia, archer, brute } }, () => {
    let fallen = 0
    for (const kind of TROOP_KINDS) {
      const gone = Math.min(lost[kind], state.army[kind])
      state.army[kind] -= gone
      fallen += gone
    }
    if (k === 'loot') bringHome(state, amount, fallen)
    else payRaiders(state, amount, fallen)
    state.raids.push(raid)
  })
}

function bringHome(state: CityState, amount: number, fallen: number): void {
  state.funds += amount
  const loss = fallen ? `, and ${fallen} troop${pluralS(fallen)} fell` : ''
  addEvent(state, 'raid', `The raid came home with ${amount ? moneyText(amount) : 'nothing'}${loss}.`)
}

function payRaiders(state: CityState, amount: number, fallen: number): void {
  const taken = Math.min(amount, Math.max(0, state.funds))
  state.funds -= taken
  const loss = fallen ? `${taken ? ', and' : ';'} ${fallen} of the city's troops fell` : ''
  const what = taken ? `Raiders took ${moneyText(taken)}` : 'A raid took nothing'
  addEvent(state, 'raided', `${what} from the treasury${loss}.`)
}
