/*
 * Checks that closing the microphone leaves a transmission alone. A fake set shares one object
 * with the test: it records whether the set is listening, and holds the callback that ends the
 * sound, so the test decides when that happens.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { fakeFacade } from '../../../test/fake-facade.ts'
import Radio from './radio.tsx'

/**
 * Vitest moves the mock above the imports, so the object it uses has to be created there too.
 */
const set = vi.hoisted(() => ({ on: false, end: () => {} }))
vi.mock('./set.ts', () => ({
  openSet: () => ({
    scope: null,
    isListening: () => set.on,
    isMute: () => false,
    say(_: Uint8Array, onEnd: () => void) {
      set.end = onEnd
      return 9
    },
    async listen() {
      set.on = true
    },
    stopListening() {
      set.on = false
    },
    hush: () => false,
    close() {},
  }),
}))

afterEach(cleanup)

test('the microphone can be turned off while something is sent', async () => {
  fakeFacade({ wallet: { radioKept: [] } })
  render(<Radio />)
  const press = (name: string) => act(async () => void fireEvent.click(screen.getByRole('button', { name })))
  const open = (name: string) => act(async () => void fireEvent.click(screen.getByRole('tab', { name })))
  await open('Listen')
  await press('● Listen')
  await open('Send')
  // One input with an empty script and one output of 1 satoshi with a one-byte script: 61 bytes
  // that the strict reading accepts.
  const raw = `01000000${'01'}${'00'.repeat(36)}00ffffffff01${'01'.padEnd(16, '0')}016a00000000`
  fireEvent.change(screen.getByLabelText('Its hex'), { target: { value: raw } })
  await press('▶ Send by radio')
  expect(screen.getByText('TX')).toBeTruthy()
  await open('Listen')
  await press('■ Stop listening')
  expect([set.on, screen.queryByText('TX') !== null]).toEqual([false, true])
  // By now the set no longer listens, so the end of the sound leads to STBY and not to RX.
  act(() => set.end())
  expect(screen.getByText('STBY')).toBeTruthy()
})
