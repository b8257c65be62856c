// What a typed address opens: a web page, something on the chain, or an app.

import { withoutEndSlashes } from '#common/addresses/public-host.ts'
import { voidAddressIn } from '#common/addresses/void-address.ts'
import { deadline } from '#common/clock.ts'
import { parseJson, pick } from '#common/json.ts'
import { readerFetch } from './reader.ts'

const ASK_MS = 12_000

interface ResolvedAddress {
  /** The address to open. Null if a `.vyk` name opens an app or something on the chain, or if nothing was found. */
  readonly url: string | null
  /** This and the fields below are only set for a `.vyk` name. */
  readonly name?: string
  readonly registered?: boolean
  /** The app that the name opens. */
  readonly app?: string
  /** What on the chain the name opens: "tod:…", "ord:…" or "site:…". */
  readonly chain?: string
}

const WEB = /^https?:\/\//i
const VYK_HOST = /^https?:\/\/[a-z0-9-]+\.vyk(\/|$)/i
const VYK_NAME = /^(?:https?:\/\/)?([a-z0-9][a-z0-9-]{0,62}\.vyk)(\/.*)?$/i
const ONION = /^[a-z2-7]{16,56}\.onion([/:]|$)/i
const OUTPOINT = /^(?:chain:)?([0-9a-f]{64})[_i.](\d+)$/i
const APP_TARGET = /^app:([a-z0-9-]+)$/i
const CHAIN_TARGET = /^(tod|ord|site):([a-z0-9][a-z0-9-]{0,30}|[0-9a-f]{64}[._]\d+)$/i
const PLAIN_HOST = /^(?:\d{1,3}(?:\.\d{1,3}){3}|localhost)(?::\d+)?(?:\/|$)/i

/** The web address of a name's target. IP addresses and `localhost` get `http`, since they have no certificate. */
function webTarget(target: string): string {
  const bare = target.replace(WEB, '')
  if (PLAIN_HOST.test(bare)) return `http://${bare}`
  return WEB.test(target) ? target : `https://${target}`
}

async function resolveName(name: string, path: string): Promise<ResolvedAddress> {
  let answer: unknown
  try {
    const path = `/api/name/resolve/${encodeURIComponent(name)}`
    const response = await readerFetch(path, { signal: deadline(ASK_MS), first: true })
    if (response.status < 500) answer = parseJson(await response.text())
  } catch {
    return { url: null, name }
  }
  if (typeof answer !== 'object' || answer === null) return { url: null, name }

  const registered = Boolean(pick(answer, 'registered'))
  const told = pick(answer, 'target')
  const target = typeof told === 'string' ? told.trim() : ''
  if (!registered || !target) return { url: null, name, registered }
  const app = APP_TARGET.exec(target)?.[1]
  if (app) return { url: null, name, registered, app: app.toLowerCase() }
  const [, kind, rest] = CHAIN_TARGET.exec(target) ?? []
  if (kind) return { url: null, name, registered, chain: `${kind.toLowerCase()}:${rest}` }
  return { url: webTarget(target).replace(/\/$/, '') + path, name, registered }
}

/** Finds out what a typed address opens. Never fails: whatever can't be found out is left out. */
export async function resolveAddress(typed: string): Promise<ResolvedAddress> {
  const text = typed.trim()
  if (!text) return { url: null }
  const site = voidAddressIn(text)
  if (site) return { url: site }
  const [, txid, vout] = OUTPOINT.exec(withoutEndSlashes(text.replace(WEB, ''))) ?? []
  if (txid) return { url: `chain:${txid.toLowerCase()}_${vout}` }
  if (WEB.test(text) && !VYK_HOST.test(text)) return { url: text }
  const [, name, path = ''] = VYK_NAME.exec(text) ?? []
  if (name) return resolveName(name.toLowerCase(), path)
  return { url: `${ONION.test(text) ? 'http' : 'https'}://${text}` }
}
