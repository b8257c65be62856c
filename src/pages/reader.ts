// Which server the maps ask. The network serves them at /sumaris and /orbelle, and there they ask the server that they
// came from; shipped as files with the wallet, they ask the reader.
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

/** "#at=posts/2026-12"; nothing for the top. */
export const hashOf = (at: string): string =>
  at && `#at=${encodeURIComponent(at).replaceAll('%2F', '/').replaceAll('%3A', ':')}`

/** The desktop shows the maps in a frame that may run scripts and nothing else. */
export const isFramed = window.parent !== window
