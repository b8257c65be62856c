// Where the maps ask. The network serves them at /sumaris and /orbelle, and there they ask whoever gave them out; as files of
// the wallet they ask the reader.
import { hosts, setHosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'

/** Shipped with the wallet: such an address ends in ".html". */
const isFile = /\.html$/.test(location.pathname)

let base = isFile ? '' : location.pathname.replace(/\/[^/]*$/, '')

/** What stands before a path such as "/api/content/…". */
export const readerBase = (): string => base

export async function findReader(): Promise<void> {
  if (!isFile) return
  if (import.meta.env.MODE === 'localnet') setHosts(await (await request('./hosts.json')).json())
  base = hosts.reader
}

/** The address of another map, given out by whoever gave this one. */
export const pageAddress = (name: 'sumaris' | 'orbelle', at = ''): string =>
  `${isFile ? `./${name}.html` : `${base}/${name}`}${hashOf(at)}`

/** "#at=posts/2026-12"; nothing for the top. */
export const hashOf = (at: string): string =>
  at && `#at=${encodeURIComponent(at).replaceAll('%2F', '/').replaceAll('%3A', ':')}`

/** The desktop shows the maps in a frame that may run scripts and nothing else. */
export const isFramed = window.parent !== window
