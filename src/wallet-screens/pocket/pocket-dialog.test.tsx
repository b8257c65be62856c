// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { MAIN_ID, sampleSources } from '../../../test/samples.ts'
import PocketDialog from './pocket-dialog.tsx'

// Unmounts what a test rendered, so the next test does not find its texts in the document.
afterEach(cleanup)

/**
 * An amount of 150 with 2 decimals is shown as 1.5 GOLD. With sats and a token but no pieces,
 * there are two kinds to move, so the tick boxes appear.
 */
const look = {
  sourceId: 'pocket',
  address: '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f',
  sats: 559,
  coins: [{ id: 'a', symbol: 'GOLD', decimals: 2, amount: '150' }],
  pieces: [],
  others: 0,
  notes: [],
}

test('the ticked things move to the chosen wallet, and the user is told what stayed', async () => {
  // BSV amounts are in sats: 530 / 100000000 gives the 0.0000053 BSV expected below.
  const moved = { what: 'bsv' as const, name: 'BSV', amount: '530', txid: 'aa' }
  const facade = fakeFacade({
    wallet: {
      pocketLook: look,
      pocketMove: { to: MAIN_ID, toLabel: 'Quenrix', moved: [moved], left: ['GOLD: the token index lists none.'] },
    },
  })
  render(<PocketDialog wallets={sampleSources()} onClose={() => {}} />)
  await screen.findByText('Also in it: 1.5 GOLD.')
  fireEvent.click(screen.getByRole('checkbox', { name: 'Tokens' }))
  fireEvent.click(screen.getByRole('button', { name: 'Move it' }))
  await screen.findByText('Moved to Quenrix: 0.0000053 BSV.')
  expect(screen.getByText('GOLD: the token index lists none.')).toBeTruthy()
  // An unticked kind is missing from the request and not sent as false.
  expect(facade.argsOf('wallet.pocketMove')).toEqual([[{ to: MAIN_ID, bsv: true }]])
})

test('whoever fills the pocket reads that their posts can be traced to the wallet that the money came from', async () => {
  // An empty pocket offers nothing to move, but the warning about filling it must still be there.
  fakeFacade({ wallet: { pocketLook: { ...look, sats: 0, coins: [] } } })
  render(<PocketDialog wallets={sampleSources()} onClose={() => {}} />)
  await screen.findByText(/can see which wallet that came from/)
})
