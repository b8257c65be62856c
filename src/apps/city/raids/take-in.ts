// Writes the raids that a city made, and those against it, into its log. Each battle is fought again first, with the
// cities as they were, to check what was filed.
import { messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import type { BannerText } from '../play/told/event-banner.ts'
import { aside } from '../replay/aside.ts'
import type { CityInPlay } from '../saves/city-in-play.ts'
import { type RaidCity, readCityForRaid } from '../saves/open-city.ts'
import { type ListedRaid, readCityRaids } from '../saves/raids.ts'
import type { CityAction } from '../sim/actions/action.ts'
import { MAX_LOST } from '../sim/actions/troops.ts'
import { armyTotal, cleanArmy, EMPTY_ARMY } from '../sim/army/army.ts'
import type { Army } from '../sim/state.ts'
import { countNoun, formatCityCount, formatCityMoney } from '../words.ts'
import { fileLeftRaids } from './unfiled.ts'

interface RaidedCity {
  city: CityInPlay
  act(action: CityAction): boolean
  tell(banners: readonly BannerText[]): void
}

const quiet = () => {}
const ranOut = ({ result }: ListedRaid): boolean => pick(result, 'ranOut') === true

/** The troops that a side lost, as filed. A number that is too high for a city's log must be false, and is lowered. */
function lostBy(raid: ListedRaid, side: 'raiders' | 'defenders'): Army {
  const { militia, archer, brute } = cleanArmy(pick(raid.lost, side))
  const most = (n: number) => Math.min(n, MAX_LOST)
  return { militia: most(militia), archer: most(archer), brute: most(brute) }
}

const rounds = new WeakMap<CityInPlay, Promise<void>>()

/**
 * Adds a city's raids to its log, one round at a time: if a round is running, this returns that one. Never fails: raids
 * that can't be read wait for the next round.
 */
export function takeInRaids(host: RaidedCity, signal: AbortSignal): Promise<void> {
  const running = rounds.get(host.city)
  if (running) return running
  const round = takeIn(host, signal).finally(() => rounds.delete(host.city))
  rounds.set(host.city, round)
  return round
}

async function takeIn(host: RaidedCity, signal: AbortSignal): Promise<void> {
  const { parcel, sim } = host.city
  await fileLeftRaids(parcel)
  const listed = await readCityRaids(parcel).catch(() => null)
  if (!listed) return
  // The list may also name raids of other cities.
  const by = listed.by.filter(({ attacker }) => attacker === parcel)
  const against = listed.against.filter((raid) => raid.defender === parcel && !ranOut(raid))
  for (const raid of [...by, ...against]) {
    if (signal.aborted) return
    if (sim.raids.includes(raid.ticket)) continue
    try {
      await takeOne(host, raid, signal)
    } catch (error) {
      if (!signal.aborted) console.warn('a raid could not be read yet:', raid.ticket, messageOf(error))
    }
  }
}

async function takeOne({ city, act, tell }: RaidedCity, raid: ListedRaid, signal: AbortSignal): Promise<void> {
  const { parcel, sim } = city
  const fallen = lostBy(raid, 'raiders')
  if (raid.attacker === parcel && ranOut(raid)) {
    const gone = armyTotal(fallen)
    if (act({ k: 'loot', raid: raid.ticket, amount: 0, lost: fallen }))
      tell([
        {
          title: 'A raid ran out of time',
          sub: `It counts as lost, and the ${countNoun(gone, 'troop')} that marched with it ${gone === 1 ? 'is' : 'are'} gone.`,
          icon: 'alert',
        },
      ])
    return
  }

  const defender = await readCityForRaid(raid.defender, quiet, { save: raid.defenderSave, signal })
  const attacker = await readCityForRaid(raid.attacker, quiet, { save: raid.attackerSave, signal })
  const verdict = await aside(signal, 'verifyRaid', raid, defender.sim, attacker.sim.army, attacker.sim.era)
  if (!verdict.ok) console.warn('a raid did not hold:', raid.ticket, verdict.why)
  if (signal.aborted || sim.raids.includes(raid.ticket)) return

  const amount = verdict.ok ? Number(raid.loot) : 0
  if (raid.attacker === parcel) {
    act({ k: 'loot', raid: raid.ticket, amount, lost: fallen })
    return
  }
  const lost = verdict.ok ? lostBy(raid, 'defenders') : { ...EMPTY_ARMY }
  const isIn = act({ k: 'raided', raid: raid.ticket, amount, lost })
  if (isIn && verdict.ok) tell([raidedBanner(raid, attacker, sim.name || `Plot ${parcel}`, amount, armyTotal(lost))])
}

function raidedBanner(
  { result }: ListedRaid,
  { name }: RaidCity,
  here: string,
  took: number,
  fell: number,
): BannerText {
  const fallen = `${formatCityCount(fell)} of your troops fell`
  if (pick(result, 'winner') === 'raider') {
    const sub = `They took ${formatCityMoney(took)} from the treasury${fell ? `, and ${fallen}` : ''}.`
    return { title: `${name} raided ${here}`, sub, icon: 'army' }
  }
  const sub = fell ? `${fallen}.` : 'Not one of your troops fell.'
  return { title: `${here} held off a raid from ${name}`, sub, icon: 'army' }
}
