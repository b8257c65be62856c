/**
 * Calls `tell` whenever the element comes onto the screen or leaves it, and once at the start, until the returned function is called. A
 * visible part is enough.
 */
export function followSight(element: Element, tell: (isInSight: boolean) => void): () => void {
  const watcher = new IntersectionObserver((seen) => tell(seen.at(-1)?.isIntersecting === true))
  watcher.observe(element)
  return () => watcher.disconnect()
}
