// The play chips of an identity, in tenths of a dollar, and how many dollars in chips it has bought with real money.
import { Failure } from '#common/errors.ts'
import { CHIP_UNITS_PER_DOLLAR, formatChipUnits } from '../rules/money.ts'
import { keyOf, readKept, together, writeKept } from './kept.ts'

const ATM_HANDOUT_UNITS = 1000 * CHIP_UNITS_PER_DOLLAR
/** Players who hold this much or more get no free chips. */
const ATM_BELOW_UNITS = 25 * CHIP_UNITS_PER_DOLLAR

const positive = (text: string | null): number => {
  const value = Number(text ?? 0)
  return Number.isFinite(value) && value > 0 ? value : 0
}

/** In tenths of a dollar. */
export const chipsOf = (identity: string): number => Math.floor(positive(readKept(keyOf('chips', identity))))

/** Whether this device has ever kept chips of the identity. */
export const hasChipsEntry = (identity: string): boolean => readKept(keyOf('chips', identity)) !== null

/** Returns the units held from now on. */
export function setChips(identity: string, units: number): number {
  const held = Math.max(0, Math.floor(units))
  writeKept(keyOf('chips', identity), String(held))
  return held
}

/** Returns the units left. If there are too few, throws with a sentence for the player. */
export function spendChips(identity: string, units: number): number {
  const held = chipsOf(identity)
  const spent = Math.round(units)
  if (!(spent > 0)) return held
  if (spent > held) {
    throw new Failure('invalid', `You have ${formatChipUnits(held)} in chips; that needs ${formatChipUnits(spent)}.`)
  }
  return setChips(identity, held - spent)
}

/** Returns the units held afterwards. */
export function addChips(identity: string, units: number): number {
  const more = Math.round(units)
  return more > 0 ? setChips(identity, chipsOf(identity) + more) : chipsOf(identity)
}

/** Why the player gets no free chips now; null if they do. */
export function noHandout(identity: string): string | null {
  const held = chipsOf(identity)
  if (held < ATM_BELOW_UNITS) return null
  const least = formatChipUnits(ATM_BELOW_UNITS)
  const has = formatChipUnits(held)
  return `The ATM hands out play chips when you are under ${least}. You have ${has}.`
}

/**
 * Gives free chips to a player who has almost none. `given` is in tenths of a dollar. If it is 0, `why` tells the
 * player the reason.
 */
export function atmHandout(identity: string): { given: number; why?: string } {
  const why = noHandout(identity)
  if (why) return { given: 0, why }
  addChips(identity, ATM_HANDOUT_UNITS)
  return { given: ATM_HANDOUT_UNITS }
}

/** How many dollars in chips the identity has bought so far. Playing does not change this number. */
export const boughtOf = (identity: string): number => positive(readKept(keyOf('bought', identity)))

function setBought(identity: string, dollars: number): void {
  writeKept(keyOf('bought', identity), String(Math.max(0, dollars)))
}

/** Returns the new total. */
export const addBought = (identity: string, dollars: number): number =>
  together(() => {
    setBought(identity, boughtOf(identity) + Math.max(0, dollars))
    return boughtOf(identity)
  })
