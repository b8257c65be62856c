// Makes a single page out of a site's files. The page is shown in a frame without an origin, where it can't load other
// files of the site.
import { type Bytes, fromUtf8, toBase64 } from '#common/bytes.ts'
import { escapeHtml } from './policies.ts'

type Files = ReadonlyMap<string, Bytes>

const TYPES: Readonly<Record<string, string>> = {
  avif: 'image/avif',
  gif: 'image/gif',
  ico: 'image/x-icon',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  png: 'image/png',
  svg: 'image/svg+xml',
  webp: 'image/webp',
  mp3: 'audio/mpeg',
  ogg: 'audio/ogg',
  wav: 'audio/wav',
  mp4: 'video/mp4',
  webm: 'video/webm',
  woff: 'font/woff',
  woff2: 'font/woff2',
  ttf: 'font/ttf',
  css: 'text/css',
  html: 'text/html',
  js: 'text/javascript',
  json: 'application/json',
}

const typeOf = (path: string): string =>
  TYPES[path.split('.').at(-1)?.toLowerCase() ?? ''] ?? 'application/octet-stream'

const dataUrl = (type: string, bytes: Bytes): string => `data:${type};base64,${toBase64(bytes)}`

/**
 * "../a.css" seen from "pages/tea.html" → "a.css"; null for an address on another server, one like "javascript:…", or
 * one that can't be decoded.
 */
export function pathFrom(page: string, address: string): string | null {
  if (/^[a-z][\w+.-]*:|^\/\//i.test(address)) return null
  const base = 'https://site.invalid/'
  try {
    const url = new URL(address, base + page.split('/').map(encodeURIComponent).join('/'))
    if (!url.href.startsWith(base)) return null
    return decodeURIComponent(url.pathname.slice(1)) || 'index.html'
  } catch {
    return null
  }
}

/**
 * How many bytes of other files may be written into one page. Without a limit, a page could name the same picture a
 * thousand times, or styles could import each other.
 */
const WRITTEN_BYTES_MAX = 60_000_000

/** Finds the files that a page names. A file that no longer fits into the page is not found. */
class Folder {
  private room = WRITTEN_BYTES_MAX
  private readonly files: Files

  constructor(files: Files) {
    this.files = files
  }

  find(page: string, address: string | null): { at: string; bytes: Bytes } | null {
    const at = address === null ? null : pathFrom(page, address.trim())
    const bytes = at === null ? undefined : this.files.get(at)
    if (at === null || !bytes || bytes.length > this.room) return null
    this.room -= bytes.length
    return { at, bytes }
  }

  /** Returns a style sheet with its pictures, its fonts and the style sheets that it imports written into it. */
  style(path: string, css: string, within: readonly string[] = [path]): string {
    return css
      .replace(/@import\s{1,9}(?:url\()?["']?([^"')\s;]{1,500})["']?\)?\s{0,9};/g, (_, address: string) => {
        const found = within.length < 9 ? this.find(path, address) : null
        if (!found || within.includes(found.at)) return ''
        return this.style(found.at, fromUtf8(found.bytes), [...within, found.at])
      })
      .replace(/url\(\s{0,9}(["']?)([^"')\s]{1,500})\1\s{0,9}\)/g, (whole, _, address: string) => {
        const found = this.find(path, address)
        return found ? `url("${dataUrl(typeOf(found.at), found.bytes)}")` : whole
      })
  }
}

/**
 * The elements that can load a picture, a sound, a film or subtitles, with the attribute that holds the file's address.
 */
const SOURCES = [
  ['img, source, audio, video, track, input', 'src'],
  ['video', 'poster'],
  ['image, use', 'href'],
] as const

/** Returns a page of a site, with its scripts, styles, pictures and sounds written into it. */
export function pageText(files: Files, path: string): string {
  const html = fromUtf8(files.get(path) ?? new Uint8Array())
  if (files.size === 1) return html
  // A document that is only parsed runs no scripts and loads nothing.
  const page = new DOMParser().parseFromString(html, 'text/html')
  const folder = new Folder(files)
  const fileOf = (element: Element, attribute: string) => folder.find(path, element.getAttribute(attribute))
  for (const link of page.querySelectorAll('link[rel~="stylesheet" i]')) {
    const found = fileOf(link, 'href')
    const style = page.createElement('style')
    if (!found) continue
    style.textContent = folder.style(found.at, fromUtf8(found.bytes)).replace(/<\/(style)/gi, '<\\/$1')
    if (link.hasAttribute('media')) style.media = link.getAttribute('media') ?? ''
    link.replaceWith(style)
  }
  for (const style of page.querySelectorAll('style'))
    if (style.textContent.includes('url(')) style.textContent = folder.style(path, style.textContent)
  for (const script of page.querySelectorAll('script[src]')) {
    const found = fileOf(script, 'src')
    if (!found) continue
    const waits = script.hasAttribute('defer') || script.hasAttribute('async')
    for (const name of ['src', 'defer', 'async', 'integrity', 'crossorigin']) script.removeAttribute(name)
    script.textContent = fromUtf8(found.bytes).replace(/<(\/script|!--)/gi, '\\x3c$1')
    // A script with `defer` or `async` does not hold up its page. Written into the page, it would run immediately, so
    // it goes to the end.
    if (waits && script.getAttribute('type') !== 'module') page.body.append(script)
  }
  for (const [elements, attribute] of SOURCES)
    for (const element of page.querySelectorAll(elements)) {
      const found = fileOf(element, attribute)
      if (found) element.setAttribute(attribute, dataUrl(typeOf(found.at), found.bytes))
    }
  return `<!doctype html>\n${page.documentElement.outerHTML}`
}

const SHOWN = 'margin:0;min-height:100vh;display:grid;place-items:center;background:#120e1a;color:#ebe5f4'

/**
 * Makes a page of a file on chain. Pictures, sounds, films and texts get a page around them. Returns null if the file
 * can't be shown.
 */
export function singlePage(type: string, bytes: Bytes): string | null {
  const [kind = ''] = type.toLowerCase().split(';')
  if (kind === 'text/html') return fromUtf8(bytes)
  const url = () => dataUrl(kind, bytes)
  const around = (inside: string) => `<!doctype html><body style="${SHOWN}">${inside}`
  if (/^image\/[\w+.-]+$/.test(kind)) return around(`<img alt="" style="max-width:100%" src="${url()}">`)
  if (/^video\/[\w+.-]+$/.test(kind)) return around(`<video controls style="max-width:100%" src="${url()}"></video>`)
  if (/^audio\/[\w+.-]+$/.test(kind)) return around(`<audio controls src="${url()}"></audio>`)
  if (!/^text\/|json/.test(kind)) return null
  return `<!doctype html><body><pre style="white-space:pre-wrap;overflow-wrap:anywhere">${escapeHtml(fromUtf8(bytes))}</pre>`
}
