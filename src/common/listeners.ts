// Lets any number of listeners follow a value's changes.

export interface Listeners {
  /** Calls the listener at every change until the returned function is called, as `useSyncExternalStore` wants it. */
  readonly subscribe: (listener: () => void) => () => void
  readonly tell: () => void
}

export function newListeners(): Listeners {
  const listeners = new Set<() => void>()
  return {
    subscribe(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    tell() {
      // A listener may add or remove others while it runs, so go through a copy, and skip those that were removed in
      // the meantime.
      for (const listener of [...listeners]) if (listeners.has(listener)) listener()
    },
  }
}
