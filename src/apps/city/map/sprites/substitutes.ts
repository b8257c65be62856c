// Which picture stands in for a building that has none of its era.

export type Has = (name: string) => boolean

/** Public buildings: their own era first, then older ones, then newer ones. */
const CIVIC_ERAS = ['0123', '1023', '2103', '3210'] as const
/** Grown buildings: the nearest era first. If two are equally near, the older comes first. */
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
