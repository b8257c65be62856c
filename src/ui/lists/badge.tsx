import type { ReactNode } from 'react'
import styles from './badge.module.css'

/** The state of a thing, in a word. */
export const Badge = ({ tone, children }: { tone?: 'good' | 'warn' | 'bad'; children: ReactNode }) => (
  <span className={[styles.badge, tone && styles[tone]].filter(Boolean).join(' ')}>{children}</span>
)

/** How many things are waiting; "99+" at most. */
export const Count = ({ of }: { of: number }) => <span className={styles.count}>{of > 99 ? '99+' : of}</span>
