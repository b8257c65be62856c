import { APPS, appOfId, isThere } from '#apps/apps.ts'

const hasApp = (id: string): boolean => {
  const app = appOfId(id)
  return app !== undefined && isThere(app)
}

/**
 * Starts the background work of all apps. The returned function ends it, including work whose code is still loading.
 */
export function startAppsWork(showUnread: (app: string, count: number) => void): () => void {
  const stops: (() => void)[] = []
  let ended = false
  for (const { id, name, whileOpen } of APPS) {
    whileOpen?.().then(
      ({ default: start }) => {
        if (!ended) stops.push(start(hasApp, (count) => showUnread(id, count)))
      },
      (error) => console.warn(`[${name}] does nothing while closed:`, error),
    )
  }
  return () => {
    ended = true
    for (const stop of stops) stop()
  }
}
