// Money from outside: loans, and funds that the player buys.
import { addEvent, isNewCharter, tickYear } from '../city.ts'
import {
  BUY_MAX,
  BUY_MIN,
  FIRST_YEAR_ALLOWANCE,
  LOAN_AMOUNTS,
  LOAN_MONTHS,
  loanTerms,
  MAX_LOANS,
  MIN_ALLOWANCE,
} from '../rules/money.ts'
import type { CityState } from '../state.ts'
import { commaNumber, moneyText } from '../texts.ts'
import type { ActionOf } from './action.ts'
import { freeOfCharge, isHexId, isWhole, type Plan, refuse } from './plan.ts'

export function planLoan(state: CityState, { amount }: ActionOf<'loan'>): Plan {
  if (!LOAN_AMOUNTS.includes(amount)) return refuse(`Loans come in ${LOAN_AMOUNTS.map(moneyText).join(', ')}.`)
  if (state.loans.length >= MAX_LOANS) return refuse(`The bank will not lend on more than ${MAX_LOANS} loans at once.`)
  return freeOfCharge({ k: 'loan', amount }, () => {
    const { rate, pay } = loanTerms(amount, state.era)
    state.loans.push({ amount, rate, pay, left: LOAN_MONTHS, t: state.tick })
    state.funds += amount
    addEvent(state, 'budget', `The city borrows ${moneyText(amount)} at ${rate}%.`)
  })
}

const boughtThisYear = (state: CityState) => (state.allow?.year === tickYear(state) ? state.allow.bought : 0)

/**
 * How many more dollars a city under the new charter may buy this year. In the year after its founding, the limit is
 * fixed. Later, the limit is what taxes brought in last year, but at least `MIN_ALLOWANCE`.
 */
export function fundsAllowance(state: CityState): number {
  const { r, c, i } = state.stats.lastYear.income
  const limit = tickYear(state) === 0 ? FIRST_YEAR_ALLOWANCE : Math.max(MIN_ALLOWANCE, r + c + i)
  return Math.max(0, limit - boughtThisYear(state))
}

/** Adds a payment to the treasury, and each payment only once. Does not check that it was really paid. */
export function planBuy(state: CityState, { amount, txid }: ActionOf<'buy'>): Plan {
  if (!isWhole(amount, BUY_MIN, BUY_MAX))
    return refuse(`Funds come in ${moneyText(BUY_MIN)} to ${moneyText(BUY_MAX)} at a time.`)
  if (!isHexId(txid, 64)) return refuse('That is not a payment.')
  if (state.txids.includes(txid)) return refuse('That payment has been used already.')
  const limit = isNewCharter(state) ? fundsAllowance(state) : Number.POSITIVE_INFINITY
  if (amount > limit)
    return refuse(
      limit >= BUY_MIN
        ? `This year the city can take in $${commaNumber(limit)} more.`
        : 'The city has taken in all it can this year. Next year it can take in as much as its taxes bring in.',
    )
  return freeOfCharge({ k: 'buy', amount, txid }, () => {
    state.funds += amount
    state.txids.push(txid)
    state.stats.bought += amount
    if (isNewCharter(state)) state.allow = { year: tickYear(state), bought: boughtThisYear(state) + amount }
    addEvent(state, 'funds', `Funds added: ${moneyText(amount)}.`)
  })
}
