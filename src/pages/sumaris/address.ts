// The path in the address bar: a reload or the browser's history leads to the same place.
import { hashOf } from '../reader.ts'

/** The path that the address names; anything else is the top. */
export function pathOfHash(): string {
  try {
    return decodeURIComponent(/^#at=(.*)/.exec(location.hash)?.[1] ?? '')
  } catch {
    return ''
  }
}

/** Without a fragment the address is written whole, or the old one would stay. */
const addressOf = (path: string) => hashOf(path) || location.pathname + location.search

export function pushPath(path: string) {
  if (location.hash !== hashOf(path)) write(() => history.pushState(null, '', addressOf(path)))
}

export function replacePath(path: string) {
  write(() => history.replaceState(null, '', addressOf(path)))
}

/** A frame without an origin may refuse it. The map works without. */
function write(change: () => void) {
  try {
    change()
  } catch {
    // Nothing is lost but the way back by the browser's key.
  }
}
