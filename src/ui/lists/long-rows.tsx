import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { followSight } from '../page/follow-sight.ts'
import styles from './long-rows.module.css'
import { Rows } from './row.tsx'

const AT_ONCE = 40

interface LongRowsProps<Item> {
  label: string
  items: readonly Item[]
  /**
   * The index of the row that the user had opened and now returns from. The list scrolls to that row and gives it the
   * focus.
   */
  from?: number
  /** Replaces the usual look of the list. */
  className?: string
  children: (item: Item) => ReactNode
}

/** Rows in a place that scrolls. Rows far down are only drawn once the user scrolls near them. */
export function LongRows<Item>({ label, items, from = -1, className, children }: LongRowsProps<Item>) {
  const [drawn, setDrawn] = useState(AT_ONCE + Math.max(0, from))
  const list = useRef<HTMLUListElement>(null)
  const near = useRef<HTMLLIElement>(null)
  const hasMore = items.length > drawn
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the list appears. After that, the user scrolls.
  useLayoutEffect(() => {
    const row = list.current?.children[from]
    row?.scrollIntoView({ block: 'center' })
    row?.querySelector('button')?.focus({ preventScroll: true })
  }, [])
  useEffect(() => {
    if (!hasMore || !near.current) return
    return followSight(near.current, (isInSight) => isInSight && setDrawn(drawn + AT_ONCE))
  }, [hasMore, drawn])
  return (
    <Rows label={label} className={className} ref={list}>
      {items.slice(0, drawn).map(children)}
      {hasMore && <li ref={near} aria-hidden="true" className={styles.near} />}
    </Rows>
  )
}
