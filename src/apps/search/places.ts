// The directory of places that the search itself knows.
import { hosts } from '#common/hosts.ts'

export interface Place {
  kind: 'place'
  name: string
  note: string
  /** The id of the app that this place opens. A place without an app has a `url`. */
  app?: string
  url?: string
}

const APPS = [
  ['Hexrel', 'the imageboard', 'chan'],
  ['Brakewood', 'communities, threads, votes (it was Snivvit)', 'snivvit'],
  ['Tazzlevid', 'video, inscribed (it was Ploove)', 'ploove'],
  ['Market', 'goods, files, ordinals', 'market'],
  ['Dwelm List', 'the classifieds', 'classifieds'],
  ['Dravo', 'the wiki, every version', 'dravo'],
  ['Library', 'the images you have claimed', 'library'],
  ['Varnok', 'the general chat, your servers and DMs', 'varnok'],
  ['Registry', 'domains, handles, boards', 'names'],
  ['ID', 'your card and your number', 'id'],
  ['Velmora', 'the land and its deeds', 'map'],
] as const

const hostOf = (address: string): string => address.replace(/^https?:\/\//, '').replace(/\/.*$/, '')

/** Places that open as web pages. Leaves out those whose address is not set in `hosts`. */
const sites = (): Place[] =>
  (
    [
      ['Morvik', `${hostOf(hosts.socialSite)}, the timeline`, hosts.socialSite],
      ['Explorer', 'blocks, transactions and addresses', hosts.explorerPages],
      ['Coins ⇄ BSV', "the swap partner's site of positions on chain", hosts.swapPartner],
      ['Glimwicks', 'a collection of pictures', hosts.glimwicks],
      ['Drawn pictures', 'pictures drawn by hand, one of each', hosts.partnerPictures],
      ['Caps', 'a shop of headwear', hosts.partnerShop],
      ['Lab', "a person's site of tools and games", hosts.partnerLab],
      ['Catalogue', 'data that nobody can change', hosts.partnerData],
    ] as const
  )
    .filter(([, , url]) => !hostOf(url).endsWith('.invalid'))
    .map(([name, note, url]) => ({ kind: 'place', name, note, url }))

export const places = (): Place[] => [
  ...APPS.map(([name, note, app]): Place => ({ kind: 'place', name, note, app })),
  ...sites(),
]
