/*
 * Floods the history from one site and checks that another site's entry survives and that storage
 * stays small.
 */
import '../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { allStored } from '#common/storage/storage.ts'
import { addToHistory, browserHistory } from './book.ts'

test('a page that keeps changing its address cannot fill the storage that payments need', () => {
  addToHistory('https://tea.example/', 'tea.example')
  // The padded addresses exceed 2,000 characters and are dropped. The 200 short ones, with titles
  // cut to 200 characters, fit within the 300 entries kept.
  for (let i = 0; i < 200; i++) {
    addToHistory(`https://evil.example/#${i}${'a'.repeat(20_000)}`, 'evil.example')
    addToHistory(`https://evil.example/#${i}`, 'evil'.repeat(5_000))
  }
  expect(browserHistory().at(-1)?.url).toBe('https://tea.example/')
  expect(JSON.stringify(allStored()).length).toBeLessThan(1_000_000)
})
