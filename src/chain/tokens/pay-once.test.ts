/*
 * Tests that `payOnce` neither repeats a payment nor hides one whose outcome the user never heard.
 * `cutShort` leaves the note of a signed payment in `localStorage`, and `press` then tries the
 * order again with new modules, so that only this note survives. The `status` passed to `press` is
 * the network's answer about that payment. The tests share `localStorage`, so each one clears it
 * first.
 */
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { announce } from '#common/events.ts'
import { txidOf } from '../tx/read.ts'
import type { TokenWallet } from '../wallet.ts'

const rawTx = '01'
const txid = txidOf(rawTx)

/** Presses the app's button once, with newly loaded modules, as after a start of the app. */
async function press(
  status: number,
  sendToScripts: TokenWallet['sendToScripts'],
  meanwhile = (_url: string) => {},
  order: object = { token: 'coin' },
) {
  // Empties the module's `unsure` map, as a restart does. The request module must be imported
  // after this, or the fake answers would go to an instance that the new `payOnce` doesn't use.
  vi.resetModules()
  const { payOnce } = await import('./pay-once.ts')
  const { useRequest: answerRequests } = await import('#common/request.ts')
  answerRequests(async (url) => {
    meanwhile(url)
    if (!url.includes(txid)) return new Response('', { status: 404 })
    return url.includes('/api/rawtx/') ? Response.json({ hex: rawTx }, { status }) : new Response('', { status })
  })
  const identityRootKey = () => new Uint8Array(32).fill(1)
  // `sendOpen` finds nothing, so the answers above alone decide whether an earlier payment went
  // out.
  const wallet = { identityRootKey, sendToScripts, sendOpen: async () => false } as unknown as TokenWallet
  // Without inputs and outputs the token sums balance, and the payment goes straight to
  // `sendToScripts`. A result of 2n shows that this plan was paid.
  return payOnce(wallet, order, async () => ({ outputs: [], inputs: [], coins: 1n, sats: 2n }))
}

/** Presses the button, but the app ends before anybody hears what became of the payment. */
async function cutShort(status: number, order?: object): Promise<void> {
  localStorage.clear()
  await new Promise<void>((resolve) => {
    // `onSigned` stores the note, and the promise that never settles keeps `payOnce` from reaching
    // the code that would remove it.
    const isCut: TokenWallet['sendToScripts'] = (_outputs, options) => {
      options?.onSigned?.({ txid, rawTx })
      resolve()
      return new Promise(() => {})
    }
    void press(status, isCut, undefined, order)
  })
}

const isPaid = async () => ({ txid, rawTx, fee: 1, broadcast: true, reference: '' })

// Each outcome is one press. With 200, the first press reports the old payment and drops its note,
// so the second pays 2n. With 503 the note has to stay, so both presses fail.
test.each([
  ['is not paid again when it went out, and the next press is a new one', 200, ['went out after all', 2n]],
  [
    'waits while nobody can say what became of it',
    503,
    ['That payment may have gone out', 'That payment may have gone out'],
  ],
  ['is paid when it never left', 404, [2n, 2n]],
])('an order that the end of the app cut short %s', async (_, status, outcomes) => {
  await cutShort(status)
  for (const outcome of outcomes) {
    const pressed = press(status, isPaid)
    if (typeof outcome === 'string') await expect(pressed).rejects.toThrow(outcome)
    else expect((await pressed).sats).toBe(outcome)
  }
})

test('an order is not paid a second time because the clock was set back since the first', async () => {
  await cutShort(200)
  // The note now lies two days in the future, and must not count as too old.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 2 * 86_400_000 })
  await expect(press(200, isPaid)).rejects.toThrow('went out after all')
  vi.useRealTimers()
})

test('a user who locked the wallet before hearing that their order went out hears it at the next press', async () => {
  await cutShort(200)
  // Runs during the lookup, so the first press keeps the note, the second reports and drops it,
  // and the third pays.
  const lock = () => announce('quenrix:locking')
  await expect(press(200, isPaid, lock)).rejects.toThrow('went out after all')
  await expect(press(200, isPaid)).rejects.toThrow('went out after all')
  expect((await press(200, isPaid)).sats).toBe(2n)
})

test('a user who locked the wallet while their order was paid hears at the next press that it went out', async () => {
  localStorage.clear()
  const paysBehindLock: TokenWallet['sendToScripts'] = (_outputs, options) => {
    options?.onSigned?.({ txid, rawTx })
    announce('quenrix:locking')
    return isPaid()
  }
  await press(200, paysBehindLock)
  await expect(press(200, isPaid)).rejects.toThrow('went out after all')
  expect((await press(200, isPaid)).sats).toBe(2n)
})

test('a user who locked the wallet while earlier listings were looked for does not list more at the next press', async () => {
  const listing = (priceSats: number) => ({ lists: 'coin', amt: '5', priceSats })
  await cutShort(200, listing(2))
  const key = 'quenrix.paid.pools.v1'
  const [note] = JSON.parse(localStorage.getItem(key) ?? '')
  // This one never went out, and is looked for first.
  const first = {
    order: note.order.replace('"priceSats":2', '"priceSats":1'),
    txid: 'ab'.repeat(32),
    at: Date.now() - 3_600_000,
  }
  // The order matters: the lock comes while `first` is looked up, before the listing that did go
  // out is checked. Its note must outlast that press, so that the second one throws too.
  localStorage.setItem(key, JSON.stringify([first, note]))
  const lock = (url: string) => void (url.includes(first.txid) && announce('quenrix:locking'))
  for (const meanwhile of [lock, () => {}])
    await expect(press(200, isPaid, meanwhile, listing(3))).rejects.toThrow('earlier listing went out after all')
})

test('after a lost answer, an order for about the same money is the same one, and one for half of it is new', async () => {
  localStorage.clear()
  // The modules are loaded once for all four orders here, so the open payment is remembered in
  // `unsure`. No note is written, because these senders never call `onSigned`.
  vi.resetModules()
  const { payOnce } = await import('./pay-once.ts')
  const { Failure } = await import('#common/errors.ts')
  const wallet = { identityRootKey: () => new Uint8Array(32).fill(1) } as unknown as TokenWallet
  const planned: number[] = []
  const order = (spendSats: number, sendToScripts: TokenWallet['sendToScripts']) =>
    payOnce(Object.assign(wallet, { sendToScripts }), { token: 'coin', spendSats }, async () => {
      planned.push(spendSats)
      return { outputs: [], inputs: [], coins: 1n, sats: BigInt(spendSats) }
    })
  const getsNoAnswer = () => Promise.reject(new Failure('outcome-unknown', 'No answer.'))
  await expect(order(1_000, getsNoAnswer)).rejects.toThrow('No answer.')
  // The next try ends because the wallet is locked.
  await expect(order(1_000, () => Promise.reject(new Failure('locked', 'Locked.')))).rejects.toThrow('Locked.')
  expect((await order(500, isPaid)).sats).toBe(500n)
  // The price of BSV has moved a little.
  expect((await order(1_010, isPaid)).sats).toBe(1_000n)
  // Four orders made two plans: the retry at 1,000 and the one for 1,010 reused the first, which
  // is why the latter returns 1,000n.
  expect(planned).toEqual([1_000, 500])
})
