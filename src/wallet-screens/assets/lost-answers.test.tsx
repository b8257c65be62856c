// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { Failure } from '#common/errors.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { BurnBar } from './burning/burn-tools.tsx'
import { SendPanel } from './detail/send-panel.tsx'

// Both tests look for the same sentence. If the first panel stayed in the page, `getByText` could
// find two matches in the second test and throw.
afterEach(cleanup)

const nothing = () => {}
/**
 * The async `act` lets the promises that a click starts settle and the screen update before the
 * next step looks for a button.
 */
const press = (name: string) => act(async () => void fireEvent.click(screen.getByRole('button', { name })))
/**
 * The message says "refused" while the code says the outcome is unknown. The tests thus show that
 * the panels go by the code and not by the text.
 */
const unsure = new Failure(
  'outcome-unknown',
  'Both broadcast routes refused the transaction (374 bytes).\nARC: no answer',
)

test('a piece that may have gone out is not called refused, and its address stays', async () => {
  fakeFacade({ wallet: { sendAsset: unsure } })
  render(
    <SendPanel outpoint="a_0" name="a piece" isSigil={false} onBusy={nothing} onState={nothing} onClose={nothing} />,
  )
  fireEvent.change(screen.getByLabelText('To address'), { target: { value: IDENTITY.address } })
  await press('Send asset')
  await press('Send now')
  expect(screen.getByText('Your payment may have gone out.')).toBeTruthy()
  // The address must still be in the field after the failure, so the user does not have to enter
  // it again.
  expect(screen.getByDisplayValue(IDENTITY.address)).toBeTruthy()
})

test('a piece that may have burned is not called refused', async () => {
  fakeFacade({ wallet: { boughtPieces: [], burn: unsure } })
  const selected = new Set(['a_0'])
  render(<BurnBar items={[]} pieces={[]} selected={selected} onBusy={nothing} onState={nothing} onDone={nothing} />)
  await press('Burn 1 permanently')
  // A name given as text must match in full, so this finds the confirming button and not "Burn 1
  // permanently".
  await press('Burn 1')
  expect(screen.getByText('Your payment may have gone out.')).toBeTruthy()
})
