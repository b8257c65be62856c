// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { listen } from '#common/events.ts'
import { setRetroMode, toggleRetroMode } from './mode.ts'
import { RetroDisplay } from './retro-display.tsx'

// Lets `wait` run the boot screen's timers without real delays.
beforeEach(() => void vi.useFakeTimers())
// The mode is stored and also marked on the root element, so it would carry over into the next
// test. Unmounting comes first, so that switching off no longer reaches a display on the page.
afterEach(() => {
  cleanup()
  setRetroMode(false)
  vi.useRealTimers()
})

/** Waits in small steps, because each timer is only set after the one before it has drawn something. */
async function wait(ms: number) {
  // Each `act` lets React draw and run the effects that set the next timer. Times go up to the
  // next multiple of ten.
  for (let gone = 0; gone < ms; gone += 10) await act(() => vi.advanceTimersByTimeAsync(10))
}
const bootScreen = () => screen.queryByRole('status', { name: 'Drummet SV' })

test('the boot screen only shows when the retro mode is switched on, line by line, and then disappears', async () => {
  render(<RetroDisplay wins={[]} />)
  expect(screen.queryByRole('button')).toBeNull()
  act(() => void toggleRetroMode())
  expect(document.documentElement.dataset.drummetsv).toBe('on')
  // No line is there until the first 170 ms have passed.
  expect(bootScreen()?.textContent).not.toContain('V1.00')
  await wait(170)
  expect(bootScreen()?.textContent).toContain('Drummet SV V1.00')
  // The boot screen takes 170 ms a line, then holds for 1400 ms and fades for 320 ms. The test
  // expects the end between 3470 and 3670 ms.
  await wait(3300)
  expect(bootScreen()).not.toBeNull()
  await wait(200)
  expect(bootScreen()).toBeNull()

  // Mounting again with the mode already on is like a restart: the display comes back without the
  // boot screen.
  cleanup()
  render(<RetroDisplay wins={[]} />)
  expect(screen.getByTitle('Terminal')).toBeTruthy()
  expect(bootScreen()).toBeNull()
  act(() => void toggleRetroMode())
  expect(screen.queryByTitle('Terminal')).toBeNull()
  expect(document.documentElement.dataset.drummetsv).toBeUndefined()
})

test('a key only closes the boot screen once it could be seen, and a press closes it at any time', async () => {
  render(<RetroDisplay wins={[]} />)
  act(() => setRetroMode(true))
  // A key at 200 ms falls within the first 400 ms and is ignored. Had it counted, the fade of 320
  // ms would be over at the next check. The second key, at 520 ms, does count.
  await wait(200)
  fireEvent.keyDown(document.body, { key: 'a' })
  await wait(320)
  expect(bootScreen()).not.toBeNull()
  fireEvent.keyDown(document.body, { key: 'a' })
  await wait(330)
  expect(bootScreen()).toBeNull()

  // The mode is already on, but setting it announces it again, which brings the boot screen back.
  // A press has no waiting time, unlike a key.
  act(() => setRetroMode(true))
  fireEvent.pointerDown(bootScreen() ?? document.body)
  await wait(330)
  expect(bootScreen()).toBeNull()
})

test('the retro mode shows the last key, but never one that was typed into a password field', () => {
  setRetroMode(true)
  render(
    <>
      <input type="password" />
      <RetroDisplay wins={[]} phone />
    </>,
  )
  fireEvent.keyDown(document.body, { key: 'Enter' })
  expect(document.body.textContent).toContain('ENTER')
  fireEvent.keyDown(document.querySelector('input') ?? document.body, { key: 'k' })
  // A star stands in for the typed letter at the end of the text.
  expect(document.body.textContent).toMatch(/ \*$/)
})

test('the retro table of windows is hidden while a window has full size', () => {
  setRetroMode(true)
  const terminal = { id: 1, title: 'Terminal', z: 1, min: false, max: true, w: 0, h: 0 }
  const { rerender } = render(<RetroDisplay wins={[terminal]} />)
  expect(screen.queryByText(/___Window___/)).toBeNull()
  // The window still has `max: true`, but a minimized one doesn't hide the table.
  rerender(<RetroDisplay wins={[{ ...terminal, min: true }]} />)
  expect(screen.getByText(/___Window___/)).toBeTruthy()
})

test('"Term" opens the terminal', () => {
  setRetroMode(true)
  render(<RetroDisplay wins={[]} />)
  const opened = vi.fn()
  const stop = listen('quenrix:open-terminal', opened)
  fireEvent.click(screen.getByTitle('Terminal'))
  expect(opened).toHaveBeenCalledOnce()
  stop()
})
