// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import type { Step } from '#people/market/orders.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { StepQuestion } from './step-question.tsx'

const ORDER = {
  txid: 'c'.repeat(64),
  listing: null,
  title: 'Mug',
  status: 'paid',
  total: 5,
  ts: 0,
  escrow: false,
  buyer: 'somebody',
  seller: IDENTITY.address,
}

/**
 * Does nothing until `open` replaces it, so `afterEach` can call it even if a test fails early.
 */
let putBack = () => {}
afterEach(() => {
  cleanup()
  putBack()
})

/**
 * Every request succeeds, and the wallet hands back the record it was given. What a step would
 * have published can therefore be read from the wallet's arguments, through `signed`.
 */
function open(step: Step) {
  putBack = answerRequests(async () => Response.json({ txid: 'f'.repeat(64) }))
  const facade = fakeFacade({
    wallet: { identityAddress: IDENTITY, signRecord: (record) => ({ ...record, pub: '', sig: '' }) },
  })
  const onDone = vi.fn()
  const onClose = vi.fn()
  render(<StepQuestion order={ORDER} side="seller" step={step} onDone={onDone} onClose={onClose} />)
  return { onDone, onClose, signed: () => facade.argsOf('wallet.signRecord').flat() }
}
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

// `onClose` is a mock, so 'Back' leaves the dialog on the screen and the same one can then be
// confirmed.
test('going back from the tracking number ships nothing, and the number may be left empty', async () => {
  const { onDone, onClose, signed } = open('fulfil')
  press('Back')
  expect([onClose.mock.calls.length, signed()]).toEqual([1, []])
  press('Mark shipped')
  await waitFor(() => expect(onDone).toHaveBeenCalledTimes(1))
  expect(signed()).toMatchObject([{ p: 'morvik-fulfil', tracking: '' }])
})

// The missing rating must stop the step before anything reaches the wallet; a message alone would
// not prove that.
test('a review without stars is not sent', async () => {
  const { signed } = open('review')
  press('Leave a review')
  await screen.findByText('One to five stars.')
  expect(signed()).toEqual([])
})

// The draft is kept outside the component, by step and txid, so it survives the unmounting. `box`
// is a function because the second `open` renders a new element.
test('what the user wrote about a problem is still there after going back', () => {
  open('dispute')
  const box = () => screen.getByLabelText<HTMLTextAreaElement>('What went wrong?')
  fireEvent.change(box(), { target: { value: 'The handle is off.' } })
  cleanup()
  open('dispute')
  expect(box().value).toBe('The handle is off.')
})
