// Finds the geometry and textures of glTF models. Many of them were kept on hosts that no longer exist, but the same
// files may still be on the chain.
import { hosts } from '#common/hosts.ts'
import { contentBases, fileBases } from './gateways.ts'

const B_FILE = /^b:\/\/([0-9a-f]{64})$/i
const NAMED_BY_TXID = /^([0-9a-f]{64})(?:\.[a-z0-9]{1,5})?$/i

/** Whether a host names its files by the transactions that carry them. */
const isFileHost = (hostname: string): boolean =>
  [...hosts.files, hosts.twetchMedia]
    .map((address) => new URL(address).hostname)
    .some((host) => hostname === host || hostname.endsWith(`.${host}`))

/**
 * The web address of a model's part; null if `uri` does not lead to one. A relative `uri` needs the address of the
 * model.
 */
export function partAddress(uri: string, modelUrl?: string): URL | null {
  try {
    const url = new URL(uri, modelUrl)
    return url.protocol === 'https:' || url.protocol === 'http:' ? url : null
  } catch {
    return null
  }
}

/**
 * Whether to ask this host for parts: only the model's own host and the public file servers. Any other host might
 * belong to the model's sender, who would learn who looks at it.
 */
export const isPartHost = (url: URL, modelUrl: string): boolean =>
  [modelUrl, ...fileBases()].some((base) => new URL(base).host === url.host) || isFileHost(url.hostname)

/**
 * The addresses to try for one part of a model, in order; none if the part is inside the model or on a stranger's host.
 */
export function modelPartCandidates(uri: string, modelUrl: string): string[] {
  const trimmed = uri.trim()
  if (trimmed === '' || /^data:/i.test(trimmed)) return []
  const [, onChain] = B_FILE.exec(trimmed) ?? []
  if (onChain) return fileBases().map((base) => `${base}/${onChain.toLowerCase()}`)

  const url = partAddress(trimmed, modelUrl)
  if (!url || !isPartHost(url, modelUrl)) return []
  const [hash] = /[0-9a-f]{64}/i.exec(url.pathname) ?? []
  if (!hash || !isFileHost(url.hostname)) return [url.href]
  const [, txid] = NAMED_BY_TXID.exec(url.pathname.split('/').at(-1) ?? '') ?? []
  return [
    ...(txid ? contentBases().map((base) => `${base}/${txid.toLowerCase()}`) : []),
    `${hosts.twetch}/v1/media/${hash.toLowerCase()}.bin?v=4&raw=1`,
    url.href,
  ]
}
