// Sites that were being put up when the app was closed. If the user puts up the same site again, the first one is continued.
import { toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { SiteFiles } from './site-pack.ts'

interface BegunSite {
  /** What is put up, as `wishOf` names it. */
  wish: string
  site: string
}

export const begunSites = storedList(
  'quenrix.paid.sites.v1',
  (entry): entry is BegunSite => typeof pick(entry, 'wish') === 'string' && typeof pick(entry, 'site') === 'string',
  writeNote,
)

/** A hash of what is put up. It is the same for the same files with the same details. */
export const wishOf = (said: readonly unknown[], files: SiteFiles): string =>
  toHex(sha256(utf8(JSON.stringify([said, Array.from(files, ([path, file]) => [path, toHex(sha256(file))])]))))
