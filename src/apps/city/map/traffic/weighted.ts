// Picks at random: the more something weighs, the more often it is picked.

export class Weighted<Item> {
  readonly items: Item[] = []
  private readonly sums: number[] = []

  get sum(): number {
    return this.sums.at(-1) ?? 0
  }

  add(item: Item, weight: number): void {
    this.sums.push(this.sum + weight)
    this.items.push(item)
  }

  /** `chance` from 0 up to 1. */
  pick(chance: number): Item | undefined {
    const wanted = chance * this.sum
    let low = 0
    let high = this.items.length - 1
    while (low < high) {
      const middle = (low + high) >> 1
      if ((this.sums[middle] ?? 0) < wanted) low = middle + 1
      else high = middle
    }
    return this.items[low]
  }
}
