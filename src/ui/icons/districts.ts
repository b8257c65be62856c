// Sorts the apps by what they are for, into the six districts of the network. The launcher, the home's first folders
// and the Ravid (the network as a city to walk in) use these districts.

/** The app of the swap partner, the service that turns BSV into other coins and back. */
export const ZORTA_APP_ID = 'app:ea4e415bb4b69f4f1c488f4efde194b794153958d37f43b9879b5a8138d304b0'

interface District {
  id: string
  name: string
  about: string
  /** Ids of apps, in the order in which they are shown. */
  apps: readonly string[]
}

const listed = (ids: string): string[] => ids.split(' ')

export const DISTRICT_APPS: readonly District[] = [
  {
    id: 'talk',
    name: 'Talk',
    about: 'timelines, chat, mail and communities',
    apps: listed('morvik twetch varnok mail snivvit hexrel declare vote'),
  },
  {
    id: 'play',
    name: 'Play and watch',
    about: 'games, music and video',
    apps: listed(
      'games maze ski casino halls conquest clicker pet-game map player ploove paint glimwicks pictures lab',
    ),
  },
  {
    id: 'money',
    name: 'Money',
    about: 'coins, markets and predictions',
    apps: listed(
      `wallet ${ZORTA_APP_ID} coins predict market ads headwear zevizo radio mylistings classifieds zortaswap richlist disputes`,
    ),
  },
  {
    id: 'make',
    name: 'Make',
    about: 'sites, collectibles, apps and names',
    apps: listed('void mint workshop kit den names ombrick'),
  },
  {
    id: 'explore',
    name: 'Explore',
    about: 'search, knowledge and the chain itself',
    apps: listed('oasis directory quarfe dravo sumaris quelvistor netmap explorer oramel'),
  },
  {
    id: 'you',
    name: 'You',
    about: 'your profile, your things, your machine',
    apps: listed('profile id library catalogue personalize crask founders houses seatkeys'),
  },
]

/** The apps that are featured until the network has named some. */
export const DEFAULT_FEATURED_APPS: readonly string[] = [
  'maze',
  ZORTA_APP_ID,
  'conquest',
  'player',
  'coins',
  'ploove',
  'varnok',
]

export interface DistrictOf<Entry> {
  id: string
  name: string
  about: string
  items: Entry[]
}

/** The apps of each district. Apps that no district names are added to "Explore". */
export function appsByDistrict<Entry extends { id: string }>(apps: readonly Entry[]): DistrictOf<Entry>[] {
  const ofId = new Map(apps.map((app) => [app.id, app]))
  const placed = new Set(DISTRICT_APPS.flatMap((district) => district.apps))
  return DISTRICT_APPS.map(({ id, name, about, apps: ids }) => {
    const items = ids.flatMap((member) => ofId.get(member) ?? [])
    return {
      id,
      name,
      about,
      items: id === 'explore' ? [...items, ...apps.filter((app) => !placed.has(app.id))] : items,
    }
  })
}
