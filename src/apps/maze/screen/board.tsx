// The leaderboard, with the player's own results and those of others.
import { counted } from '#common/texts/numbers.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { boardName, formatRunMinutes, type MazeBoardData, type MazeBoardEntry } from '../runs/board.ts'
import { bestWith, type MazeLife, type MazeRun } from '../runs/run.ts'
import styles from './board.module.css'
import panels from './panel.module.css'
import { MazeBadge, Standing } from './standing.tsx'

/**
 * The number of rows that each ranking shows at most. The title of the online list still counts
 * all players there.
 */
const SHOWN = 10

export interface MazeBoardProps {
  /** The results of all players; null until the reader has answered. */
  readonly data: MazeBoardData | null
  /**
   * The player's own results come from `run` and `life`, so they are shown even while `data` is
   * null.
   */
  readonly run: MazeRun
  readonly life: MazeLife
}

/**
 * Builds three lines about the player, then three rankings from `data`. The first and last
 * rankings show the `furthest` value, the middle one shows `best`.
 */
export function MazeBoard({ data, run, life, onClose }: MazeBoardProps & { readonly onClose: () => void }) {
  // `run.shots` holds several counts under separate keys; the board shows their sum, which is 0
  // when there are none.
  const shots = Object.values(run.shots).reduce((all, some) => all + some, 0)
  const lines = [
    `This run: district ${run.furthest}${run.cheated ? ' · a cheat code was used, so it is not ranked' : ''}`,
    `${counted(run.kills, 'kill')} · ${counted(shots, 'shot')} · ${run.damage} health lost · ${formatRunMinutes(run.seconds)}`,
    `Best ever: district ${bestWith(life, run)} · ${counted(life.deaths, 'death')} · ${counted(life.runs, 'run')}`,
  ]
  return (
    <div className={`${panels.over} ${styles.place}`}>
      <section aria-live="polite" aria-label="The board" className={`${panels.panel} ${styles.board}`}>
        <Standing furthest={run.furthest} lines={lines}>
          <IconButton label="Close" onClick={onClose}>
            <Icon name="close" />
          </IconButton>
        </Standing>
        <Ranking title="Furthest now" rows={data?.current} by="furthest" />
        <Ranking title="Best ever" rows={data?.best} by="best" />
        <Ranking title={`In the maze now · ${data?.online.length ?? 0}`} rows={data?.online} by="furthest" />
      </section>
    </div>
  )
}

interface RankingProps {
  readonly title: string
  /**
   * Undefined means that no answer has come yet, and an empty list means that nobody is on it. The
   * two cases give different messages.
   */
  readonly rows: readonly MazeBoardEntry[] | undefined
  /**
   * Chooses the value for the badge and the number in a row. It does not sort anything.
   */
  readonly by: 'furthest' | 'best'
}

/**
 * Takes the rows in the order they arrive and numbers them from 1, so they must already be ranked.
 * Players with equal results still get different numbers.
 */
const Ranking = ({ title, rows, by }: RankingProps) => (
  <section>
    <h3>{title}</h3>
    {rows?.length ? (
      <ol>
        {rows.slice(0, SHOWN).map((row, at) => (
          <li key={row.addr}>
            <span>{at + 1}</span>
            <MazeBadge furthest={row[by]} width={54} height={42} />
            <b>{boardName(row)}</b>
            {row.online && <i role="img" aria-label="in the maze now" title="in the maze now" />}
            <strong>{row[by]}</strong>
            <small>{counted(row.kills, 'kill')}</small>
          </li>
        ))}
      </ol>
    ) : (
      <p>{rows ? 'nobody yet' : 'asking the reader…'}</p>
    )}
  </section>
)
