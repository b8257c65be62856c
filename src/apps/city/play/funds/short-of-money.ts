// What to offer a city that can't pay for something.
import { FUNDS_LIMITS } from '../../saves/funds.ts'
import { fundsAllowance } from '../../sim/actions/treasury.ts'
import { isNewCharter } from '../../sim/city.ts'
import type { CityState } from '../../sim/state.ts'
import { formatCityCount, formatCityMoney } from '../../words.ts'
import { DEFAULT_FUND } from '../founding/fund-choices.tsx'
import type { Toast, ToastAction } from '../told/toast-list.ts'

const { min, choices } = FUNDS_LIMITS
const MOST = choices[choices.length - 1] ?? DEFAULT_FUND
const THOUSAND = 1_000

const wholeThousands = (dollars: number) => Math.floor(dollars / THOUSAND) * THOUSAND

/** Dollars that the city may still take in this year; null when nothing limits it. */
export const fundsLeft = (sim: CityState): number | null => (isNewCharter(sim) ? fundsAllowance(sim) : null)

/**
 * The smallest choice that covers what is missing, but at least `DEFAULT_FUND`. If none covers it, returns the largest.
 */
const choiceFor = (missing: number): number =>
  choices.find((choice) => choice >= Math.max(missing, DEFAULT_FUND)) ?? MOST

/** The amounts to offer if the city may take in `left` more dollars: [5000, 12000] for 12,345. */
export function fundChoices(left: number | null): number[] {
  if (left === null) return [...choices]
  const rest = wholeThousands(left)
  const open = choices.filter((choice) => choice <= left)
  const hasRest = rest >= min && rest < MOST && !open.some((choice) => choice === rest)
  return hasRest ? [...open, rest].sort((a, b) => a - b) : open
}

/** What to say when something costs too much. `add` puts money in; it is null while a payment is already under way. */
export function shortOfMoney(
  sim: CityState,
  cost: number,
  add: ((dollars: number) => Promise<void>) | null,
): [text: string, kind: Toast['kind'], act?: ToastAction] {
  const left = fundsLeft(sim)
  const missing = cost - sim.funds
  const offer = Math.min(choiceFor(missing), left === null ? Number.POSITIVE_INFINITY : wholeThousands(left))
  const text = `Not enough money: that costs ${formatCityMoney(cost)}.`
  if (offer < min)
    return [`${text} The city has taken in all the money it can this year; in January it can take in more.`, 'no']
  if (!add) return [text, 'no']
  const sats = `${formatCityCount(offer)} sats`
  const lacks = `The city lacks ${formatCityMoney(missing)}`
  return [
    left !== null && offer < missing
      ? `${text} ${lacks}, and can take in only ${formatCityMoney(left)} more this year.`
      : text,
    'no',
    {
      label: `Add ${formatCityMoney(offer)} (${sats})`,
      busy: `Paying ${sats}…`,
      failed: 'Funds not added',
      icon: 'plus',
      run: () => add(offer),
    },
  ]
}
