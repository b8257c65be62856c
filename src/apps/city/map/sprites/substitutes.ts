// Which picture stands in for a building that has none of its era.

export type Has = (name: string) => boolean

/**
 * For a public building of each era, the order in which the eras' pictures are tried: its own, then older ones, then
 * newer ones.
 */
const CIVIC_ERAS = ['0123', '1023', '2103', '3210'] as const
/** The same for buildings that grow in zones: the nearest era first, and the older one if two are equally near. */
const ZONE_ERAS = ['0123', '1023', '2130', '3210'] as const

export function substituteFor(name: string, has: Has): string | undefined {
  const civic = /^((?:c-[a-z]+|seat)-e)([0-3])$/.exec(name)
  if (civic) {
    const [, start = '', era] = civic
    return [...(CIVIC_ERAS[Number(era)] ?? '')].map((one) => start + one).find(has)
  }
  const grown = /^(b-[RCI]\d-e)([0-3])(-\d+x\d+-)(\d+)$/.exec(name)
  if (!grown) return undefined
  const [, start, era, size, variant] = grown
  return [...(ZONE_ERAS[Number(era)] ?? '')]
    .flatMap((one) => [variant, 0].map((look) => `${start}${one}${size}${look}`))
    .find(has)
}
