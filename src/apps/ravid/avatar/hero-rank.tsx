import { groupDigits } from '#common/texts/numbers.ts'
import { weaponById } from '#games/arms/weapons.ts'
import { RankBadge } from '#games/leaders/rank-badge.tsx'
import type { WorldRank } from '#games/rooms/events.ts'
import { rankProgress, rankText } from '#games/rooms/ranks.ts'
import { ProgressBar } from '#ui/spinner.tsx'
import styles from './avatar.module.css'

/** Names a weapon in the middle of a sentence: "the pistol", "the SMG". */
function weaponWords(id: string): string {
  const { name } = weaponById(id)
  return `the ${/^[A-Z]{2,}$/.test(name) ? name : name.toLowerCase()}`
}

/** Shows a player's rank, their progress to the next one, and which weapon they will get next. */
export function HeroRank({ rank }: { rank: WorldRank }) {
  const { name, pips, badge, xp, next, nextOpen } = rank
  return (
    <>
      <div className={styles.rank}>
        <RankBadge badge={badge} title={rankText(rank)} width={72} height={48} />
        <div>
          <p>
            <b>{name}</b> <small>{pips} of 4 pips</small>
          </p>
          <ProgressBar label="Toward the next rank" value={Math.round(100 * rankProgress(rank))} />
          <small>
            {next === null
              ? `${groupDigits(xp)} experience: the last rank`
              : `${groupDigits(xp)} of ${groupDigits(next)} experience for the next`}
          </small>
        </div>
      </div>
      <p className="quiet">
        {nextOpen
          ? `Next to open: ${weaponWords(nextOpen.weapon)}, at ${rankText(nextOpen.rank)}`
          : 'Every weapon is yours'}
      </p>
    </>
  )
}
