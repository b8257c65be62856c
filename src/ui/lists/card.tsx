import type { ComponentProps } from 'react'
import styles from './card.module.css'

/** One record, with its own buttons. */
export const Card = ({ className, ...rest }: ComponentProps<'article'>) => (
  <article {...rest} className={[styles.card, className].filter(Boolean).join(' ')} />
)
