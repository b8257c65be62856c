import { expect, test } from 'vitest'
import { DEFAULT_SETTINGS } from '#common/settings.ts'
import { seal, unseal } from './seal.ts'

const contents = { sources: [], settings: { ...DEFAULT_SETTINGS, feePerKb: 50 }, sites: [{ name: 'Käse' }] }

test('a wallet file opens with its password alone, and tells nothing without it', async () => {
  const file = await seal(contents, 'caf\u00e9 au lait')
  expect(await unseal(file, 'cafe\u0301 au lait')).toMatchObject({
    sites: [{ name: 'Käse' }],
    settings: { feePerKb: 100, gapLimit: 20 },
  })
  await expect(unseal(file, 'cafe au lait')).rejects.toMatchObject({
    code: 'wrong-password',
    message: 'Wrong password.',
  })
  const changed = { ...file, ciphertext: `${file.ciphertext[0] === 'A' ? 'B' : 'A'}${file.ciphertext.slice(1)}` }
  await expect(unseal(changed, 'caf\u00e9 au lait')).rejects.toThrow('Wrong password.')
  expect((await seal(contents, 'caf\u00e9 au lait')).ciphertext).not.toBe(file.ciphertext)
}, 60_000)

test.each([
  [{ version: 9 }, 'This wallet file was written by a different version of Quenrix (v9).'],
  [{ kdf: { N: 2 } }, 'Unsupported vault KDF cost.'],
  [{ salt: '*' }, 'The wallet file is damaged and could not be read.'],
])('a file with %j is refused before any work', async (change, message) => {
  const file = {
    version: 1,
    kdf: { N: 131_072 },
    salt: 'AA==',
    iv: 'AA==',
    tag: 'AA==',
    ciphertext: 'AA==',
    hint: { sourceCount: 0, labels: [] },
  }
  await expect(unseal({ ...file, ...change }, 'password')).rejects.toThrow(message)
})
