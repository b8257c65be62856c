/**
 * Calls `tell` at the start, and whenever the element comes onto the screen or leaves it. A visible part is enough.
 * Call the returned function to stop.
 */
export function followSight(element: Element, tell: (isInSight: boolean) => void): () => void {
  const watcher = new IntersectionObserver((seen) => tell(seen.at(-1)?.isIntersecting === true))
  watcher.observe(element)
  return () => watcher.disconnect()
}
