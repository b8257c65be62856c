// The web sites that have an icon on the home screen. Here, each is only a page that says what the real one is.
import type { Service } from '../service.ts'
import { standInPage } from './stand-in.ts'

interface Site {
  name: string
  title: string
  about: string
}

/**
 * The keys are the names under which `hosts` hands out the addresses, while `name` is what the
 * address is built from and what `page` finds the site by. So `socialSite` gets the address
 * `at('timeline')`, and a request for `/timeline/` finds Morvik.
 */
const SITES: Readonly<Record<string, Site>> = {
  socialSite: { name: 'timeline', title: 'Morvik', about: "the network's public timeline" },
  glimwicks: { name: 'glimwicks', title: 'Glimwicks', about: 'a collection of pictures, and who owns them' },
  partnerPictures: { name: 'drawn-pictures', title: 'Drawn pictures', about: 'pictures that artists drew for it' },
  partnerPets: { name: 'pets', title: 'Pets', about: 'small animals that live on the chain' },
  partnerShop: { name: 'caps', title: 'Caps', about: 'a shop for caps' },
  partnerLab: { name: 'lab', title: 'Lab', about: 'experiments that are not finished' },
  partnerData: { name: 'catalogue', title: 'Catalogue', about: 'a catalogue of what is on chain' },
  twetchSite: { name: 'twetch-site', title: 'Twetch', about: 'the social network of that name' },
}

/** Pages of the timeline's site that the app links to. */
const BELOW: Readonly<Record<string, Omit<Site, 'name'>>> = {
  treasures: { title: 'The Treasure Room', about: 'everything that was found in the Maze, and by whom' },
  'fireworks.html': { title: 'Vyk Fireworks', about: 'the fireworks that clicks set off' },
}

const page = ({ request }: { request: Request }) => {
  // The path starts with a slash, so the first piece of the split is empty and is skipped:
  // `/pets/` gives `['', 'pets', '']` and the name `pets`. For `/` the name is empty, no site has
  // it, and the result is undefined instead of a page.
  const [, name = ''] = new URL(request.url).pathname.split('/')
  const site = Object.values(SITES).find((one) => one.name === name)
  return site && standInPage(site)
}

export const partnerSites: Service = {
  names: Object.values(SITES).map(({ name }) => name),
  // Goes through the same table as `names`, so a site added to `SITES` gets its name and its
  // address together.
  hosts: (at) => Object.fromEntries(Object.entries(SITES).map(([host, { name }]) => [host, at(name)])),
  routes: () => ({
    'GET ': page,
    'GET /': page,
    'GET /sumaris': ({ request }) => Response.redirect(new URL('/reader/sumaris', request.url)),
    'GET /:page': ({ part }) => {
      // Only the page is looked up, not the site it was asked of.
      const below = BELOW[part('page')]
      return below && standInPage(below)
    },
  }),
}
