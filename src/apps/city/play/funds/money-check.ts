// Whether the money of somebody else's city is real: paid in sats, or won in raids that the network knows of.
import { checkFundsPayment } from '../../saves/funds.ts'
import { readCityRaids } from '../../saves/raids.ts'
import type { CityState } from '../../sim/state.ts'
import { joinWithAnd } from '../../sim/texts.ts'
import { countNoun, formatCityMoney } from '../../words.ts'

export interface MoneyCheck {
  ok: boolean
  text: string
}

/** Returns null for a city that never bought or won money. */
export async function checkCityMoney({ parcel, log, stats }: CityState): Promise<MoneyCheck | null> {
  const bought = log.flatMap((action) => (action.k === 'buy' ? action : []))
  const won = log.flatMap((action) => (action.k === 'loot' ? action : []))
  if (bought.length + won.length === 0) return null

  const checks = await Promise.all(bought.map(({ txid }) => checkFundsPayment(parcel, txid)))
  const raids = won.length > 0 ? await readCityRaids(parcel).catch(() => null) : { by: [] }
  // A lost answer is no reason to call a city dishonest.
  if (!raids || checks.some(({ unknown }) => unknown))
    return { ok: false, text: 'Its funds could not be checked just now.' }
  const paid = bought.map(({ amount }, at) => checks[at]?.ok === true && checks[at].sats >= amount)
  const lootOf = new Map(raids.by.map(({ ticket, loot }) => [ticket, Number(loot) || 0]))
  const known = won.filter(({ raid, amount }) => amount <= (lootOf.get(raid) ?? -1))

  const missing = [
    [paid.filter((isPaid) => !isPaid).length, countNoun(bought.length, 'payment')] as const,
    [won.length - known.length, countNoun(won.length, 'raid')] as const,
  ].flatMap(([count, all]) => (count ? `${count} of its ${all}` : []))
  if (missing.length > 0)
    return { ok: false, text: `Unverified funds: ${joinWithAnd(missing)} could not be found on chain.` }

  const loot = known.reduce((sum, { amount }) => sum + amount, 0)
  const parts = [
    ...(bought.length ? [`its ${formatCityMoney(stats.bought)} was paid in sats`] : []),
    ...(loot ? [`${formatCityMoney(loot)} was won in raids`] : []),
  ]
  return parts.length ? { ok: true, text: `Funds verified: ${parts.join(', and ')}, on chain.` } : null
}
