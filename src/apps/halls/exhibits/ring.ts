// Decides which work hangs in which frame. Works and frames have places on a ring, and each frame shows the next work
// on it. When a work is added or removed, only a few frames change.
import { hallsHash } from '../layout.ts'

/** Returns a work's place on the ring: the first 32 bits of a transaction's id, or a hash of any other id. */
export function exhibitPlace(id: string): number {
  const [digits] = /^[0-9a-f]{8}/i.exec(id) ?? []
  if (digits) return Number.parseInt(digits, 16)
  let place = 0
  for (let at = 0; at < id.length; at++) place = hallsHash(place, id.charCodeAt(at))
  return place
}

export class ExhibitRing<Item extends { id: string }> {
  readonly items: readonly Item[]
  readonly places: Uint32Array

  constructor(exhibits: readonly Item[]) {
    const byId = new Map<string, Item>()
    for (const one of exhibits) if (one.id && !byId.has(one.id)) byId.set(one.id, one)
    const placed = [...byId.values()].map((item) => ({ item, place: exhibitPlace(item.id) }))
    placed.sort((a, b) => a.place - b.place || (a.item.id < b.item.id ? -1 : 1))
    this.items = placed.map(({ item }) => item)
    this.places = Uint32Array.from(placed, ({ place }) => place)
  }

  get size(): number {
    return this.items.length
  }

  /**
   * Returns the work at a frame's place on the ring, or the next one after that place; undefined if there are no works.
   */
  at(key: number): Item | undefined {
    let low = 0
    let high = this.places.length
    while (low < high) {
      const middle = (low + high) >>> 1
      if ((this.places[middle] ?? 0) < key) low = middle + 1
      else high = middle
    }
    return this.items[low] ?? this.items[0]
  }
}
