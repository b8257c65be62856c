// The product's own web site: the newest version, the page for paying by card, and stand-ins for its other pages.
import { readFile } from 'node:fs/promises'
import { APP_VERSION } from '#common/version.ts'
import { Refused, type Service } from '../service.ts'
import { standInPage } from './stand-in.ts'

/** Pages with only one app each, for headsets. */
const WORLDS: Readonly<Record<string, string>> = {
  'maze.html': 'The Velmora Maze',
  'ravid.html': 'The Ravid',
  'halls.html': 'Rur Idezo',
}

/**
 * Found from the place of this module, so it does not matter which folder the program is started
 * in.
 */
const BUY_PAGE = new URL('./buy.html', import.meta.url)

export const productSite: Service = {
  names: ['product-site'],
  hosts: (at) => ({ productSite: `${at('product-site')}/` }),
  routes: ({ reader }) => {
    // Makes the handler for one way out of `requires_payment`. An unknown secret and a sale that
    // has already moved on get the same 404, so a sale can be paid or rejected once: after
    // `reject`, a call of `pay` finds `rejected` and is refused.
    const move = (status: 'fulfillment_processing' | 'rejected') => (secret: string) => {
      const sale = reader.cardSales.get(secret)
      if (sale?.status !== 'requires_payment') throw new Refused(404, { error: 'Nothing is waiting to be paid here.' })
      // Changes the sale that the reader holds in `cardSales`, so the reader sees the new status
      // without being told.
      sale.status = status
      return { status }
    }
    const pay = move('fulfillment_processing')
    const reject = move('rejected')
    return {
      'GET /version.json': () => ({ version: APP_VERSION }),
      'GET /buy.html': async () =>
        new Response(await readFile(BUY_PAGE), { headers: { 'content-type': 'text/html; charset=utf-8' } }),
      'GET /': () => standInPage({ title: 'Quenrix', about: 'the page where the app is handed out' }),
      'GET /nodes': () => standInPage({ title: 'Nodes', about: 'how to run a node of the network' }),
      'GET /:page': ({ part }) => {
        // The lookup gives the title alone. The text about the page is the same for each world.
        const title = WORLDS[part('page')]
        return title && standInPage({ title, about: 'the same world in a browser, where a headset can enter it' })
      },
      'POST /buy/:secret/pay': ({ part }) => pay(part('secret')),
      'POST /buy/:secret/reject': ({ part }) => reject(part('secret')),
    }
  },
}
