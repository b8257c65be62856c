import { useSyncExternalStore } from 'react'
import { listen } from '#common/events.ts'
import { newListeners } from '#common/listeners.ts'

/**
 * Keeps the likes or votes that the user has just given, because the network only counts them later. Each is kept by
 * the id of what the user liked or voted on, until another identity becomes active or the wallet is locked. Call this
 * once, at the top of a file.
 */
export function newOwnMarks<Mark>() {
  const marks = new Map<string, Mark>()
  const { subscribe, tell } = newListeners()
  listen('quenrix:signer', () => {
    marks.clear()
    tell()
  })
  return {
    set(what: string, mark: Mark) {
      marks.set(what, mark)
      tell()
    },
    /** Returns undefined if the user has not given a like or vote here. */
    useMark: (what: string): Mark | undefined => useSyncExternalStore(subscribe, () => marks.get(what)),
  }
}
