// Everything that a player does to a city goes through here.
import type { CityState } from '../state.ts'
import type { CityAction, CityRefusal } from './action.ts'
import { planBuild } from './build.ts'
import { planCharter, planFund, planName, planOrdinance, planTax } from './council.ts'
import { planDoze, planLine, planZone } from './land.ts'
import { type Plan, refuse } from './plan.ts'
import { planBuy, planLoan } from './treasury.ts'
import { planDisband, planRaid, planTrain } from './troops.ts'

function planFor(state: CityState, action: CityAction): Plan {
  // Actions come from screens, but also from stored logs, so `action` may be anything.
  switch (action?.k) {
    case 'zone':
      return planZone(state, action)
    case 'road':
    case 'wire':
      return planLine(state, action)
    case 'doze':
      return planDoze(state, action)
    case 'build':
      return planBuild(state, action)
    case 'tax':
      return planTax(state, action)
    case 'fund':
      return planFund(state, action)
    case 'ord':
      return planOrdinance(state, action)
    case 'loan':
      return planLoan(state, action)
    case 'buy':
      return planBuy(state, action)
    case 'train':
      return planTrain(state, action)
    case 'disband':
      return planDisband(state, action)
    case 'loot':
    case 'raided':
      return planRaid(state, action)
    case 'charter':
      return planCharter(state)
    case 'name':
      return planName(state, action)
    default:
      return refuse('not an action')
  }
}

/** Whether the city would accept the action, and what it would cost. Changes nothing. */
export function checkAction(state: CityState, action: CityAction): CityRefusal {
  const plan = planFor(state, action)
  return plan.ok ? { ok: true, cost: plan.cost } : plan
}

/** Carries out the action and logs it with the city's tick. A refused action changes nothing. */
export function applyAction(state: CityState, action: CityAction): CityRefusal {
  const plan = planFor(state, action)
  if (!plan.ok) return plan
  plan.carryOut()
  state.log.push({ t: state.tick, ...plan.entry })
  return { ok: true, cost: plan.cost }
}
