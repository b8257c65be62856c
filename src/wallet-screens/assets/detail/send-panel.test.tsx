// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { shortId } from '#common/texts/short-text.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, sampleState } from '../../../../test/samples.ts'
import { SendPanel } from './send-panel.tsx'

// Removes the panel after each test. Otherwise the next test would find two address fields, and
// `getByLabelText` throws if more than one element matches.
afterEach(cleanup)

/**
 * Serves for all three callbacks, because these tests only look at what the panel shows.
 */
const nothing = () => {}

test('a wrong letter in the address, or a name in its place, is reported while the user types', () => {
  fakeFacade()
  render(
    <SendPanel outpoint="a_0" name="a piece" isSigil={false} onBusy={nothing} onState={nothing} onClose={nothing} />,
  )
  // Replaces the whole content of the field, so each step starts from its own text and not from
  // what was typed before.
  const type = (value: string) => fireEvent.change(screen.getByLabelText('To address'), { target: { value } })
  const isReady = () => !screen.getByRole<HTMLButtonElement>('button', { name: 'Send asset' }).disabled
  // One character short of a good address: close enough to be reported as a typing mistake.
  type(IDENTITY.address.slice(0, -1))
  expect(screen.getByText(/a letter is wrong or missing/)).toBeTruthy()
  expect(isReady()).toBe(false)
  // Does not resemble an address, so the panel's own sentence about the kind of receiver appears
  // instead.
  type('#1207')
  expect(screen.getByText(/only go to a Bitcoin SV address/)).toBeTruthy()
  expect(isReady()).toBe(false)
  type(IDENTITY.address)
  expect(isReady()).toBe(true)
})

test('after a piece was sent, the user reads which one went to whom', async () => {
  // `name` is null in the wallet's answer, so the name in the success message must come from the
  // panel's `name` prop.
  const sent = { txid: '062f'.repeat(16), fee: 38, name: null, state: sampleState() }
  fakeFacade({ wallet: { sendAsset: sent } })
  render(
    <SendPanel outpoint="a_0" name="A red fox" isSigil={false} onBusy={nothing} onState={nothing} onClose={nothing} />,
  )
  fireEvent.change(screen.getByLabelText('To address'), { target: { value: IDENTITY.address } })
  fireEvent.click(screen.getByRole('button', { name: 'Send asset' }))
  // The first button only opens the question; the wallet is called after this second click.
  fireEvent.click(screen.getByRole('button', { name: 'Send now' }))
  expect(await screen.findByText(`A red fox went to ${shortId(IDENTITY.address)}.`)).toBeTruthy()
})
