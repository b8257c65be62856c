import { type RefObject, useEffect, useState } from 'react'

/** Returns an element's size in pixels. Until the element has been measured, this is 640 by 480. */
export function useSize(element: RefObject<HTMLElement | null>): { width: number; height: number } {
  const [size, setSize] = useState({ width: 640, height: 480 })
  useEffect(() => {
    const measure = new ResizeObserver(([entry]) => {
      const { width = 0, height = 0 } = entry?.contentRect ?? {}
      if (width > 0 && height > 0) setSize({ width: Math.round(width), height: Math.round(height) })
    })
    if (element.current) measure.observe(element.current)
    return () => measure.disconnect()
  }, [element])
  return size
}
