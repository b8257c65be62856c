import type { ReactNode } from 'react'
import styles from './empty.module.css'
import { useOnline } from './page/use-online.ts'

export interface EmptyProps {
  /** In a few words, when there is more to say than the text. */
  title?: ReactNode
  text?: ReactNode
  action?: ReactNode
  /** It did not come: the vyk sits up. Else it sleeps. */
  failed?: boolean
}

/** A place with nothing in it, and what to do about that. */
export const Empty = ({ title, text, action, failed = false }: EmptyProps) => (
  <div className={styles.empty}>
    <img
      src={failed ? './brand/vyk-awake.svg' : './brand/vyk-asleep.svg'}
      alt=""
      height={failed ? 56 : 36}
      data-asleep={!failed || undefined}
    />
    {title && <b>{title}</b>}
    {text && <p>{text}</p>}
    {action}
  </div>
)

/** "Nothing here", said of what lies on the network: without a connection this device only knows that it knows of none. */
export const NothingYet = (props: EmptyProps) =>
  useOnline() ? (
    <Empty {...props} />
  ) : (
    <Empty failed title="Not read yet" text="There is no connection. What is yours shows when it is back." />
  )
