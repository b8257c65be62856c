// The device has no room left for the wallet file, but the user changes something in the wallet.
import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { generateMnemonic, loadMnemonic } from '#chain/keys/bip39.ts'
import { addressesForWif, wifOf } from '#chain/keys/wif.ts'
import { setHosts } from '#common/hosts.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { dataFiles } from '#phone/phone.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { installMobileFacade } from '../frame.ts'
import { saveQuietly } from '../saving.ts'
import { savesThrough } from '../vault/queue.ts'
import { unseal } from '../vault/sealing/seal.ts'

const PASSWORD = 'correct horse battery'
let network: Network
/** The first wallet, which has the words `PHRASE`. */
let id = ''

beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  window.reportToLog = vi.fn()
  installMobileFacade()
  id = (await window.quenrix.vault.create(PASSWORD, PHRASE)).sources[0]?.id ?? ''
  await window.quenrix.wallet.refresh()
})
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

const keyOf = (n: number) => new Uint8Array(32).fill(n)
const NO_ROOM = 'no room left'

async function onFullDevice(change: () => Promise<unknown>, told = NO_ROOM): Promise<void> {
  const writing = vi.spyOn(dataFiles, 'write').mockRejectedValue(new Error(NO_ROOM))
  await expect(change()).rejects.toThrow(told)
  await savesThrough()
  writing.mockRestore()
}

/** What the next start would open. */
const inFile = async () => unseal(JSON.parse((await dataFiles.read('vault.json')) ?? ''), PASSWORD)

const shown = async () => {
  const { sources, settings, totalSatoshis } = await window.quenrix.wallet.state()
  return { wallets: sources.map(({ id, label, role }) => ({ id, label, role })), settings, totalSatoshis }
}

const [words = '', twetchWords = '', oldWords = ''] = Array.from({ length: 3 }, () => generateMnemonic())
const backupOf = (phrase: string, part = {}) =>
  JSON.stringify({ quenrix: 'wallet backup', version: 1, wallets: [{ type: 'phrase', label: 'Old', phrase, ...part }] })

test.each<[string, (wallet: typeof window.quenrix.wallet) => Promise<unknown>]>([
  ['a wallet of typed words', (wallet) => wallet.addMnemonic(words)],
  ['a Twetch wallet', (wallet) => wallet.addMnemonic(twetchWords, '', '', 'twetch')],
  ['the key of a watched address', (wallet) => wallet.addWif(wifOf(keyOf(1)))],
  ['a Yours identity', (wallet) => wallet.addYoursFrom(id)],
  ['a backup file', (wallet) => wallet.addFromFile(backupOf(oldWords))],
  ['a new name', (wallet) => wallet.renameSource(id, 'Mine')],
  ['a setting', (wallet) => wallet.settings({ spendFromAllWallets: true, feePerKb: 300 })],
])('%s that could not be saved is undone, and can be tried again', async (what, change) => {
  const { wallet } = window.quenrix
  if (what.includes('watched')) {
    const { compressed } = addressesForWif(keyOf(1))
    await wallet.addWatch(compressed)
    network.main.pay(compressed, 40_000)
    await wallet.refresh()
  }
  const before = await shown()
  await onFullDevice(() => change(wallet))
  await vi.waitFor(async () => expect(await shown()).toEqual(before))
  await change(wallet)
  const after = await shown()
  expect(after).not.toEqual(before)
  expect(await inFile()).toMatchObject({ sources: after.wallets, settings: after.settings })
})

test('on a full device, the user can still switch wallets, and is told that this is not saved', async () => {
  const { wallet } = window.quenrix
  const { sources } = await wallet.addWif(wifOf(keyOf(5)), 'Paper')
  const paper = sources.at(-1)?.id ?? ''
  await onFullDevice(
    () => wallet.setIdentity(paper),
    `You have switched wallets, but this is not saved yet. ${NO_ROOM}`,
  )
  expect((await wallet.state()).settings.identitySourceId).toBe(paper)
  await wallet.setIdentity(id)
})

test('if the app says that a key is already there, the key is in the wallet file', async () => {
  const { wallet } = window.quenrix
  const { sources } = await wallet.addWif(wifOf(keyOf(2)), 'Paper')
  const paper = sources.at(-1)?.id ?? ''
  const path = "m/44'/236'/0'/0/900"
  const address = addressOf(loadMnemonic(PHRASE).at(path).publicKey)
  const tries = [
    () => wallet.appendWif(paper, wifOf(keyOf(3))),
    () => wallet.addFromFile(backupOf(PHRASE, { role: 'native', addresses: [[address, path, 'bip44-bsv']] })),
  ]
  for (const bring of tries) {
    await onFullDevice(bring)
    await expect(bring()).rejects.toThrow(/already/)
  }
  const kept = (await inFile()).sources.flatMap(({ keys }) => keys.map((key) => key.address))
  expect(kept).toEqual(expect.arrayContaining([addressesForWif(keyOf(3)).compressed, address]))
})

test('a wallet that could not be removed stays in the file, even if another save follows at once', async () => {
  const { wallet } = window.quenrix
  const { sources } = await wallet.addWif(wifOf(keyOf(4)), 'Savings')
  const refuse = () => {
    void saveQuietly('another change')
    return Promise.reject(new Error(NO_ROOM))
  }
  // A save that fails tries to write a second time.
  const writing = vi.spyOn(dataFiles, 'write').mockImplementationOnce(refuse).mockImplementationOnce(refuse)
  await expect(wallet.removeSource(sources.at(-1)?.id ?? '')).rejects.toThrow(NO_ROOM)
  await savesThrough()
  writing.mockRestore()
  expect((await inFile()).sources.map(({ label }) => label)).toContain('Savings')
})
