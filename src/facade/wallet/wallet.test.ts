// The facade as screens call it, over the real engine on a network of its own.
import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { derivePath } from '#chain/keys/bip32.ts'
import { loadMnemonic } from '#chain/keys/bip39.ts'
import { ANYONE, childOfKey, verifyAs } from '#chain/keys/brc42.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { fromHex, fromUtf8, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { setHosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { fakePhone } from '#phone/phone.testing.ts'
import { dataFiles, usePhone } from '#phone/phone.ts'
import type { SharedFile } from '#phone/plugins/sharing.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { installMobileFacade } from '../frame.ts'
import { unseal } from '../vault/sealing/seal.ts'

const PASSWORD = 'correct horse battery'
/**
 * Has the form of a compressed public key: the prefix 02 and 32 bytes of 11. The tests pay to its
 * address and do not spend from it.
 */
const FRIEND = addressOf(fromHex(`02${'11'.repeat(32)}`))
const device = fakePhone()
const reports = vi.fn()
let network: Network
let address = ''

// One wallet and one network serve the whole file, so money and wallets carry over from test to
// test. That is why most tests compare with a balance read just before, and clean up what they
// add.
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  usePhone(device.phone)
  window.reportToLog = reports
  installMobileFacade()
  await window.quenrix.vault.create(PASSWORD, PHRASE)
  address = (await window.quenrix.wallet.identityAddress()).address
  network.main.pay(address, 1_000_000)
  network.main.mine()
  await window.quenrix.wallet.refresh()
})
// The last test leaves the vault open, so it is locked here before the network closes.
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

/**
 * Takes the newest file that the app has handed to the fake phone. Read it before the next backup
 * or `saveText`, which takes its place.
 */
const lastShared = (): SharedFile => device.calls.findLast(([what]) => what === 'sharing.shareFile')?.[1] as SharedFile

test('money can be received and sent, and the answer has the new balance', async () => {
  const { wallet } = window.quenrix
  const { totalSatoshis: before } = await wallet.state()
  network.main.pay(address, 400_000)
  network.main.mine()
  expect((await wallet.refresh()).totalSatoshis).toBe(before + 400_000)
  const sent = await wallet.send({ to: FRIEND, satoshis: 300_000, noCover: true })
  // 400,000 came in and 300,000 went out, which leaves 100,000 more than before, less the fee.
  expect(sent.state.totalSatoshis).toBe(before + 100_000 - sent.fee)
  const paid = await wallet.payScripts([{ lockingScript: '006a03796573', satoshis: 0 }])
  // Unlike the answer of `send`, this one has no `state`. The full list of keys would show it if
  // one were added.
  expect(Object.keys(paid).sort()).toEqual(['fee', 'rawTx', 'txid'])
  expect(network.main.tx(paid.txid)).not.toBeNull()

  // One more than the twenty outputs that a payment may have.
  const outputs = Array.from({ length: 21 }, () => ({ lockingScript: '6a', satoshis: 0 }))
  await expect(wallet.payScripts(outputs)).rejects.toThrow('outputs: one to twenty')
  // Nothing at all, an odd number of digits, letters that are not hex, and 100,001 bytes, which is
  // too long. Each gets the same message.
  for (const text of ['', 'abc', 'xy', '00'.repeat(100_001)])
    await expect(wallet.radioBroadcast(text)).rejects.toThrow('That is not a transaction.')
})

test('a wallet that is searched again is not shown as a new one', async () => {
  const { wallet } = window.quenrix
  const [source] = (await wallet.state()).sources
  // `rescan` starts its reading in the background and does not wait for it, so that reading may
  // still be running on the next line.
  await wallet.rescan(source?.id ?? '')
  const reading = await wallet.readingNow()
  // The note about the first reading may still be shown.
  expect(reading?.finished ? null : reading?.kind).not.toBe('new')
})

test('the history says what was bought, not who runs the network', async () => {
  const { wallet } = window.quenrix
  const bought = await wallet.send({ to: FRIEND, satoshis: 2_000, noCover: true, called: 'the board /tea/' })
  const { entries } = await wallet.activityPage()
  expect(entries.find(({ txid }) => txid === bought.txid)).toMatchObject({ what: 'Paid for the board /tea/' })
})

test('money that is in the history is also in the balance', async () => {
  const { wallet } = window.quenrix
  const { totalSatoshis: before } = await wallet.state()
  // Nobody calls `refresh` after this payment: the look at the history must itself bring the
  // 70,000 into the balance.
  const { txid } = network.main.pay(address, 70_000)
  const { entries } = await wallet.activityPage()
  expect(entries.map((entry) => entry.txid)).toContain(txid)
  expect((await wallet.state()).totalSatoshis).toBe(before + 70_000)
})

test('if new money in the history could not be added to the balance, the next look at the history adds it', async () => {
  const { wallet } = window.quenrix
  const { totalSatoshis: before } = await wallet.state()
  // Only the requests for unspent coins fail. The history can still be read, so it shows the
  // payment while the balance stays as it was.
  network.fault('explorer', { refuse: { status: 500 }, only: 'unspent' })
  const { txid } = network.main.pay(address, 60_000)
  const { entries } = await wallet.activityPage()
  expect(entries.map((entry) => entry.txid)).toContain(txid)
  expect((await wallet.state()).totalSatoshis).toBe(before)
  network.fault('explorer', null)
  // No new payment has come since. The second look must notice that the 60,000 in the history are
  // still missing from the balance.
  await wallet.activityPage()
  expect((await wallet.state()).totalSatoshis).toBe(before + 60_000)
})

test('the answer to a payment does not wait for the wallet file: a user who closed the app in that time might pay again', async () => {
  const { wallet } = window.quenrix
  // A promise runs its function at once, so `goOn` already is the real `resolve` when the test
  // calls it below.
  let goOn = () => {}
  const written = new Promise<void>((resolve) => {
    goOn = resolve
  })
  const { write } = dataFiles
  const slow = vi.spyOn(dataFiles, 'write').mockImplementation((...file) => written.then(() => write(...file)))
  // Every write is held back until `goOn`. If the payment waited for its save, this line would not
  // end, and the test would run out of time.
  const { txid } = await wallet.payScripts([{ lockingScript: '006a03626574', satoshis: 0 }])
  expect(network.main.tx(txid)).not.toBeNull()
  goOn()
  slow.mockRestore()
})

test('a payment that may have gone out is in the wallet file before the user is told', async () => {
  const { wallet } = window.quenrix
  const lost = ['arc', 'reader', 'fallback-reader']
  // Opens the file as it is on the phone, not the wallet in memory, and counts the payments whose
  // outcome is unknown. A file without such a list counts as 0.
  const kept = async () => {
    const file = await unseal(JSON.parse((await dataFiles.read('vault.json')) ?? ''), PASSWORD)
    return file.snapshot?.unsure?.length ?? 0
  }
  // The broadcast gets no answer, and the services that could tell whether the payment arrived are
  // cut off too. So the wallet cannot know the outcome.
  network.fault('arc', { loseAnswer: true })
  for (const name of lost.slice(1)) network.fault(name, { drop: true })
  network.fault('explorer', { drop: true, only: '/tx/' })
  const payments = [
    () => wallet.send({ to: FRIEND, satoshis: 10_000, noCover: true }),
    () => wallet.payScripts([{ lockingScript: '006a0568656c6c6f', satoshis: 0 }]),
  ]
  for (const [number, pay] of payments.entries()) {
    await expect(pay()).rejects.toThrow('It may have gone out all the same')
    // The file is read right after the error, with no wait, so it must have been written before
    // the error was thrown. The first payment makes the count 1, the second 2.
    expect(await kept()).toBe(number + 1)
  }
  for (const name of [...lost, 'explorer']) network.fault(name, null)
  // With the services back, the same payment must go through: a rejection here would fail the
  // test.
  await payments[0]?.()
})

test('a payment by radio does not count as refused when no service answers', async () => {
  const { wallet } = window.quenrix
  const { reference, txid } = await wallet.radioPrepare(FRIEND, 5_000)
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader', 'explorer']) network.fault(name, { drop: true })
  await expect(wallet.radioCommit(reference)).rejects.toThrow('It may have gone out all the same')
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
  // The same reference still works after the error and leads to the same transaction, so the
  // second try does not pay twice.
  expect((await wallet.radioCommit(reference)).txid).toBe(txid)
})

test('a payment that lacks money is made once the user has got some, and is not reported as a failure', async () => {
  const { wallet } = window.quenrix
  const answer = (data: unknown) => window.dispatchEvent(Object.assign(new Event('message'), { source: window, data }))
  const asked: unknown[] = []
  // Plays the screen that helps the user to get money. It confirms the request first, and says
  // `covered` only after `refresh`, when the wallet knows of the new coins. Both answers carry the
  // request's own id.
  window.postMessage = async (ask: unknown) => {
    const quenrixCover = pick(ask, 'quenrixCoverAsk')
    answer({ quenrixCover, ack: true })
    asked.push(ask)
    network.main.pay(address, 5_000_000)
    network.main.mine()
    await wallet.refresh()
    answer({ quenrixCover, covered: true })
  }
  reports.mockClear()
  // The wallet has received 1,530,000 in this file so far, which is too little. The 5,000,000 that
  // come in during the request are enough.
  const sent = await wallet.send({ to: FRIEND, satoshis: 4_000_000 })
  expect(network.main.tx(sent.txid)).not.toBeNull()
  // An array must match in length too, so this also proves that the user was asked just once.
  expect(asked).toMatchObject([{ what: 'this payment' }])
  expect(reports.mock.calls.filter(([where]) => where === 'wallet:send')).toEqual([])
})

test('a record is signed by the identity, and an old signature is replaced', async () => {
  const record = { p: 'morvik-post', b: 1, a: { y: 1, x: 2 }, sig: 'old' }
  const signed = await window.quenrix.wallet.signRecord(record)
  // The fields keep their order, and `pub` and the new `sig` come last. The old `sig` is gone from
  // its place.
  expect(Object.keys(signed)).toEqual(['p', 'b', 'a', 'pub', 'sig'])
  // What is signed has the outer names sorted, a, b, p, and lacks `pub` and `sig`. Inside `a` the
  // order stays as written, y before x. Other software must build the same bytes to check a
  // signature.
  const covered = utf8('{"a":{"y":1,"x":2},"b":1,"p":"morvik-post"}')
  expect(verifyAs(ANYONE, [0, 'morvik identity'], '1', signed.pub, covered, fromHex(signed.sig))).toBe(true)
})

test('the wallet can prove which other addresses belong to the identity, but only for the present time', async () => {
  const { wallet } = window.quenrix
  const [source] = (await wallet.state()).sources
  const own = source?.keys.map((key) => key.address).filter((each) => each !== address) ?? []
  // The identity's own address and a text that is no address are left out of the answer, without
  // an error.
  const proofs = await wallet.proveAddresses([address, 'no address', ...own], unixNow())
  expect(Object.keys(proofs).sort()).toEqual([...own].sort())
  // A time 601 seconds back, just over ten minutes, is refused even for addresses that are the
  // wallet's own.
  await expect(wallet.proveAddresses(own, unixNow() - 601)).rejects.toThrow('A proof is made for the time now.')
})

test('users can open what they sealed for themselves', async () => {
  const { wallet } = window.quenrix
  const { box } = await wallet.varnokSelf('a note')
  expect(await wallet.varnokSelfOpen(box)).toBe('a note')
  expect(await wallet.varnokKept('open', await wallet.varnokKept('seal', 'kept'))).toBe('kept')
  reports.mockClear()
  // This box was sealed for the identity itself and not for a conversation, so it must not open as
  // one. The failure goes to the caller and not into the log.
  await expect(wallet.dmUnlock(box, await wallet.kitPub(), 'dm:a:b')).rejects.toThrow()
  expect(reports).not.toHaveBeenCalled()
})

test('a secret is only shown with the password, and the backup of a wallet has its words', async () => {
  const { wallet } = window.quenrix
  const [source] = (await wallet.state()).sources
  const id = source?.id ?? ''
  expect(await wallet.revealSecret(id, PASSWORD)).toEqual({ secret: PHRASE, kind: 'mnemonic' })
  await expect(wallet.revealSecret(id, 'wrong')).rejects.toThrow('Wrong password.')
  await expect(wallet.revealSecret('x', PASSWORD)).rejects.toThrow('No such wallet.')

  await wallet.renameSource(id, 'My wallet (1)!')
  const { path } = await wallet.backupSource(id, PASSWORD)
  // The new name goes into the file name in small letters, with dashes for what is neither letter
  // nor digit and none left at the end. The date follows.
  expect(path).toMatch(/^quenrix-my-wallet-1-\d{4}-\d\d-\d\d\.json$/)
  const file = parseJson(fromUtf8(lastShared().bytes)) as Parameters<typeof unseal>[0]
  expect(pick(await unseal(file, PASSWORD), 'sources', 0, 'secret')).toBe(PHRASE)

  // The slash becomes one dash, and so do the two spaces together. On the next line, 100 letters
  // are cut to 80 before the ending is added.
  expect((await wallet.saveText('words', 'a/b  c')).path).toBe('a-b-c.txt')
  expect((await wallet.saveText('words', 'x'.repeat(100))).path).toBe(`${'x'.repeat(80)}.txt`)
  expect(fromUtf8(lastShared().bytes)).toBe('words')
})

test('a wallet that was removed comes back from its plain or its locked backup', async () => {
  const { wallet } = window.quenrix
  const { recoveryPhrase } = await wallet.createNative('Savings')
  for (const how of ['file', 'locked'] as const) {
    // Looked up again in each round, because the wallet was removed and added in the round before
    // and may have a new id.
    const id = (await wallet.state()).sources.find(({ label }) => label === 'Savings')?.id ?? ''
    expect((await wallet.backup({ how: 'words', ids: [id], password: PASSWORD })).text).toContain(recoveryPhrase)
    const { path } = await wallet.backup({ how, ids: [id], password: PASSWORD })
    expect(path).toMatch(how === 'file' ? /^quenrix-savings-backup-/ : /^quenrix-savings-locked-/)
    const text = fromUtf8(lastShared().bytes)
    // The plain file shows the words to anyone who opens it; the locked one must not.
    expect(text.includes(recoveryPhrase)).toBe(how === 'file')

    // One wallet is left, so 'Savings' can only come back out of the text of the file.
    expect((await wallet.removeSource(id)).sources).toHaveLength(1)
    const { sources } = await wallet.addFromFile(text, PASSWORD)
    const back = sources.find(({ label }) => label === 'Savings')
    expect(await wallet.revealSecret(back?.id ?? '', PASSWORD)).toEqual({ secret: recoveryPhrase, kind: 'mnemonic' })
  }
  // An empty list means no wallet and is refused. It does not stand for all of them.
  await expect(wallet.backup({ how: 'words', ids: [], password: PASSWORD })).rejects.toThrow('No such wallet.')
  await expect(wallet.backup({ how: 'words', password: 'wrong' })).rejects.toThrow('Wrong password.')
  await expect(wallet.addFromFile('{}')).rejects.toThrow('That is not a Quenrix wallet file')
})

test('words that are already in the app cannot be added a second time', async () => {
  const { wallet } = window.quenrix
  const before = (await wallet.state()).sources.length
  // Capital letters do not make the phrase a different one.
  const again = wallet.addMnemonic(PHRASE.toUpperCase(), 'Again', '', true)
  await expect(again).rejects.toThrow('You already have these words here')
  expect((await wallet.state()).sources).toHaveLength(before)
})

test('screens are told at once which wallet pays after a switch', async () => {
  const { onChanged, wallet } = window.quenrix
  const { sources, settings } = (await wallet.createNative('Shop')).state
  const shop = sources.at(-1)?.id ?? ''
  const payers: (string | undefined)[] = []
  const stop = onChanged((state) => payers.push(state.settings.identitySourceId))
  // Switches to the new wallet and then back, so the tests that follow pay from the first one
  // again, and the new one can be removed.
  for (const id of [shop, settings.identitySourceId ?? '']) {
    await wallet.setIdentity(id)
    expect(payers.at(-1)).toBe(id)
  }
  stop()
  await wallet.removeSource(shop)
})

test('the wallet watches the address of a key that users derived for themselves', async () => {
  const { address, added } = await window.quenrix.wallet.rememberDerivedKey([2, 'my shop'], 'order 7', 'self')
  // The expected address is worked out here from the phrase alone, so the test does not rely on
  // the wallet's own answer.
  const root = derivePath(loadMnemonic(PHRASE), "m/44'/236'/1000'/0/0")
  expect([added, address]).toEqual([true, addressOf(publicKeyOf(childOfKey(root, [2, 'my shop'], 'order 7', 'self')))])
})

test('the diagnostics name every part that answers, and the one that does not', async () => {
  vi.stubGlobal('navigator', { userAgent: 'a phone' })
  network.fault('arc', { refuse: { status: 503 } })
  const report = await window.quenrix.diagnostics()
  // The fault and the stub are lifted before the checks, so a check that fails does not leave them
  // to the next test.
  network.fault('arc', null)
  vi.unstubAllGlobals()
  for (const line of ['OK  storage: write/read ok', 'OK  vault file: ', 'OK  WhatsOnChain: 200', 'FAIL ARC policy'])
    expect(report).toContain(line)
  // `\d` is a single digit: the test also fails if the wallet holds ten coins or more by now, so
  // payments added in earlier tests can break it.
  expect(report).toMatch(/in memory now: \d coins, 0 ordinals/)
  expect(report).not.toContain(PHRASE)
})

test('calls to a locked wallet fail, and are not reported', async () => {
  const { vault, wallet } = window.quenrix
  await vault.lock()
  reports.mockClear()
  await expect(wallet.state()).rejects.toThrow('The wallet is locked.')
  await expect(wallet.signRecord({ p: 'morvik-post' })).rejects.toThrow('unlock first')
  expect(reports).not.toHaveBeenCalled()
  // Making new words needs no open wallet, so this works while the vault is locked.
  expect((await wallet.newSeed()).split(' ')).toHaveLength(12)
  // A loose lower limit, so the fees and payments of the earlier tests need not be added up. It
  // shows that the money is back after unlocking.
  expect((await vault.unlock(PASSWORD)).totalSatoshis).toBeGreaterThan(600_000)
})
