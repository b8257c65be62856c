import { expect, test, vi } from 'vitest'
import { DEFAULT_SETTINGS } from '#common/settings.ts'
import { hold, phraseWallet, piece } from '#engine/holdings.testing.ts'
import { trimSnapshot } from '../trim.ts'
import { seal, unseal } from './seal.ts'

const contents = { sources: [], settings: { ...DEFAULT_SETTINGS, feePerKb: 50 }, sites: [{ name: 'Käse' }] }

test('a wallet file only opens with its password, and not after a change', async () => {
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

test('settings in a wallet file with which the app could not work get their defaults', async () => {
  const odd = {
    gapLimit: 1e300,
    customTemplates: [null, { pattern: 'm/x', label: '' }],
    changeSplit: 5,
    wocApiKey: 'ключ',
  }
  const file = await seal({ sources: [], settings: { ...DEFAULT_SETTINGS, ...odd } as never }, 'password')
  expect((await unseal(file, 'password')).settings).toEqual(DEFAULT_SETTINGS)
})

test('the keys of services stay in the wallet file, even if they are as long as a signed token', async () => {
  const settings = { ...DEFAULT_SETTINGS, indexerApiKey: 'e'.repeat(1_500) }
  const file = await seal({ sources: [], settings }, 'password')
  expect((await unseal(file, 'password')).settings).toEqual(settings)
})

/** Sealed by another program: scrypt with N = 131,072, then AES-256-GCM. */
const OLD_FILE = {
  version: 1,
  salt: 'YSB3YWxsZXQgb2YgdGhlIHllYXIgMjAyNiwgc2F2ZWQ=',
  iv: 'dHdlbHZlIGJ5dGVz',
  tag: 'vdDUjH6/FKcsGUMvgIQAIA==',
  ciphertext: 'NvU9M2nsEo+KoeF7KUuhOPdidBo9ocZ+8MY2/xj67hX8rVfQKozL+hC/KjkuAA8=',
  hint: { sourceCount: 0, labels: [] },
}

test('outside of tests, a wallet file is sealed at a cost of 131,072 for each try at its password', async () => {
  vi.stubEnv('KEY_COST', '')
  expect((await seal(contents, 'correct horse battery')).kdf).toEqual({ N: 131_072 })
  for (const file of [OLD_FILE, { ...OLD_FILE, kdf: { N: 131_072 } }])
    expect(await unseal(file, 'correct horse battery')).toMatchObject({ sites: [{ name: 'tea.example' }] })
})

test('a wallet file with megabytes of emoji opens unchanged', async () => {
  // The text is turned into bytes in steps. The letter in the middle makes sure that some step would end between the
  // halves of an emoji.
  const many = '🦊'.repeat(200_000)
  const name = `${many}a${many}`
  const opened = await unseal(await seal({ ...contents, sites: [{ name }] }, 'password'), 'password')
  expect(opened).toMatchObject({ sites: [{ name }] })
}, 60_000)

test('a wallet file has the newest and the oldest of 2,001 pieces, even if the wallet is read while the file is sealed', async () => {
  const { wallet } = await phraseWallet()
  hold(wallet, { ordinals: Array.from({ length: 2_001 }, (_, n) => piece(n)) })
  wallet.snapshot()
  const sealing = seal(trimSnapshot(wallet.export()), 'password')
  wallet.snapshot()
  const { ordinals = [] } = (await unseal(await sealing, 'password')).snapshot ?? {}
  expect(ordinals).toHaveLength(2_000)
  expect([ordinals[0], ordinals.at(-1)]).toMatchObject([piece(0), piece(2_000)])
}, 60_000)

test.each([
  [{ version: 9 }, 'This wallet file was written by a different version of Quenrix (v9).'],
  [{ kdf: { N: 2 } }, 'Unsupported vault KDF cost.'],
  [{ salt: '*' }, 'The wallet file is damaged and could not be read.'],
])('a wallet file with %j is refused, and the error says why', async (change, message) => {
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
