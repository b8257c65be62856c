import { useSyncExternalStore } from 'react'
import { listen } from '#common/events.ts'
import { newListeners } from '#common/listeners.ts'

/**
 * Keeps the likes or votes that the user has just given, by the id of what they are for, because the network counts them only later.
 * Forgets them when another identity signs. Call this at the top of a file: what it keeps then lasts as long as the page.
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
    /** Undefined if the user has not given one. */
    useMark: (what: string): Mark | undefined => useSyncExternalStore(subscribe, () => marks.get(what)),
  }
}
