/*
 * Checks the question that BuyBoard asks before a payment, with the network and the wallet
 * replaced. The test stores an earlier payment, presses the button and then edits the slug while
 * the purchase is under way.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { BuyBoard } from './buy-board.tsx'

test('the question names the board that is paid for, and says if an earlier payment for it was not accepted', async () => {
  const said = { address: IDENTITY.address, name: 'Tea', description: '' }
  // The id is in capitals, the form in which BuyBoard passes the slug on to buyBoard.
  localStorage.setItem('quenrix.paid.boards.v1', JSON.stringify([{ id: 'TEA', at: 1, txid: 'ab'.repeat(32), said }]))
  const putBack = answerRequests(async (url) =>
    url.endsWith('/available')
      ? Response.json({ available: true })
      : Response.json({ payTo: IDENTITY.address, priceSats: 20_000 }, { status: 402 }),
  )
  fakeFacade({
    wallet: {
      state: { unsent: [] } as never,
      identityAddress: IDENTITY,
      signRecord: (record) => ({ ...record, pub: '', sig: '' }),
    },
  })
  render(<BuyBoard slug="TEA" onBought={() => {}} onClose={() => {}} />)
  fireEvent.change(screen.getByLabelText('Name'), { target: { value: 'Tea' } })
  fireEvent.click(screen.getByRole('button', { name: 'Buy /tea/' }))
  // Typed after the press, so the question must keep the slug of the running purchase: /tea/, not
  // /teapot/.
  fireEvent.change(screen.getByLabelText('Slug'), { target: { value: 'teapot' } })
  // The question appears only after several asynchronous steps, so the test has to wait for it.
  expect(await screen.findByText('Buy /tea/?')).toBeTruthy()
  expect(screen.getByText(/did not accept your earlier payment/)).toBeTruthy()
  localStorage.clear()
  putBack()
})
