import type { ReactNode } from 'react'
import styles from './empty.module.css'
import { useOnline } from './page/use-online.ts'

export interface EmptyProps {
  /** A few words above the text. */
  title?: ReactNode
  text?: ReactNode
  action?: ReactNode
  /** Whether the content could not be read. The picture then shows the mascot awake instead of asleep. */
  failed?: boolean
}

/** Fills a place that has nothing to show, and says what the user can do about that. */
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

/**
 * Like `Empty`, for a list from the network. If the device is offline, says that the list was not read yet: it may not
 * be empty.
 */
export const NothingYet = (props: EmptyProps) =>
  useOnline() ? (
    <Empty {...props} />
  ) : (
    <Empty failed title="Not read yet" text="There is no connection. What you have shows again once you are online." />
  )
