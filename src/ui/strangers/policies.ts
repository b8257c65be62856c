// Says what strangers' pages may load, and puts our own text at the head of such a page.
import { hosts } from '#common/hosts.ts'

/**
 * For small apps, and for any page without a policy of its own: it may load nothing from the network, and send nothing
 * there.
 */
export const TOD_CSP = [
  "default-src 'none'",
  "script-src 'unsafe-inline' 'wasm-unsafe-eval'",
  "style-src 'unsafe-inline'",
  'img-src data: blob:',
  'media-src data: blob:',
  'font-src data:',
  'worker-src blob:',
  "connect-src 'none'",
  "frame-src 'none'",
  "form-action 'none'",
  "base-uri 'none'",
].join('; ')

/**
 * How a policy names a service: by its host and, if the service has one, its path. Other services on the same host stay
 * out of reach.
 */
function sourceOf(host: string): string {
  const { origin, pathname } = new URL(host)
  return pathname === '/' ? origin : `${origin}${pathname.replace(/\/?$/, '/')}`
}

/** Where sites on chain may read the chain: the explorer, then JungleBus. */
export const chainReadOrigins = (): [explorer: string, jungleBus: string] => [
  sourceOf(hosts.explorer),
  sourceOf(hosts.jungleBus),
]

/** Where sites on chain may load inscriptions from. */
const ordinalsOrigin = (): string => sourceOf(hosts.ordinals.replace(/\/api$/, ''))

/** For sites on chain: they may read the chain and load inscriptions, and nothing else on the network. */
export function siteCsp(): string {
  const ordinals = ordinalsOrigin()
  return TOD_CSP.replace("connect-src 'none'", `connect-src ${[...chainReadOrigins(), ordinals].join(' ')}`)
    .replace('img-src data: blob:', `img-src data: blob: ${ordinals}`)
    .replace('media-src data: blob:', `media-src data: blob: ${ordinals}`)
}

// Only these blanks and comments may stand before a doctype. A comment must end just where browsers end it, or a page's
// script could come first.
const DOCTYPE = /^[\t\n\f\r ]*(?:<!--(?!-?>)(?:(?!--!?>)[\s\S]){0,9999}-->[\t\n\f\r ]*){0,99}<!doctype[^>]*>/i

/** Puts a text at the head of a page: after its doctype or, without one, at the very start. */
export function intoHead(html: string, text: string): string {
  const before = DOCTYPE.exec(html)?.[0] ?? ''
  return before + text + html.slice(before.length)
}

const ENTITIES: Readonly<Record<string, string>> = { '&': '&amp;', '"': '&quot;', '<': '&lt;', '>': '&gt;' }

/** Escapes a text, so that it can stand between tags, or inside an attribute in double quotes. */
export const escapeHtml = (text: string): string => text.replace(/[&"<>]/g, (sign) => ENTITIES[sign] ?? sign)

/** Writes a value so that it can stand in a page's script: no text in it can end the script. */
export const inScript = (value: unknown): string =>
  JSON.stringify(value).replace(/[<\u2028\u2029]/g, (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`)

export const scriptTag = (code: string): string => `<script>${code}</script>`
