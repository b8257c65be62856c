// Packs all files of a site into one inscription. A version then costs one transaction, and can't be on chain only in
// part.
import { type UnzipFileInfo, unzip, zip } from 'fflate'
import { type Bytes, fromBase64, fromUtf8, toBase64, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { like, maybe, oneOf, or, type Read, readAs, record, text } from '#common/shape.ts'
import { bareFile } from '../../pictures/bare-file.ts'

/** The files of a site, by path: "index.html", "pictures/tea.png". */
export type SiteFiles = ReadonlyMap<string, Bytes>

const Manifest = record({
  kind: oneOf('site', 'code'),
  /**
   * The site's id: 32 hex digits. The owner's key is derived from this id. For a public site, so is the address where
   * versions are announced.
   */
  site: like(/^[0-9a-f]{32}$/),
  /** The owner's public key in hex. Other people's versions don't count. */
  owner: like(/^0[23][0-9a-f]{64}$/),
  name: text,
  about: or(text, ''),
  /** A note from the owner on what has changed. */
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

/**
 * Reads a site's files from an inscription. Returns null if the inscription is not a site. Throws if its files can't be
 * unpacked.
 */
export async function unpackSite(bytes: Bytes): Promise<SiteVersionFiles | null> {
  const read = readAs(Manifest, parseJson(fromUtf8(bytes)))
  if (!read) return null
  const { files, ...manifest } = read
  return { manifest, files: await unzipped(fromBase64(files)) }
}

// Private files, and those of the user's tools and system. They are never published with a site.
const PRIVATE = /(^|\/)(\.git|\.DS_Store|__MACOSX|node_modules|\.env[^/]*)(\/|$)/

/**
 * Unzips an archive, but refuses one that is too large. A small archive could otherwise fill the whole memory, or hold
 * thousands of files that all use the same bytes.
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
 * Reads the files that the user chose: single files, a folder, or a zip archive. If they are all in one folder, the
 * folder's name is left out.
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
  const files = [...all]
    .filter(([path]) => !PRIVATE.test(path))
    .map(([path, bytes]) => [path, bareFile(bytes)] as const)
  if (files.length > FILES_MAX) throw new Failure('invalid', 'A version has at most 2,000 files.')
  const folder = `${files[0]?.[0].split('/')[0]}/`
  const isOneFolder = files.every(([path]) => path.startsWith(folder))
  return new Map(isOneFolder ? files.map(([path, bytes]) => [path.slice(folder.length), bytes]) : files)
}

/**
 * All archives have this fixed time. With the real time, the same site would have different bytes at each try, and be
 * paid for twice.
 */
const ZIPPED_AT = '1980-01-01T00:00'

/** Returns all files as one zip archive. */
export const zipOf = (files: SiteFiles): Promise<Uint8Array> =>
  settled((done) => zip(Object.fromEntries(files), { mtime: ZIPPED_AT }, done))
