import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { isCalledOff, txidOfBefore } from '#common/errors.ts'
import { payRecord } from '#people/paying/pay-record.ts'
import { oncePerFile } from '#people/pictures/once-per-file.ts'
import type { Network } from '../../../../network/open.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, newWalletState } from '../../../../test/samples.ts'
import { MasterWallet } from '../../master-wallet.ts'
import { fund, openChain, twinOf, walletWith } from '../on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

/**
 * The wallet as it opens again after the phone has ended the app in the middle of a payment. If `isRead` is false, it
 * has not read the chain yet.
 */
async function cutShort(wallet: MasterWallet, pay: () => unknown, isRead = true): Promise<MasterWallet> {
  const closed = twinOf(wallet)
  const { broadcastTx } = wallet
  await new Promise<void>((isOut) => {
    wallet.broadcastTx = async (tx) => {
      await broadcastTx.call(wallet, tx)
      isOut()
      return new Promise(() => {})
    }
    void pay()
  })
  const reopened = new MasterWallet(closed.export())
  if (isRead) await reopened.refresh()
  return reopened
}

test('a large file that the phone cut short is paid for once, though its user tries again before the chain is read', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const map = { collectionId: 'songs', name: 'Song', app: 'quenrix', type: 'audio' }
  const file = { bytes: new Uint8Array(150_000).fill(8), contentType: 'audio/mpeg', map }
  const reopened = await cutShort(wallet, () => wallet.inscribe(file), false)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  const again = await reopened.inscribe(file).catch((error: unknown) => error)
  vi.useRealTimers()
  // The refusal names the file that is on chain already, and a post takes that one.
  expect(txidOfBefore(again)).toBe([...network.main.transactions()].at(-1)?.txid)
})

test('a large payment is not told as made a second time, though the phone cut the first one short', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const outputs = [{ lockingScript: `006a${'51'.repeat(150_000)}`, satoshis: 10_000 }]
  const pay = async () => wallet.commitPrepared((await wallet.prepareToScripts(outputs)).reference)
  const reopened = await cutShort(wallet, pay, false)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
  const { reference } = await reopened.prepareToScripts(outputs)
  // Callers only ask this once they have found the first payment: the user wants a second one.
  const asked = reopened.requireNew(reference).finally(() => vi.useRealTimers())
  await expect(asked).rejects.toThrow('nothing was sent now')
})

test('a large file that the phone cut short is not paid for again because the clock was set back an hour', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const map = { collectionId: 'songs', name: 'Song', app: 'quenrix', type: 'audio' }
  const file = { bytes: new Uint8Array(150_000).fill(5), contentType: 'audio/mpeg', map }
  const reopened = await cutShort(wallet, () => wallet.inscribe(file))
  const sent = [...network.main.transactions()].length
  // The explorer lists the coin as spent, but the services don't know the payment yet.
  reopened.networkHas = async () => false
  vi.useFakeTimers({ toFake: ['Date'] }).setSystemTime(Date.now() - 3_600_000)
  const again = await reopened.inscribe(file).catch((error: unknown) => error)
  vi.useRealTimers()
  expect(String(again)).toContain('may still be on its way')
  // A purchase that takes hundreds of coins is as large. Its note must stay, or the next try would be another purchase.
  expect(isCalledOff(again)).toBe(false)
  expect([...network.main.transactions()]).toHaveLength(sent)
})

test('a large picture that the phone cut short is not paid for again under other names', async () => {
  const wallet = await walletWith(network, 20_000)
  const picture = (name: string) => new File([new Uint8Array(150_000).fill(6)], name, { type: 'image/png' })
  /** What the app does with a picture after each start. */
  const startWith = (engine: MasterWallet) =>
    oncePerFile('tea', async (file: File, tags: string) => {
      const map = { collectionId: 'images', name: file.name, app: 'tea', type: 'ord', tags }
      const bytes = new Uint8Array(await file.arrayBuffer())
      return (await engine.inscribe({ bytes, contentType: file.type, map })).outpoint
    })
  fakeFacade({ wallet: { identityAddress: IDENTITY, signer: undefined, state: newWalletState() } })
  const reopened = await cutShort(wallet, () => startWith(wallet)(picture('fox.png'), 'fox'))
  const made = [...network.main.transactions()]
  const put = startWith(reopened)
  await expect(put(picture('cat.png'), 'cat')).rejects.toMatchObject({ code: 'short-of-coins' })
  await fund(network, reopened, 60_000)
  const { networkHas } = reopened
  reopened.networkHas = async () => false
  await expect(put(picture('dog.png'), 'dog')).rejects.toThrow('may still be on its way')
  reopened.networkHas = networkHas
  expect(await put(picture('owl.png'), 'owl')).toBe(`${made.at(-1)?.txid}_0`)
})

test('a long record that the phone cut short is not paid for again when it is signed again', async () => {
  const wallet = await walletWith(network, 20_000)
  let engine = wallet
  fakeFacade({ wallet: { payScripts: (outputs) => engine.sendToScripts(outputs) } })
  const write = (sig: string) =>
    payRecord({ p: 'tea', pub: '', sig }, [{ lockingScript: `006a${sig.repeat(150_000)}`, satoshis: 0 }])
  engine = await cutShort(wallet, () => write('51'))
  const made = [...network.main.transactions()]
  await expect(write('52')).rejects.toMatchObject({ code: 'short-of-coins' })
  await fund(network, engine, 60_000)
  const { networkHas } = engine
  engine.networkHas = async () => false
  await expect(write('53')).rejects.toThrow('may still be on its way')
  engine.networkHas = networkHas
  expect(await write('54')).toEqual({ txid: made.at(-1)?.txid })
})
