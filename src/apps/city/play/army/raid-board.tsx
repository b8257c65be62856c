/*
 * Reads the results of raids for stakes and lists up to ten raiders in the order the reader gives
 * them. The reply is checked against `Board`, then raiders without a finished raid are dropped and
 * the rest numbered from 1. A raider goes by the nation's name and flag if there is one, and
 * otherwise by the leader's name and a plain icon. A failed read is shown as an empty board.
 */
import { count, listOf, number, or, orNull, type Read, record, text } from '#common/shape.ts'
import { FlagView } from '#games/nations/flag-view.tsx'
import { NationShape } from '#games/nations/nation.ts'
import { askReader } from '#reader/answer.ts'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import { formatCityCount, formatCityMoney } from '../../words.ts'
import { leaderName } from '../top/use-realm.ts'
import styles from './army.module.css'

const Raider = record({
  addr: or(text, ''),
  number: orNull(number),
  name: orNull(text),
  nation: orNull(NationShape),
  won: or(count, 0),
  lost: or(count, 0),
  took: or(count, 0),
})
const Board = record({ board: or(listOf(Raider), []), checking: or(count, 0) })
/**
 * Has the shape of a real reply, so the code below needs no separate case for failure.
 */
const NOBODY: Read<typeof Board> = { board: [], checking: 0 }

const SHOWN = 10

/** Who won the most raids for stakes. */
export function RaidBoard({ me }: { me: string | null }) {
  // No board counts as empty for `useRead`, because a board without raiders has its own message
  // below.
  const { data } = useRead('board', () => askReader('/api/vivevizu/board', Board).catch(() => NOBODY), {
    isEmpty: () => false,
  })
  if (!data) return <Spinner label="Reading the board of wins…" />
  // Losses count too: a raider with 0 wins and 2 losses stays on the list. Filtering comes before
  // the cut, so idle entries do not use up the ten places.
  const raiders = data.board.filter(({ won, lost }) => won + lost > 0).slice(0, SHOWN)
  return (
    <>
      {data.checking > 0 && (
        <p className="quiet">
          {data.checking === 1 ? 'One raid is' : `${data.checking} raids are`} still being replayed by the reader: a
          raid counts once it checks out.
        </p>
      )}
      {raiders.length === 0 ? (
        <p className="quiet">No raid for stakes has been won yet.</p>
      ) : (
        <ol className={styles.board}>
          {raiders.map(({ addr, nation, won, lost, took, ...who }, at) => (
            <li key={addr} aria-current={addr === me ? 'true' : undefined}>
              <b>{at + 1}</b>
              {nation?.flag ? (
                <FlagView flag={nation.flag} h={14} title={nation.name} />
              ) : (
                <CityIcon name="army" size={14} />
              )}
              <span>
                {nation?.name ?? leaderName({ addr, ...who })}
                <small>
                  {formatCityCount(won)} won · {formatCityCount(lost)} lost · {formatCityMoney(took)} taken
                </small>
              </span>
            </li>
          ))}
        </ol>
      )}
    </>
  )
}
