// How a version of a site, or of a folder of code, stands on chain: one inscription, a record that says whose it is, with all
// its files zipped inside. So a version costs one transaction and is there whole or not at all.
import { type UnzipFileInfo, unzip, zip } from 'fflate'
import { type Bytes, fromBase64, fromUtf8, toBase64, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { like, maybe, oneOf, or, type Read, readAs, record, text } from '#common/shape.ts'

/** Path in the folder → bytes: "index.html", "pictures/tea.png". */
export type SiteFiles = ReadonlyMap<string, Bytes>

const Manifest = record({
  kind: oneOf('site', 'code'),
  /** 32 hex digits; its owner's key and the place of its versions follow from it. */
  site: like(/^[0-9a-f]{32}$/),
  /** Public key, hex: versions signed by it count. */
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

/** The version in an inscription's bytes; null when they are something else, such as a page. */
export async function unpackSite(bytes: Bytes): Promise<SiteVersionFiles | null> {
  const read = readAs(Manifest, parseJson(fromUtf8(bytes)))
  if (!read) return null
  const { files, ...manifest } = read
  return { manifest, files: await unzipped(fromBase64(files)) }
}

// What a system or a tool keeps beside the files is nobody else's business.
const PRIVATE = /(^|\/)(\.git|\.DS_Store|__MACOSX|node_modules|\.env[^/]*)(\/|$)/

/**
 * Unzips with limits: a small archive can say that it holds more than any memory, or have thousands of files in the same place, and the
 * app would stand still for minutes to read them all.
 */
function unzipped(zipped: Uint8Array): Promise<Map<string, Bytes>> {
  let room = zipped.length
  let size = 0
  let count = 0
  const filter = ({ name, ...file }: UnzipFileInfo) => {
    room -= file.size
    size += file.originalSize
    if (room < 0 || size > UNZIPPED_MAX_BYTES || ++count > FILES_MAX)
      throw new Failure('refused', 'That is too large to be opened.')
    return !name.endsWith('/')
  }
  return settled<Record<string, Uint8Array>>((done) => unzip(zipped, { filter }, done)).then(
    (files) => new Map(Object.entries(files) as [string, Bytes][]),
  )
}

/** Files, a folder or one archive as a device hands them over. The folder they all lie in is no part of their paths. */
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

/** With the time of now, the same site put up again would be other bytes, and so another payment. */
const ZIPPED_AT = '1980-01-01T00:00'

/** All files as one archive, to keep or to take elsewhere. */
export const zipOf = (files: SiteFiles): Promise<Uint8Array> =>
  settled((done) => zip(Object.fromEntries(files), { mtime: ZIPPED_AT }, done))
