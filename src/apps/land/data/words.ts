// Describes a place on the map in a few lines, for the tip at the mouse and for a district's card.
import { unixNow } from '#common/clock.ts'
import { counted, cutZeros, groupDigits } from '#common/texts/numbers.ts'
import { cellDistrict, districtCell, sectorStart } from '#games/land/cells.ts'
import { type District, titleCase } from '#games/land/district.ts'
import { capitalDistrict } from '#games/nations/nation.ts'
import type { NationEntry } from '#games/nations/nations.ts'
import { whoLabel } from '#games/trail/who.ts'
import { COLORS } from '../map/colors.ts'
import { type Facts, reachOf } from './facts.ts'
import type { Runner, Skull } from './people.ts'

/**
 * Keys must differ within one list. They begin with the kind of line, because the same player can
 * appear in a district as a runner, a skull and a skier.
 */
export interface MapLine {
  /** The line's key in a list. */
  readonly k: string
  readonly text: string
  /** The colour of the mark before the text. */
  readonly color?: string
}

/**
 * The limit holds for each kind of line separately, so a district can show three nations, three
 * runners, three skulls and three skiers.
 */
const SHOWN = 3

/**
 * The number of satoshis in one BSV.
 */
const BSV = 100_000_000

/** 250000 → "250k sats", 1200000 → "1.2M sats", 150000000 → "1.500 BSV". */
export function formatSatsShort(sats: number): string {
  // The limits are tested from the largest down, so each later line can rely on the amount being
  // smaller. Whole coins get no decimals, others get three: 200,000,000 is "2 BSV", 150,000,000 is
  // "1.500 BSV".
  if (sats >= BSV) return `${(sats / BSV).toFixed(sats % BSV === 0 ? 0 : 3)} BSV`
  if (sats >= 1e6) return `${cutZeros((sats / 1e6).toFixed(1))}M sats`
  // Smaller amounts are written in full: 9,999 stays "9,999 sats", while 10,000 becomes "10k
  // sats".
  if (sats >= 1e4) return `${Math.round(sats / 1e3)}k sats`
  return `${groupDigits(sats)} sats`
}

/** Says how long ago a time in unix seconds was: "just now", "2 min ago", "3 h ago", "2 days ago". */
export function formatAgo(time: number): string {
  // A time ahead of the device's clock counts as zero seconds ago, so it reads "just now".
  const seconds = Math.max(0, unixNow() - time)
  // Each limit is one and a half of the next unit: 90 seconds, 90 minutes, 36 hours. Rounding
  // therefore gives at least 2, and the texts need no singular such as "1 days ago".
  if (seconds < 90) return 'just now'
  if (seconds < 5_400) return `${Math.round(seconds / 60)} min ago`
  if (seconds < 129_600) return `${Math.round(seconds / 3_600)} h ago`
  return `${Math.round(seconds / 86_400)} days ago`
}

const plots = (count: number): string => counted(count, 'plot')

/**
 * Compares with null because 0 is a valid number. Without a number the name tells nations apart,
 * and an empty name is left out along with its brackets.
 */
function nationLabel({ nation, number, name }: NationEntry): string {
  if (number !== null) return `${nation.name} (#${number})`
  return name ? `${nation.name} (${name})` : nation.name
}

const lastWords = (message: string): string => (message ? `: “${message}”` : '')

/**
 * Returns the reader's description of a district. If only the short record was read, returns the biome or the terrain
 * instead.
 */
const natureOf = (district: District | null): string => {
  // Each result brings its own separator, so `districtWords` can append it directly to the
  // district's number.
  if (!district) return ' · not read yet'
  if (!district.lite && district.describe) return ` · ${district.describe}`
  const nature = titleCase(district.biome || district.terrain || '')
  // If neither biome nor terrain is known, this returns the empty string, without a separator.
  return nature && ` · ${nature}`
}

/**
 * The name comes first, whatever the layers are; each layer that is on then adds its lines in a
 * fixed order. A district that hasn't been read still gets these lines, because they come from
 * other parts of the facts. Its number of plots is passed as 0, which `landLines` takes as
 * unknown.
 */
export function districtWords(facts: Facts, height: number): MapLine[] {
  const { layers } = facts
  const district = facts.store.get(height)
  return [
    { k: 'name', text: `District ${groupDigits(height)}${natureOf(district)}` },
    ...(layers.land ? landLines(facts, height, district?.parcels ?? 0) : []),
    ...(layers.world ? nationLines(facts, height) : []),
    ...(layers.skarn ? mazeLines(facts, height) : []),
    ...(layers.ski ? skiLines(facts, height) : []),
  ]
}

function landLines({ founded, sales }: Facts, height: number, parcels: number): MapLine[] {
  // Heights without an entry count as nothing held.
  const held = founded.founded[height] ?? 0
  const mine = founded.mine[height] ?? 0
  const lines: MapLine[] = []
  if (held === 0) {
    const free = parcels > 0 ? `${plots(parcels)} unclaimed` : 'Unclaimed'
    lines.push({ k: 'land', text: free, color: COLORS.free })
  } else {
    // With 3 of 5 plots held and one of them the user's, this gives "3 of 5 plots held, 1 yours".
    // If the total is unknown, it gives "3 plots held, 1 yours".
    const many = parcels > 0 ? `${groupDigits(held)} of ${plots(parcels)}` : plots(held)
    const text = `${many} held${mine > 0 ? `, ${groupDigits(mine)} yours` : ''}`
    lines.push({ k: 'land', text, color: mine > 0 ? COLORS.mine : COLORS.held })
  }
  // The first listing is the cheapest because `LandData` sorts the listings by price before
  // grouping them, and `groupBy` keeps their order. Another source of `sales` must do the same.
  const [cheapest, ...others] = sales.get(height) ?? []
  if (cheapest)
    lines.push({
      k: 'sale',
      color: COLORS.sale,
      text: `${others.length + 1} for sale, from ${formatSatsShort(cheapest.price)}`,
    })
  return lines
}

/**
 * Nations are identified by their index in `realms.nations`. Index 0 is a valid nation, so the
 * holder of the Seat is compared with undefined and not tested for truth.
 */
function nationLines({ realms }: Facts, height: number): MapLine[] {
  const seat = realms.seats.get(height)
  const holdings = realms.lands.get(height) ?? []
  const isListed = holdings.some(({ nation }) => nation === seat)
  // The holder of the Seat may have no entry among the district's holdings. It is then added at
  // the end, with 0 plots, which are never shown because its line speaks of the Seat.
  const shown = seat === undefined || isListed ? holdings : [...holdings, { nation: seat, plots: 0 }]
  return shown.slice(0, SHOWN).flatMap(({ nation, plots: held }) => {
    const entry = realms.nations[nation]
    if (!entry) return []
    // For the holder of the Seat this replaces the number of plots, even if the nation is listed
    // with some.
    const what = nation === seat ? 'holds the Seat' : plots(held)
    const capital = capitalDistrict(entry.nation) === height ? ', its capital' : ''
    return [
      { k: `nation${nation}`, text: `${nationLabel(entry)}: ${what}${capital}`, color: realms.colors[nation] ?? '' },
    ]
  })
}

function mazeLines({ runnersAt, skullsAt }: Facts, height: number): MapLine[] {
  const runners = (runnersAt.get(height) ?? []).slice(0, SHOWN).map((runner) => ({
    k: `run${runner.addr}`,
    text: `${whoLabel(runner)} is here${runner.online ? ' now' : ''}, ${groupDigits(runner.furthest ?? 0)} districts in`,
    color: COLORS.runner,
  }))
  const skulls = (skullsAt.get(height) ?? []).slice(0, SHOWN).map((skull) => ({
    k: `skull${skull.addr}`,
    text: `☠ ${whoLabel(skull)} fell here ${formatAgo(skull.t)}${lastWords(skull.message)}`,
  }))
  return [...runners, ...skulls]
}

/**
 * `skiersAt` is grouped by each skier's best district, so a skier appears only where their record
 * ends.
 */
const skiLines = ({ skiersAt }: Facts, height: number): MapLine[] =>
  (skiersAt.get(height) ?? [])
    .slice(0, SHOWN)
    .map((skier) => ({ k: `ski${skier.addr}`, text: `⛷ ${whoLabel(skier)} skied this far`, color: COLORS.skier }))

/** Describes the square of `size` by `size` districts that contains the one at `height`. */
export function regionWords(facts: Facts, height: number, size: number): MapLine[] {
  const heights = heightsIn(facts, height, size)
  // `taken` counts districts in which at least one plot is held, and `held` counts the plots
  // themselves. Two districts with 2 and 3 plots held add up to 2 taken and 5 held.
  const sum = heights.reduce((all, one) => {
    const held = facts.founded.founded[one] ?? 0
    const mine = facts.founded.mine[one] ?? 0
    return {
      taken: all.taken + (held > 0 ? 1 : 0),
      held: all.held + held,
      mine: all.mine + mine,
      sales: all.sales + (facts.sales.get(one)?.length ?? 0),
    }
  }, NOTHING)
  // The lowest and highest must be searched for, because neighbours on the map don't have
  // consecutive numbers: a square of 9 districts can run from 4 to 39.
  const ends = [Math.min(...heights), Math.max(...heights)].map(groupDigits)
  const { layers } = facts
  return [
    { k: 'name', text: `${counted(heights.length, 'district')}, ${ends.join(' to ')}` },
    ...(layers.land ? regionLandLines(sum, heights.length) : []),
    ...(layers.world ? regionNationLines(facts, heights) : []),
    ...(layers.skarn ? regionMazeLines(facts, heights) : []),
    { k: 'go', text: 'Tap to go closer' },
  ]
}

/**
 * The starting value of the sum in `regionWords`; its type also describes the finished sum.
 */
const NOTHING = { taken: 0, held: 0, mine: 0, sales: 0 }

/** Returns the districts in a square of the map, column by column. Leaves out those that don't exist yet. */
function heightsIn(facts: Facts, height: number, size: number): number[] {
  const { x, y } = districtCell(height)
  // The square is found from its corner, not from the given district, so each district within it
  // yields the same list.
  const left = sectorStart(x, size)
  const top = sectorStart(y, size)
  const reach = reachOf(facts)
  const heights: number[] = []
  for (let dx = 0; dx < size; dx++)
    for (let dy = 0; dy < size; dy++) {
      const one = cellDistrict(left + dx, top + dy)
      // The district at `reach` itself is included. At the edge of the land the list can thus be
      // shorter than `size` times `size`.
      if (one <= reach) heights.push(one)
    }
  return heights
}

/**
 * `count` is the number of existing districts in the square, not of plots. With 9 districts, 2 of
 * them taken and 5 plots held, the text is "2 with land held (5 plots); 7 unclaimed".
 */
function regionLandLines({ taken, held, mine, sales }: typeof NOTHING, count: number): MapLine[] {
  const yours = mine > 0 ? `, ${groupDigits(mine)} yours` : ''
  const land =
    taken > 0
      ? {
          text: `${groupDigits(taken)} with land held (${plots(held)}${yours}); ${groupDigits(count - taken)} unclaimed`,
          color: COLORS.held,
        }
      : { text: 'All of it unclaimed', color: COLORS.free }
  const sale = { k: 'sale', text: `${sales} plot${sales === 1 ? '' : 's'} for sale`, color: COLORS.sale }
  return [{ k: 'land', ...land }, ...(sales > 0 ? [sale] : [])]
}

function regionNationLines({ realms }: Facts, heights: readonly number[]): MapLine[] {
  const held = new Map<number, number>()
  // Adds up each nation's plots over the whole square, so that it gets one line however many
  // districts it has land in.
  for (const height of heights)
    for (const { nation, plots: own } of realms.lands.get(height) ?? []) held.set(nation, (held.get(nation) ?? 0) + own)
  // Sorts before cutting, so the nations with the most plots remain. Equal ones stay in the order
  // in which they were first met.
  return [...held]
    .sort(([, a], [, b]) => b - a)
    .slice(0, SHOWN)
    .flatMap(([nation, own]) => {
      const entry = realms.nations[nation]
      if (!entry) return []
      return [{ k: `n${nation}`, text: `${nationLabel(entry)}: ${plots(own)}`, color: realms.colors[nation] ?? '' }]
    })
}

function regionMazeLines({ runnersAt, skullsAt }: Facts, heights: readonly number[]): MapLine[] {
  const runners: Runner[] = heights.flatMap((height) => runnersAt.get(height) ?? [])
  const skulls: Skull[] = heights.flatMap((height) => skullsAt.get(height) ?? [])
  // Only three names are listed, but the number before them counts all players in the square.
  const names = runners.slice(0, SHOWN).map(whoLabel).join(', ')
  const players = `${runners.length} player${runners.length === 1 ? '' : 's'}: ${names}`
  const message = skulls[0]?.message
  const fallen = `☠ ${skulls.length} fell here${message ? `, last: “${message}”` : ''}`
  // The lines are left out when there is nobody to report, so "0 players" never appears.
  return [
    ...(runners.length > 0 ? [{ k: 'runs', text: players, color: COLORS.runner }] : []),
    ...(skulls.length > 0 ? [{ k: 'dead', text: fallen }] : []),
  ]
}
