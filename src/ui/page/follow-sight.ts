/** Tells whether any part of the element is on the screen, now and at every change, until the returned function is called. */
export function followSight(element: Element, tell: (isInSight: boolean) => void): () => void {
  const watcher = new IntersectionObserver((seen) => tell(seen.at(-1)?.isIntersecting === true))
  watcher.observe(element)
  return () => watcher.disconnect()
}
