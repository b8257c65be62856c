// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { SendPanel } from './send-panel.tsx'

afterEach(cleanup)

const nothing = () => {}

test('a wrong letter in the address is told while it is typed, not after the question', () => {
  fakeFacade()
  render(
    <SendPanel outpoint="a_0" name="a piece" isSigil={false} onBusy={nothing} onState={nothing} onClose={nothing} />,
  )
  const type = (value: string) => fireEvent.change(screen.getByLabelText('To address'), { target: { value } })
  const isReady = () => !screen.getByRole<HTMLButtonElement>('button', { name: 'Send asset' }).disabled
  type(IDENTITY.address.slice(0, -1))
  expect(screen.getByText(/a letter is wrong or missing/)).toBeTruthy()
  expect(isReady()).toBe(false)
  type(IDENTITY.address)
  expect(isReady()).toBe(true)
})
