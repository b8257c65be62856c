import { expect, test } from 'vitest'
import { withoutOthers } from './other-wallets.ts'

test.each([
  ['full of backslashes', 'quenrix.pages.x', '\\'.repeat(50_000)],
  ['with a very long key', `quenrix.pages.${'x'.repeat(50_000)}`, Array(20_000).fill(0)],
])("a stranger's note %s does not stop the app", (_, key, said) => {
  const began = performance.now()
  const note = [key, JSON.stringify(said)] as const
  expect(withoutOthers(note, ['1Ann'])).toEqual(note)
  expect(performance.now() - began).toBeLessThan(1_000)
})
