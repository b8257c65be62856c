import { later } from '#common/clock.ts'
import { newListeners } from '#common/listeners.ts'

/**
 * State that components can subscribe to with `useSyncExternalStore(store.subscribe, store.now)`. Each change creates a
 * new state object.
 */
export class Store<State extends object> {
  #state: State
  readonly #listeners = newListeners()
  readonly #waiting = new Set<() => void>()
  #isClosed = false

  constructor(state: State) {
    this.#state = state
  }

  readonly now = (): State => this.#state

  readonly subscribe = this.#listeners.subscribe

  protected change(change: Partial<State>): void {
    if (this.#isClosed) return
    this.#state = { ...this.#state, ...change }
    this.#listeners.tell()
  }

  protected get isClosed(): boolean {
    return this.#isClosed
  }

  /** Runs a task after a delay, unless the store is closed in the meantime. */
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
