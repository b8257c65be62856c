/** A `ref` for an element that may appear below the edge of a small screen. Scrolls just far enough to show it. */
export const bringIntoSight = (part: HTMLElement | null) =>
  part?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
