// Links to rooms in the chat. This app opens the room itself, and not the web page of the link.
import { hosts } from '#common/hosts.ts'
import { openApp } from '#common/open-app.ts'
import { onchainAppAddress } from './chain-apps.ts'
import { openChainSite } from './chain-site.ts'

export interface JoinLink {
  /** The room's short name, in capitals. */
  slug: string
  /** The invitation's code. */
  code: string | null
}

const ROOM = /^([a-z0-9]{1,8})(?:\/([a-z0-9]{8,16}))?\/?(?:[?#].*)?$/is

/** Reads a link to a room: "https://chat.example/join/tea" → TEA. null for any other text. */
export function parseJoinLink(text: string): JoinLink | null {
  const link = text.trim()
  const host = new URL(hosts.chatSite).host.replace(/^www\./, '')
  const starts = [
    ...['http://', 'https://'].flatMap((scheme) => [`${scheme}${host}/join/`, `${scheme}www.${host}/join/`]),
    'quenrix://varnok/join/',
    'quenrix:varnok/join/',
  ]
  const start = starts.find((one) => link.toLowerCase().startsWith(one))
  const [, slug, code] = (start && ROOM.exec(link.slice(start.length))) || []
  return slug ? { slug: slug.toUpperCase(), code: code ?? null } : null
}

const INVITED = 'join:'

/** Reads an invitation in the form "join:TEA/abcd1234". null for any other text. */
export const invitationAt = (place: string): JoinLink | null =>
  place.startsWith(INVITED) ? parseJoinLink(`quenrix:varnok/join/${place.slice(INVITED.length)}`) : null

/** Opens the room that a link leads to. Returns false if the text is not such a link. */
export function openJoinLink(text: string): boolean {
  const link = parseJoinLink(text)
  if (!link) return false
  const place = [link.slug, link.code].filter(Boolean).join('/')
  void onchainAppAddress('varnok').then((site) => {
    if (site) openChainSite(site, `/join/${place}`, '⛓ Varnok')
    else openApp('varnok', `${INVITED}${place}`)
  })
  return true
}
