// The network's own sites on chain.
import { inscriptionScript } from '#chain/scripts/inscriptions/write.ts'
import { utf8 } from '#common/bytes.ts'
import type { Routes } from '../../service.ts'
import type { World } from '../../world.ts'
import { HOUSE_ADDRESS } from './house.ts'

/** Without one of the chat, the app's own box does its work. */
const FIRST_SITES = ['dravo']

const page = (name: string) =>
  `<!doctype html><meta charset="utf-8"><title>${name}</title><h1>${name}</h1><p>This page stands on the local chain.</p>`

/** Puts the first sites on chain when somebody looks for them, unless a test has published some. */
function publish({ main, reader: { sites } }: World): void {
  if (sites.size > 0) return
  const scripts = FIRST_SITES.map((name) => inscriptionScript(HOUSE_ADDRESS, 'text/html', utf8(page(name))))
  const { txid } = main.pay(scripts.map((script) => ({ script, satoshis: 1 })))
  for (const [vout, name] of FIRST_SITES.entries()) sites.set(name, `${txid}_${vout}`)
}

export const siteRoutes = (world: World): Routes => ({
  'GET /api/onchain/sites': () => {
    publish(world)
    return { sites: [...world.reader.sites].map(([name, address]) => ({ name, address })) }
  },
})
