// The first wallet of a device, from each thing that a user may bring.
import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { wifOf } from '#chain/keys/wif.ts'
import { listen } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { MasterWallet } from '#engine/master-wallet.ts'
import { fakePhone } from '#phone/phone.testing.ts'
import { usePhone } from '#phone/phone.ts'
import { inscribe } from '../../../network/assets.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { installMobileFacade } from '../frame.ts'
import { session } from '../session.ts'

const PASSWORD = 'correct horse battery'
let network: Network

// The hosts and the phone are set before the facade is installed, so that whatever it starts meets
// the test network and the fake phone.
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  usePhone(fakePhone().phone)
  window.reportToLog = vi.fn()
  installMobileFacade()
})
afterAll(async () => {
  await window.quenrix.vault.reset()
  await network.close()
})

const yoursExport = JSON.stringify({
  payPk: wifOf(new Uint8Array(32).fill(1)),
  ordPk: wifOf(new Uint8Array(32).fill(2)),
})

/** A backup of a watched address and, when asked for, of the phrase. */
async function backup(withPhrase: boolean): Promise<string> {
  const wallet = new MasterWallet(null)
  if (withPhrase) await wallet.createNativeWallet('Mine', PHRASE)
  wallet.addWatch('1BitcoinEaterAddressDontSendf59kuE', 'Friend')
  return JSON.stringify(wallet.backupFile('all'))
}

// `brought` gives what follows the password in `create`: phrase, Yours export, Twetch phrase,
// backup. An empty string skips a place. `phrase` tells which words come back: PHRASE itself,
// others, or none. A backup that holds only the watched address has no wallet of the user's own,
// so 'Quenrix' is made after 'Friend', with new words.
test.each<
  [what: string, brought: () => Promise<(string | undefined)[]>, labels: string[], phrase: 'new' | 'old' | 'none']
>([
  ['nothing', async () => [], ['Quenrix'], 'new'],
  ['a phrase', async () => [PHRASE], ['Quenrix'], 'old'],
  ['a Yours export', async () => ['', yoursExport], ['Yours'], 'none'],
  ['a Twetch phrase', async () => ['', '', ` ${PHRASE}`], ['Quenrix', 'Twetch'], 'new'],
  ['a backup', async () => ['', '', '', await backup(true)], ['Mine', 'Friend'], 'none'],
  ['a backup without an own wallet', async () => ['', '', '', await backup(false)], ['Friend', 'Quenrix'], 'new'],
])('the first wallet can be made from %s', async (_what, brought, labels, phrase) => {
  const { vault } = window.quenrix
  await vault.reset()
  const state = await vault.create(PASSWORD, ...(await brought()))
  expect(state.sources.map(({ label }) => label)).toEqual(labels)
  const { newRecoveryPhrase } = state
  expect(newRecoveryPhrase ? (newRecoveryPhrase === PHRASE ? 'old' : 'new') : 'none').toBe(phrase)
  // Taken before the lock, so that the next check asks the very engine that was open: whoever
  // still holds it must be refused.
  const { engine } = session
  await vault.lock()
  await expect(engine?.refresh()).rejects.toThrow('The wallet is locked.')
  const again = await vault.unlock(PASSWORD)
  expect(again.sources.map(({ label }) => label)).toEqual(labels)
  // New words are shown until they are written down. Users who typed theirs already have them.
  expect(again.newRecoveryPhrase !== undefined).toBe(phrase === 'new')
})

// A bad Twetch phrase or backup is refused before anything is opened, but a bad Yours export only
// while the wallet is being made. So the status at the end also shows that such a late failure
// leaves no wallet file.
test('no wallet is made from invalid words or files', async () => {
  const { vault } = window.quenrix
  await vault.reset()
  await expect(vault.create(PASSWORD, '', '', 'one two')).rejects.toThrow('Check the spelling of each word.')
  await expect(vault.create(PASSWORD, '', '', '', '{}')).rejects.toThrow('That is not a Quenrix backup file.')
  await expect(vault.create(PASSWORD, '', '{}')).rejects.toThrow('not a Yours key export')
  expect(await vault.status()).toMatchObject({ exists: false, unlocked: false })
})

/**
 * Both phrases have a valid checksum, or restoring them would fail before any reading. Nothing in
 * these tests may pay this one, because they all share one network.
 */
const NEVER_PAID = 'zoo zoo zoo zoo zoo zoo zoo zoo zoo zoo zoo wrong'
const WITH_PIECE = 'legal winner thank year wave sausage worth useful legal winner thank yellow'
/**
 * Uses an engine of its own, apart from the session, so that an address can be paid before its
 * wallet is created.
 */
const addressOfPhrase = async (phrase: string) => {
  const wallet = new MasterWallet(null)
  await wallet.createNativeWallet('Mine', phrase)
  return (await wallet.receiveAddress()).address
}

/** Makes the first wallet from these words, and returns what the user is told once it is read. */
async function toldAfter(words: string): Promise<string[]> {
  const told: string[] = []
  const stop = listen('quenrix:told', ({ text }) => told.push(text))
  // A failed read ends the wait too, or a test with a fault would hang. Both listeners are in
  // place before `create`, because the reading goes on in the background after it.
  const read = new Promise<void>((resolve) => {
    listen('quenrix:reading', (status) => (status?.finished || status?.failed) && resolve())
  })
  await window.quenrix.vault.create(PASSWORD, words)
  await read
  stop()
  return told
}

test('if the network does not give the addresses of typed words, the user hears that a backup file may bring more', async () => {
  await window.quenrix.vault.reset()
  network.fault('reader', { refuse: { status: 503 }, only: 'api/book' })
  // Lifted even if the wait fails, because the next tests use the same network.
  const told = await toldAfter(PHRASE).finally(() => network.fault('reader', null))
  expect(told).toEqual([expect.stringContaining('may be missing')])
})

test('on a slow line, nobody hears that although the network has given the addresses', async () => {
  const { vault } = window.quenrix
  await vault.reset()
  await vault.create(PASSWORD, PHRASE)
  // Waits until the keys are dealt with, so that the reset does not cut this off and the second
  // wallet starts from words that the network has met.
  await session.engine?.keepKeys()
  await vault.reset()
  network.fault('reader', { delay: 4_500, only: 'api/book' })
  const told = await toldAfter(PHRASE).finally(() => network.fault('reader', null))
  // Looks for this one text only: nobody has paid PHRASE so far, so the warning of a typo may
  // rightly come.
  expect(told).not.toContainEqual(expect.stringContaining('may be missing'))
})

// `times` counts the warnings. A refused history leaves it open whether the words were used, so
// nothing may be said. A piece does not show in the explorer's lists, so that row depends on the
// look at the wallet's own lists, which comes first.
test.each<[who: string, words: string, before: () => unknown, times: number]>([
  ['nobody ever paid', NEVER_PAID, () => {}, 1],
  [
    'the chain says nothing about',
    NEVER_PAID,
    () => network.fault('explorer', { refuse: { status: 400 }, only: 'history' }),
    0,
  ],
  ['somebody paid', PHRASE, async () => network.main.pay(await addressOfPhrase(PHRASE), 5_000), 0],
  ['only hold a piece', WITH_PIECE, async () => inscribe(network.main, await addressOfPhrase(WITH_PIECE)), 0],
])('only words that nobody ever paid cause a warning of a typo: words that %s', async (_who, words, before, times) => {
  const { vault } = window.quenrix
  await vault.reset()
  await before()
  const told = await toldAfter(words)
  network.fault('explorer', null)
  expect(told).toHaveLength(times)
})
