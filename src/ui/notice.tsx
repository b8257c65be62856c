import type { ReactNode } from 'react'
import styles from './notice.module.css'

interface NoticeProps {
  tone?: 'good' | 'warn' | 'bad' | 'plain'
  /** In bold, before the text. */
  title?: string | undefined
  children?: ReactNode
}

/** A few words about how things stand, set apart from the screen around them. */
export function Notice({ tone = 'plain', title, children }: NoticeProps) {
  return (
    <div role={tone === 'bad' ? 'alert' : 'status'} className={`${styles.notice} ${styles[tone]}`}>
      {title && <b>{title} </b>}
      {children}
    </div>
  )
}

// What browsers call a request that got no answer; no user could know.
const NO_ANSWER = /Failed to fetch|Load failed|NetworkError when attempting to fetch resource\.?/g

const plainWords = (text: string): string =>
  text.replace(NO_ANSWER, '') === ''
    ? 'The network could not be reached. Check the connection and try again.'
    : text.replace(NO_ANSWER, 'no answer')

interface ErrorLineProps {
  /** Nothing is shown without one. */
  text: string | null | undefined
  title?: string
  /** A tap on the line calls it. */
  onClear?: () => void
}

/** What went wrong, as the thrown sentence says it. */
export function ErrorLine({ text, title, onClear }: ErrorLineProps) {
  if (!text) return null
  if (!onClear) {
    return (
      <Notice tone="bad" title={title}>
        {plainWords(text)}
      </Notice>
    )
  }
  return (
    <div role="alert" className={`${styles.notice} ${styles.bad} ${styles.tappable}`}>
      <button type="button" title="Tap to close" onClick={onClear}>
        {title && <b>{title} </b>}
        {plainWords(text)}
      </button>
    </div>
  )
}
