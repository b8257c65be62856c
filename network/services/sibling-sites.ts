// The maker's other sites: the notes service, the chat service, the town game. One plain page plays all three: it takes a
// hand-over, and logs web accounts in.
import { readFile } from 'node:fs/promises'
import type { Service } from '../service.ts'

const PAGE = new URL('./sibling-site.html', import.meta.url)

const page = async () => new Response(await readFile(PAGE), { headers: { 'content-type': 'text/html; charset=utf-8' } })

export const siblingSites: Service = {
  names: ['notes-site', 'chat-site', 'town-game'],
  hosts: (at) => ({ notesSite: at('notes-site'), chatSite: at('chat-site'), townGame: at('town-game') }),
  routes: () => ({ 'GET ': page, 'GET /': page, 'GET /:page': page }),
}
