// Finds the server that the maps ask. Maps that were shipped with the wallet ask the reader. Maps that a server shows
// at /sumaris and /orbelle ask that server.
import { hosts, setHosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'

/**
 * Whether the map was shipped with the wallet. Its address ends in ".html", unless the server leaves that out. The wallet
 * shows it in a frame without an origin.
 */
const isFile = /\.html$/.test(location.pathname) || self.origin === 'null'

let base = isFile ? '' : location.pathname.replace(/\/[^/]*$/, '')

/** What to put in front of a path such as "/api/content/…". */
export const readerBase = (): string => base

export async function findReader(): Promise<void> {
  if (!isFile) return
  if (import.meta.env.MODE === 'localnet') setHosts(await (await request('./hosts.json')).json())
  base = hosts.reader
}

/** The address of another map from the same server or folder as this one. `at` is the level to open there. */
export const pageAddress = (name: 'sumaris' | 'orbelle', at = ''): string =>
  `${isFile ? `./${name}.html` : `${base}/${name}`}${hashOf(at)}`

/**
 * Returns the end of an address that leads to a place on the map: "#at=posts/2026-12". For the top level, it is empty.
 */
export const hashOf = (at: string): string =>
  at && `#at=${encodeURIComponent(at).replaceAll('%2F', '/').replaceAll('%3A', ':')}`

/** Whether the map is inside the desktop, in a frame that may run scripts and nothing else. */
export const isFramed = window.parent !== window
