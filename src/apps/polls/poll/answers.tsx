import type { Poll } from '../data/poll.ts'
import { takesSeveral } from '../data/poll.ts'
import styles from './poll.module.css'

interface AnswersProps {
  poll: Poll
  chosen: readonly number[]
  /** The answers that the user has voted for. */
  own: readonly number[]
  disabled: boolean
  onPress: (answer: number) => void
}

/** The answers, which the user marks as on a ballot paper. */
export const Answers = ({ poll, chosen, own, disabled, onPress }: AnswersProps) => (
  <fieldset className={styles.answers} disabled={disabled} aria-label="The answers">
    {poll.options.map((answer, at) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: two answers may read the same.
      <label key={at}>
        <input
          type={takesSeveral(poll) ? 'checkbox' : 'radio'}
          name={poll.txid}
          checked={chosen.includes(at) || own.includes(at)}
          onChange={() => onPress(at)}
        />
        <span>
          <b>{answer}</b>
          {poll.about?.[at] && <small>{poll.about[at]}</small>}
        </span>
        {own.includes(at) && <em>yours</em>}
      </label>
    ))}
  </fieldset>
)
