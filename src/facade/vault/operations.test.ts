// Wallet files that come and go while a wallet is open, or is being opened.
import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { PHRASE } from '#engine/testing.ts'
import { dataFiles } from '#phone/phone.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { installMobileFacade } from '../frame.ts'
import { saveSoon } from '../saving.ts'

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

test('the open wallet never saves itself over a file that comes in', async () => {
  const { vault, wallet } = window.quenrix
  // This one is being saved when the file comes, and another change waits.
  await wallet.receiveAddress()
  saveSoon('a change')
  await vault.importFile(file)
  await expect(wallet.state()).rejects.toThrow('The wallet is locked.')
  await opensAsRestored()
})

test('a file that comes in during an unlock is the one that opens next', async () => {
  const { vault, wallet } = window.quenrix
  await vault.lock()
  const unlocking = vault.unlock(OTHER_PASSWORD)
  await vault.importFile(file)
  await unlocking
  await expect(wallet.state()).rejects.toThrow('The wallet is locked.')
  await opensAsRestored()
})

test('the backup opens with its own password, and the file in its place is kept', async () => {
  const { vault, wallet } = window.quenrix
  await vault.importFile(file)
  await opensAsRestored()
  await wallet.settings({ feePerKb: 200 })
  await vault.restoreBackup()
  await opensAsRestored()
  expect((await wallet.state()).settings.feePerKb).not.toBe(200)
  expect((await dataFiles.list()).filter((name) => name.startsWith('vault.replaced-')).length).toBeGreaterThan(1)
})
