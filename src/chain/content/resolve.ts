// Finds the web address of the picture, model or film that an inscription shows. Often the file is in another
// inscription, and the first one only points there.
import { request } from '#common/request.ts'
import type { ResolvedContent } from '#common/types/facade-services.ts'
import { firstText, leaveBody } from './body.ts'
import { fileBases } from './gateways.ts'
import { extractInnerReference, isReference } from './inner-reference.ts'

type ContentKind = ResolvedContent['kind']

const KINDS: readonly (readonly [type: RegExp, kind: ContentKind])[] = [
  [/^image\//i, 'image'],
  [/model\/|gltf|glb/i, 'model'],
  [/^video\//i, 'video'],
  [/html/i, 'html'],
  [/^text\/|json/i, 'text'],
]
const SHOWN: readonly ContentKind[] = ['image', 'model', 'video']
const TEXT_MAX = 8000
/** Bytes. A smaller SVG drawing may only point at another picture; a larger one counts as a picture itself. */
const WRAPPER_SVG_MAX = 8192

const kindOf = (contentType: string): ContentKind => KINDS.find(([type]) => type.test(contentType))?.[1] ?? 'unknown'

interface Probe {
  readonly contentType: string
  readonly ok: boolean
  /** The beginning of a text that may point at another inscription. */
  readonly body?: string
}

/**
 * What is at an address. Downloads only the beginning of texts, pages and drawings, which may point at something else.
 */
async function probeContent(address: string): Promise<Probe> {
  const answer = await request(address, { headers: { Accept: '*/*' } })
  const contentType = answer.headers.get('content-type') ?? ''
  const length = Number(answer.headers.get('content-length') ?? 0)
  const kind = kindOf(contentType)
  const mayWrap = /svg/i.test(contentType) && (length === 0 || length < WRAPPER_SVG_MAX)
  if (!answer.ok || !(mayWrap || kind === 'html' || kind === 'text')) {
    await leaveBody(answer)
    return answer.ok ? { contentType, ok: true } : { contentType: '', ok: false }
  }
  const body = await firstText(answer, TEXT_MAX)
  return mayWrap && !extractInnerReference(body) ? { contentType, ok: true } : { contentType, ok: true, body }
}

/** The file's address at the first server that has it, and the file's type; null if no server has it. */
async function find(reference: string): Promise<(Probe & { url: string }) | null> {
  for (const base of fileBases()) {
    const url = `${base}/${reference}`
    const probe = await probeContent(url).catch(() => null)
    if (probe?.ok) return { ...probe, url }
  }
  return null
}

const resolved = new Map<string, ResolvedContent>()

/**
 * The web address of the picture, model or film that an inscription shows. The kind is "unknown" if none was found.
 * Never throws.
 */
export async function resolveContent(reference: string, maxHops = 3): Promise<ResolvedContent> {
  const known = resolved.get(reference)
  if (known) return known
  let hops = 0
  let current: string | null = isReference(reference) ? reference : null
  while (current && hops <= maxHops) {
    const found = await find(current)
    const kind = kindOf(found?.contentType ?? '')
    if (found && found.body === undefined && SHOWN.includes(kind)) {
      const result = { url: found.url, contentType: found.contentType, hops, kind }
      resolved.set(reference, result)
      return result
    }
    const inner: string | null = extractInnerReference(found?.body ?? '')
    if (!inner || inner === current) break
    current = inner
    hops++
  }
  return { url: null, contentType: null, hops, kind: 'unknown' }
}
