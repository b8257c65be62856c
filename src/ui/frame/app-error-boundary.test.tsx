/*
 * Renders a child that fails like a part that can't be loaded, and checks the advice
 * `AppErrorBoundary` gives. The running page is made to look like version 1, while `fetch` answers
 * with the page of each row.
 */
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { AppErrorBoundary } from './app-error-boundary.tsx'

const pageOf = (version: string) => `<script type="module" src="./assets/index-${version}.js"></script>`
const parse = (page: string) => new DOMParser().parseFromString(page, 'text/html')

function Lost(): never {
  throw new TypeError('Failed to fetch dynamically imported module: https://quenrix.example/assets/tea.js')
}

test.each([
  ['a newer version', pageOf('2'), 'Quenrix was updated.', 'Lock and start Quenrix again'],
  ['the same version', pageOf('1'), 'Tea hit a problem.', 'Try again'],
  ['the page of a hotel', '<title>Welcome to our Wi-Fi</title>', 'Tea hit a problem.', 'Try again'],
])('a part that does not load says what to do if the server has %s', async (_, served, said, way) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Lookups in the document find the script of version 1, whatever page the test runs in.
  vi.spyOn(document, 'querySelector').mockImplementation((what) => parse(pageOf('1')).querySelector(what))
  const answer = new Response(served)
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(answer)
  render(
    <AppErrorBoundary name="Tea">
      <Lost />
    </AppErrorBoundary>,
  )
  // The words are looked for only once the answer is being read, as they depend on what the server
  // sent.
  await vi.waitFor(() => expect(answer.bodyUsed).toBe(true))
  await screen.findByText(said)
  screen.getByRole('button', { name: way })
})
