// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { tellIfNotStarted } from './not-started.ts'

test('if a script does not load, the page offers to try again, unless the app already runs', () => {
  tellIfNotStarted()
  // The root is filled after the listeners were set, which works because `tell` looks it up at
  // each event.
  document.body.innerHTML = '<div id="root"><p>Tea</p></div>'
  const root = document.getElementById('root') as HTMLElement
  // An `error` event does not bubble, so the window hears it only in the capture phase.
  const lose = (tag: string) => document.body.appendChild(document.createElement(tag)).dispatchEvent(new Event('error'))
  lose('script')
  expect(root.textContent).toBe('Tea')

  root.replaceChildren()
  lose('img')
  expect(root.textContent).toBe('')
  lose('script')
  // A second failure adds no second message, as the root is no longer empty.
  dispatchEvent(new Event('vite:preloadError'))
  expect(root.querySelectorAll('button')).toHaveLength(1)

  // The lock screen has gone, and what comes after it did not load.
  root.replaceChildren()
  // The empty value is enough, since only the attribute's presence counts.
  root.dataset.started = ''
  dispatchEvent(new Event('vite:preloadError'))
  expect(root.textContent).toBe('')
})
