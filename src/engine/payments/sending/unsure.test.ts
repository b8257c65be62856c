import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { isCalledOff, txidOfBefore } from '#common/errors.ts'
import { dropLarge } from '#common/storage/large-notes.ts'
import { payRecord } from '#people/paying/pay-record.ts'
import { oncePerFile } from '#people/pictures/once-per-file.ts'
import type { Network } from '../../../../network/open.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person } from '../../../../test/person.ts'
import { IDENTITY, newWalletState } from '../../../../test/samples.ts'
import { MasterWallet } from '../../master-wallet.ts'
import { openChain, twinOf, walletWith } from '../on-chain.testing.ts'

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

/** Keeps only the short notes of large payments, as if the browser's database did not work. */
function loseWholeNotes(wallet: MasterWallet): void {
  const { broadcastTx } = wallet
  wallet.broadcastTx = (tx) => {
    dropLarge(() => false)
    return broadcastTx.call(wallet, tx)
  }
}

test.each([
  ['large file', () => {}],
  ['file that is too large for a whole note', loseWholeNotes],
])(
  'a %s is paid for once, though the phone cut it short and its user tries again before the chain is read',
  async (_, prepare) => {
    const wallet = await walletWith(network, 50_000, 60_000)
    const map = { collectionId: 'songs', name: 'Song', app: 'quenrix', type: 'audio' }
    const file = { bytes: new Uint8Array(150_000).fill(8), contentType: 'audio/mpeg', map }
    prepare(wallet)
    const reopened = await cutShort(wallet, () => wallet.inscribe(file), false)
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
    const again = await reopened.inscribe(file).catch((error: unknown) => error)
    vi.useRealTimers()
    // The refusal names the file that is on chain already, and a post takes that one.
    expect(txidOfBefore(again)).toBe([...network.main.transactions()].at(-1)?.txid)
  },
)

test('a file that the phone cut short is paid for once, though it was too large for a whole note', async () => {
  const wallet = await walletWith(network, 50_000, 60_000, 70_000)
  const map = { collectionId: 'songs', name: 'Song', app: 'quenrix', type: 'audio' }
  const file = { bytes: new Uint8Array(150_000).fill(9), contentType: 'audio/mpeg', map }
  loseWholeNotes(wallet)
  const reopened = await cutShort(wallet, () => wallet.inscribe(file))
  const sent = [...network.main.transactions()]
  const press = () => reopened.inscribe(file).catch((error: unknown) => error)
  const { networkHas } = reopened
  reopened.networkHas = async () => false
  const early = await press()
  expect(String(early)).toContain('may still be on its way')
  expect(isCalledOff(early)).toBe(false)
  reopened.networkHas = networkHas
  expect(txidOfBefore(await press())).toBe(sent.at(-1)?.txid)
  expect([...network.main.transactions()]).toHaveLength(sent.length)
  expect(await press()).toHaveProperty('outpoint')
})

test('a payment is not taken for a larger one that the phone cut short, though both pay somebody the same', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const toBob = { lockingScript: toHex(p2pkhScript(person('bob').address)), satoshis: 1_000 }
  const others = Array.from({ length: 3_000 }, () => ({ ...toBob, satoshis: 1 }))
  loseWholeNotes(wallet)
  const reopened = await cutShort(wallet, () => wallet.sendToScripts([toBob, ...others]))
  expect(await reopened.sendToScripts([toBob])).toHaveProperty('broadcast', true)
})

test('a large file that the phone cut short is not paid for again because the clock was set back an hour', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const map = { collectionId: 'songs', name: 'Song', app: 'quenrix', type: 'audio' }
  const file = { bytes: new Uint8Array(150_000).fill(5), contentType: 'audio/mpeg', map }
  const reopened = await cutShort(wallet, () => wallet.inscribe(file))
  const sent = [...network.main.transactions()]
  // The explorer lists the coin as spent, but the services don't know the payment yet.
  reopened.networkHas = async () => false
  vi.useFakeTimers({ toFake: ['Date'] }).setSystemTime(Date.now() - 3_600_000)
  const { txid } = await reopened.inscribe(file).finally(() => vi.useRealTimers())
  expect(txid).toBe(sent.at(-1)?.txid)
  expect([...network.main.transactions()]).toHaveLength(sent.length)
})

test('a large picture that the phone cut short is not paid for again under other names', async () => {
  const wallet = await walletWith(network, 20_000, 60_000)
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
  expect(await startWith(reopened)(picture('owl.png'), 'owl')).toBe(`${made.at(-1)?.txid}_0`)
})

test('a long record that the phone cut short is not paid for again when it is signed again', async () => {
  const wallet = await walletWith(network, 20_000, 60_000)
  let engine = wallet
  fakeFacade({ wallet: { payScripts: (outputs) => engine.sendToScripts(outputs) } })
  const write = (sig: string) =>
    payRecord({ p: 'tea', pub: '', sig }, [{ lockingScript: `006a${sig.repeat(150_000)}`, satoshis: 0 }])
  engine = await cutShort(wallet, () => write('51'))
  const made = [...network.main.transactions()]
  expect(await write('52')).toMatchObject({ txid: made.at(-1)?.txid })
})
