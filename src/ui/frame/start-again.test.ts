// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { startAgain } from './start-again.ts'

test('the page fetches its scripts from the server before it loads again, even if that fails', async () => {
  document.head.innerHTML = '<link rel="modulepreload" href="https://quenrix.example/assets/tea.js">'
  const steps: string[] = []
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, how) => {
    steps.push(`${url} ${how?.cache}`)
    throw new TypeError('Load failed')
  })
  vi.spyOn(location, 'reload').mockImplementation(() => void steps.push('new page'))
  await startAgain()
  expect(steps).toEqual(['https://quenrix.example/assets/tea.js reload', 'new page'])
})
