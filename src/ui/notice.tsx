import type { ReactNode } from 'react'
import { plainErrorText } from '#common/errors.ts'
import { Icon, type IconName } from './icon.tsx'
import styles from './notice.module.css'

const SIGNS: Readonly<Record<NonNullable<NoticeProps['tone']>, IconName>> = {
  plain: 'info',
  good: 'done',
  warn: 'warn',
  bad: 'bad',
}

interface NoticeProps {
  tone?: 'good' | 'warn' | 'bad' | 'plain'
  /** In bold, before the text. */
  title?: string
  /** An icon to show instead of the one that belongs to the tone. */
  sign?: IconName
  children?: ReactNode
}

/** A short message in a box, such as a warning. */
export function Notice({ tone = 'plain', title, sign = SIGNS[tone], children }: NoticeProps) {
  return (
    <div role={tone === 'bad' ? 'alert' : 'status'} className={`${styles.notice} ${styles[tone]}`}>
      <Icon name={sign} size={20} />
      <div className={styles.words}>
        {title && <b>{title} </b>}
        {tone === 'bad' && typeof children === 'string' ? plainErrorText(children) : children}
      </div>
    </div>
  )
}

interface ErrorLineProps {
  /** Without a text, nothing is shown. */
  text: string | null | undefined
  title?: string
  /** Called when the user taps the line. */
  onClear?: () => void
}

/** What went wrong. `text` is the message of the error that was thrown. */
export function ErrorLine({ text, title, onClear }: ErrorLineProps) {
  if (!text) return null
  if (!onClear) {
    return (
      <Notice tone="bad" title={title}>
        {text}
      </Notice>
    )
  }
  return (
    <div role="alert" className={`${styles.notice} ${styles.bad} ${styles.tappable}`}>
      <button type="button" title="Tap to close" onClick={onClear}>
        <Icon name="bad" size={20} />
        <span className={styles.words}>
          {title && <b>{title} </b>}
          {plainErrorText(text)}
        </span>
        <Icon name="close" size={16} />
      </button>
    </div>
  )
}
