// The web sites that have an icon on the home: one plain page each, which says whose it is and what it was opened with.
import type { Service } from '../service.ts'

const SITES = {
  socialSite: 'timeline',
  glimwicks: 'glimwicks',
  partnerPictures: 'drawn-pictures',
  partnerPets: 'pets',
  partnerShop: 'caps',
  partnerLab: 'lab',
  partnerData: 'catalogue',
  twetchSite: 'twetch-site',
} as const

const page = ({ request }: { request: Request }) => {
  const [, name = ''] = new URL(request.url).pathname.split('/')
  return new Response(`<!doctype html><meta charset="utf-8"><title>${name}</title><h1>${name}</h1>`, {
    headers: { 'content-type': 'text/html; charset=utf-8' },
  })
}

export const partnerSites: Service = {
  names: Object.values(SITES),
  hosts: (at) => Object.fromEntries(Object.entries(SITES).map(([host, name]) => [host, at(name)])),
  routes: () => ({ 'GET ': page, 'GET /': page }),
}
