/*
 * Checks the bulk dialogs' shared sums and the whole path of a bulk send, with a fake facade in
 * place of the wallet. A helper renders the dialog, fills in the address and presses through both
 * steps; each send test overrides part of the wallet's answer and reads the text that the dialog
 * then shows. The last test calls the plain functions directly.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { MoveResult } from '#common/types/payments.ts'
import { type FakeFacade, fakeFacade } from '../../../test/fake-facade.ts'
import { sampleState } from '../../../test/samples.ts'
import { BulkSendDialog } from './bulk-send-dialog.tsx'
import { buyingFee, cheapest } from './buy-collection-dialog.tsx'
import { explorerLinksOf } from './explorer-links.ts'
import { bulkFeeEstimate } from './progress.tsx'

const ADDRESS = '18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk'
/**
 * Makes an outpoint with an underscore, the form in which moves name pieces. The picked pieces use
 * a dot instead, so the tests also cover matching the two forms.
 */
const at = (n: number) => `${String(n).padStart(64, '0')}_0`
/**
 * One more than fits in a transaction, so the fee estimate must count two transactions and the
 * last piece can be left over.
 */
const PICKED = Array.from({ length: 251 }, (_, n) => ({ outpoint: at(n).replace('_', '.'), name: `Owl ${n}` }))
const moved = (from: number, to: number) =>
  PICKED.slice(from, to).map((_, n) => ({ from: at(from + n), to: `${'f'.repeat(64)}_${n}` }))

/**
 * The given fields are spread last and so replace the defaults, in which the first 250 pieces
 * moved and "Owl 250" did not.
 */
async function send(result: Partial<MoveResult>): Promise<FakeFacade> {
  const moves = moved(0, 250)
  const facade = fakeFacade({
    wallet: {
      feeRate: 1_000,
      sendAssets: {
        txids: ['f'],
        moved: moves.length,
        moves,
        leftBehind: [],
        fee: 4_622,
        raws: {},
        state: sampleState(),
        ...result,
      },
    },
  })
  render(<BulkSendDialog picked={PICKED} onClose={() => {}} onState={() => {}} />)
  // The user has set ten times the usual rate.
  await screen.findByText(/The network fee is about 46,482 sats/)
  // The spaces around the address are deliberate: the wallet must receive it trimmed.
  fireEvent.change(screen.getByLabelText('To this address'), { target: { value: ` ${ADDRESS} ` } })
  fireEvent.click(screen.getByRole('button', { name: 'Send 251' }))
  // The first press has only opened the question. Its yes button has the same label as the form's
  // button, so the next line finds it by the same name.
  expect(facade.argsOf('wallet.sendAssets')).toEqual([])
  await act(async () => fireEvent.click(screen.getByRole('button', { name: 'Send 251' })))
  return facade
}

test('251 pieces are sent at the second press, and the user is told which ones have stayed', async () => {
  const facade = await send({ stopped: 'The miners refused it.' })
  expect(facade.argsOf('wallet.sendAssets')).toEqual([[PICKED.map(({ outpoint }) => outpoint), ADDRESS]])
  expect(screen.getByRole('dialog').textContent).toContain('Sent 250 in 1 transaction, network fee 4,622 sats.')
  // Text content joins neighbouring elements without a space, hence "again.1 did".
  expect(screen.getByRole('dialog').textContent).toContain(
    'Stopped: The miners refused it. The rest are still yours; pick them and send again.1 did not leave Owl 250',
  )
})

test("pieces that may have left are not said to be still the user's", async () => {
  await send({ stopped: 'No answer.', unsure: moved(250, 251) })
  // The only piece that didn't move is listed as unsure, so nobody may be told that it is still
  // theirs.
  const said = screen.getByRole('dialog').textContent
  expect(said).not.toContain('still yours')
  expect(said).toContain('may have left all the same')
})

test('fees are estimated, the cheapest offers are picked, and links lead to the explorers', () => {
  expect([251, 1].map((count) => bulkFeeEstimate(count, 182, 100))).toEqual([4_649, 59])
  // For 101 purchases: (101 × 1,600 + 2 × 600) × 100 / 1,000 = 16,280.
  expect([bulkFeeEstimate(1, 780, 100), buyingFee(101, 100), buyingFee(101, 250)]).toEqual([118, 16_280, 40_700])
  const offers = [500, 100, 100, 300].map((price, n) => ({
    outpoint: at(n),
    price,
    name: '',
    number: null,
    origin: '',
    contentType: '',
    seller: '',
    picture: '',
  }))
  expect(cheapest(offers, 3).map(({ outpoint }) => outpoint)).toEqual([at(1), at(2), at(3)])
  const links = explorerLinksOf({ txid: 'ab', outpoint: 'ab.1' }).map(
    ({ key, url }) => `${key} ${url.split('/').at(-1)}`,
  )
  expect(links).toEqual(['woc ab', 'gorilla ab_1', 'onesat inscription'])
})
