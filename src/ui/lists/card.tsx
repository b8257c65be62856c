import type { ComponentProps } from 'react'
import styles from './card.module.css'

/** A box for one item of a list, with buttons of its own. */
export const Card = ({ className, ...rest }: ComponentProps<'article'>) => (
  <article {...rest} className={[styles.card, className].filter(Boolean).join(' ')} />
)
