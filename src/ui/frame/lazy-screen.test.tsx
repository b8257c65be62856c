import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { AppErrorBoundary } from './app-error-boundary.tsx'
import { lazyScreen } from './lazy-screen.ts'

test('a screen whose code fails to load once is loaded again by itself', async () => {
  const load = vi.fn<() => Promise<{ default: () => string }>>().mockRejectedValueOnce(new TypeError('Load failed'))
  load.mockResolvedValue({ default: () => 'The app' })
  const Screen = lazyScreen(load)
  render(<Screen />)
  await screen.findByText('The app')
})

test('code that does not load is asked for twice, and once more when the user presses "Try again"', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const lost = new TypeError('Failed to fetch dynamically imported module: https://quenrix.example/assets/tea.js')
  const load = vi
    .fn<() => Promise<{ default: () => string }>>()
    .mockRejectedValueOnce(lost)
    .mockRejectedValueOnce(lost)
    .mockResolvedValue({ default: () => 'The app' })
  const Screen = lazyScreen(load)
  render(
    <AppErrorBoundary name="Tea">
      <Screen />
    </AppErrorBoundary>,
  )
  await screen.findByText(/^This part of Quenrix did not load\. [^:]*$/)
  expect(load).toHaveBeenCalledTimes(2)
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }))
  await screen.findByText('The app')
  expect(load).toHaveBeenCalledTimes(3)

  cleanup()
  render(<Screen />)
  expect(screen.getByText('The app')).toBeTruthy()
})

test("if a screen's code never loads, the user can start the app again as soon as there is a connection", async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const served = vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Load failed'))
  served.mockResolvedValue(new Response())
  const load = vi.fn<() => Promise<never>>().mockRejectedValue(new TypeError('Importing a module script failed.'))
  const Screen = lazyScreen(load)
  render(
    <AppErrorBoundary name="Tea">
      <Screen />
    </AppErrorBoundary>,
  )
  for (const times of [1, 2]) {
    fireEvent.click(await screen.findByRole('button', { name: 'Try again' }))
    await vi.waitFor(() => expect(served).toHaveBeenCalledTimes(times))
  }
  await screen.findByRole('button', { name: 'Lock and start Quenrix again' })
})

test('a screen that the user did not ask for shows no error, and appears once there is a connection', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const load = vi
    .fn<() => Promise<{ default: () => string }>>()
    .mockRejectedValueOnce(new TypeError('Importing a module script failed.'))
    .mockRejectedValueOnce(new TypeError('Importing a module script failed.'))
    .mockResolvedValue({ default: () => 'The news' })
  const Screen = lazyScreen(load)
  const { container } = render(
    <AppErrorBoundary name="News" quiet unasked>
      <Screen />
    </AppErrorBoundary>,
  )
  await vi.waitFor(() => expect(console.error).toHaveBeenCalled())
  expect(container.textContent).toBe('')
  window.dispatchEvent(new Event('online'))
  await screen.findByText('The news')
})
