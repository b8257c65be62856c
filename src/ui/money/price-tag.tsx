import type { ReactNode } from 'react'
import styles from './price-tag.module.css'

/** A price on a paper tag. */
export const PriceTag = ({ className, children }: { className?: string; children: ReactNode }) => (
  <span className={[styles.tag, className].filter(Boolean).join(' ')}>{children}</span>
)
