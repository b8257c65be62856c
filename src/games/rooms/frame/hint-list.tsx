import { Fragment } from 'react'
import styles from './world.module.css'

/** Finds the names of keys in a hint such as "W A S D to walk, W twice to run", to highlight them. */
const KEYS = /\b([A-Z](?: [A-Z])*|Space|Shift|Esc|Tab|1 to 9)\b/

/** Shows what keys or fingers do, with one line for each part of `text`. The parts are separated by " · ". */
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
