// The posting pocket with something in it.
import { fakeFacade } from '../../../test/fake-facade.ts'
import { sampleSources } from '../../../test/samples.ts'
import PocketDialog from './pocket-dialog.tsx'

/**
 * Sets up the fake wallet during the render, before the dialog element is returned, so the made-up
 * pocket is already in place when PocketDialog first renders and looks for one.
 */
export function Pocket() {
  fakeFacade({
    wallet: {
      pocketLook: {
        sourceId: 'pocket',
        address: '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f',
        sats: 1_234_567,
        coins: [{ id: 'a', symbol: 'GOLD', decimals: 2, amount: '150' }],
        pieces: [{ outpoint: 'b_0', name: 'A red fox' }],
        others: 0,
        notes: [],
      },
    },
  })
  return <PocketDialog wallets={sampleSources()} onClose={() => {}} />
}
