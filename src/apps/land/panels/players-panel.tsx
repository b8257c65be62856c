// Lists the players of the maze, where they died, and the skiers.
import type { ReactNode } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { whoLabel } from '#games/trail/who.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Empty } from '#ui/empty.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { LandSheet } from '../card/land-sheet.tsx'
import { byStanding, type Runner, type Skull } from '../data/people.ts'
import { formatAgo } from '../data/words.ts'
import { useFacts } from '../use-land.ts'
import styles from './panels.module.css'

/**
 * Applies to the fallen and to the skiers separately. The list of players is not cut.
 */
const SHOWN = 100

interface PlayersPanelProps {
  readonly onClose: () => void
  readonly onShow: (height: number) => void
}

/**
 * The defaults cover runners whose record lacks these values. A runner who is offline in district
 * 12, with furthest 40 and no kills, gives "district 12 · furthest 40": the furthest part stays
 * even at 0, while the kills part is left out.
 */
const runnerLine = ({ online, district, furthest = 0, kills = 0 }: Runner): string =>
  [
    online && 'online now',
    `district ${groupDigits(district)}`,
    `furthest ${groupDigits(furthest)}`,
    kills > 0 && `${groupDigits(kills)} kills`,
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * The message is optional; without one, the line ends after the district.
 */
const skullLine = ({ t, district, message }: Skull): string =>
  `${formatAgo(t)}, district ${groupDigits(district)}${message ? ` · “${message}”` : ''}`

export function PlayersPanel({ onClose, onShow }: PlayersPanelProps) {
  // This `furthest` is a single number for the whole maze, used in the sheet's note and hidden
  // there while it is 0. Each runner has a separate one for their own line.
  const { runners, furthest, skulls, skiers } = useFacts()
  const online = runners.filter((runner) => runner.online).length
  // Builds the same row for players, fallen and skiers, so a change here shows in all three lists.
  // It is a plain function and not a component, which is why the key is an argument. The key has
  // to be unique within its list: the fallen use the address together with the time, the others
  // the address alone. `district` is where Show moves the map, which for skiers is their best
  // district.
  const row = (key: string, sign: ReactNode, who: string, line: string, district: number) => (
    <Row
      key={key}
      picture={<i className={styles.sign}>{sign}</i>}
      title={who}
      line={line}
      side={
        <Pill aria-label={`Show ${who} on the map`} onClick={() => onShow(district)}>
          Show
        </Pill>
      }
    />
  )
  // Sorts a copy, because sort works in place and would reorder the shared facts. The latest come
  // first, so the cut drops the oldest.
  const fallen = [...skulls].sort((a, b) => b.t - a.t).slice(0, SHOWN)
  return (
    <LandSheet
      title="Infinity Skarn"
      note={`${groupDigits(online)} online${furthest > 0 ? ` · furthest ${groupDigits(furthest)}` : ''}`}
      onClose={onClose}
    >
      {runners.length === 0 && <Empty text="Nobody is in the maze right now." />}
      <Rows label="Players">
        {byStanding(runners).map((runner) =>
          row(runner.addr, <b data-online={runner.online} />, whoLabel(runner), runnerLine(runner), runner.district),
        )}
      </Rows>
      {fallen.length > 0 && (
        <>
          <h4>Where each last fell</h4>
          <Rows>
            {fallen.map((skull) =>
              row(`${skull.addr}${skull.t}`, '☠', whoLabel(skull), skullLine(skull), skull.district),
            )}
          </Rows>
        </>
      )}
      {skiers.length > 0 && (
        <>
          <h4>Velmora Downhill: how far each has skied</h4>
          <Rows>
            {skiers
              .slice(0, SHOWN)
              .map((skier) =>
                row(
                  skier.addr,
                  '⛷',
                  whoLabel(skier),
                  `${skier.online ? 'on the slope now · ' : ''}district ${groupDigits(skier.best)}`,
                  skier.best,
                ),
              )}
          </Rows>
        </>
      )}
    </LandSheet>
  )
}
