// Hostile pages use the wallet, on a test chain that refuses what the real one would.
import { Certificate, CompletedProtoWallet, P2PKH, PrivateKey, ProtoWallet, Transaction } from '@bsv/sdk'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { inscriptionScriptHex } from '#chain/scripts/inscriptions/write.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import type { PermissionAnswer } from '#common/types/app-wallet.ts'
import { hold } from '#engine/holdings.testing.ts'
import { openChain, paidTo, stranger, twinOf } from '#engine/payments/on-chain.testing.ts'
import type { Network } from '../../../network/open.ts'
import { loseAnswers, SITE, walletForPage } from './app-wallet.testing.ts'
import { QuenrixBRC100Wallet } from './app-wallet.ts'

const NO = { approved: false }

/**
 * One chain serves the whole file, while the wallet is new for each test. Payments of earlier
 * tests stay on it, so a test pays a fresh stranger() and counts only what that address got.
 */
let network: Network
type Page = Awaited<ReturnType<typeof walletForPage>>
/**
 * The cast only satisfies the type checker: these are undefined until beforeEach has run, so
 * nothing at the top level of the file may read them.
 */
let { wallet, app, permissions, asked, user, call } = {} as Page

beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
// The two numbers are the coins that the wallet starts with, which is why coinOf(100_000) finds
// one. The parentheses below make the braces an assignment to the outer variables instead of a
// block.
beforeEach(async () => {
  ;({ wallet, app, permissions, asked, user, call } = await walletForPage(network, 100_000, 40_000))
})
// The list of own hosts is shared by the whole module. Left in place, a site put there by one test
// would skip its questions in the tests after it.
afterEach(() => {
  hosts.own = []
})

const paying = (address: string, satoshis: number, more: object = {}) => ({
  lockingScript: toHex(p2pkhScript(address)),
  satoshis,
  ...more,
})
const reasons = () => asked.map(({ reason }) => reason)
/**
 * Finds a coin by its value alone, so the amount has to be unique in the wallet. The parent is the
 * raw transaction that made the coin, which a page must supply when it names the coin as an input.
 */
const coinOf = (satoshis: number) => {
  const coin = wallet.utxos.find((one) => one.satoshis === satoshis)
  if (!coin) throw new Error('No such coin.')
  return { outpoint: `${coin.txid}.${coin.vout}`, parent: network.main.tx(coin.txid)?.raw ?? new Uint8Array() }
}
/**
 * With true, the SDK accepts that ancestors are missing, so the parent transaction can be packed
 * alone.
 */
const beefOf = (raw: Uint8Array) => Transaction.fromBinary([...raw]).toBEEF(true)

test('the user is asked about a payment with its amount and its receiver, and then it reaches the chain', async () => {
  const to = await stranger()
  // U+202E makes the text after it run from right to left: "eerf si sihT" would appear on the
  // screen as "This is free". The question must show it without that character, without the
  // zero-width space and with the line break turned into a space.
  const description = 'Tea\n\u202eeerf si sihT \u200b'
  const { txid, tx } = await call('createAction', { description, outputs: [paying(to, 5_000, { basket: 'tea' })] })
  expect(reasons()).toEqual([
    `${SITE} wants to spend 5000 satoshis plus the network fee to ${to}: Tea eerf si sihT`,
    `${SITE} wants to store an output in the "tea" basket.`,
  ])
  // The chain is asked as well as the wallet, because an answer with a txid does not prove that
  // the payment arrived.
  expect(paidTo(network, to)).toBe(5_000)
  expect(Transaction.fromAtomicBEEF(tx).id('hex')).toBe(txid)
  const listed = await call('listOutputs', { basket: 'tea' })
  expect(listed.outputs).toMatchObject([{ outpoint: `${txid}.0`, satoshis: 5_000 }])
  expect((await call('listActions', {})).actions).toMatchObject([
    { txid, status: 'unproven', satoshis: expect.any(Number) },
  ])
})

test('if the user says no to a payment, nothing is paid and nothing is noted', async () => {
  user.answer = () => NO
  const to = await stranger()
  await expect(call('createAction', { outputs: [paying(to, 5_000)] })).rejects.toThrow('declined this request')
  // An empty prepared list means that no coins stay set aside for the payment that was declined.
  expect([paidTo(network, to), wallet.prepared.size, app.storage.actions]).toEqual([0, 0, []])
})

test('a payment is not made if its page has been reloaded since it asked', async () => {
  // The allowance covers the 5,000 satoshis, so no question is asked and the refusal can only come
  // from the check on the page.
  permissions.trustApp(SITE, 50_000)
  const to = await stranger()
  let isThere = true
  // This goes to app.call directly because its fourth argument tells whether the page is still
  // there. It is a function that reads the variable anew, so the change on the next line is seen
  // by checks that run later.
  const payment = app.call('createAction', { outputs: [paying(to, 5_000)] }, SITE, () => isThere)
  isThere = false
  await expect(payment).rejects.toThrow('is gone')
  expect([paidTo(network, to), asked]).toEqual([0, []])
})

test('a payment is not sent if its page is reloaded while it is being signed', async () => {
  permissions.trustApp(SITE, 50_000)
  const to = await stranger()
  let isThere = true
  const { prepareToScripts } = wallet
  // The page disappears only after the real method has prepared the payment. A check made before
  // that point still passes, so this test fails unless the wallet checks again before sending.
  wallet.prepareToScripts = async (...args) => {
    // The method was taken off its object above, so it needs the wallet passed back as its this.
    const prepared = await prepareToScripts.apply(wallet, args)
    isThere = false
    return prepared
  }
  const payment = app.call('createAction', { outputs: [paying(to, 5_000)] }, SITE, () => isThere)
  await expect(payment).rejects.toThrow('is gone')
  // The payment had already been prepared here, so the second zero shows that its coins were
  // released again.
  expect([paidTo(network, to), wallet.prepared.size]).toEqual([0, 0])
})

test('a payment whose outcome nobody knows is not made a second time', async () => {
  const to = await stranger()
  const wish = { description: 'Tea', outputs: [paying(to, 5_000, { basket: 'tea' })] }
  // From here until found() is called, the wallet does not hear what became of its payments,
  // although they do reach the chain.
  const found = loseAnswers(network, wallet)
  await expect(call('createAction', wish)).rejects.toThrow('you only pay once')
  // The call was rejected, yet the receiver has the money. A page that simply tried again would
  // pay twice if the wallet did not recognise the wish.
  expect(paidTo(network, to)).toBe(5_000)
  found()
  // The same wish is answered with the payment that is already out: the receiver still has 5,000,
  // and the basket lists the output under the txid returned here.
  const { txid } = await call('createAction', wish)
  expect([paidTo(network, to), wallet.prepared.size]).toEqual([5_000, 0])
  expect((await call('listOutputs', { basket: 'tea' })).outputs).toMatchObject([{ outpoint: `${txid}.0` }])
  // Once the page has got its answer, the same wish counts as a new purchase, so the total rises
  // from 5,000 to 10,000.
  await call('createAction', wish)
  expect(paidTo(network, to)).toBe(10_000)
})

test('a payment whose outcome nobody knows is not made twice by a user who locked the wallet in between', async () => {
  const to = await stranger()
  const wish = { description: 'Tea', outputs: [paying(to, 5_000)] }
  const found = loseAnswers(network, wallet)
  await expect(call('createAction', wish)).rejects.toThrow('you only pay once')
  // A new facade over the same wallet and root key stands for unlocking again. Whatever remembers
  // the lost payment must therefore outlive the old facade object.
  const next = new QuenrixBRC100Wallet({ rootKey: wallet.identityRootKey(), wallet, permissions })
  found()
  const { txid } = (await next.call('createAction', wish, SITE)) as { txid: string }
  // The txid in the answer must be one that the chain knows, so the new facade cannot have made up
  // a second transaction.
  expect([paidTo(network, to), network.main.tx(txid)?.txid]).toEqual([5_000, txid])
  await next.call('createAction', wish, SITE)
  expect(paidTo(network, to)).toBe(10_000)
})

test('a payment whose outcome nobody knows is not made twice by a user who changed their identity and came back', async () => {
  const to = await stranger()
  const wish = { description: 'Tea', outputs: [paying(to, 5_000)] }
  // This is the id of the identity that pays, kept for switching back later. It hides the outer
  // list of questions, which this test does not use.
  const asked = wallet.identitySource()?.id ?? ''
  const { source } = await wallet.createNativeWallet('Other')
  const found = loseAnswers(network, wallet)
  const { broadcastTx } = wallet
  // The switch happens at the moment of sending, when the payment is already signed for the first
  // identity. The lost outcome has to be noted under that identity and not under the one that is
  // current when the error arrives.
  wallet.broadcastTx = (tx) => {
    wallet.setIdentitySource(source.id)
    return broadcastTx.call(wallet, tx)
  }
  await expect(call('createAction', wish)).rejects.toThrow('you only pay once')
  found()
  // Without this, the repeated payment could switch the identity once more while it is being sent.
  wallet.broadcastTx = broadcastTx
  wallet.setIdentitySource(asked)
  await call('createAction', wish)
  expect(paidTo(network, to)).toBe(5_000)
})

test('a payment whose outcome nobody knows is not made twice if the network was too busy for the second try', async () => {
  const to = await stranger()
  const wish = { description: 'Tea', outputs: [paying(to, 5_000)] }
  const found = loseAnswers(network, wallet)
  await expect(call('createAction', wish)).rejects.toThrow('you only pay once')
  const { broadcastTx } = wallet
  // A refusal of the second try says nothing about the first one, which may be on the chain. If
  // the wallet took it as final, it would free the coins and the next request would pay again, so
  // the error must stay the same.
  wallet.broadcastTx = async () => {
    throw new Failure('refused', 'Too many requests.')
  }
  await expect(call('createAction', wish)).rejects.toThrow('you only pay once')
  found()
  wallet.broadcastTx = broadcastTx
  await call('createAction', wish)
  // Three requests lead to one payment of 5,000, and nothing stays set aside after the last of
  // them.
  expect([paidTo(network, to), wallet.prepared.size]).toEqual([5_000, 0])
})

test('if two sites ask for the same payment, both are made, even if the outcome of one was unknown', async () => {
  const to = await stranger()
  const wish = { description: 'Tea', outputs: [paying(to, 5_000)] }
  const found = loseAnswers(network, wallet)
  await expect(call('createAction', wish)).rejects.toThrow('you only pay once')
  found()
  // The wish is the same, but it comes from another site, so it must not be answered with the
  // first site's payment. The call after it gets that one, which makes two payments for three
  // calls: 2 × 5,000 = 10,000.
  const other = await call('createAction', wish, 'tea.example')
  const { txid } = await call('createAction', wish)
  expect([paidTo(network, to), txid === other.txid]).toEqual([10_000, false])
})

test('a payment that never left is made with other coins if its own have paid for something else', async () => {
  const to = await stranger()
  const wish = { description: 'Tea', outputs: [paying(to, 5_000, { basket: 'tea' })] }
  const found = loseAnswers(network, wallet)
  // This time the transaction really is lost on its way. The wallet sees the same error as when
  // only the answer is missing, so it cannot tell the two cases apart yet.
  network.fault('arc', { drop: true })
  await expect(call('createAction', wish)).rejects.toThrow('you only pay once')
  found()
  // This spends what the lost payment was built on, so sending the old transaction again can no
  // longer work and a new one is needed.
  await wallet.send({ to: await stranger(), satoshis: 7_000 })
  const { txid } = await call('createAction', wish)
  expect(paidTo(network, to)).toBe(5_000)
  expect((await call('listOutputs', { basket: 'tea' })).outputs).toMatchObject([{ outpoint: `${txid}.0` }])
  // The match needs a list of exactly one entry, so the record of the lost transaction must be
  // gone and only the new txid is left.
  expect((await call('listActions', {})).actions).toMatchObject([{ txid, status: 'unproven' }])
})

test('a page that signs in two steps can sign a payment again if it never left', async () => {
  const to = await stranger()
  const wish = { description: 'Tea', outputs: [paying(to, 5_000)], options: { signAndProcess: false } }
  // Runs both steps. The first hands back a reference without sending, and the second needs no
  // spends because the wallet signs its own inputs. The repeated purchase starts again at
  // createAction, so it has to be recognised by its wish and not by its reference.
  const pay = async () => call('signAction', (await call('createAction', wish)).signableTransaction)
  const found = loseAnswers(network, wallet)
  network.fault('arc', { drop: true })
  await expect(pay()).rejects.toMatchObject({ code: 'outcome-unknown' })
  found()
  // The second run has to bring the payment to the chain, since the first one was dropped. The run
  // after it is a new purchase and adds another 5,000.
  const { txid } = await pay()
  expect([paidTo(network, to), network.main.tx(txid)?.txid]).toEqual([5_000, txid])
  await pay()
  expect(paidTo(network, to)).toBe(10_000)
})

test('a payment that its app cannot save is not sent, and its coins are free again', async () => {
  const to = await stranger()
  // The callback runs when the payment is signed but not yet sent, so an error in it can still
  // stop everything without loss.
  const onSigned = () => {
    throw new Failure('refused', 'This device has no room left.')
  }
  const wish = { description: 'Tea', outputs: [{ ...paying(to, 5_000), outputDescription: 'Tea' }], onSigned }
  await expect(app.ownPeerWallet().createAction(wish)).rejects.toThrow('no room left')
  expect([paidTo(network, to), wallet.prepared.size]).toEqual([0, 0])

  // A payment that may already be out keeps its coins.
  const { onSigned: _, ...again } = wish
  // The same wish without the callback now goes out, but its answer is lost.
  const found = loseAnswers(network, wallet)
  await expect(app.ownPeerWallet().createAction(again)).rejects.toThrow('you only pay once')
  found()
  // The callback fails again, but now the wish belongs to a payment that may be on the chain.
  // Freeing its coins, as in the first half of the test, would let the next request pay a second
  // time.
  await expect(app.ownPeerWallet().createAction(wish)).rejects.toThrow('no room left')
  // After a block and a refresh, the last request finds the earlier payment and returns it, so the
  // total stays at 5,000.
  network.main.mine()
  await wallet.refresh()
  await app.ownPeerWallet().createAction(again)
  expect(paidTo(network, to)).toBe(5_000)
})

test('a payment that stores an output in a basket is not sent while the wallet cannot be saved', async () => {
  const to = await stranger()
  // Browsers use this name for the error they throw when a site's storage is full.
  const save = async () => {
    throw new Error('QuotaExceededError')
  }
  // A second facade over the same wallet, whose saves fail. The wallet and its coins still work,
  // so only the saving can stop the payment.
  const full = new QuenrixBRC100Wallet({ rootKey: wallet.identityRootKey(), wallet, permissions, save })
  const wish = { outputs: [paying(to, 5_000, { basket: 'tea' })] }
  await expect(full.call('createAction', wish, SITE)).rejects.toThrow('Nothing was paid.')
  // The basket entry has to be taken back too, or the wallet would list an output that was never
  // made.
  expect([paidTo(network, to), wallet.prepared.size, full.storage.baskets]).toEqual([0, 0, {}])
  // Holding a payment back succeeds here, because no money leaves yet. Sending it later meets the
  // same failing save, which is reported as the status of that txid and not as a rejected call.
  const { txid } = (await full.call('createAction', { ...wish, options: { noSend: true } }, SITE)) as { txid: string }
  expect(await full.call('createAction', { options: { sendWith: [txid] } }, SITE)).toMatchObject({
    sendWithResults: [{ txid, status: 'failed' }],
  })
  expect(paidTo(network, to)).toBe(0)
})

test('a payment that the app makes for one identity is refused after the user switched to another', async () => {
  const to = await stranger()
  // The payer is created before the switch and stays tied to the identity of that moment.
  const payer = app.ownPeerWallet()
  const { source } = await wallet.createNativeWallet('Other')
  // The other wallet gets enough money for the payment, so the refusal below cannot come from a
  // lack of coins.
  network.main.pay((await wallet.receiveAddress(source.id)).address, 100_000)
  await wallet.refresh()
  wallet.setIdentitySource(source.id)
  const wish = { description: 'Tea', outputs: [{ ...paying(to, 5_000), outputDescription: 'Tea' }] }
  await expect(payer.createAction(wish)).rejects.toThrow('You switched to another wallet, so nothing was sent.')
  expect(paidTo(network, to)).toBe(0)
})

test('a payment that is refused gives its coins back', async () => {
  // A refusal of the first try is a clear outcome, unlike a lost answer: nothing was paid, so the
  // coins can be freed and no action is kept.
  wallet.broadcastTx = async () => {
    throw new Failure('refused', 'No.')
  }
  await expect(call('createAction', { outputs: [paying(await stranger(), 5_000)] })).rejects.toThrow('No.')
  expect([wallet.prepared.size, app.storage.actions]).toEqual([0, []])
})

test('a page that the user declined does not learn whether an output belongs to this wallet', async () => {
  // The output belongs to a stranger, so the wallet cannot spend it. Before the user has agreed,
  // the page must get the same "declined" as for any other payment. Otherwise it could test
  // outpoints one by one to find out which are the user's.
  const { txid } = network.main.pay(await stranger(), 5_000)
  const spending = { outputs: [paying(await stranger(), 1)], inputs: [{ outpoint: `${txid}.0` }] }
  user.answer = () => NO
  await expect(call('createAction', spending)).rejects.toThrow('declined')
  user.answer = () => ({ approved: true })
  await expect(call('createAction', spending)).rejects.toThrow('is not held by this wallet')
})

test("if a page names the user's own coin as an input, the user is still asked for the whole amount", async () => {
  // The allowance is below the 99,000 satoshis of the payment, so a question has to come. It would
  // not if the wallet took the coin for the page's own money.
  permissions.trustApp(SITE, 10_000)
  const to = await stranger()
  const { outpoint, parent } = coinOf(100_000)
  user.answer = () => NO
  // Without an unlocking script, with one announced for later, and with one that is wrong.
  for (const unlock of [{}, { unlockingScriptLength: 108 }, { unlockingScript: '51' }])
    await expect(
      call('createAction', {
        outputs: [paying(to, 99_000)],
        inputs: [{ outpoint, inputDescription: 'mine', ...unlock }],
        inputBEEF: beefOf(parent),
      }),
    ).rejects.toThrow('declined')
  // The full sum is asked for in all three cases. Taking the named coin of 100,000 off the 99,000
  // paid would leave nothing to ask about, although all the money is the user's.
  expect(asked.map(({ amount }) => amount)).toEqual([99_000, 99_000, 99_000])
  expect(paidTo(network, to)).toBe(0)
})

test('a site has to ask before it moves a piece, whatever its allowance', async () => {
  const { address } = await wallet.receiveAddress()
  // The piece is an inscription on a single satoshi at an address of the user. It is mined and the
  // wallet refreshed, so that the wallet knows about it before the page names it.
  const piece = network.main.pay([
    { script: fromHex(inscriptionScriptHex(address, 'text/plain', utf8('hi'))), satoshis: 1 },
  ])
  network.main.mine()
  await wallet.refresh()
  const outpoint = `${piece.txid}.0`
  const to = await stranger()
  const move = { outputs: [paying(to, 1)], inputs: [{ outpoint, inputDescription: 'a picture' }] }
  // The allowance is a million times the value moved, so the amount cannot be the reason for the
  // question.
  permissions.trustApp(SITE, 1_000_000)
  user.answer = () => NO
  await expect(call('createAction', move)).rejects.toThrow('declined')
  expect(asked).toHaveLength(1)
  expect(reasons()[0]).toContain('of yours')
  // The user would still say no. The move goes through only because one of the wallet's own hosts
  // is not asked, which is why the number of questions stays at one.
  hosts.own = [SITE]
  await call('createAction', move)
  expect([asked.length, paidTo(network, to)]).toEqual([1, 1])
})

test('a page can pay with a coin that it brings itself, and no other site can finish that payment', async () => {
  // The page holds this key and the wallet does not, so the wallet cannot sign the input and has
  // to wait for the page's script.
  const key = PrivateKey.fromRandom()
  const brought = network.main.pay(key.toAddress(), 20_000)
  const source = Transaction.fromBinary([...brought.raw])
  const to = await stranger()
  const asking = {
    description: 'Swap',
    outputs: [paying(to, 20_000)],
    inputs: [{ outpoint: `${brought.txid}.0`, unlockingScriptLength: 108, inputDescription: 'pool' }],
    inputBEEF: source.toBEEF(true),
  }
  const { signableTransaction } = await call('createAction', asking)
  // The page brings 20,000 and pays out 20,000, so the user spends nothing but the network fee.
  // The question is still asked, with an amount of 0.
  expect(asked[0]?.amount).toBe(0)
  const tx = Transaction.fromAtomicBEEF(signableTransaction.tx)
  // The signature covers all inputs and outputs, so the transaction has to be final by now. The
  // value and script of the coin are passed in directly instead of being looked up in the source
  // transaction.
  const template = new P2PKH().unlock(key, 'all', false, 20_000, source.outputs[0]?.lockingScript)
  const script = await template.sign(tx, 0)
  const reference = signableTransaction.reference
  const spends = { 0: { unlockingScript: script.toHex() } }

  // Another site can neither finish nor drop the action.
  await expect(call('signAction', { reference, spends }, 'other.example')).rejects.toThrow('No action is waiting')
  // The call reports no error, but the action must survive it. The next line proves that it did:
  // it fails because of the missing script and not because of an unknown reference.
  await call('abortAction', { reference }, 'other.example')
  // The scripts are checked before the action leaves the list, so a failed attempt can be repeated
  // with the right ones.
  await expect(call('signAction', { reference, spends: {} })).rejects.toThrow('Input 0 still needs')
  const { txid } = await call('signAction', { reference, spends })
  expect([network.main.tx(txid)?.txid, paidTo(network, to)]).toEqual([txid, 20_000])
  // Sending takes the action out of the list, so its reference works only once.
  await expect(call('signAction', { reference, spends })).rejects.toThrow('No action is waiting')
})

test('if a page wants to store a very long script, the question names the network fee', async () => {
  permissions.trustApp(SITE, 10_000)
  user.answer = () => NO
  // The output itself carries 0 satoshis. Whatever amount the question names is therefore the fee
  // for a million bytes of data.
  const data = { lockingScript: `006a4e40420f00${'00'.repeat(1_000_000)}`, satoshis: 0 }
  await expect(call('createAction', { outputs: [data] })).rejects.toThrow('declined')
  // The fee alone is more than ten times the allowance of 10,000. If the wallet compared only the
  // outputs with the allowance, the sum would be 0 and the page could burn the user's money
  // unasked.
  expect(asked[0]?.amount).toBeGreaterThan(100_000)
  expect(reasons()[0]).toMatch(/wants to spend \d+ satoshis, \d+ of them for the network fee/)
})

test.each([
  [[{ satoshis: -1 }], 'non-negative'],
  [[{ satoshis: 1e99 }], 'non-negative'],
  [[{ satoshis: '5' }], 'non-negative'],
  [[{ lockingScript: 'zz', satoshis: 1 }], 'not valid hex'],
  [[], 'at least one output'],
])('outputs %o are refused before anybody is asked', async (outputs, why) => {
  // The valid script comes first so that a row can replace it. In the rows with a bad amount, the
  // amount is then the only thing wrong. 1e99 is there because JavaScript counts it as an integer,
  // although it is far beyond the exact ones.
  const all = outputs.map((output) => ({ lockingScript: '6a', ...output }))
  await expect(call('createAction', { outputs: all })).rejects.toThrow(why)
  expect(asked).toEqual([])
})

test('a payment that a site holds back can only be sent by that site, and is sent once', async () => {
  const to = await stranger()
  const { txid } = await call('createAction', { outputs: [paying(to, 1_000)], options: { noSend: true } })
  // The request names no outputs, so it creates nothing new and only sends what was held back.
  const send = (site: string) => call('createAction', { options: { sendWith: [txid] } }, site)
  expect((await send('other.example')).sendWithResults).toEqual([{ txid, status: 'failed' }])
  expect(paidTo(network, to)).toBe(0)
  // The answer "failed" would make the action's own site pay again.
  const found = loseAnswers(network, wallet)
  // The payment is out but its answer is lost, so the site hears "sending" and has no reason to
  // make another one.
  expect((await send(SITE)).sendWithResults).toEqual([{ txid, status: 'sending' }])
  found()
  // The first round learns the outcome, and the second asks about a payment that is already
  // settled. Both get the same status, and the total stays at 1,000.
  for (const _ of ['at last', 'asked once more'])
    expect((await send(SITE)).sendWithResults).toEqual([{ txid, status: 'unproven' }])
  expect(paidTo(network, to)).toBe(1_000)
})

test('a page has to ask before it signs with a key that holds coins', async () => {
  const key = { protocolID: [0, 'evil shop'], keyID: '1', counterparty: 'self' }
  const signing = { ...key, hashToDirectlySign: Array(32).fill(1) }
  // The same request runs before the key holds anything and needs no question. This shows that the
  // later question comes from the coins and not from the protocol or the key.
  await call('createSignature', signing)
  expect(asked).toEqual([])
  const { publicKey } = await call('getPublicKey', key)
  // From now on a signature by this key could spend a coin, because the page chooses the 32 bytes
  // that are signed.
  network.main.pay(addressOf(fromHex(publicKey)), 50_000)
  network.main.mine()
  await wallet.refresh()
  user.answer = () => NO
  await expect(call('createSignature', signing)).rejects.toThrow('declined')
  expect(reasons()[0]).toContain('coins or pieces of yours')
})

test("a page that may know the user's identity still has to ask before it opens a sealed message or gets the key to it", async () => {
  // The user agrees to share the identity for 1,440 minutes, which is a day. The test checks that
  // this remembered yes is not stretched to cover other requests.
  user.answer = () => ({ approved: true, rememberMinutes: 1_440 })
  const { publicKey } = await call('getPublicKey', { identityKey: true })
  const friend = new ProtoWallet(PrivateKey.fromRandom())
  const { publicKey: counterparty } = await friend.getPublicKey({ identityKey: true })
  const key = { protocolID: [2, 'morvik dm'] as [2, string], keyID: '1' }
  // The friend seals the message for the user's identity key, so the user's wallet can open it
  // with the same protocol and key ID.
  const { ciphertext } = await friend.encrypt({ ...key, counterparty: publicKey, plaintext: [1, 2, 3] })
  user.answer = () => NO
  const opening = { ...key, counterparty, ciphertext }
  await expect(call('decrypt', opening)).rejects.toThrow('declined')
  const verifier = PrivateKey.fromRandom().toPublicKey().toString()
  // The linkage would let its receiver work out the keys shared with this friend, so it needs its
  // own yes just as opening the message does.
  await expect(call('revealCounterpartyKeyLinkage', { counterparty, verifier })).rejects.toThrow('declined')
  // One question each for the identity, the message and the linkage.
  expect(asked).toHaveLength(3)
  user.answer = () => ({ approved: true })
  expect(await call('decrypt', opening)).toEqual({ plaintext: [1, 2, 3] })
})

test('a payment that a page brings only counts if the network accepts it', async () => {
  const { publicKey: sender } = await new ProtoWallet('anyone').getPublicKey({ identityKey: true })
  const remittance = { senderIdentityKey: sender, derivationPrefix: 'YQ==', derivationSuffix: 'Yg==' }
  // Derives the key that this sender has to pay: the key ID is the prefix and the suffix with a
  // space between them, and forSelf asks for the receiver's side. The wallet must reach the same
  // key from the remittance, or the output would not count as a payment to it.
  const { publicKey } = await app.proto.getPublicKey({
    protocolID: [2, '3241645161d8'],
    keyID: 'YQ== Yg==',
    counterparty: sender,
    forSelf: true,
  })
  const payer = PrivateKey.fromRandom()
  const coin = Transaction.fromBinary([...network.main.pay(payer.toAddress(), 30_000).raw])
  // Spends output 0 of the given transaction. Of its 30,000 satoshis, 29,000 go to the user and
  // 1,000 are left for the fee.
  const payment = async (sourceTransaction: Transaction) => {
    const tx = new Transaction()
    tx.addInput({ sourceTransaction, sourceOutputIndex: 0, unlockingScriptTemplate: new P2PKH().unlock(payer) })
    tx.addOutput({ satoshis: 29_000, lockingScript: new P2PKH().lock(addressOf(fromHex(publicKey))) })
    await tx.sign()
    return tx
  }
  const take = (tx: Transaction) =>
    call('internalizeAction', {
      tx: tx.toAtomicBEEF(true),
      outputs: [{ outputIndex: 0, protocol: 'wallet payment', paymentRemittance: remittance }],
      description: 'Thanks',
    })
  // This transaction spends an output that does not exist. The payment built on it has a valid
  // signature and the right receiver, so only the network can tell that there is no money behind
  // it.
  const invented = new Transaction()
  invented.addInput({
    sourceTXID: 'ab'.repeat(32),
    sourceOutputIndex: 0,
    unlockingScript: new P2PKH().lock(payer.toAddress()) as never,
  })
  invented.addOutput({ satoshis: 30_000, lockingScript: new P2PKH().lock(payer.toAddress()) })
  const before = wallet.utxos.length
  await expect(take(await payment(invented))).rejects.toThrow('so it was not taken')
  expect([wallet.utxos.length, app.storage.actions]).toEqual([before, []])

  const genuine = await payment(coin)
  // The genuine payment is not on the chain yet, but it is after the call. The wallet therefore
  // sends it itself and does not rely on the page to do so.
  expect(network.main.tx(genuine.id('hex'))).toBeNull()
  expect(await take(genuine)).toEqual({ accepted: true })
  expect(network.main.tx(genuine.id('hex'))?.txid).toBe(genuine.id('hex'))
  expect(wallet.utxos.some(({ satoshis }) => satoshis === 29_000)).toBe(true)
})

test('sites cannot fill the wallet file, which every save writes whole', async () => {
  // A hundred labels of 300 characters make 30,000 characters for one record.
  const long = Array<string>(100).fill('x'.repeat(300))
  const old = { txid: 'ab'.repeat(32), description: '', labels: long, satoshis: 1, status: 'unproven' } as const
  // 500 records of 30,000 characters are 15,000,000 in labels alone. That is above the 11,000,000
  // checked at the end, so the wallet has to cut the list down when it adds the next action.
  app.storage.actions = Array.from({ length: 500 }, () => ({ ...old, isOutgoing: false, createdAt: 0 }))
  const tx = Transaction.fromBinary([...network.main.pay(app.identity, 900).raw]).toAtomicBEEF(true)
  // Names the same output as often as asked, with 30,000 characters of tags for each mention. 200
  // of them come to 6,000,000 in one request, which is refused.
  const bring = (outputs: number, site: string) =>
    call(
      'internalizeAction',
      {
        tx,
        outputs: Array(outputs).fill({
          outputIndex: 0,
          protocol: 'basket insertion',
          insertionRemittance: { basket: 'tea', tags: long },
        }),
        description: 'Thanks',
      },
      site,
    )
  const other = 'other.example'
  await expect(bring(200, other)).rejects.toThrow('keeps too much')
  const tags = Array<string>(200).fill(long.join(''))
  // Puts 200 tags of 30,000 characters straight into the storage as the property of SITE. After
  // that, even one more output is too much for it, whether it is brought in or made by a payment.
  app.storage.baskets[`${old.txid}.0`] = { basket: 'tea', tags, description: '', site: SITE }
  await expect(bring(1, SITE)).rejects.toThrow('keeps too much')
  const stored = { outputs: [paying(await stranger(), 1_000, { basket: 'tea' })] }
  await expect(call('createAction', stored)).rejects.toThrow('keeps too much')
  // The limit is counted for each site, so the other site still has room. Its refused request from
  // before must not count against it.
  expect(await bring(1, other)).toEqual({ accepted: true })
  expect(JSON.stringify(app.storage.actions).length).toBeLessThan(11_000_000)
})

test('a certificate that its certifier did not sign is refused', async () => {
  const certifier = new CompletedProtoWallet(PrivateKey.fromRandom())
  const { publicKey: subject } = await app.proto.getPublicKey({ identityKey: true })
  const base64 = (n: number) => Buffer.alloc(32, n).toString('base64')
  const certificate = new Certificate(base64(1), base64(2), subject, '', `${'00'.repeat(32)}.0`, { name: 'QW5u' })
  // The certifier is entered before signing, because the signature covers it along with the
  // fields.
  certificate.certifier = (await certifier.getPublicKey({ identityKey: true })).publicKey
  await certificate.sign(certifier)
  const { type, serialNumber, revocationOutpoint, fields, signature } = certificate
  const given = { type, serialNumber, certifier: certificate.certifier, revocationOutpoint, fields, signature }
  // The signature is genuine but belongs to another value of the field, so a wallet that only
  // looked for a signature would accept this.
  await expect(call('acquireCertificate', { ...given, fields: { name: 'RXZl' } })).rejects.toThrow('not signed')
  await call('acquireCertificate', given)
  // A count of one shows that the forged certificate was not stored before it was refused.
  expect((await call('listCertificates', {})).totalCertificates).toBe(1)
})

test('if a site has used up its room for certificates, other sites can still add theirs', async () => {
  const bring = (length: number, site: string) =>
    call('acquireCertificate', { type: 'age', certifier: 'c', fields: { over: 'x'.repeat(length) } }, site)
  permissions.trustApp(SITE, 0)
  permissions.trustApp('other.example', 0)
  await bring(999_000, SITE)
  // 999,000 characters fitted, but 2,000 more do not. The same 2,000 are accepted from the other
  // site on the next line, so the room is counted per site.
  await expect(bring(2_000, SITE)).rejects.toThrow(`${SITE} would keep too much`)
  await bring(2_000, 'other.example')
  expect((await call('listCertificates', {})).totalCertificates).toBe(2)
})

test('a site has to ask before it deletes a certificate that another site brought', async () => {
  const given = {
    type: 'age',
    certifier: 'c',
    serialNumber: '1',
    fields: { over: '18' },
    keyringForSubject: { over: 'k' },
  }
  permissions.trustApp(SITE, 0)
  permissions.trustApp('other.example', 0)
  await call('acquireCertificate', given)
  user.answer = () => NO
  await expect(call('relinquishCertificate', given, 'other.example')).rejects.toThrow('declined')
  // The question names both the site that asks and the one that brought the certificate, so the
  // user can see that they are not the same.
  expect(reasons()).toEqual([`other.example wants to delete the "age" certificate that ${SITE} gave you.`])
  // The other site may see the certificate but not which site it came from, since that would tell
  // it where the user has been.
  expect((await call('listCertificates', {}, 'other.example')).certificates).toEqual([
    expect.not.objectContaining({ site: SITE }),
  ])
  // The user would still say no, so this works only because a site may delete what it brought
  // itself without a question.
  await call('relinquishCertificate', given)
  expect((await call('listCertificates', {})).totalCertificates).toBe(0)
})

test('a yes to deleting one certificate does not cover another one', async () => {
  permissions.trustApp(SITE, 0)
  permissions.trustApp('other.example', 0)
  const given = ['1', '2'].map((serialNumber) => ({ type: 'age', certifier: 'c', serialNumber, fields: {} }))
  for (const one of given) await call('acquireCertificate', one)
  // The question is already in the list when the answer is looked up, so a length of 1 means the
  // first question. Later ones are declined.
  user.answer = () => (asked.length === 1 ? { approved: true } : NO)
  // Both requests start together, so the second is made before the first has been answered. If the
  // wallet merged them into one question, the single yes would delete both. The second one is
  // rejected, which is why the results are only waited for.
  await Promise.allSettled(given.map((one) => call('relinquishCertificate', one, 'other.example')))
  expect((await call('listCertificates', {})).certificates).toMatchObject([{ serialNumber: '2' }])
})

test("a yes to using one site's certificates and outputs does not cover those of another site", async () => {
  const sites = ['bank.example', 'club.example']
  for (const site of [SITE, ...sites]) permissions.trustApp(site, 10_000)
  for (const [at, site] of sites.entries()) {
    await call('acquireCertificate', { type: 'id', certifier: 'c', serialNumber: `${at}`, fields: { name: 'x' } }, site)
    // Written straight into the storage, because only the basket and the site matter here. The
    // index serves as the name of the output and as the serial number of the certificate.
    app.storage.baskets[`${at}`] = { basket: 'keys', site } as never
  }
  user.answer = () => ({ approved: true })
  // The first site comes up again at the end, after a yes for the second one, to see whether the
  // answers are kept apart.
  for (const at of ['0', '1', '0']) {
    const certificate = { type: 'id', serialNumber: at }
    // The proof itself may fail, since the certificate is only a stub. What counts is the question
    // asked before it.
    await call('proveCertificate', { certificate, fieldsToReveal: ['name'], verifier: 'v' }).catch(() => {})
    await call('relinquishOutput', { basket: 'keys', output: at })
  }
  // Four questions are expected: two that name the first site, for its certificate and its output,
  // then two that name the second. The third round must add none.
  expect(reasons().map((text) => sites.find((site) => text.includes(site)))).toEqual(
    sites.flatMap((site) => [site, site]),
  )
})

test('a yes that comes after the wallet was locked pays nothing', async () => {
  // An empty function until the question is shown, then the one that answers it. The test can so
  // decide when the user presses the button.
  let press = (_: PermissionAnswer) => {}
  user.answer = () =>
    new Promise((resolve) => {
      press = resolve
    })
  const to = await stranger()
  const payment = call('createAction', { outputs: [paying(to, 1_000)] })
  // Waits until the question is really open. Closing earlier would test a request that had not
  // asked yet.
  await vi.waitFor(() => expect(asked).toHaveLength(1))
  permissions.close()
  // The question was already settled as declined when the permissions were closed, so this late
  // yes must change nothing.
  press({ approved: true })
  await expect(payment).rejects.toThrow('declined')
  expect(paidTo(network, to)).toBe(0)
})

test('a payment whose answer was lost is made only once, even if the page asks again hours later', async () => {
  // A wallet of its own with two coins of 50,000, so that the sum at the end is easy to check. The
  // names hide the outer ones.
  const { wallet, call } = await walletForPage(network, 50_000, 50_000)
  const outputs = [{ lockingScript: `76a914${'11'.repeat(20)}88ac`, satoshis: 4_000, outputDescription: 'a book' }]
  const pay = () => call('createAction', { description: 'a book, please', outputs })
  const found = loseAnswers(network, wallet)
  await expect(pay()).rejects.toThrow('you only pay once')
  found()
  // Three hours are 10,800,000 milliseconds. The time is worked out before Date.now is replaced,
  // and the replacement keeps returning that one moment.
  const hoursLater = Date.now() + 3 * 3_600_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => hoursLater)
  await pay()
  await wallet.refresh()
  clock.mockRestore()
  // One payment leaves 100,000 − 4,000 = 96,000 less a small fee. Two would leave at most 92,000,
  // so the bound of 95,000 tells them apart.
  expect(wallet.utxos.reduce((sum, { satoshis }) => sum + satoshis, 0)).toBeGreaterThan(95_000)
})

test('if another phone has spent the coin of a payment, asking again makes it after the next block, but not before', async () => {
  const { wallet, call } = await walletForPage(network, 10_000, 50_000)
  const to = await stranger()
  // A second wallet with the same keys plays the other phone. It is given only the coin of 10,000
  // and sends all of it away, which the first wallet does not know when it tries to pay with that
  // coin.
  const twin = twinOf(wallet)
  hold(twin, { utxos: wallet.utxos.filter(({ satoshis }) => satoshis === 10_000) })
  await twin.send({ to: await stranger(), sweep: true })
  const pay = () => call('createAction', { description: 'a book, please', outputs: [paying(to, 4_000)] })
  await expect(pay()).rejects.toThrow('in about ten minutes')
  const later = Date.now() + 20 * 60_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  // Twenty minutes have passed without a block. Time alone does not settle which of the two
  // transactions wins, so the wallet must still refuse to pay with other coins.
  await expect(pay()).rejects.toMatchObject({ code: 'outcome-unknown' })
  expect(paidTo(network, to)).toBe(0)
  // The block confirms the other phone's transaction, so the first payment can no longer go
  // through. Now it can be made anew from the coin of 50,000, and the receiver gets the 4,000
  // once.
  network.main.mine()
  await pay()
  clock.mockRestore()
  expect(paidTo(network, to)).toBe(4_000)
})
