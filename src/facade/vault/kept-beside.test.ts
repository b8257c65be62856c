/*
 * Checks how the contents of a wallet file flow into those of an open wallet. Each test builds
 * only the fields it needs, calls `addMissing`, and looks at the first argument, which is changed
 * in place. Entries of the device win, and the file fills the gaps.
 */
import { expect, test } from 'vitest'
import type { AppCertificate } from '#common/types/app-wallet.ts'
import type { WalletContents } from '#common/types/wallet-file.ts'
import { addMissing } from './kept-beside.ts'

test('certificates of a wallet file are added to those of the device, even without signatures, and bring missing keys', () => {
  const certificate = (serialNumber: string, more: Partial<AppCertificate> = {}): AppCertificate => ({
    type: 'member',
    subject: 'me',
    serialNumber,
    certifier: 'club',
    revocationOutpoint: '',
    fields: {},
    signature: '',
    ...more,
  })
  const keyring = { name: 'key' }
  const contentsWith = (...certificates: AppCertificate[]) =>
    ({ brc100: { actions: [], certificates, baskets: {} } }) as unknown as WalletContents
  const here = contentsWith(certificate('1'), certificate('2', { signature: 'signed' }))
  addMissing(here, contentsWith(certificate('2', { signature: 'signed', keyring }), certificate('3')))
  // Copies with a keyring are joined first, so '2' from the file moves to the front and replaces
  // the device's copy without one. Then '1' and '3' follow in their usual order, device before
  // file.
  expect(here.brc100?.certificates).toEqual([
    certificate('2', { signature: 'signed', keyring }),
    certificate('1'),
    certificate('3'),
  ])
})

test('a wallet file that is added twice brings what sites locked only once', () => {
  const contentsWith = (...locked: { site: string; outputs: Record<string, string[]> }[]) =>
    ({ brc100: { actions: [], certificates: [], baskets: {}, locked } }) as unknown as WalletContents
  const here = contentsWith({ site: 'tea.example', outputs: { 'b.0': ['two'] } })
  const file = contentsWith(
    { site: 'tea.example', outputs: { 'a.0': ['one'] } },
    { site: 'club.example', outputs: { 'c.0': ['three'] } },
  )
  // The second round finds both sites known and merges the same outputs over themselves, so
  // nothing doubles. 'tea.example' gets 'a.0' although the device has that site already, because
  // outputs are merged within a site.
  for (let time = 0; time < 2; time++) addMissing(here, file)
  expect(here.brc100?.locked).toEqual([
    { site: 'tea.example', outputs: { 'a.0': ['one'], 'b.0': ['two'] } },
    { site: 'club.example', outputs: { 'c.0': ['three'] } },
  ])
})

test('a wallet file brings the keys of old notes that the device does not have', () => {
  const here = { ombricks: [{ key: 'a' }] } as unknown as WalletContents
  // Notes have no id to compare, so two count as the same when their JSON text is equal.
  addMissing(here, { ombricks: [{ key: 'a' }, { key: 'b' }] } as unknown as WalletContents)
  expect(here.ombricks).toEqual([{ key: 'a' }, { key: 'b' }])
})
