import type { ComponentProps } from 'react'
import styles from './card.module.css'

/** A box for what belongs together, such as an item of a list and its buttons. */
export const Card = ({ className, ...rest }: ComponentProps<'article'>) => (
  <article {...rest} className={[styles.card, className].filter(Boolean).join(' ')} />
)
