import type { Room } from './place.ts'

/** About how much room the latest notices take up in the lower right corner. */
const TOASTS = { width: 376, height: 340 }
const GAP = 12

/**
 * Moves the latest notices to the left of the chat's box, if the box would cover them and there is room for them. The
 * returned function moves them back.
 */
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
