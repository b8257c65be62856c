// Names the pages that ask, by their host. The name keeps "http://" if somebody between the phone and the site could
// pretend to be the page.
import { hosts } from '#common/hosts.ts'

export const NAMELESS = 'unknown application'

/** Whether this is one of the maker's own sites. */
export const isOwnHost = (originator: string): boolean => hosts.own.includes(originator)

/**
 * Whether another page could pass for the one with this name. If so, no permission may be remembered under the name.
 */
export const isForgeable = (originator: string): boolean => originator === NAMELESS || originator.includes('://')

/** Endings such as "co.uk", below which a country gives out names. */
const BELOW_COUNTRY = /(^|\.)(ac|co|com|edu|gov|ne|net|or|org)\.[a-z]{2}$/

/**
 * The name that a host's owner has registered: "http://a.shop.example:81" → "shop.example", "www.tea.co.uk" →
 * "tea.co.uk". Its owner can use as many names below it, and as many ports, as they like.
 */
export function ownerOf(originator: string): string {
  const host = originator.replace(/^.*:\/\//, '').replace(/:\d+$/, '')
  const labels = BELOW_COUNTRY.test(host) ? 3 : 2
  return host.split('.').slice(-labels).join('.')
}

const LOOPBACK = /^(localhost|.+\.localhost|127(\.\d{1,3}){3}|\[::1\])$/

/**
 * The name of the page at an address, or null when it has none: "shop.example", "127.0.0.1:8080",
 * "http://shop.example".
 */
export function originatorOf(address: string): string | null {
  const url = URL.canParse(address) ? new URL(address) : null
  if (!url?.host || (url.protocol !== 'https:' && url.protocol !== 'http:')) return null
  const secure = url.protocol === 'https:' || url.hostname.endsWith('.onion') || LOOPBACK.test(url.hostname)
  return secure ? url.host : `http://${url.host}`
}
