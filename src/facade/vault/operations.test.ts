// Wallet files that come and go while a wallet is open, or is being opened.
import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { wifOf } from '#chain/keys/wif.ts'
import { fromUtf8 } from '#common/bytes.ts'
import { setHosts } from '#common/hosts.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { dataFiles, phone, usePhone } from '#phone/phone.ts'
import type { SharedFile } from '#phone/plugins/sharing.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { installMobileFacade } from '../frame.ts'
import { saveQuietly, saveSoon } from '../saving.ts'
import { requireWallet } from '../session.ts'
import { unseal } from './sealing/seal.ts'

const PASSWORD = 'correct horse battery'
const OTHER_PASSWORD = 'staple of batteries'
let network: Network
/** The wallet of `PHRASE` as a file. */
let file = ''

beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  window.reportToLog = vi.fn()
  installMobileFacade()
  const { vault } = window.quenrix
  await vault.create(PASSWORD, PHRASE)
  await vault.lock()
  file = (await dataFiles.read('vault.json')) ?? ''
})
beforeEach(async () => {
  const { vault } = window.quenrix
  await vault.reset()
  await vault.create(OTHER_PASSWORD)
})
afterAll(async () => {
  await window.quenrix.vault.reset()
  await network.close()
})

const opensAsRestored = async () => {
  await window.quenrix.vault.unlock(PASSWORD)
  const { wallet } = window.quenrix
  const id = (await wallet.state()).sources[0]?.id ?? ''
  expect((await wallet.revealSecret(id, PASSWORD)).secret).toBe(PHRASE)
}

test('an iPhone in Lockdown Mode, which has no WebAssembly, says why the wallet does not open', async () => {
  vi.stubGlobal('WebAssembly', undefined)
  const opened = window.quenrix.vault.unlock(OTHER_PASSWORD)
  await expect(opened).rejects.toThrow('Lockdown Mode')
  vi.unstubAllGlobals()
})

test('an open wallet does not save itself over a wallet file that is imported', async () => {
  const { vault, wallet } = window.quenrix
  // One change is being saved when the file comes, and another one waits.
  await wallet.receiveAddress()
  saveSoon('a change')
  await vault.importFile(file)
  await expect(wallet.state()).rejects.toThrow('The wallet is locked.')
  await opensAsRestored()
})

test('a wallet can be locked while the files of the app cannot be loaded', async () => {
  vi.doMock('../other-devices.ts', () => {
    throw new TypeError('Failed to fetch dynamically imported module')
  })
  const { vault } = window.quenrix
  await vault.lock().finally(() => vi.doUnmock('../other-devices.ts'))
  expect((await vault.status()).unlocked).toBe(false)
})

test('a wallet whose files were deleted while it was open is saved again at the lock', async () => {
  const { vault } = window.quenrix
  await vault.unlock(OTHER_PASSWORD)
  for (const name of await dataFiles.list()) await dataFiles.remove(name)
  await vault.lock()
  expect((await vault.unlock(OTHER_PASSWORD)).sources).toHaveLength(1)
})

test('starting over reloads the page, so that nothing that was begun before pays from the next wallet', async () => {
  const reload = vi.fn()
  vi.stubGlobal('location', { reload })
  await window.quenrix.vault.reset()
  vi.unstubAllGlobals()
  expect(reload).toHaveBeenCalledOnce()
})

test('after a forged wallet file is imported, the lock screen works and the earlier wallet can be restored', async () => {
  const { vault, wallet } = window.quenrix
  await wallet.settings({ feePerKb: 200 })
  const before = (await vault.status()).hint
  await vault.importFile('{"ciphertext":"","hint":{"labels":5}}')
  expect((await vault.status()).hint).toEqual({ sourceCount: 0, labels: [] })
  await vault.restoreBackup()
  expect((await vault.status()).hint).toEqual(before)
})

test('unlocking a wallet that is already open does not lose changes that wait to be saved', async () => {
  const { vault, wallet } = window.quenrix
  requireWallet().updateSettings({ gapLimit: 33 })
  saveSoon('a change')
  await vault.unlock(OTHER_PASSWORD)
  await expect(vault.unlock('a slip of the finger')).rejects.toThrow('Wrong password.')
  expect((await wallet.state()).settings.gapLimit).toBe(33)
})

test('the first read after an unlock does not save the wallet again if the chain has no news', async () => {
  const { vault, wallet } = window.quenrix
  await wallet.refresh()
  await vault.lock()
  await vault.unlock(OTHER_PASSWORD)
  const writing = vi.spyOn(dataFiles, 'write')
  await wallet.refresh()
  expect(writing).not.toHaveBeenCalled()
})

test('a wallet file that is imported during an unlock is the one that opens next', async () => {
  const { vault, wallet } = window.quenrix
  await vault.lock()
  const unlocking = vault.unlock(OTHER_PASSWORD)
  await vault.importFile(file)
  await unlocking
  await expect(wallet.state()).rejects.toThrow('The wallet is locked.')
  await opensAsRestored()
})

test('the backup opens with its own password, and the wallet file that it replaces is kept', async () => {
  const { vault, wallet } = window.quenrix
  await vault.importFile(file)
  await opensAsRestored()
  await wallet.settings({ feePerKb: 200 })
  await vault.restoreBackup()
  await opensAsRestored()
  expect((await wallet.state()).settings.feePerKb).not.toBe(200)
  expect((await dataFiles.list()).filter((name) => name.startsWith('vault.replaced-')).length).toBeGreaterThan(1)
})

test('after starting over or importing another file, the old wallet still opens with its old password', async () => {
  const { vault, wallet } = window.quenrix
  // Put a file aside that no other test has left here.
  await vault.importFile(`${file} `)
  await vault.reset()
  await vault.create(OTHER_PASSWORD)
  const times = await vault.keptFiles()
  expect(times).toEqual(times.toSorted((one, other) => other - one))
  const [left = 0, replaced = 0] = times
  await expect(wallet.addFromFile(await vault.readKeptFile(left), OTHER_PASSWORD)).rejects.toThrow('Wrong password.')
  const { sources } = await wallet.addFromFile(await vault.readKeptFile(left), PASSWORD)
  expect((await wallet.revealSecret(sources[1]?.id ?? '', OTHER_PASSWORD)).secret).toBe(PHRASE)
  expect((await wallet.addFromFile(await vault.readKeptFile(replaced), OTHER_PASSWORD)).sources).toHaveLength(3)
  // Users may try several kept files to find the one that they can open. That must not add a copy each time.
  const tried = await vault.readKeptFile(left)
  for (let tries = 0; tries < 3; tries++) await vault.importFile(tried)
  expect((await vault.keptFiles()).slice(1)).toEqual(times)
})

/** Opens the wallet file that is on the device, or the given one. */
const inFile = async (text = dataFiles.read('vault.json')) => unseal(JSON.parse((await text) ?? ''), OTHER_PASSWORD)

test('when the lock is done, the last change is saved, and the app may be closed', async () => {
  requireWallet().updateSettings({ gapLimit: 33 })
  void saveQuietly('a change')
  await window.quenrix.vault.lock()
  expect((await inFile()).settings.gapLimit).toBe(33)
})

test('a change that a full device could not save is in every backup, and is saved at the lock once there is room', async () => {
  const { vault, wallet } = window.quenrix
  const shareFile = vi.fn(async (_file: SharedFile) => {})
  const putBack = usePhone({ sharing: { ...phone.sharing, shareFile } })
  const device = vi.spyOn(dataFiles, 'write').mockRejectedValue(new Error('no room left'))
  requireWallet().updateSettings({ gapLimit: 33 })
  await saveQuietly('a change')
  await vault.exportFile()
  await wallet.backup({ how: 'locked', password: OTHER_PASSWORD })
  device.mockRestore()
  putBack()
  await vault.lock()
  const shared = shareFile.mock.calls.map(async ([{ bytes }]) => fromUtf8(bytes))
  for (const text of [...shared, undefined]) expect((await inFile(text)).settings.gapLimit).toBe(33)
})

test('a new wallet whose words could not be saved is not there, so that nobody pays it', async () => {
  const { wallet } = window.quenrix
  const before = await wallet.state()
  const device = vi.spyOn(dataFiles, 'write').mockRejectedValue(new Error('no room left'))
  await expect(wallet.createNative('Savings')).rejects.toThrow('no room left')
  device.mockRestore()
  expect(await wallet.state()).toEqual(before)
})

test('a posting pocket whose words could not be saved is not there, so that nobody fills it', async () => {
  const { wallet } = window.quenrix
  const before = await wallet.state()
  const device = vi.spyOn(dataFiles, 'write').mockRejectedValue(new Error('no room left'))
  await expect(wallet.voidPocket()).rejects.toThrow('no room left')
  await expect(wallet.voidPost({ siteKey: 'music', box: 'sealed-'.repeat(5) })).rejects.toThrow('no room left')
  expect(await wallet.pocketLook()).toBeNull()
  device.mockRestore()
  expect(await wallet.state()).toEqual(before)
})

test('a wallet whose removal could not be saved is still there with its money, even after a lock', async () => {
  const { vault, wallet } = window.quenrix
  const { sources } = await wallet.addWif(wifOf(new Uint8Array(32).fill(7)), 'Paper')
  const [, paper] = sources
  if (!paper) throw new Error('no second wallet')
  network.main.pay(paper.keys[0]?.address ?? '', 40_000)
  await wallet.setIdentity(paper.id)
  await wallet.refresh()
  const before = await wallet.state()
  expect(before.totalSatoshis).toBe(40_000)
  const device = vi.spyOn(dataFiles, 'write').mockRejectedValue(new Error('no room left'))
  await expect(wallet.removeSource(paper.id)).rejects.toThrow('no room left')
  device.mockRestore()
  // Compare only this much: a read of the chain may have changed the rest in the meantime.
  expect(await wallet.state()).toMatchObject({
    sources: before.sources,
    settings: before.settings,
    totalSatoshis: 40_000,
  })
  await vault.lock()
  const { settings, totalSatoshis } = await vault.unlock(OTHER_PASSWORD)
  expect([settings.identitySourceId, totalSatoshis]).toEqual([paper.id, 40_000])
})

test.each([false, true])(
  'a lock waits for a payment that is being sent and saves it, but does not wait for ever (stuck: %s)',
  async (stuck) => {
    const { vault, wallet } = window.quenrix
    const { address } = await wallet.identityAddress()
    network.main.pay(address, 50_000)
    network.main.mine()
    await wallet.refresh()
    network.fault('arc', { delay: stuck ? 30_000 : 400, times: 1 })
    const paying = wallet.send({ to: address, satoshis: 1_000, noCover: true }).catch(() => null)
    await vi.waitFor(() => expect(requireWallet().busyCoins.size).toBeGreaterThan(0))
    if (stuck) vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    let isLocked = false
    const locking = vault.lock().then(() => {
      isLocked = true
    })
    // After 16 seconds by the phone's clock, the lock has stopped waiting for the payment, and only has to save.
    const begun = performance.now()
    for (let step = 0; stuck && !isLocked && performance.now() - begun < 15_000; step++)
      await vi.advanceTimersByTimeAsync(step < 16 ? 1_000 : 1)
    vi.useRealTimers()
    if (!stuck) await locking
    expect(isLocked, 'it waits for the payment').toBe(true)
    await expect(wallet.state()).rejects.toThrow('The wallet is locked.')
    if (stuck) return

    const sent = await paying
    expect((await inFile()).snapshot?.ourPays.map(([txid]) => txid)).toEqual([sent?.txid])
  },
)

test('a new wallet does not overwrite the backup of an older one', async () => {
  const { vault } = window.quenrix
  await vault.reset()
  const backup = `${file}\n`
  await dataFiles.write('vault.backup.json', backup)
  await vault.create(OTHER_PASSWORD)
  await window.quenrix.wallet.settings({ feePerKb: 200 })
  const kept = await Promise.all((await dataFiles.list()).map((name) => dataFiles.read(name)))
  expect(kept).toContain(backup)
})
