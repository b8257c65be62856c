import type { ComponentProps, ReactNode } from 'react'
import { Face } from './face.tsx'
import styles from './person.module.css'

type PersonProps = ComponentProps<typeof Face> & { line?: ReactNode }

/** Who stands behind a thing: face, name, and what they have to do with it. */
export const Person = ({ line, ...face }: PersonProps) => (
  <div className={styles.person}>
    <Face {...face} />
    <span>
      <b>{face.name}</b>
      {line && <small>{line}</small>}
    </span>
  </div>
)
