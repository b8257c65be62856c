// Groups things by district. The maze has thousands of districts, but only a few are needed at a time.

interface Placed {
  readonly height: number
}

export function byHeight<Thing extends Placed>(things: Iterable<Thing>): Map<number, Thing[]> {
  const found = new Map<number, Thing[]>()
  for (const thing of things) addByHeight(found, thing)
  return found
}

export function addByHeight<Thing extends Placed>(found: Map<number, Thing[]>, thing: Thing): void {
  const same = found.get(thing.height)
  if (same) same.push(thing)
  else found.set(thing.height, [thing])
}
