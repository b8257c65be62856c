// The block explorer, for the main and the test network.
import type { Routes, Service } from '../service.ts'
import { addressRoutes } from './explorer/addresses.ts'
import { chainRoutes, headerRoutes } from './explorer/chain.ts'
import { pageRoutes } from './explorer/pages.ts'
import { transactionRoutes } from './explorer/transactions.ts'

/**
 * Puts the base after the method of each route: 'GET /chain/info' becomes 'GET
 * /v1/bsv/main/chain/info'. Only the first space in a name is replaced, which is the one after the
 * method.
 */
const under = (base: string, routes: Routes): Routes =>
  Object.fromEntries(Object.entries(routes).map(([name, answer]) => [name.replace(' ', ` ${base}`), answer]))

export const explorer: Service = {
  names: ['explorer'],
  hosts: (at) => ({
    explorer: at('explorer'),
    explorerPages: at('explorer'),
    explorerRate: 1000,
    explorerRateWithKey: 1000,
  }),
  // The pages for people keep their bare paths and show the main network only. Block headers and
  // the exchange rate are likewise served for main alone, while both networks share the same row
  // limits.
  routes: (world) => ({
    ...pageRoutes(world.main),
    ...under('/v1/bsv/main', {
      ...addressRoutes(world.main, world.explorerRows),
      ...transactionRoutes(world.main),
      ...chainRoutes(world.main),
      ...headerRoutes(world),
      'GET /exchangerate': () => ({ currency: 'USD', rate: world.price.usd, time: Math.floor(Date.now() / 1000) }),
    }),
    ...under('/v1/bsv/test', {
      ...addressRoutes(world.test, world.explorerRows),
      ...transactionRoutes(world.test),
      ...chainRoutes(world.test),
    }),
  }),
}
