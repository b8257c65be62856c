import { later } from '#common/clock.ts'

/** Something that screens follow: `useSyncExternalStore(store.subscribe, store.now)`. A change replaces the record. */
export class Store<State extends object> {
  #state: State
  readonly #listeners = new Set<() => void>()
  readonly #waiting = new Set<() => void>()
  #isClosed = false

  constructor(state: State) {
    this.#state = state
  }

  readonly now = (): State => this.#state

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener)
    return () => this.#listeners.delete(listener)
  }

  protected change(change: Partial<State>): void {
    if (this.#isClosed) return
    this.#state = { ...this.#state, ...change }
    for (const listener of [...this.#listeners]) listener()
  }

  protected get isClosed(): boolean {
    return this.#isClosed
  }

  /** Does it then, unless the window is closed before. */
  protected soon(ms: number, task: () => void): void {
    const stop = later(ms, () => {
      this.#waiting.delete(stop)
      task()
    })
    this.#waiting.add(stop)
  }

  close(): void {
    this.#isClosed = true
    for (const stop of this.#waiting) stop()
    this.#waiting.clear()
  }
}
