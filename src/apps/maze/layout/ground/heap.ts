/**
 * A heap that returns the cheapest entry first. Don't change how entries are swapped, because this decides which of two
 * equal entries comes first, and so the shape of the maze.
 */
export class MinHeap {
  private readonly costs: number[] = []
  private readonly values: number[] = []

  get size(): number {
    return this.costs.length
  }

  /** The cost of the entry that `pop` would return. */
  get least(): number {
    return this.costs[0] ?? Number.POSITIVE_INFINITY
  }

  clear(): void {
    this.costs.length = 0
    this.values.length = 0
  }

  push(cost: number, value: number): void {
    let at = this.costs.push(cost) - 1
    this.values.push(value)
    while (at > 0) {
      const parent = (at - 1) >> 1
      if (!(this.cost(parent) > cost)) return
      this.swap(at, parent)
      at = parent
    }
  }

  /** Removes the cheapest entry and returns its value; -1 if the heap is empty. */
  pop(): number {
    const value = this.values[0] ?? -1
    const cost = this.costs.pop()
    const last = this.values.pop()
    if (cost === undefined || last === undefined || this.size === 0) return value
    this.costs[0] = cost
    this.values[0] = last
    for (let at = 0; ; ) {
      let best = at
      for (const child of [2 * at + 1, 2 * at + 2]) if (this.cost(child) < this.cost(best)) best = child
      if (best === at) return value
      this.swap(at, best)
      at = best
    }
  }

  private cost(at: number): number {
    return this.costs[at] ?? Number.POSITIVE_INFINITY
  }

  private swap(a: number, b: number): void {
    const cost = this.cost(a)
    const value = this.values[a] ?? 0
    this.costs[a] = this.cost(b)
    this.values[a] = this.values[b] ?? 0
    this.costs[b] = cost
    this.values[b] = value
  }
}
