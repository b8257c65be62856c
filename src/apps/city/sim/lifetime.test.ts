import { expect, test } from 'vitest'
import { live } from './lifetime.testing.ts'

// `test/app/city-rules.test.ts` plays all 200 years of this city's life.
test('the first 45 years of a city always come out the same', () => {
  const hashes = live(45).saves.map(({ hash }) => hash)
  expect([hashes[1], hashes[3], hashes[7], hashes[8]]).toEqual(['4e86ba85', '4454d932', '63a8db63', 'f85c80dc'])
})
