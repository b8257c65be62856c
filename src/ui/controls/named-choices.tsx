import type { ComponentProps } from 'react'
import { Choices } from './choices.tsx'
import styles from './named-choices.module.css'

/** `Choices` with a visible label, like the fields beside them. */
export const NamedChoices = <Id extends string>(props: ComponentProps<typeof Choices<Id>>) => (
  <div className={styles.named}>
    <span>{props.label}</span>
    <Choices {...props} />
  </div>
)
