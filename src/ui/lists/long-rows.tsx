import { type ReactNode, useEffect, useRef, useState } from 'react'
import { followSight } from '../follow-sight.ts'
import styles from './long-rows.module.css'
import { Rows } from './row.tsx'

const AT_ONCE = 40

interface LongRowsProps<Item> {
  label: string
  items: readonly Item[]
  children: (item: Item) => ReactNode
}

/** Rows inside something that scrolls: those far down are drawn when somebody comes near them. */
export function LongRows<Item>({ label, items, children }: LongRowsProps<Item>) {
  const [drawn, setDrawn] = useState(AT_ONCE)
  const near = useRef<HTMLLIElement>(null)
  const hasMore = items.length > drawn
  useEffect(() => {
    if (!hasMore || !near.current) return
    return followSight(near.current, (isInSight) => isInSight && setDrawn(drawn + AT_ONCE))
  }, [hasMore, drawn])
  return (
    <Rows label={label}>
      {items.slice(0, drawn).map(children)}
      {hasMore && <li ref={near} aria-hidden="true" className={styles.near} />}
    </Rows>
  )
}
