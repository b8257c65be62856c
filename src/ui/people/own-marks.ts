import { useSyncExternalStore } from 'react'
import { listen } from '#common/events.ts'
import { newListeners } from '#common/listeners.ts'

/**
 * The likes or votes that the user has just given, by what they are for: the network counts them only later. They are forgotten
 * once another identity comes to the front, which has given none. Make one at the top of a file: it lasts as long as the page.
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
    /** Undefined when the user has given none. */
    useMark: (what: string): Mark | undefined => useSyncExternalStore(subscribe, () => marks.get(what)),
  }
}
