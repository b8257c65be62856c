/*
 * Checks that a wallet made from a phrase is reproducible, that it survives being saved and
 * opened, and that it tells the outside neither too much nor too often. The tests start from
 * phraseWallet and compare its export, its state or its derived keys with fixed values or with a
 * second wallet. The last one runs on fake timers.
 */
import { expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { PHRASE, phraseWallet } from './holdings.testing.ts'
import { openWallet } from './open-wallet.ts'

test('a phrase gives the same wallet on every device', async () => {
  // Upper case, tripled spaces and spaces at both ends must all be gone from the stored secret.
  const { wallet, id } = await phraseWallet(`  ${PHRASE.toUpperCase().replaceAll(' ', '   ')} `)
  const [source] = wallet.sources
  expect(source?.secret).toBe(PHRASE)
  expect(source?.keys.map(({ templateId }) => templateId)).toEqual([
    'bip44-bsv',
    'identity',
    ...Array<string>(12).fill('brc42'),
  ])
  // m/44'/236'/0'/0/0 and m/44'/236'/1000'/0/0 of the phrase, as any BIP-44 tool gives them.
  expect(source?.keys[0]?.address).toBe('1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f')
  const identity = { address: '18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk', path: "m/44'/236'/1000'/0/0", sourceId: id }
  expect(await wallet.receiveAddress()).toEqual(identity)
  expect(addressOf(publicKeyOf(wallet.identityRootKey()))).toBe(identity.address)

  // A clone is needed because export returns the live file: without it, the file would be compared
  // with itself.
  const before = structuredClone(wallet.export())
  wallet.ensureIdentityKeys()
  expect(wallet.export()).toEqual(before)
})

test('the state that the screens get holds no secret', async () => {
  const { wallet } = await phraseWallet()
  expect(JSON.stringify(wallet.state())).not.toContain('abandon')
  expect(wallet.state().sources[0]?.label).toBe('Quenrix')
})

test('a wallet file opens again as it was saved', async () => {
  const { wallet } = await phraseWallet()
  await wallet.createNativeWallet('Second')
  // The trip through JSON keeps only what a written file could hold.
  const opened = await openWallet(JSON.parse(JSON.stringify(wallet.export())))
  expect(opened.state()).toEqual(wallet.state())
  expect(opened.identityRootKey()).toEqual(wallet.identityRootKey())
})

test('several changes in a row are reported once', () => {
  // Set before the wallet exists, so that every timer it starts is a fake one.
  vi.useFakeTimers()
  return phraseWallet()
    .then(({ wallet }) => {
      const told = vi.fn()
      wallet.onChanged = told
      // Three calls within the same 50 ms give one report. The single call after that gives the
      // second.
      for (let i = 0; i < 3; i++) wallet.changed()
      vi.advanceTimersByTime(50)
      expect(told).toHaveBeenCalledOnce()
      wallet.changed()
      vi.advanceTimersByTime(50)
      expect(told).toHaveBeenCalledTimes(2)
    })
    .finally(() => vi.useRealTimers())
})
