// Keeps the path in the address bar, so that a reload and the browser's history lead to the same place.
import { hashOf } from '../reader.ts'

/** The path that the address names; "" (the top) if it names none. */
export function pathOfHash(): string {
  try {
    return decodeURIComponent(/^#at=(.*)/.exec(location.hash)?.[1] ?? '')
  } catch {
    return ''
  }
}

/**
 * What to write into the address bar for a path. For the top, this is the page's address without a fragment, since an
 * empty text would leave the old fragment in place.
 */
const addressOf = (path: string) => hashOf(path) || location.pathname + location.search

export function pushPath(path: string) {
  if (location.hash !== hashOf(path)) write(() => history.pushState(null, '', addressOf(path)))
}

export function replacePath(path: string) {
  write(() => history.replaceState(null, '', addressOf(path)))
}

/** Changes the browser's history. A frame without an origin may refuse this. The map works all the same. */
function write(change: () => void) {
  try {
    change()
  } catch {
    // All that is lost is the browser's way back.
  }
}
