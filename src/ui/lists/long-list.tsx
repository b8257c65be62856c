import { useWindowVirtualizer } from '@tanstack/react-virtual'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import styles from './long-list.module.css'

interface LongListProps<Item> {
  label: string
  items: readonly Item[]
  keyOf: (item: Item) => string
  /** A good guess of an item's height in pixels; the real one is measured. */
  height: number | ((item: Item) => number)
  /** How many rows to draw above and below the visible ones. Choose a small number if the rows are high. */
  ahead?: number
  children: (item: Item) => ReactNode
}

/** A list that scrolls with the page. However long it is, it only holds the rows in sight and a few around them. */
export function LongList<Item>({ label, items, keyOf, height, ahead = 8, children }: LongListProps<Item>) {
  const list = useRef<HTMLUListElement>(null)
  const [top, setTop] = useState(0)
  // Measures again where the list begins, because the content above the list may have grown or shrunk.
  useLayoutEffect(() => {
    const place = list.current && Math.round(list.current.getBoundingClientRect().top + window.scrollY)
    if (place !== null && place !== top) setTop(place)
  })
  const rows = useWindowVirtualizer({
    count: items.length,
    estimateSize: (index) => {
      if (typeof height === 'number') return height
      const item = items[index]
      return item === undefined ? 0 : height(item)
    },
    overscan: ahead,
    scrollMargin: top,
    getItemKey: (index) => {
      const item = items[index]
      return item === undefined ? index : keyOf(item)
    },
  })
  return (
    <ul ref={list} aria-label={label} className={styles.list} style={{ height: rows.getTotalSize() }}>
      {rows.getVirtualItems().map(({ key, index, start }) => {
        const item = items[index]
        return (
          item !== undefined && (
            <li
              key={key}
              ref={rows.measureElement}
              data-index={index}
              aria-setsize={items.length}
              aria-posinset={index + 1}
              className={styles.item}
              style={{ transform: `translateY(${start - top}px)` }}
            >
              {children(item)}
            </li>
          )
        )
      })}
    </ul>
  )
}
