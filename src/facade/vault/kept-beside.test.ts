import { expect, test } from 'vitest'
import type { AppCertificate } from '#common/types/app-wallet.ts'
import type { WalletContents } from '#common/types/wallet-file.ts'
import { takeKept } from './kept-beside.ts'

test('a certificate of the wallet file comes in beside others without a signature, and with the keys that the device lacks', () => {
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
  takeKept(here, contentsWith(certificate('2', { signature: 'signed', keyring }), certificate('3')))
  expect(here.brc100?.certificates).toEqual([
    certificate('2', { signature: 'signed', keyring }),
    certificate('1'),
    certificate('3'),
  ])
})
