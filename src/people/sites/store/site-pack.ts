// Packs a version of a site, or of a folder of code, into one inscription: a record that says whose it is, with all files zipped inside. So
// a version costs one transaction, and is on chain either whole or not at all.
import { type UnzipFileInfo, unzip, zip } from 'fflate'
import { type Bytes, fromBase64, fromUtf8, toBase64, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { like, maybe, oneOf, or, type Read, readAs, record, text } from '#common/shape.ts'

/** Path in the folder → bytes: "index.html", "pictures/tea.png". */
export type SiteFiles = ReadonlyMap<string, Bytes>

const Manifest = record({
  kind: oneOf('site', 'code'),
  /**
   * 32 hex digits. The owner's key is derived from it and, for a site that is open to all, also the address where versions are announced.
   */
  site: like(/^[0-9a-f]{32}$/),
  /** The owner's public key, hex. Only versions that it signed count. */
  owner: like(/^0[23][0-9a-f]{64}$/),
  name: text,
  about: or(text, ''),
  /** What changed, in its maker's words. */
  note: maybe(text),
  files: text,
})
export type SiteManifest = Omit<Read<typeof Manifest>, 'files'>

const SITE_MAX_BYTES = 20_000_000
const UNZIPPED_MAX_BYTES = 100_000_000
const FILES_MAX = 2000

export interface SiteVersionFiles {
  readonly manifest: SiteManifest
  readonly files: SiteFiles
}

const settled = <Value>(work: (done: (error: Error | null, value: Value) => void) => void): Promise<Value> =>
  new Promise((resolve, reject) => work((error, value) => (error ? reject(error) : resolve(value))))

export async function packSite({ manifest, files }: SiteVersionFiles): Promise<Bytes> {
  return utf8(JSON.stringify({ ...manifest, files: toBase64(await zipOf(files)) }))
}

/** Reads the version in an inscription's bytes. Returns null if they are something else, such as a page. */
export async function unpackSite(bytes: Bytes): Promise<SiteVersionFiles | null> {
  const read = readAs(Manifest, parseJson(fromUtf8(bytes)))
  if (!read) return null
  const { files, ...manifest } = read
  return { manifest, files: await unzipped(fromBase64(files)) }
}

// Files that systems and tools leave next to the user's own. They are never published.
const PRIVATE = /(^|\/)(\.git|\.DS_Store|__MACOSX|node_modules|\.env[^/]*)(\/|$)/

/**
 * Unzips with limits. A small archive can claim to hold more than fits into memory, or name the same bytes as thousands of files, and the
 * app would hang for minutes.
 */
function unzipped(zipped: Uint8Array): Promise<Map<string, Bytes>> {
  let room = zipped.length
  let size = 0
  let count = 0
  const filter = ({ name, ...file }: UnzipFileInfo) => {
    room -= file.size
    size += file.originalSize
    if (room < 0 || size > UNZIPPED_MAX_BYTES || ++count > FILES_MAX)
      throw new Failure('refused', 'That is too large to open.')
    return !name.endsWith('/')
  }
  return settled<Record<string, Uint8Array>>((done) => unzip(zipped, { filter }, done)).then(
    (files) => new Map(Object.entries(files) as [string, Bytes][]),
  )
}

/**
 * Reads the files that the user chose: some files, a folder, or one archive. If all of them lie in one folder, its name is left out of
 * their paths.
 */
export async function filesOf(chosen: readonly File[]): Promise<SiteFiles> {
  const bytesOf = async (file: File) => new Uint8Array(await file.arrayBuffer())
  if (chosen.reduce((sum, file) => sum + file.size, 0) > SITE_MAX_BYTES)
    throw new Failure('invalid', 'A version is at most 20 MB.')
  const [first] = chosen
  const all =
    first && chosen.length === 1 && /\.zip$/i.test(first.name)
      ? await unzipped(await bytesOf(first))
      : new Map(
          await Promise.all(
            chosen.map(async (file) => [file.webkitRelativePath || file.name, await bytesOf(file)] as const),
          ),
        )
  const files = [...all].filter(([path]) => !PRIVATE.test(path))
  if (files.length > FILES_MAX) throw new Failure('invalid', 'A version has at most 2,000 files.')
  const folder = `${files[0]?.[0].split('/')[0]}/`
  const isOneFolder = files.every(([path]) => path.startsWith(folder))
  return new Map(isOneFolder ? files.map(([path, bytes]) => [path.slice(folder.length), bytes]) : files)
}

/**
 * Every archive gets this time. With the current time, the same site would have other bytes when it is put up again, and be paid for again.
 */
const ZIPPED_AT = '1980-01-01T00:00'

/** All files as one archive, to keep or to take elsewhere. */
export const zipOf = (files: SiteFiles): Promise<Uint8Array> =>
  settled((done) => zip(Object.fromEntries(files), { mtime: ZIPPED_AT }, done))
