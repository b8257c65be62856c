// Finds the geometry and textures of models that are written as glTF JSON. They are kept elsewhere, often on hosts that
// are long gone, but the same files may still lie on the chain.
import { hosts } from '#common/hosts.ts'
import { contentBases, fileBases } from './gateways.ts'

const B_FILE = /^b:\/\/([0-9a-f]{64})$/i
const NAMED_BY_TXID = /^([0-9a-f]{64})(?:\.[a-z0-9]{1,5})?$/i

/** Hosts that name their files by the transaction that carries them. */
const isFileHost = (hostname: string): boolean =>
  [...hosts.files, hosts.twetchMedia]
    .map((address) => new URL(address).hostname)
    .some((host) => hostname === host || hostname.endsWith(`.${host}`))

/** The web address that a part's uri means; null if it means none. A relative uri needs the address of the model. */
export function partAddress(uri: string, modelUrl?: string): URL | null {
  try {
    const url = new URL(uri, modelUrl)
    return url.protocol === 'https:' || url.protocol === 'http:' ? url : null
  } catch {
    return null
  }
}

/**
 * Whether to ask this host for parts: only the model's own host and the public file servers. Otherwise, anybody could
 * send a model whose parts are on a host of their own, and learn who looks at it.
 */
export const isPartHost = (url: URL, modelUrl: string): boolean =>
  [modelUrl, ...fileBases()].some((base) => new URL(base).host === url.host) || isFileHost(url.hostname)

/** Where to look for one part of a model, in order; nowhere for a stranger's host. */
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
