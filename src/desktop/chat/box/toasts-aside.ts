import type { Room } from './place.ts'

/** The column of the latest news, in the lower right corner. */
const TOASTS = { width: 376, height: 340 }
const GAP = 12

/** Puts the news left of the box while it stands in their corner; the returned function puts them back. */
export function moveToastsAside(
  box: { x: number; y: number; w: number; h: number },
  { width, height }: Room,
): () => void {
  const root = document.documentElement.style
  const right = width - box.x + GAP
  const isInTheWay = box.x + box.w > width - TOASTS.width && box.y + box.h > height - TOASTS.height
  if (isInTheWay && width - right >= TOASTS.width) root.setProperty('--toasts-right', `${right}px`)
  return () => root.removeProperty('--toasts-right')
}
