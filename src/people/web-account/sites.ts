// The web sites where a web account can be used.

import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'

type SiteKey = 'ombrick' | 'varnok'

interface SiblingSite {
  readonly key: SiteKey
  readonly name: string
  readonly home: string
}

export const SIBLING_SITES: readonly SiblingSite[] = [
  {
    key: 'ombrick',
    name: 'Ombrick',
    get home() {
      return hosts.notesSite
    },
  },
  {
    key: 'varnok',
    name: 'Varnok',
    get home() {
      return hosts.chatSite
    },
  },
]

const notOurs = () => new Failure('invalid', 'That is not a site of ours.')

export function siteHome(key: string): string {
  const site = SIBLING_SITES.find((sibling) => sibling.key === key)
  if (!site) throw notOurs()
  return site.home
}

/**
 * Whether an address belongs to the town game. Compares the whole host, so that "https://town.example.evil" does not
 * pass.
 */
const isTownGame = (address: string): boolean =>
  address === hosts.townGame || address.startsWith(`${hosts.townGame.replace(/\/$/, '')}/`)

/**
 * Returns an address without the part after the "#". Throws if it is not one of our sites, since the site will get the
 * user's account.
 */
export function checkHome(address: string): string {
  const [home = ''] = address.split('#')
  if (!SIBLING_SITES.some((site) => site.home === home) && !isTownGame(home)) throw notOurs()
  return home
}
