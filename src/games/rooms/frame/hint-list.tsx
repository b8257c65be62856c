import { Fragment } from 'react'
import styles from './world.module.css'

/** Finds the keys to highlight in a hint such as "W A S D to walk, W twice to run". */
const KEYS = /\b([A-Z](?: [A-Z])*|Space|Shift|Esc|Tab|1 to 9)\b/

/** Shows what keys or fingers do, one thing on each line. In `text`, " · " stands between the things. */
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
