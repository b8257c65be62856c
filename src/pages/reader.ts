// Finds the server that the maps ask. If the network serves the maps, at /sumaris and /orbelle, it is the server that
// they came from. If they are files that were shipped with the wallet, it is the reader.
import { hosts, setHosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'

/** Whether the map was shipped with the wallet: only then does its address end in ".html". */
const isFile = /\.html$/.test(location.pathname)

let base = isFile ? '' : location.pathname.replace(/\/[^/]*$/, '')

/** What to put in front of a path such as "/api/content/…". */
export const readerBase = (): string => base

export async function findReader(): Promise<void> {
  if (!isFile) return
  if (import.meta.env.MODE === 'localnet') setHosts(await (await request('./hosts.json')).json())
  base = hosts.reader
}

/** The address of another map, in the same place as this one. */
export const pageAddress = (name: 'sumaris' | 'orbelle', at = ''): string =>
  `${isFile ? `./${name}.html` : `${base}/${name}`}${hashOf(at)}`

/**
 * Returns the end of an address that leads to a place on the map: "#at=posts/2026-12". For the top level, it is empty.
 */
export const hashOf = (at: string): string =>
  at && `#at=${encodeURIComponent(at).replaceAll('%2F', '/').replaceAll('%3A', ':')}`

/** Whether the map is inside the desktop, in a frame that may run scripts and nothing else. */
export const isFramed = window.parent !== window
