// The maps of the network: their pages, and the levels that they draw.
import { alonePage } from '../../../../../scripts/alone-pages.ts'
import { Refused } from '../../../../service.ts'
import type { AppService } from '../apps.ts'
import { ensureKinds } from './kinds.ts'
import { levelAt } from './levels.ts'
import { newPinDesk, type PinDesk, pinRoutes } from './pins.ts'
import { wholeMap } from './whole.ts'

const pages = new Map<string, Promise<string>>()

/** A map's page. The reader serves it itself, so the map asks the reader that it came from. */
async function page(name: 'sumaris' | 'orbelle'): Promise<Response> {
  const made = pages.get(name) ?? alonePage(name, 'localnet')
  pages.set(name, made)
  return new Response(await made, { headers: { 'content-type': 'text/html; charset=utf-8' } })
}

export const sky: AppService<PinDesk> = {
  desk: newPinDesk,
  routes: (world, desk) => ({
    ...pinRoutes(desk),
    'GET /sumaris': () => page('sumaris'),
    'GET /orbelle': () => page('orbelle'),
    'GET /api/sumaris': async ({ query, request }) => {
      await ensureKinds(world)
      const level = levelAt(world, query.get('at') ?? '')
      if (!level) throw new Refused(404, { error: 'Nothing is there.' })
      const explorer = new URL('/explorer', request.url).href
      const nodes = level.nodes.map(({ txid, ...node }) => ({
        ...node,
        ...(txid ? { open: `${explorer}/tx/${txid}` } : {}),
      }))
      return { ...level, nodes }
    },
    'GET /api/sumaris/whole': async () => {
      await ensureKinds(world)
      return wholeMap(world)
    },
  }),
}
