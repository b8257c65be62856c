/*
 * Replaces `window.open` with a mock that returns a tab first and null second, then checks what
 * `openTab` does in each case.
 */
import '../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { listen } from '#common/events.ts'
import { openTab } from './open-tab.ts'

test('a page that the browser blocks is offered for another tap, and a page that opens cannot reach the app', () => {
  const held: string[] = []
  const stop = listen('quenrix:held', (url) => held.push(url))
  // Starts with an opener, so that null at the end proves `openTab` cleared it.
  const tab = { opener: window }
  Object.assign(window, { open: vi.fn().mockReturnValueOnce(tab).mockReturnValueOnce(null) })
  openTab('https://example.com/opened')
  openTab('https://example.com/held')
  stop()
  expect([tab.opener, held]).toEqual([null, ['https://example.com/held']])
})
