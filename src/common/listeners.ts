// Lets any number of listeners follow a value's changes, or hear other news.

export interface Listeners<News = void> {
  /** Calls the listener at every change until the returned function is called, as `useSyncExternalStore` wants it. */
  readonly subscribe: (listener: (news: News) => void) => () => void
  readonly tell: (news: News) => void
}

export function newListeners<News = void>(): Listeners<News> {
  const listeners = new Set<{ hear: (news: News) => void }>()
  return {
    subscribe(hear) {
      const listener = { hear }
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
    tell(news) {
      // A listener may add or remove others while it runs, so go through a copy, and skip those that were removed in
      // the meantime.
      for (const listener of [...listeners])
        try {
          if (listeners.has(listener)) listener.hear(news)
        } catch (error) {
          // The other listeners must still hear the news. In a browser, this tells the app's log, as for errors that
          // nobody caught.
          const report = globalThis.reportError ?? console.error
          report(error)
        }
    },
  }
}
