// Turns typed text into a page, for people who have no file.
import { utf8 } from '#common/bytes.ts'
import type { SiteFiles } from '#people/sites/store/site-pack.ts'
import { escapeHtml } from '#ui/strangers/policies.ts'

const STYLE =
  'body{max-width:36rem;margin:0 auto;padding:2rem 1.25rem;background:#fdfaf3;color:#2b2436;font:1.125rem/1.6 system-ui,sans-serif;overflow-wrap:anywhere}h1{font-size:2rem;line-height:1.2}p{white-space:pre-line}a{color:#6f45c9}'

const linked = (html: string): string => html.replace(/https?:\/\/[^\s<]*[^\s<.,;:!?)]/g, '<a href="$&">$&</a>')

/** Returns the first line, cut to 60 characters. It is the site's name until the user types another one. */
export const headingOf = (text: string): string => text.trim().split('\n')[0]?.trim().slice(0, 60).trim() ?? ''

/** A site of one page: the first line is its heading, and empty lines separate the paragraphs. */
export function writtenSite(text: string): SiteFiles {
  const [heading = '', ...lines] = escapeHtml(text.trim()).split('\n')
  const paragraphs = lines.join('\n').split(/\n\s*\n/)
  const page = [
    '<!doctype html><html><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">',
    `<title>${heading.trim()}</title><style>${STYLE}</style></head><body>`,
    `<h1>${linked(heading.trim())}</h1>`,
    ...paragraphs.flatMap((one) => (one.trim() ? [`<p>${linked(one.trim())}</p>`] : [])),
    '</body></html>',
  ]
  return new Map([['index.html', utf8(page.join('\n'))]])
}
