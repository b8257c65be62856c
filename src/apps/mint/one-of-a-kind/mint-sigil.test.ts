import '../../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { keepRoom } from '#common/storage/storage.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { fillDevice } from '../../../../test/full-device.ts'
import { IDENTITY, sampleState } from '../../../../test/samples.ts'
import { mintSigil, NEW_SIGIL } from './mint-sigil.ts'

test('a mint that failed halfway continues where it stopped, and the mint after it makes a new piece', async () => {
  let inscribed = 0
  const lost = new Failure('outcome-unknown', 'No answer.')
  const facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      state: sampleState(),
      inscribe: () => ({ txid: '', outpoint: `${inscribed++}`, rawTx: '' }),
      send: lost,
    },
  })
  /** New files each time, as if the user had chosen them again. */
  const form = () => ({
    ...NEW_SIGIL,
    name: 'Vyk',
    html: new File(['<p>'], 'vyk.html'),
    cover: new File(['png'], 'vyk.png'),
  })
  const mint = () =>
    mintSigil(
      form(),
      () => {},
      () => {},
    )
  await expect(mint()).rejects.toThrow(lost)
  await expect(mint()).rejects.toThrow(lost)
  const [first, second] = facade.argsOf('wallet.send')
  // The wallet pays the very same request only once.
  expect([inscribed, second]).toEqual([2, first])

  facade.set({
    wallet: { send: { txid: 'f', fee: 1, rawTx: '', satoshisSent: 1, inputsUsed: 1, sourcesUsed: [] } as never },
  })
  await mint()
  expect(inscribed).toBe(2)
  await mint()
  expect(inscribed).toBe(4)

  // A file went out just as the app was closed. That file is used, because the wallet would pay for a new one at the
  // next press.
  const txid = 'ab'.repeat(32)
  facade.set({ wallet: { inscribe: new Failure('refused', 'The same went out when the app closed.', { txid }) } })
  await mint()
  expect(JSON.stringify(facade.argsOf('wallet.send').at(-1))).toContain(toHex(utf8(`"image":"${txid}_0"`)))

  // If another wallet comes to the front half-way, it pays for none of the rest.
  const payments = facade.argsOf('wallet.send').length
  let inFront = { ...IDENTITY, address: '1ben' }
  const inscribe = () => {
    facade.set({ wallet: { identityAddress: inFront } })
    return { txid: '', outpoint: `${inscribed++}`, rawTx: '' }
  }
  facade.set({ wallet: { inscribe } })
  await expect(mint()).rejects.toThrow('You switched to another wallet')
  expect([inscribed, facade.argsOf('wallet.send').length]).toEqual([5, payments])
  inFront = IDENTITY
  facade.set({ wallet: { identityAddress: inFront } })

  // A mint that is never finished is not kept for ever.
  const given = JSON.stringify([{ wish: 'x', outpoint: 'x', at: Date.now() / 1000 - 31 * 86_400 }])
  localStorage.setItem('quenrix.paid.sigils.v1', given)
  await mint()
  expect(localStorage.getItem('quenrix.paid.sigils.v1')).toBe('[]')
})

test('a mint continues where it stopped, even if the app was closed while the device was full', async () => {
  const facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      state: sampleState(),
      inscribe: { txid: '', outpoint: 'ab_0', rawTx: '' },
      send: new Failure('outcome-unknown', 'No answer.'),
    },
  })
  const form = { ...NEW_SIGIL, name: 'Full', html: new File(['<p>'], 'a.html'), cover: new File(['png'], 'a.png') }
  const said = () => {}
  keepRoom()
  const makeRoom = fillDevice()
  await expect(mintSigil(form, said, said)).rejects.toThrow('No answer.')
  vi.resetModules()
  await expect((await import('./mint-sigil.ts')).mintSigil(form, said, said)).rejects.toThrow('No answer.')
  makeRoom()
  expect(facade.argsOf('wallet.inscribe')).toHaveLength(2)
})
