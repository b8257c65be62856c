// What pages of strangers may load, and where a text is put to stand at the head of such a page.
import { hosts } from '#common/hosts.ts'

/** For small apps and previews: nothing leaves the page, and nothing comes in. */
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

/** A service with an address of its own is named by it alone; the local network's are parts of one. */
function sourceOf(host: string): string {
  const { origin, pathname } = new URL(host)
  return pathname === '/' ? origin : `${origin}${pathname.replace(/\/?$/, '/')}`
}

/** Where sites on chain may read the chain: the explorer, then JungleBus. */
export const chainReadOrigins = (): [explorer: string, jungleBus: string] => [
  sourceOf(hosts.explorer),
  sourceOf(hosts.jungleBus),
]

/** Where they may show inscriptions from. */
const ordinalsOrigin = (): string => sourceOf(hosts.ordinals.replace(/\/api$/, ''))

/** For sites on chain: they may read the chain, and do nothing else on the network. */
export function siteCsp(): string {
  const ordinals = ordinalsOrigin()
  return TOD_CSP.replace("connect-src 'none'", `connect-src ${[...chainReadOrigins(), ordinals].join(' ')}`)
    .replace('img-src data: blob:', `img-src data: blob: ${ordinals}`)
    .replace('media-src data: blob:', `media-src data: blob: ${ordinals}`)
}

// With any other blank before it browsers take it for text, and what follows for no head.
const DOCTYPE = /^[\t\n\f\r ]*<!doctype[^>]*>/i

/** Puts a text at the head of a page: behind its doctype, or first of all. */
export function intoHead(html: string, text: string): string {
  const before = DOCTYPE.exec(html)?.[0] ?? ''
  return before + text + html.slice(before.length)
}

const ENTITIES: Readonly<Record<string, string>> = { '&': '&amp;', '"': '&quot;', '<': '&lt;', '>': '&gt;' }

/** The text as it stands inside an attribute or between tags. */
export const escapeHtml = (text: string): string => text.replace(/[&"<>]/g, (sign) => ENTITIES[sign] ?? sign)

/** A value as it stands in a script of a page: no text in it can end the script. */
export const inScript = (value: unknown): string =>
  JSON.stringify(value).replace(/[<\u2028\u2029]/g, (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`)

export const scriptTag = (code: string): string => `<script>${code}</script>`
