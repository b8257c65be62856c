// 3D models for the viewer: checks whether one can be shown, and packs it with all its parts into one `data:` address.
import { fromUtf8, toBase64, utf8 } from '#common/bytes.ts'
import { deadline } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { type Request, request } from '#common/request.ts'
import type { ModelCheck } from '#common/types/facade-services.ts'
import { bytesUpTo, leaveBody } from './body.ts'
import { isPartHost, modelPartCandidates, partAddress } from './model-parts.ts'
import { isTooHeavy, listIn } from './model-weight.ts'
import { sniffImageType } from './picture-size.ts'

const SIZE_MAX = 48 * 1024 * 1024
const TIME_LIMIT_MS = 60_000
const PLAIN_TYPE = 'application/octet-stream'

const startsWith = (bytes: Uint8Array, text: string, at = 0) =>
  [...text].every((char, i) => bytes[at + i] === char.charCodeAt(0))

/** Whether this is a binary model, which can carry its parts inside. */
const isBinary = (bytes: Uint8Array) => startsWith(bytes, 'glTF')

const tooLarge = () => new Failure('refused', 'That model is too large to show.')
const unread = () => new Failure('damaged', 'The model file could not be read.')

interface Download {
  readonly maxBytes: number
  readonly fetchFn: Request
  /** Whether the first bytes are enough. The download then ends early. */
  readonly enough?: (start: Uint8Array) => boolean
}

async function download(url: string, { maxBytes, fetchFn, enough }: Download): Promise<Uint8Array<ArrayBuffer>> {
  const answer = await fetchFn(url, { signal: deadline(TIME_LIMIT_MS) })
  if (!answer.ok) {
    await leaveBody(answer)
    throw new Failure('not-found', `The model could not be downloaded (${answer.status}).`)
  }
  const bytes = await bytesUpTo(answer, maxBytes, enough)
  if (!bytes) throw tooLarge()
  return bytes
}

/** An entry of a model's `buffers` or `images`. */
interface Part {
  uri?: unknown
  byteLength?: unknown
  mimeType?: unknown
}

interface Model {
  readonly json: unknown
  /** The binary chunk of a binary model, which can hold its points and pictures. */
  readonly inside?: Uint8Array
  readonly buffers: Part[]
  readonly images: Part[]
}

function readModel(bytes: Uint8Array): Model {
  const json = parseJson(fromUtf8(bytes))
  if (typeof json !== 'object' || json === null) throw unread()
  return modelOf(json)
}

/** After its head, a binary model consists of chunks. Each has its length, its type, and its content. */
const CHUNKS_AT = 12
const CHUNK_HEAD = 8
/** The types of the two chunks that are read: "JSON" and "BIN", written as numbers. */
const DESCRIPTION = 0x4e4f534a
const PARTS = 0x004e4942

function readBinaryModel(file: Uint8Array): Model {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength)
  const chunks = new Map<number, Uint8Array>()
  for (let at = CHUNKS_AT; at + CHUNK_HEAD <= file.length; ) {
    const end = at + CHUNK_HEAD + view.getUint32(at, true)
    const type = view.getUint32(at + 4, true)
    // Refuse a file with a second "JSON" or "BIN" chunk: the viewer might use the one that was not checked.
    if (chunks.has(type) && (type === DESCRIPTION || type === PARTS)) throw unread()
    chunks.set(type, file.subarray(at + CHUNK_HEAD, end))
    at = end
  }
  const json = parseJson(fromUtf8(chunks.get(DESCRIPTION) ?? new Uint8Array()))
  const inside = chunks.get(PARTS)
  return { ...modelOf(json), ...(inside && { inside }) }
}

/** The strangers' hosts from which the viewer would fetch parts of the model. */
function strangeHostsOf({ buffers, images }: Model, url: string): string[] {
  const named = [...buffers, ...images].flatMap((part) => partAddress(outsideUri(part) ?? '') ?? [])
  return [...new Set(named.filter((address) => !isPartHost(address, url)).map(({ host }) => host))]
}

function modelOf(json: unknown): Model {
  const parts = (name: string): Part[] =>
    listIn(json, name).filter((part) => typeof part === 'object' && part !== null) as Part[]
  return { json, buffers: parts('buffers'), images: parts('images') }
}

/** The address of a part that lies outside the model, or null. */
const outsideUri = ({ uri }: Part): string | null =>
  typeof uri === 'string' && uri !== '' && !/^\s*data:/i.test(uri) ? uri : null

const dataAddress = (type: string, bytes: Uint8Array) => `data:${type};base64,${toBase64(bytes)}`

/**
 * The bytes of a part, from the first source that has all of it; null if none does. Throws if the part is too large.
 */
async function fetchPart(
  candidates: readonly string[],
  shortest: number,
  options: Download,
): Promise<Uint8Array<ArrayBuffer> | null> {
  for (const candidate of candidates)
    try {
      const bytes = await download(candidate, options)
      if (bytes.length >= shortest) return bytes
    } catch (error) {
      if (error instanceof Failure && error.code === 'refused') throw error
    }
  return null
}

/** Downloads a model and returns it as one `data:` address, with its separate files packed into it. */
export async function packModel(
  url: string,
  { maxBytes = SIZE_MAX, fetchFn = request }: { maxBytes?: number; fetchFn?: Request } = {},
): Promise<string> {
  const file = await download(url, { maxBytes, fetchFn })
  const model = isBinary(file) ? readBinaryModel(file) : readModel(file)
  const { json, inside, buffers, images } = model
  if (isBinary(file)) {
    if (isTooHeavy(json, inside)) throw tooLarge()
    const hosts = strangeHostsOf(model, url)
    if (hosts.length > 0) throw new Failure('refused', strangeHostsText(hosts))
    if (![...buffers, ...images].some(outsideUri)) return dataAddress('model/gltf-binary', file)
    // The viewer would fetch the other parts, however large they are. So pack everything into a glTF JSON model.
    const [first] = buffers
    if (first && first.uri === undefined && inside) first.uri = dataAddress(PLAIN_TYPE, inside)
  }
  const missing = new Set<string>()
  const strange = new Set<string>()
  let size = file.length
  for (const part of [...buffers, ...images]) {
    const uri = outsideUri(part)
    if (uri === null) continue
    const isBuffer = buffers.includes(part)
    const shortest = isBuffer && typeof part.byteLength === 'number' ? part.byteLength : 0
    const candidates = modelPartCandidates(uri, url)
    const bytes = await fetchPart(candidates, shortest, { maxBytes: maxBytes - size, fetchFn })
    if (!bytes) {
      const address = partAddress(uri, url)
      if (address && !isPartHost(address, url)) strange.add(address.host)
      else missing.add(address?.host ?? uri)
      continue
    }
    size += bytes.length
    const type = typeof part.mimeType === 'string' && part.mimeType ? part.mimeType : sniffImageType(bytes)
    part.uri = dataAddress((!isBuffer && type) || PLAIN_TYPE, bytes)
  }
  if (strange.size > 0) throw new Failure('refused', strangeHostsText([...strange]))
  if (missing.size > 0)
    throw new Failure(
      'not-found',
      `This model's parts are kept on ${[...missing].join(', ')}, which is not answering, so it shows as a picture for now.`,
    )
  if (isTooHeavy(json)) throw tooLarge()
  return dataAddress('model/gltf+json', utf8(JSON.stringify(json)))
}

const strangeHostsText = (hosts: readonly string[]): string =>
  `This model's parts are kept on ${hosts.join(', ')}. Whoever runs that would see that you looked at it, so it shows as a picture.`

const loadable: ModelCheck = { loadable: true, missingHosts: [], reason: null }

async function answers(url: string): Promise<boolean> {
  const headers = { Range: 'bytes=0-64' }
  const answer = await request(url, { headers, signal: deadline(TIME_LIMIT_MS) }).catch(() => null)
  if (answer) await leaveBody(answer)
  return answer?.ok === true
}

async function check(url: string): Promise<ModelCheck> {
  const file = await download(url, { maxBytes: SIZE_MAX, fetchFn: request, enough: isBinary })
  if (isBinary(file)) return loadable
  const { buffers, images } = readModel(file)
  /** One part for each host, to see whether that host still answers. */
  const samples = new Map<string, string>()
  for (const part of [...buffers, ...images]) {
    const address = partAddress(outsideUri(part) ?? '')
    if (address && !samples.has(address.host)) samples.set(address.host, address.href)
  }
  const strangeHosts = [...samples].filter(([, sample]) => !isPartHost(new URL(sample), url)).map(([host]) => host)
  if (strangeHosts.length > 0)
    return { loadable: false, missingHosts: strangeHosts, reason: strangeHostsText(strangeHosts) }
  const missingHosts: string[] = []
  for (const [host, sample] of samples) if (!(await answers(sample))) missingHosts.push(host)
  if (missingHosts.length === 0) return loadable
  return {
    loadable: false,
    missingHosts,
    reason: `This model's geometry is hosted on ${missingHosts.join(', ')}, which is no longer responding. Only the description of the model is on chain; the model itself was never stored there.`,
  }
}

const checked = new Map<string, Promise<ModelCheck>>()

/**
 * Whether a model can probably be shown: its file can be read, and its parts are on known hosts that answer. Parts
 * without a full web address, and the parts of a binary model, are not checked. Never throws. Keeps each result until
 * the app restarts, even if only the connection failed.
 */
export function checkModel(url: string): Promise<ModelCheck> {
  const known = checked.get(url)
  if (known) return known
  const checking = check(url).catch((error: unknown) => ({
    loadable: false,
    missingHosts: [],
    reason: messageOf(error) || 'The model could not be read.',
  }))
  checked.set(url, checking)
  return checking
}
