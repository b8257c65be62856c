// What the council decides: taxes, funding, ordinances, the charter and the city's name.
import { addEvent, isNewCharter, tickYear } from '../city.ts'
import { eraInSentence } from '../rules/calendar.ts'
import { NEW_CHARTER_RULES } from '../rules/charters.ts'
import { DEPARTMENTS, MAX_FUNDING, MAX_TAX } from '../rules/money.ts'
import { ORDINANCE_BY_ID, ORDINANCES } from '../rules/ordinances.ts'
import type { CityState } from '../state.ts'
import type { ActionOf } from './action.ts'
import { NEEDS_NEW_CHARTER } from './build.ts'
import { freeOfCharge, isWhole, type Plan, refuse } from './plan.ts'

const NO_CHANGE = 'No change.'
/**
 * Counted after trimming, while the limit below counts the text with its spaces.
 */
const LONGEST_NAME = 40
/** The longest name that a saved log may hold, including the spaces around it. */
export const LONGEST_TYPED_NAME = 64

/**
 * All three rates are set together, so one bad rate refuses the whole change. It goes through
 * freeOfCharge rather than paidFor, which lets a city in debt still raise its taxes.
 */
export function planTax(state: CityState, { r, c, i }: ActionOf<'tax'>): Plan {
  if (![r, c, i].every((rate) => isWhole(rate, 0, MAX_TAX))) return refuse(`Taxes run from 0% to ${MAX_TAX}%.`)
  const [oldR, oldC, oldI] = state.tax
  if (r === oldR && c === oldC && i === oldI) return refuse(NO_CHANGE)
  return freeOfCharge({ k: 'tax', r, c, i }, () => {
    state.tax = [r, c, i]
  })
}

export function planFund(state: CityState, { dept, pct }: ActionOf<'fund'>): Plan {
  // Checked first, because the name is then used as a key into the funding table.
  if (!DEPARTMENTS.includes(dept)) return refuse('There is no such department.')
  if (!isWhole(pct, 0, MAX_FUNDING)) return refuse(`Funding runs from 0% to ${MAX_FUNDING}%.`)
  if (state.funding[dept] === pct) return refuse(NO_CHANGE)
  return freeOfCharge({ k: 'fund', dept, pct }, () => {
    state.funding[dept] = pct
  })
}

export function planOrdinance(state: CityState, { id, on }: ActionOf<'ord'>): Plan {
  const ordinance = ORDINANCE_BY_ID.get(id)
  if (!ordinance) return refuse('There is no such ordinance.')
  // The action may come from a stored log, where a text such as "false" would otherwise count as
  // on.
  if (typeof on !== 'boolean') return refuse('On or off?')
  const inEffect = state.ordinances.includes(id)
  if (on && inEffect) return refuse('It is in effect already.')
  if (!on && !inEffect) return refuse('It is not in effect.')
  // Era and charter matter only for switching on, so an ordinance in effect can be ended whatever
  // they are.
  if (on && state.era < ordinance.era) return refuse(`Not until ${eraInSentence(ordinance.era)}.`)
  if (on && ordinance.charter && !isNewCharter(state)) return refuse(NEEDS_NEW_CHARTER)
  return freeOfCharge({ k: 'ord', id, on }, () => {
    const wanted = (one: string) => (one === id ? on : state.ordinances.includes(one))
    // The list is rebuilt in the order of ORDINANCES, not the order of decisions. With a, b and c
    // in the rules and c in effect, adding a gives a, c, so the same set of ordinances gives the
    // same list.
    state.ordinances = ORDINANCES.map((one) => one.id).filter(wanted)
  })
}

export function planCharter(state: CityState): Plan {
  // Without this, a second charter would set the mood and the year's purchases back to zero.
  if (isNewCharter(state)) return refuse('The city has its new charter already.')
  return freeOfCharge({ k: 'charter' }, () => {
    state.rules = NEW_CHARTER_RULES
    state.mood = { bore: 0, unrest: 0, shock: 0 }
    // The count starts at zero, so funds bought under the first charter don't use up this year's
    // allowance.
    state.allow = { year: tickYear(state), bought: 0 }
    state.weather = null
    addEvent(
      state,
      'charter',
      'The city takes its new charter: people want things to do now, the money it takes in is limited by what it earns, and the weather can turn.',
    )
  })
}

/**
 * Covers everything below the space, such as tabs and line breaks, and the delete character.
 */
const isControl = (character: string) => character < ' ' || character === '\u007f'

export function planName(state: CityState, { name: typed }: ActionOf<'name'>): Plan {
  // Anything but a text becomes an empty name, which fails the length check before the length of
  // the typed value is read.
  const name = typeof typed === 'string' ? typed.trim() : ''
  // The log keeps the spaces around the name, too. If the whole is too long, the log could never be read back.
  const fits = name.length >= 1 && name.length <= LONGEST_NAME && typed.length <= LONGEST_TYPED_NAME
  if (!fits || Array.from(name).some(isControl)) return refuse(`A name is 1 to ${LONGEST_NAME} characters.`)
  // The trimmed name is compared, so adding spaces around the present name is no change.
  if (name === state.name) return refuse(NO_CHANGE)
  return freeOfCharge({ k: 'name', name: typed }, () => {
    state.name = name
  })
}
