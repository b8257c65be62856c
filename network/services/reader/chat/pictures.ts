// Small pictures that the chat shows: of servers, people and flags.
import { hueOf } from '#common/texts/hue.ts'
import type { Routes } from '../../../service.ts'
import type { World } from '../../../world.ts'

/** A disc in a colour of its own for each name, with its first letter. */
function disc(name: string): Response {
  const letter = /[a-z0-9]/i.exec(name)?.[0].toUpperCase() ?? '?'
  const text = `<text x="32" y="43" text-anchor="middle" font-family="sans-serif" font-size="32" fill="#fff">${letter}</text>`
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><circle cx="32" cy="32" r="32" fill="hsl(${hueOf(name)} 42% 40%)"/>${text}</svg>`
  return new Response(svg, { headers: { 'content-type': 'image/svg+xml' } })
}

export const chatPictureRoutes = ({ reader: { chat } }: World): Routes => ({
  'GET /api/boards/:slug/icon': ({ part }) => (chat.servers.has(part('slug')) ? disc(part('slug')) : undefined),
  'GET /api/deed/board/:file': ({ part }) => disc(part('file')),
  'GET /flags/:file': ({ part }) => disc(part('file')),
})
