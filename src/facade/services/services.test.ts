// The smaller groups as screens call them, over the real engine on a network of its own.
import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { signRecord } from '#chain/scripts/signed-record.ts'
import { writeAtomicBeef } from '#chain/tx/atomic-beef.ts'
import { varIntBytes } from '#chain/tx/beef.ts'
import { txidOf } from '#chain/tx/read.ts'
import { chainKeysOf } from '#chains/keys/chain-keys.ts'
import { mailBoxes } from '#chains/mail/message-box.ts'
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { VykMail } from '#chains/mail/vyk-mail.ts'
import { signerOfWallet } from '#chains/wallet-signer.ts'
import { fromUtf8, toBase64, utf8 } from '#common/bytes.ts'
import { listen } from '#common/events.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { fakePhone } from '#phone/phone.testing.ts'
import { usePhone } from '#phone/phone.ts'
import type { SharedFile } from '#phone/plugins/sharing.ts'
import { inscribe } from '../../../network/assets.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { friendKey } from '../../../network/services/friends.ts'
import { type TestWallet, testWallet } from '../../../network/services/test-wallet.ts'
import { person } from '../../../test/person.ts'
import { installMobileFacade } from '../frame.ts'
import { identityWallet } from '../identity-wallet.ts'
import { subjectOf } from './payment-clients.ts'

const device = fakePhone()
let network: Network
let own = { address: '', pub: '' }
let bob: TestWallet

beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  // The phone has to be in place before the facade is installed, because the members of the
  // `update` group depend on what the phone offers at that moment.
  usePhone(device.phone)
  installMobileFacade()
  const { vault, wallet } = window.quenrix
  await vault.create('correct horse battery', PHRASE)
  own = await wallet.identityAddress()
  // The user is known to the network as `#7` and Bob as `#8`. No one has `#99`, which the first
  // test uses for a letter that can't be delivered.
  network.reader.keys.set(own.address, own.pub)
  network.numbers.set(own.address, [7])
  bob = testWallet(network, friendKey('bob'))
  network.reader.keys.set(bob.address, bob.identityKey)
  network.numbers.set(bob.address, [8])
  network.main.pay(own.address, 1_000_000)
  network.main.mine()
  await wallet.refresh()
})
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})
afterEach(() => vi.unstubAllGlobals())

/**
 * Gives the arguments of each recorded call to the phone with this name, oldest first, without the
 * name itself.
 */
const calls = (what: string) => device.calls.filter(([name]) => name === what).map(([, ...args]) => args)

test('letters are sent with a signature, received and deleted from the mailbox', async () => {
  const { mail } = window.quenrix
  const letter = { from: '#7', subject: 'Hello', text: 'How are you?' }
  // One receiver who can't be found must not stop the letter to the others, so the answer lists
  // both outcomes.
  const { sent, failed } = await mail.send({ ...letter, to: ['#8', '#99'] })
  expect([sent, failed.map(({ to }) => to)]).toEqual([['#8'], ['#99']])
  // Bob reads his box with the mail client itself, not through the facade, which belongs to the
  // user's wallet.
  const theirs = new VykMail(bob.wallet, hosts.reader)
  const [arrived] = (await theirs.list()).filter(({ mail }) => mail.subject === letter.subject)
  expect(arrived).toMatchObject({ verified: true, senderKey: own.pub, mail: letter })

  await theirs.send({ from: '#8', to: ['#7'], subject: 'Re: Hello', text: 'Well.' })
  // While the reader refuses lookups, nobody can say whether the key belongs to `#8`. The letter
  // must then be marked as unsure, which differs from a signature that is wrong. The next listing,
  // with the reader back, settles it.
  network.fault('reader', { refuse: { status: 429 }, only: '/api/mail/lookup' })
  expect(await mail.list()).toMatchObject([{ verified: false, isUnsure: true }])
  network.fault('reader', null)
  const [answer] = await mail.list()
  expect(answer).toMatchObject({ verified: true, mail: { text: 'Well.' } })
  await mail.ack([answer?.id ?? ''])
  expect(await mail.list(hosts.reader)).toEqual([])
})

test('a letter to a receiver who has another key than before is only sent if the user agrees', async () => {
  const letter = { from: '#7', to: ['#8'], subject: 'Keys', text: 'Under the mat.' }
  const send = async () => (await window.quenrix.mail.send(letter)).sent
  const known = bob.identityKey
  // From here on, the network names another key for Bob's address than the one that the letter in
  // the test before went to. It is the user's own key, so a letter that went out regardless would
  // land in the user's own mailbox, which is checked below.
  network.reader.keys.set(bob.address, own.pub)
  expect(await send()).toEqual([])
  expect(await window.quenrix.mail.list()).toEqual([])
  // With the known key back, the letter goes out without a question, so the refusal left the
  // remembered key as it was.
  network.reader.keys.set(bob.address, known)
  expect(await send()).toEqual(['#8'])
  // The device does not keep the payee's key in a form that others could read.
  expect(localStorage.getItem('quenrix.payees.v1')).not.toContain(known)
  // If the user agrees to another key, they are not asked again.
  for (const key of [person('cat').pub, known]) {
    // Both rounds are a change of key: first from Bob's to the one of `cat`, then back, as the
    // agreed key has replaced the old one. The last round also leaves Bob's real key in place for
    // the tests that follow.
    network.reader.keys.set(bob.address, key)
    device.answers.confirm = true
    expect(await send()).toEqual(['#8'])
    // The user would say no if asked now. The letter still goes out, so the key they agreed to
    // must have been remembered.
    device.answers.confirm = false
    expect(await send()).toEqual(['#8'])
  }
})

test('a huge letter from a stranger is cut, so that it does not slow down the inbox', async () => {
  // Five characters repeated 11,000 times make 55,000, and the letter carries them three times,
  // once in a field that letters don't normally have. Whole, it would be above 165,000 characters,
  // against the limit of 60,000 below.
  const long = 'سلام '.repeat(11_000)
  const letter = { p: 'vykmail', from: '#8', to: Array(5_000).fill('#7'), subject: long, text: long, more: long, t: 1 }
  // Bob signs the oversized letter properly. It must still count as verified after it was cut, so
  // the check has to cover what he signed and not what is left of it.
  const body = JSON.stringify(await signRecord(signerOfWallet(bob.wallet), letter))
  const box = mailBoxes(bob.wallet)(hosts.mail)
  // Put straight into the box, so that no limit of the sending mail client applies.
  await box.sendMessage({ recipient: own.pub, messageBox: 'vykmail', body })
  const [arrived] = await window.quenrix.mail.list()
  expect(arrived).toMatchObject({ verified: true, mail: { from: '#8' } })
  expect(JSON.stringify(arrived).length).toBeLessThan(60_000)
  await window.quenrix.mail.ack([arrived?.id ?? ''])
})

test('junk and huge messages are deleted from a mailbox, but payments and small messages of another kind stay', async () => {
  const { mail, pay } = window.quenrix
  const theirs = mailBoxes(bob.wallet)(hosts.mail)
  const mine = mailBoxes(identityWallet())(hosts.mail)
  await new PeerPay(bob.wallet, hosts.reader).send('#7', 5_000)
  // Valid JSON, but 10,000 lists deep, which can exhaust the stack of code that walks it by
  // recursion.
  const nested = '['.repeat(10_000) + ']'.repeat(10_000)
  // Four messages: one that is no JSON, one nested too deep, and two of an unknown kind with 1,000
  // and 200,000 characters. The small one of the unknown kind must survive, as another app may be
  // waiting for it.
  const junk = ['no message', nested, ...[1_000, 200_000].map((size) => ({ p: 'later', text: 'x'.repeat(size) }))]
  for (const messageBox of ['vykmail', 'payment_inbox']) {
    for (const body of junk) await theirs.sendMessage({ recipient: own.pub, messageBox, body })
    const left = async () => (await mine.listMessages({ messageBox, host: hosts.mail, acceptPayments: false })).length
    const before = await left()
    await (messageBox === 'vykmail' ? mail.list() : pay.waiting())
    // Three of the four go, and the small one stays. The deletion may still be running when the
    // list is returned, so the count is polled. In the payment box, `before` includes Bob's 5,000,
    // which must stay too.
    await vi.waitFor(async () => expect(await left()).toBe(before - 3))
  }
  expect((await pay.waiting()).map(({ token }) => token.amount)).toEqual([5_000])
})

/** A merkle path of 65,536 parts that only says that they repeat each other. The BSV library takes 20 seconds to check it. */
function endlessPath(): number[] {
  // The highest place at the bottom of a tree with 16 levels, which holds 65,536 leaves.
  const last = 2 ** 16 - 1
  // In the binary form of a merkle path, a leaf is its place followed by a flag. The flag 1 says
  // that the hash repeats its neighbour's, so no hash follows.
  const repeating = (place: number) => [...varIntBytes(place), 1]
  // Each of the 15 upper levels gets a single leaf, the neighbour of the node on the way up from
  // the last place. The first is 65,535 >> 1 = 32,767, whose neighbour is 32,766; at the top,
  // 65,535 >> 15 = 1 gives 0.
  const above = Array.from({ length: 15 }, (_, level) => [1, ...repeating((last >> (level + 1)) ^ 1)])
  const leaves = [...Array(last).keys()].flatMap(repeating)
  // The parts in order are block height 1, 16 levels, the number of leaves, and the leaves. The
  // last leaf has flag 0 and is the one with a real hash, of 32 bytes. The upper levels follow.
  return [1, 16, ...varIntBytes(last + 1), ...leaves, ...varIntBytes(last), 0, ...Array(32).fill(7), ...above.flat()]
}

test('payments that make no sense are deleted at once, however large they are', async () => {
  const { pay } = window.quenrix
  // A transaction without inputs and with one output. The amount is eight bytes, lowest first, so
  // `05` and seven zero bytes are 5 satoshis, which matches the `amount` in the message.
  const rawTx = `010000000001${'05'.padEnd(16, '0')}015100000000`
  const transaction = await writeAtomicBeef({ txid: txidOf(rawTx), rawTx, ancestors: [] })
  // The first 40 bytes are the atomic prefix (4), the transaction id (32) and the BEEF version
  // (4). Then come one merkle path and a count of zero transactions, so the path is all there is
  // to work through.
  const endless = [...transaction.slice(0, 40), 1, ...endlessPath(), 0]
  const box = await mailBoxes(bob.wallet)(hosts.mail)
  const send = (derivationPrefix: string, sent: number[]) =>
    box.sendMessage({
      recipient: own.pub,
      messageBox: 'payment_inbox',
      body: { customInstructions: { derivationPrefix, derivationSuffix: '' }, transaction: sent, amount: 5 },
    })
  await send('endless', endless)
  // 27 characters times 8,000 make 216,000, just above the size that `left` counts. Here the
  // transaction is small and the name of the key is what makes the message large.
  await send('no key has a name this long'.repeat(8_000), transaction)
  const paymentRemittance = { derivationPrefix: 'a', derivationSuffix: 'b', senderIdentityKey: bob.identityKey }
  // The third way in: the message itself is tiny, but a fee for its delivery comes with it and
  // carries the endless path. It is posted by hand, because message and fee have to be put
  // together in one request.
  const fee = { tx: endless, outputs: [{ outputIndex: 0, protocol: 'wallet payment', paymentRemittance }] }
  const message = { recipient: own.pub, messageBox: 'payment_inbox', messageId: 'with a fee', body: '{}' }
  await box.authFetch.fetch(`${hosts.mail}/sendMessage`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ message, payment: fee }),
  })
  const mine = await mailBoxes(identityWallet())(hosts.mail)
  const left = async () => {
    const all = await mine.listMessages({ messageBox: 'payment_inbox', host: hosts.mail, acceptPayments: false })
    return all.filter(({ body }) => JSON.stringify(body).length > 200_000).length
  }
  // The two large bodies. The message with the fee has a body of `{}` and does not count here, but
  // it does weigh on the time measured next.
  expect(await left()).toBe(2)
  const began = performance.now()
  await pay.waiting()
  // Checking even one of the endless paths would take longer than this, so they have to be turned
  // down before their proof is looked at.
  expect(performance.now() - began).toBeLessThan(8_000)
  await vi.waitFor(async () => expect(await left()).toBe(0))
})

test('a letter whose answer was lost can be sent again, and arrives once', async () => {
  const letter = { from: '#7', to: ['#8'], subject: 'Boats', text: 'Shall we?' }
  const send = async () => (await window.quenrix.mail.send(letter)).sent
  // The mailbox takes the letter, but the sender never hears so. That is why `sent` is empty
  // although Bob has one letter.
  network.fault('mail', { loseAnswer: true, only: 'sendMessage' })
  expect(await send()).toEqual([])
  network.fault('mail', null)
  const arrived = async () => {
    const mails = await new VykMail(bob.wallet, hosts.reader).list()
    return mails.filter(({ mail }) => mail.subject === 'Boats').length
  }
  expect(await arrived()).toBe(1)
  const later = Date.now() + 5_000
  // Moves the clock on by five seconds, so that a second try stamped with its own time would
  // differ from the first. The mailbox must still see the same letter, and Bob must not get it
  // twice.
  vi.spyOn(Date, 'now').mockReturnValue(later)
  expect(await send()).toEqual(['#8'])
  vi.restoreAllMocks()
  expect(await arrived()).toBe(1)
})

test('coins of other chains are sent from the same phrase', async () => {
  const { chains } = window.quenrix
  const { sol } = await chains.accounts()
  // A SOL has nine decimals: 3,000,000,000 of the smallest unit are shown as 3, and sending 1.5
  // moves 1,500,000,000.
  network.chains.coins.sol.pay(sol ?? '', 3_000_000_000n)
  expect((await chains.balances()).sol).toBe('3')
  const to = chainKeysOf(`${'zoo '.repeat(11)}wrong`).sol.address
  expect(await chains.send('sol', to, '1.5')).toMatchObject({ chain: 'sol', to, amount: '1.5' })
  expect(network.chains.coins.sol.balance(to)).toBe(1_500_000_000n)
  // The cast gets an unsupported chain past the type check, as a page without types could do.
  await expect(chains.send('btc' as 'sol', to, '1')).rejects.toThrow('That is not a chain this wallet sends on.')
})

test('dollars in MNEE are sent from the identity address', async () => {
  network.mnee.issue(own.address, 500_000)
  const to = addressOf(publicKeyOf(friendKey('carol')))
  // MNEE counts in units of a hundred thousandth of a dollar, so 2 dollars become 200,000 of the
  // 500,000 issued above.
  expect(await window.quenrix.mnee.send(to, 2)).toMatchObject({ amount: 200_000, to, status: 'SUCCESS' })
})

test('pictures are only loaded from the web, and come as a single text', async () => {
  const { assets } = window.quenrix
  const outpoint = inscribe(network.main, own.address, { contentType: 'image/png', body: 'a picture' })
  const url = `${hosts.reader}/api/content/${outpoint}`
  expect(await assets.imageData(url.replace('http', 'HTTP'))).toBe(
    `data:image/png;base64,${toBase64(utf8('a picture'))}`,
  )
  expect(await assets.resolveImage(outpoint)).toMatchObject({ kind: 'image', hops: 0 })
  await expect(assets.imageData(`${url}9`)).rejects.toThrow('That image could not be fetched (404).')
  await expect(assets.imageData('file:///etc/passwd')).rejects.toThrow('Only web images can be loaded.')
  // Data written into the address itself is refused too, although no request would leave the
  // device.
  await expect(assets.modelData('data:model/gltf+json,{}')).rejects.toThrow('Only web content can be loaded.')
})

test('a file is shared under a name that every device takes', async () => {
  const { app } = window.quenrix
  const names = [
    ['a:b*c', 'a b c'],
    ['???', 'quenrix-file'],
    ['x'.repeat(200), 'x'.repeat(160)],
  ] as const
  for (const [given, name] of names) {
    expect(await app.saveFile({ name: given, base64: toBase64(utf8('text')) })).toEqual({ saved: true, name })
    const file = calls('sharing.shareFile').at(-1)?.[0] as SharedFile
    expect([file.name, fromUtf8(file.bytes), file.dialogTitle]).toEqual([name, 'text', 'Save it'])
  }
})

test('an update is only installed from the site of the maker', async () => {
  const { app } = window.quenrix
  setHosts({ productSite: 'https://wallet.example/' })
  // Each address breaks the rule in its own way: no encryption, a host that merely begins like the
  // right one, the right name as a user name in front of another host, another port, and no host
  // at all. Comparing the start of the text without care would let some of them through.
  for (const url of [
    'http://wallet.example/app.apk',
    'https://wallet.example.evil.example/app.apk',
    'https://wallet.example@evil.example/app.apk',
    'https://wallet.example:8443/app.apk',
    'app.apk',
  ])
    await expect(app.installUpdate(url)).rejects.toThrow('That update is not from the maker of Quenrix.')
  const percents: number[] = []
  await app.installUpdate('https://wallet.example/app.apk', (percent) => percents.push(percent))
  expect([calls('updater.install'), percents]).toEqual([[['https://wallet.example/app.apk']], [100]])
  // A browser has nothing to install: its user has to hear how to get the new version.
  onTestFinished(usePhone({ updater: null }))
  await expect(app.installUpdate('https://wallet.example/app.apk')).rejects.toThrow('Load this page again')
  setHosts(network.hosts)
})

test('only addresses of the web open outside the app', async () => {
  const { app } = window.quenrix
  // Stands in for the opened window, so that the test can see what happens to its `opener`.
  const opened = { opener: window }
  const open = vi.fn(() => opened)
  Object.assign(window, { open })
  for (const url of ['javascript:alert(1)', 'file:///etc/passwd', '', 'HTTPS://example.com/'])
    await app.openExternal(url)
  // One of the four addresses gets through, capitals included. The others are dropped without an
  // error.
  expect(open.mock.calls).toEqual([['HTTPS://example.com/', '_blank']])
  // Without this cut, the opened page could reach back into the wallet's window and send it
  // elsewhere.
  expect(opened.opener).toBeNull()
})

test('a tap on a notification of the phone opens the place that it is about', async () => {
  const { app } = window.quenrix
  const note = { key: 'a', title: '', body: 'b'.repeat(500), app: 'mail', go: { id: '7' } }
  // The permission is still undecided. Neither showing a note nor asking whether notes are allowed
  // may bring up the phone's question; that takes the explicit `true`.
  device.answers.permission = 'ask'
  expect(await app.notifyNative(note)).toBe(false)
  expect(await app.notifyNativeAllowed()).toBe(false)
  expect(calls('notifications.askPermission')).toEqual([])
  expect(await app.notifyNativeAllowed(true)).toBe(true)
  device.answers.permission = 'granted'
  // Both notes start at the same moment, and still the channel may be created just once.
  expect(await Promise.all([app.notifyNative(note), app.notifyNative({ ...note, key: '' })])).toEqual([true, true])
  expect(calls('notifications.createChannel')).toHaveLength(1)
  expect(calls('notifications.show')).toMatchObject([
    [{ id: 314, title: 'Quenrix', body: 'b'.repeat(300), extra: { app: 'mail', go: { id: '7' } } }],
    [{ id: 7 }],
  ])
  const told: unknown[] = []
  const stop = listen('quenrix:note-open', (detail) => told.push(detail))
  device.tap({ app: 'mail', go: { id: '7' } })
  // A tap without data still has to lead somewhere, so the event names a default place with an
  // empty `go`.
  device.tap({})
  stop()
  expect(told).toEqual([
    { app: 'mail', go: { id: '7' } },
    { app: 'varnok', go: {} },
  ])
})

test('the Tor switch is only there if the phone has Tor', async () => {
  const states: boolean[] = []
  const stop = window.quenrix.update.onTor(({ on }) => states.push(on))
  expect(await window.quenrix.update.torSet(true)).toMatchObject({ on: true })
  stop()
  // Switched after `stop`, so this change must not be reported: `states` keeps its single entry.
  await window.quenrix.update.torSet(false)
  expect(states).toEqual([true])
  expect(await window.quenrix.update.check()).toEqual({ available: false })

  // Installing the facade again replaces `window.quenrix`. The first one is kept here and put back
  // at the end, so that later tests have the full `update` group.
  const facade = window.quenrix
  const restore = usePhone({ tor: null, updater: null })
  installMobileFacade()
  // The Tor members are absent altogether, so a screen can tell from the group whether to show the
  // switch. `install` stays even without an updater, where it tells the user what to do.
  expect(Object.keys(window.quenrix.update)).toEqual(['check', 'install', 'on'])
  restore()
  window.quenrix = facade
})

test('a payment that no miner takes leaves the list once it is declined, and comes in if it is real after all', async () => {
  const { pay, vault, wallet } = window.quenrix
  const { totalSatoshis } = await wallet.refresh()
  await new PeerPay(bob.wallet, hosts.reader).send('#7', 6_000)
  // Filtered by amount, because Bob's 5,000 from an earlier test still waits in the same box.
  const waiting = async () => (await pay.waiting()).filter(({ token }) => token.amount === 6_000)
  const [payment] = await waiting()
  if (!payment) throw new Error('Nothing waits.')
  // Status 403 says nothing about the transaction itself. The payment may be good, so declining
  // fails and it stays in the list.
  for (const name of ['arc', 'explorer']) network.fault(name, { refuse: { status: 403 } })
  await expect(pay.decline(undefined, payment)).rejects.toThrow('so it was not taken')
  expect(await waiting()).toHaveLength(1)
  for (const name of ['arc', 'explorer']) network.fault(name, null)

  // Now the transaction is really gone from the network, and both services say that its inputs are
  // missing. This is a verdict on the payment and not a failure of the service.
  network.main.drop(subjectOf(payment.token.transaction))
  const refuse = { status: 465, text: '{"title":"Missing inputs"}' }
  network.fault('arc', { refuse })
  network.fault('explorer', { refuse, only: '/tx/raw' })
  await expect(pay.accept(undefined, payment)).rejects.toThrow('so it was not taken')
  // Accepting leaves even a refused payment in the list; it goes away when the user declines it,
  // though there is nothing to send back.
  expect(await waiting()).toHaveLength(1)
  await expect(pay.decline(undefined, payment)).rejects.toThrow('nothing to send back')
  expect(await waiting()).toEqual([])

  for (const name of ['arc', 'explorer']) network.fault(name, null)
  // Opening the wallet again shows that the declined payment stays off the list, even though the
  // services work again.
  await vault.lock()
  await vault.unlock('correct horse battery')
  expect(await waiting()).toEqual([])
  // The declined payment turns out to be good and its 6,000 are added without another question.
  // That happens in the background after the unlock, so the total is polled.
  await expect.poll(async () => (await wallet.state()).totalSatoshis).toBe(totalSatoshis + 6_000)
})
