// The web sites that have an icon on the home. Here stands only a door to each, which says whose it is.
import type { Service } from '../service.ts'

interface Site {
  name: string
  title: string
  /** What one finds there on the real network. */
  about: string
}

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

const pageOf = ({ title, about }: Site) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>
  body { display: grid; place-content: center; gap: 12px; min-height: 100vh; margin: 0; padding: 24px; box-sizing: border-box;
    background: #17121f; color: #efeaf6; font: 17px/1.5 system-ui, sans-serif; text-align: center }
  h1 { margin: 0; font-size: 32px; letter-spacing: -.03em }
  p { max-width: 22rem; margin: 0; color: #a79db5 }
</style>
<h1>${title}</h1>
<p>On the real network this opens ${about}.</p>
<p>This is the local network: only the door stands here.</p>
`

const page = ({ request }: { request: Request }) => {
  const [, name = ''] = new URL(request.url).pathname.split('/')
  const site = Object.values(SITES).find((one) => one.name === name)
  return site && new Response(pageOf(site), { headers: { 'content-type': 'text/html; charset=utf-8' } })
}

export const partnerSites: Service = {
  names: Object.values(SITES).map(({ name }) => name),
  hosts: (at) => Object.fromEntries(Object.entries(SITES).map(([host, { name }]) => [host, at(name)])),
  routes: () => ({ 'GET ': page, 'GET /': page }),
}
