/*
 * Draws the districts around a city as a square of buttons, with a key to the colours below. For
 * each offset from the city's own district, the grid looks up the matching entry, and the cell
 * works out its colour, sign and label from `holdingOf` and the free plots. Nothing is remembered
 * here: the parent says which district is picked, and hears the height of the one that is pressed.
 */
import { nationColor } from '#games/nations/nation.ts'
import type { NationEntry } from '#games/nations/nations.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import { countNoun } from '../../words.ts'
import { type AroundDistrict, type Holding, holdingOf, REACH } from './around.ts'
import styles from './land.module.css'

/**
 * A district that is only partly the player's (`part`) has no entry of its own here.
 */
const KEY: readonly (readonly [Holding, string])[] = [
  ['free', 'unclaimed'],
  ['yours', 'yours'],
  ['held', "someone's"],
  ['unread', 'not read yet'],
]

/**
 * With a `REACH` of 2, this is -2, -1, 0, 1, 2. It serves for rows and columns alike, and
 * `readAround` asks for the same reach.
 */
const OFFSETS = Array.from({ length: 2 * REACH + 1 }, (_, at) => at - REACH)

interface GridProps {
  districts: readonly AroundDistrict[]
  nations: ReadonlyMap<number, NationEntry>
  picked: number | null
  onPick: (height: number) => void
}

/** A map of the five by five districts around a city, and what its colours mean. */
export const DistrictGrid = ({ districts, nations, picked, onPick }: GridProps) => (
  <>
    <fieldset className={styles.around} aria-label="The districts around this city">
      {OFFSETS.flatMap((dy) =>
        OFFSETS.map((dx) => {
          const district = districts.find((one) => one.dx === dx && one.dy === dy)
          // A district that the answer lacks leaves an empty element, so that those after it keep
          // their places in the square.
          if (!district) return <span key={`${dx} ${dy}`} />
          const { height } = district
          // The map is keyed by the height of the districts whose seats a nation holds, so most
          // lookups may well find nothing; the cell then gets no colour.
          const nation = nations.get(height)?.nation
          return (
            <Cell
              key={height}
              district={district}
              color={nation ? nationColor(nation) : undefined}
              isPicked={height === picked}
              onPick={() => onPick(height)}
            />
          )
        }),
      )}
    </fieldset>
    <p className={styles.key}>
      {KEY.map(([holding, name]) => (
        <span key={holding}>
          <i data-holding={holding} />
          {name}
        </span>
      ))}
      {districts.some(({ underwater }) => underwater) && (
        <span>
          <i data-sea="true" />
          sea
        </span>
      )}
    </p>
  </>
)

interface CellProps {
  district: AroundDistrict
  /** The colour of the nation that holds the district's seat. */
  color: string | undefined
  isPicked: boolean
  onPick: () => void
}

function Cell({ district, color, isPicked, onPick }: CellProps) {
  const { dx, dy, height, free, mine, underwater } = district
  const holding = holdingOf(district)
  const isHere = dx === 0 && dy === 0
  // The city's own district gets the hall whatever its holding. Where the sign is null, the cell
  // shows the number of free plots instead, or an ellipsis if the district is unread.
  const sign = isHere ? 'hall' : { yours: 'city', part: 'city', held: 'lock', free: null, unread: null }[holding]
  const held = mine > 0 ? 'yours' : 'held'
  // Unread comes first, because such a district may list no free plots and would then be called
  // held. Free plots come before ownership: with 3 plots of the player's and 2 free, the label
  // says that 2 are unclaimed.
  const whose =
    holding === 'unread' ? 'not read yet' : free.length > 0 ? countNoun(free.length, 'unclaimed plot') : held
  return (
    <button
      type="button"
      aria-label={`District ${height}${isHere ? ', this city' : ''}: ${whose}`}
      aria-pressed={isPicked}
      data-holding={holding}
      data-here={isHere}
      data-sea={underwater}
      style={color ? ({ '--nation': color } as object) : undefined}
      onClick={onPick}
    >
      <b>{height}</b>
      {sign ? <CityIcon name={sign} size={16} /> : <span>{holding === 'unread' ? '…' : free.length}</span>}
    </button>
  )
}
