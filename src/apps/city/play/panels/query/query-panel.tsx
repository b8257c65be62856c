// What stands on a tile, what it lacks, and what the place is worth.
import { Button } from '#ui/controls/button.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { CityIcon } from '../../../icons/city-icon.tsx'
import { isNewCharter } from '../../../sim/city.ts'
import { type BuildingReport, queryTile, type TileReport } from '../../../sim/reports/tile.ts'
import { ZONE_LANDFILL } from '../../../sim/rules/zones.ts'
import { ERA_SHORT, formatCityCount } from '../../../words.ts'
import { CITY_DIALOGS } from '../../dialogs.tsx'
import type { CityGame } from '../../game.ts'
import { Meter } from '../../parts/meter.tsx'
import styles from './query.module.css'
import { BUILDING_STATES, type Hint, powerHints, readyIn, tileName, tileNeeds, venueGifts } from './tile-words.ts'

/**
 * Asks for a fresh report on the picked tile at each render and hands parts of it to the small
 * components below. The tile's own needs and meters are drawn here; what holds only for a building
 * is left to `Building` and `Hints`.
 */
export function QueryPanel({ game }: { game: CityGame }) {
  const { sim, controls, open } = game
  const { tile } = controls
  // Without a picked tile the query is skipped and `report` is falsy, so the panel stays empty.
  const report = tile && queryTile(sim, tile.x, tile.y)
  if (!report) return null
  const { building, holding, fill, zone } = report
  // A need whose `met` is null gets no icon and is marked `any`, since it is neither fulfilled nor
  // lacking.
  const needs = tileNeeds(report)
  // The button to walk appears only if a street dialog is registered.
  const { street } = CITY_DIALOGS
  return (
    <>
      <Name report={report} />
      {building && <Building building={building} game={game} />}
      {needs.length > 0 && (
        <p className={styles.needs}>
          {needs.map(({ text, met }) => (
            <span key={text} data-met={met ?? 'any'}>
              {met !== null && <CityIcon name={met ? 'check' : 'alert'} size={18} />}
              {text}
            </span>
          ))}
        </p>
      )}
      {building && <Hints building={building} />}
      {holding && <Held lead="Held back:" text={`${holding}.`} />}
      <div className={styles.meters}>
        {zone === ZONE_LANDFILL && <TileMeter label="Landfill full" value={fill} />}
        <TileMeter label="Land value" value={report.land} isGood />
        <TileMeter label="Pollution" value={report.pollution} />
        <TileMeter label="Crime" value={report.crime} />
        <TileMeter label="Traffic" value={report.traffic} />
      </div>
      <small className="quiet">{placeOf(report)}</small>
      {street && (
        <Button icon={<CityIcon name="walk" size={20} />} onClick={() => open(street(tile), { alone: true })}>
          Walk here
        </Button>
      )}
    </>
  )
}

/**
 * Parts that don't apply become falsy and are filtered out before joining. A building 3 wide and 2
 * high at 4, 7 outside any zone gives "Tile 4, 7 · 3×2"; a tile without a building gives only its
 * coordinates.
 */
const placeOf = ({ x, y, building, zone, zoneName }: TileReport): string =>
  [`Tile ${x}, ${y}`, building && `${building.w}×${building.h}`, building && zone !== 0 && zoneName.toLowerCase()]
    .filter(Boolean)
    .join(' · ')

/**
 * On a tile with a road, `tileName` says "Road" even if the tile is zoned, so the zone is added as
 * a badge there. Without a road the name already is the zone's.
 */
function Name({ report }: { report: TileReport }) {
  const { building, wire, road, zone, zoneName } = report
  if (!building)
    return (
      <p className={styles.name}>
        <b>{tileName(report)}</b>
        {wire && <Badge>power line</Badge>}
        {road && zone !== 0 && <Badge>{zoneName}</Badge>}
      </p>
    )
  // `tone` is undefined for a building that is going up, which leaves its badge plain.
  const [word, tone] = BUILDING_STATES[building.state]
  return (
    <p className={styles.name}>
      <b>{building.name}</b>
      <Badge>{ERA_SHORT[building.era]}</Badge>
      <Badge tone={tone}>{word}</Badge>
    </p>
  )
}

/**
 * Gifts and occupancy never show together: `venueGifts` returns null as soon as `what` is set, and
 * the meter needs `what`. The meter takes percent, so 30 of 40 gives 75; a capacity of 0 gives 0
 * rather than a division by zero.
 */
function Building({ building, game }: { building: BuildingReport; game: CityGame }) {
  const { sim } = game
  const { state, done, what, occ, cap } = building
  // Venues are described only in a city under the new charter. The parks funding is passed along
  // because it scales the number of seats.
  const gifts = isNewCharter(sim) ? venueGifts(building, sim.funding.parks) : null
  return (
    <>
      {gifts && (
        <p className={styles.line}>
          <CityIcon name="leisure" size={20} />
          <span>Gives the city {gifts}.</span>
        </p>
      )}
      {state === 'up' && <p>Ready in about {readyIn(done, sim.tick)}.</p>}
      {what && (
        <div className={styles.room}>
          <span>
            <b>{formatCityCount(occ)}</b> of <b>{formatCityCount(cap)}</b> {what}
          </span>
          <Meter label={`${occ} of ${cap} ${what}`} value={cap ? Math.round((occ * 100) / cap) : 0} />
        </div>
      )}
    </>
  )
}

/**
 * Shows either the pumping line or hints, not both: a pump that runs has power and a road, and
 * then `powerHints` finds nothing to hint at.
 */
function Hints({ building }: { building: BuildingReport }) {
  const { pumping, hints } = powerHints(building)
  return (
    <>
      {pumping && <p>{pumping}</p>}
      {hints.map((hint) => (
        <Held key={hint.text} {...hint} />
      ))}
    </>
  )
}

/**
 * Also used for the reason a zone is held back, so that it looks the same as the hints on power
 * and water.
 */
const Held = ({ lead, text }: Hint) => (
  <p className={styles.held}>
    <CityIcon name="alert" size={20} />
    <span>
      {lead && <b>{lead} </b>}
      {text}
    </span>
  </p>
)

/** `value`: 0 to 255. */
const TileMeter = ({ label, value, isGood }: { label: string; value: number; isGood?: boolean }) => (
  <div>
    <span>{label}</span>
    <Meter label={label} value={Math.round(value / 2.55)} tone={isGood ? 'good' : 'bad'} />
  </div>
)
