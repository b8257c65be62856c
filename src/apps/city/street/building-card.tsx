/*
 * Shows a small card about one building: its name, a line on its use or its people, and a note if
 * it stands empty.
 */
import { groupDigits } from '#common/texts/numbers.ts'
import { CityIcon } from '../icons/city-icon.tsx'
import { buildingName } from '../sim/buildings.ts'
import type { Era } from '../sim/rules/calendar.ts'
import { CIVIC_BY_KIND } from '../sim/rules/civic.ts'
import { RESIDENTIAL, zoneClass } from '../sim/rules/zones.ts'
import type { CityBuilding } from '../sim/state.ts'
import styles from './street.module.css'

/** "120 of 1,400 living here", or what a public building is for. Empty for the town hall. */
function lineOf({ z, kind, occ, cap }: Pick<CityBuilding, 'z' | 'kind' | 'occ' | 'cap'>): string {
  // Buildings that didn't grow on a zoned tile have 0 here, and a kind without an entry gives an
  // empty line.
  if (!z) return CIVIC_BY_KIND.get(kind)?.about ?? ''
  const what = zoneClass(z) === RESIDENTIAL ? 'living' : 'working'
  // Without room for anyone there is no count to show, so "0 of 0" never appears.
  return cap ? `${groupDigits(occ)} of ${groupDigits(cap)} ${what} here` : ''
}

interface BuildingCardProps {
  readonly building: CityBuilding
  readonly era: Era
  readonly onClose: () => void
}

/**
 * An output element is a live region, so screen readers can announce the card's changes.
 */
export const BuildingCard = ({ building, era, onClose }: BuildingCardProps) => (
  <output className={styles.card}>
    <b>{buildingName(building, era)}</b>
    <span>{lineOf(building)}</span>
    {building.state === 'empty' && <span>Standing empty</span>}
    <button type="button" aria-label="Dismiss" onClick={onClose}>
      <CityIcon name="close" size={14} />
    </button>
  </output>
)
