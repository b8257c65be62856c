// Remembers sites whose publishing was interrupted because the app was closed or the wallet was locked. If the user
// publishes the same site again, the first try is continued, or the user is told that it had worked.
import { toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { SiteFiles } from './site-pack.ts'

interface BegunSite {
  /** A hash of what the user is publishing (see `wishOf`). */
  wish: string
  site: string
}

export const begunSites = storedList(
  'quenrix.paid.sites.v1',
  (entry): entry is BegunSite => typeof pick(entry, 'wish') === 'string' && typeof pick(entry, 'site') === 'string',
  writeNote,
)

/** Returns a hash of a site's files and details. */
export const wishOf = (said: readonly unknown[], files: SiteFiles): string =>
  toHex(sha256(utf8(JSON.stringify([said, Array.from(files, ([path, file]) => [path, toHex(sha256(file))])]))))
