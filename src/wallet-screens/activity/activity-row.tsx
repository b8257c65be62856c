import { activityWhen } from '#common/texts/ages.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import { Sign } from '#ui/lists/sign.tsx'
import { Face } from '#ui/people/face.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import styles from './activity.module.css'
import { activityAmount, activitySign, activityWords, partnerOf } from './line-texts.ts'

interface ActivityRowProps {
  line: ActivityEntry
  usdPerBsv: number | undefined
  isPart?: boolean
  /** For a group of similar entries that a press unfolds: whether it is unfolded now. */
  unfolded?: boolean
  onPress: () => void
}

/** One line of the history: the person or what happened, and the amount. */
export function ActivityRow({ line, usdPerBsv, isPart, unfolded, onPress }: ActivityRowProps) {
  const partner = partnerOf(line)
  const person = usePerson(partner)
  const { title, about } = activityWords(line, person?.name)
  const amount = activityAmount(line, usdPerBsv)
  const isRun = unfolded !== undefined
  const name = person?.name ?? (line.who?.name || undefined)
  return (
    <button
      type="button"
      title={isRun ? (unfolded ? 'Fold it up' : 'See each one') : undefined}
      aria-expanded={unfolded}
      className={isPart ? `${styles.row} ${styles.part}` : styles.row}
      onClick={onPress}
    >
      {name && title === name ? (
        <Face
          pic={person?.pic ?? null}
          name={name}
          who={partner}
          ring={person?.ring}
          size={48}
          quiet={line.kind !== 'sent'}
        />
      ) : (
        <Sign name={activitySign(line)} />
      )}
      <span className={styles.what}>
        <b>
          {isRun && <span aria-hidden="true">{unfolded ? '▾ ' : '▸ '}</span>}
          {title}
        </b>
        <small>
          {about.map((text) => `${text} · `)}
          <span className={line.time ? undefined : styles.pending}>{activityWhen(line)}</span>
        </small>
      </span>
      {amount && (
        <span className={styles.side}>
          <b className={line.delta > 0 ? styles.in : undefined}>{amount.usd ?? amount.bsv}</b>
          {amount.usd && <small>{amount.bsv}</small>}
          <span className="unseen"> BSV</span>
        </span>
      )}
    </button>
  )
}
