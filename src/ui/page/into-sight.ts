/** A `ref` for what appears where a small screen may end: the page moves no further than it takes to read it. */
export const bringIntoSight = (part: HTMLElement | null) =>
  part?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
