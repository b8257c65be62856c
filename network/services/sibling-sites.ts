// The maker's other sites: the notes service, the chat service, the town game. One plain page stands in for all three:
// it takes a hand-over, and logs web accounts in.
import { readFile } from 'node:fs/promises'
import type { Call, Service } from '../service.ts'
import { standInPage } from './stand-in.ts'

const LOG_IN = new URL('./sibling-site.html', import.meta.url)

const SITES: Readonly<Record<string, { title: string; about: string }>> = {
  'notes-site': { title: 'Ombrick', about: 'notes and caches, which only their owner can read' },
  'chat-site': { title: 'Varnok', about: 'the chat, for people without the wallet at hand' },
  'town-game': { title: 'Brevhold', about: 'a town to live in with friends: a job, a house, an election' },
}

const page = async ({ request }: Call) => {
  const site = SITES[new URL(request.url).pathname.split('/')[1] ?? '']
  if (!site) return
  const body = `<p>Here you can try to log in: with a web account, which Profile makes, or with the wallet.</p>`
  return standInPage({ ...site, body: `${body}${await readFile(LOG_IN, 'utf8')}` })
}

export const siblingSites: Service = {
  names: Object.keys(SITES),
  hosts: (at) => ({ notesSite: at('notes-site'), chatSite: at('chat-site'), townGame: at('town-game') }),
  routes: () => ({ 'GET ': page, 'GET /': page, 'GET /:page': page }),
}
