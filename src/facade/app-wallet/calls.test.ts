/*
 * Drives both page interfaces, `callAppWallet` and `callYours`, against real engines, with a
 * prompt function in the user's place. The tests share one `session`: each sets `session.engine`,
 * opens it with `openToPages`, and at its end calls `end` and clears the engine. The last test
 * needs that, since it begins by expecting a locked wallet.
 */
import '../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { MasterWallet } from '#engine/master-wallet.ts'
import { openChain, paidTo, stranger, walletWith } from '#engine/payments/on-chain.testing.ts'
import { announceChanged } from '../changes.ts'
import { session } from '../session.ts'
import { onCall } from './call-listeners.ts'
import { callAppWallet, callYours } from './calls.ts'
import { openToPages } from './opened.ts'
import { setPermissionPrompt } from './permissions/asker.ts'

// The prompt itself switches the identity before it says yes, so the approval arrives when
// `appWallet()` no longer gives the wallet that the call began with. Both calls must then fail,
// and although the answer asks to be remembered for 60 minutes, no grant may be left.
test('a yes for one wallet does not count for another one that the user has switched to', async () => {
  const engine = new MasterWallet(null)
  await engine.createNativeWallet('Public')
  await engine.createNativeWallet('Private')
  const ids = engine.sources.map(({ id }) => id)
  session.engine = engine
  const end = openToPages(engine)
  const calls = [
    () => callAppWallet('getPublicKey', { identityKey: true }, 'shop.example'),
    () => callYours('connect', {}, 'shop.example'),
  ]
  for (const call of calls) {
    // The prompt of the round before left the second identity in use, so each round goes back to
    // the first.
    engine.setIdentitySource(ids[0] ?? '')
    setPermissionPrompt(async () => {
      engine.setIdentitySource(ids[1] ?? '')
      return { approved: true, rememberMinutes: 60 }
    })
    await expect(call()).rejects.toThrow('declined')
    expect(session.permissions?.list()).toEqual([])
  }
  end()
  session.engine = null
})

test("screens are told of a page's call after the permissions have changed, for both interfaces", async () => {
  const engine = new MasterWallet(null)
  await engine.createNativeWallet('Quenrix')
  session.engine = engine
  const end = openToPages(engine)
  setPermissionPrompt(async () => ({ approved: true, rememberMinutes: 60 }))
  const heard: unknown[] = []
  // Counts the grants at the moment of the telling, not at the end, so a call told before its
  // grant was stored or removed would show the old number. The counts run 1, 2 after the second
  // site connects, 1 after it disconnects, and still 1 after the refused call.
  const stop = onCall(({ method, ok }) => heard.push([method, ok, session.permissions?.list().length]))
  await callAppWallet('getPublicKey', { identityKey: true }, 'shop.example')
  await callYours('connect', {}, 'tea.example')
  await callYours('disconnect', {}, 'tea.example')
  await expect(callYours('getBalance', {}, 'tea.example')).rejects.toThrow('Connect first')
  expect(heard).toEqual([
    ['getPublicKey', true, 1],
    ['yours.connect', true, 2],
    ['yours.disconnect', true, 1],
    ['yours.getBalance', false, 1],
  ])
  stop()
  end()
  session.engine = null
})

test('after a switch to another identity and back, a site can send the payment that it held back, and make new ones', async () => {
  const network = await openChain()
  const engine = await walletWith(network, 100_000)
  const [own] = engine.sources
  await engine.createNativeWallet('Other')
  const other = engine.sources.find(({ id }) => id !== own?.id)
  session.engine = engine
  const end = openToPages(engine)
  setPermissionPrompt(async () => ({ approved: true }))
  const to = await stranger()
  // biome-ignore lint/suspicious/noExplicitAny: the answers of a page's calls.
  const pay = (satoshis: number, options = {}): Promise<any> => {
    const outputs = [{ lockingScript: toHex(p2pkhScript(to)), satoshis }]
    return callAppWallet('createAction', { description: 'Tea', outputs, options }, 'shop.example')
  }
  engine.setIdentitySource(own?.id ?? '')
  // With `noSend` the payment is made but held back, and its `txid` is what `sendWith` names
  // later.
  const { txid } = await pay(5_000, { noSend: true })
  engine.setIdentitySource(other?.id ?? '')
  // Lets a page's call be answered under the other identity before the switch back.
  expect(await callAppWallet('isAuthenticated', {}, 'shop.example')).toEqual({ authenticated: true })
  engine.setIdentitySource(own?.id ?? '')
  const sent = await callAppWallet('createAction', { options: { sendWith: [txid] } }, 'shop.example')
  expect(sent).toMatchObject({ sendWithResults: [{ txid, status: 'unproven' }] })
  await pay(6_000)
  // 5,000 held back and then sent, plus 6,000 paid at once.
  expect(paidTo(network, to)).toBe(11_000)
  end()
  session.engine = null
  await network.close()
})

test('a locked wallet says that it is locked, and a page that waits is told once there is an identity', async () => {
  const call = (method: string, args = {}) => callAppWallet(method, args, 'shop.example')
  expect(await call('getVersion')).toEqual({ version: expect.stringContaining('quenrix') })
  expect(await call('isAuthenticated')).toEqual({ authenticated: false })
  await expect(call('getPublicKey', { identityKey: true })).rejects.toThrow('The wallet is locked.')
  await expect(callYours('connect', {}, 'shop.example')).rejects.toThrow('The wallet is locked.')
  // Not awaited here, because it stays pending until a wallet with an identity is open, and the
  // test would hang.
  const waiting = call('waitForAuthentication')

  const engine = new MasterWallet(null)
  session.engine = engine
  const end = openToPages(engine)
  // An open engine without an identity still refuses, but with another reason than a locked one.
  await expect(call('getPublicKey', { identityKey: true })).rejects.toThrow('No Quenrix identity yet.')
  await engine.createNativeWallet('Quenrix')
  announceChanged()
  expect(await waiting).toEqual({ authenticated: true })
  expect(await call('isAuthenticated')).toEqual({ authenticated: true })
  await expect(call('getHeaderForHeight', { height: -1 })).rejects.toThrow('"height" must be a whole number')
  end()
  session.engine = null
})
