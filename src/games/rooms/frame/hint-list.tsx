import { Fragment } from 'react'
import styles from './world.module.css'

/** The keys in "W A S D to walk, W twice to run", which are highlighted. */
const KEYS = /\b([A-Z](?: [A-Z])*|Space|Shift|Esc|Tab|1 to 9)\b/

/** What keys or fingers do, each thing in a line of its own; `text` has " · " between them. */
export const HintList = ({ text }: { text: string }) => (
  <ul className={styles.hint}>
    {text.split(' · ').map((line) => (
      <li key={line}>
        {line.split(KEYS).map((part, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one sentence never move.
          <Fragment key={at}>{at % 2 ? <kbd>{part}</kbd> : part}</Fragment>
        ))}
      </li>
    ))}
  </ul>
)
