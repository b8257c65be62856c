/*
 * Runs the app's Saito payments against a local node over real sockets, with only the timers
 * faked. A fresh network and fresh people are set up before each test, and `send` drives a payment
 * until nothing but the clock holds it up. Spies on the ledger then swallow, overtake or break off
 * payments. The tests check what the payee received and whether the user is told that a payment
 * went, was lost or is in doubt.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket, WebSocketServer } from 'ws'
import { previewOnChain, readChainBalances, sendOnChain } from '#chains/coins.ts'
import { type ChainAccounts, chainKeysOf } from '#chains/keys/chain-keys.ts'
import { readSaitoHoldings } from '#chains/saito/node.ts'
import { saito as sender } from '#chains/saito/saito.ts'
import { firstHop, txForNet } from '#chains/saito/transaction.ts'
import { announce, listen } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { type Network, openNetwork } from '../../open.ts'

const PHRASE = `${'abandon '.repeat(11)}about`
/** Each test has its own people, because the app remembers what they have spent or may have spent. */
let mine: ChainAccounts
/**
 * The payee's address for the current test.
 */
let theirs = ''
/**
 * Numbers the people. It rises once per test, after both names are made, so `mine` and `theirs`
 * share a number.
 */
let accounts = 0
/**
 * Ledger units in one SAITO.
 */
const SAITO = 100_000_000n

let network: Network
beforeAll(() => {
  // Code that uses the global WebSocket gets the one from `ws` until the stub is removed.
  vi.stubGlobal('WebSocket', WebSocket)
})
afterAll(() => {
  vi.unstubAllGlobals()
})
beforeEach(async () => {
  // Only these two are faked. `setImmediate` must stay real because the loops below use it to let
  // sockets work, and `Date.now` is moved separately by the tests that need it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  network = await openNetwork()
  setHosts(network.hosts)
  mine = chainKeysOf(PHRASE, `mine ${accounts}`)
  theirs = chainKeysOf(PHRASE, `theirs ${accounts++}`).saito.address
  // Two payments make two separate slips of 10 and 5 SAITO, 15 in all. Several tests depend on
  // that split.
  network.chains.saito.pay(mine.saito.address, 10n * SAITO)
  network.chains.saito.pay(mine.saito.address, 5n * SAITO)
})
afterEach(async () => {
  // The real clock returns first, so that closing the network cannot hang on a faked timer.
  vi.useRealTimers()
  await network.close()
})

const received = () => network.chains.saito.balance(theirs)

/** Sends, waits until `ready`, when only the clock is left to wait for, and then lets `ms` go by. */
async function send(amount: string, ready: () => boolean, ms: number) {
  const sending = sendOnChain(mine, 'saito', theirs, amount)
  let done = false
  const end = () => {
    done = true
  }
  // Takes both outcomes, so the loop also ends when the payment fails, and the failure does not go
  // unhandled before the caller awaits `sending`.
  sending.then(end, end)
  // Gives sockets a turn without moving the faked clock, so no timeout of the app can fire before
  // `ready` holds.
  while (!done && !ready()) await new Promise(setImmediate)
  vi.advanceTimersByTime(ms)
  return sending
}

test('an address counts as doubtful until it has received something, because it may be a typo', async () => {
  const isDoubtful = async () => (await previewOnChain(mine, 'saito', theirs, '1'))?.isDoubtful
  expect(await isDoubtful()).toBe(true)
  // One unit, far less than a coin, is enough to remove the doubt.
  network.chains.saito.pay(theirs, 1n)
  expect(await isDoubtful()).toBe(false)
})

/** Starts another node; `said` answers each message that it gets. */
async function otherNode(said: (message: Buffer) => Buffer | null) {
  let heard = 0
  // Port 0 lets the system choose a free port, which is read from `address()` once the server
  // listens.
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await new Promise((resolve) => server.once('listening', resolve))
  server.on('connection', (socket) => {
    socket.on('message', (message: Buffer) => {
      heard += 1
      const answer = said(message)
      if (answer) socket.send(answer)
    })
  })
  const address = server.address()
  setHosts({ saitoSocket: `ws://127.0.0.1:${typeof address === 'object' ? address?.port : ''}` })
  return { heard: () => heard > 0, close: () => server.close() }
}

test('a payment in SAITO arrives, and the change comes back', async () => {
  // 12.5 is more than either slip, so both are spent: 10 + 5 - 12.5 leaves 2.5 as change, with no
  // fee.
  const sent = await send('12.5', () => received() > 0n, 2_000)
  expect(sent).toMatchObject({ to: theirs, amount: '12.5', fee: '0', id: expect.stringMatching(/^[0-9a-f]{128}$/) })
  expect(received()).toBe((25n * SAITO) / 2n)
  expect((await readChainBalances(mine)).saito).toBe('2.5')
})

/** Adds blocks with somebody else's payments. */
const mineBlocks = () => {
  for (let blocks = 0; blocks < 10; blocks++) network.chains.saito.pay(theirs, 1n)
}

test.each([
  ['as soon as this is sure', () => vi.advanceTimersByTime(601_000)],
  [
    'at the next look at the balance if the app was closed',
    () => {
      // Drops the app's own planned look, as closing it would, so that only the next reading of
      // the balance can find the loss.
      vi.clearAllTimers()
      void readChainBalances(mine)
    },
  ],
])('a user who was told that SAITO was sent is told if it was lost, %s', async (_, go) => {
  const told = vi.fn()
  const stop = listen('quenrix:told', told)
  // The node appears to take the payment, but the ledger stays as it was.
  const accept = vi.spyOn(network.chains.saito, 'accept').mockReturnValue()
  await send('3', () => accept.mock.calls.length > 0, 2_000)
  await readChainBalances(mine)
  // Moves only the date. The faked timers have not moved along, so `go` decides what triggers the
  // look.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 601_000)
  // The node has no new block yet, so it cannot know what the others have.
  await readChainBalances(mine)
  expect(told).not.toHaveBeenCalled()
  mineBlocks()
  go()
  await vi.waitFor(() => expect(told).toHaveBeenCalled())
  // One more reading must not tell the user a second time; the count below is exactly 1.
  await readChainBalances(mine)
  stop()
  expect(told).toHaveBeenCalledTimes(1)
  expect(told.mock.calls[0]?.[0].text).toMatch(/on Saito was lost on its way\. You still have the SAITO/)
})

test('if a payment was lost while the wallet was locked, the user is told after the next unlock', async () => {
  // Swallows the payment, as above, so that there is a loss to find.
  const accept = vi.spyOn(network.chains.saito, 'accept').mockReturnValue()
  await send('3', () => accept.mock.calls.length > 0, 2_000)
  announce('quenrix:locking')
  mineBlocks()
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 601_000)
  const asked = vi.spyOn(network.chains.saito, 'snapshot')
  vi.advanceTimersByTime(601_000)
  // Give the locked wallet time to ask by itself. It must not, since nobody would hear the answer.
  await readSaitoHoldings(mine.saito)
  // The single snapshot is the one that `readSaitoHoldings` has just asked for. A second one would
  // mean that the locked wallet had asked on its own timer.
  expect(asked).toHaveBeenCalledTimes(1)
  const told = vi.fn()
  const stop = listen('quenrix:told', told)
  await readChainBalances(mine)
  stop()
  expect(told).toHaveBeenCalledTimes(1)
})

test('a second payment before the next block does not use the slips of the first, though the node still lists them', async () => {
  const { saito } = network.chains
  const listed = saito.snapshot(mine.saito.address)
  // The node goes on listing the slips of 10 and 5 as they were before any payment. Sending 3
  // takes one of them and sending 4 takes the other, so for the last 1 none is left, although
  // change exists on the chain.
  vi.spyOn(saito, 'snapshot').mockReturnValue(listed)
  await send('3', () => received() === 3n * SAITO, 2_000)
  await send('4', () => received() === 7n * SAITO, 2_000)
  expect(received()).toBe(7n * SAITO)
  await expect(send('1', () => false, 0)).rejects.toThrow('your last payments')
})

test('a payment in a block counts as sent, even if the node hung up after taking it and there is no change', async () => {
  // The socket is cut after the ledger has taken the payment. Ten SAITO match one slip exactly, so
  // no change comes back that could reveal the payment.
  network.fault('saito', { loseAnswer: true, only: 'wsopen' })
  expect(await send('10', () => false, 0)).toMatchObject({ amount: '10' })
  expect(received()).toBe(10n * SAITO)
})

test('if the node hangs up because the slips were spent elsewhere, the user is told to look before paying again', async () => {
  const { saito } = network.chains
  // Bound before the spy is set, since calling `saito.accept` inside the spy would call the spy
  // again.
  const accept = saito.accept.bind(saito)
  // The slips disappear between signing and taking, so the real `accept` works on an address that
  // is already empty.
  vi.spyOn(saito, 'accept').mockImplementation((...payment) => {
    saito.empty(mine.saito.address)
    accept(...payment)
  })
  await expect(send('10', () => false, 0)).rejects.toMatchObject({
    code: 'outcome-unknown',
    message: expect.stringContaining('Saito could not be reached to say whether it went: look at'),
  })
  expect(received()).toBe(0n)
})

test.each([
  ['had taken it', true],
  ['had not', false],
])('a payment that is repeated after the node hung up is made only once: the node %s', async (_, isTaken) => {
  const { saito } = network.chains
  const accept = saito.accept.bind(saito)
  // A frozen list makes the repetition choose from the same slips as the first try, whether or not
  // these are spent by now.
  const list = vi.spyOn(saito, 'snapshot').mockReturnValue(saito.snapshot(mine.saito.address))
  // Happens for the first payment only. The thrown error makes the node close the socket without a
  // reason, and this looks the same to the app in both rows.
  vi.spyOn(saito, 'accept').mockImplementationOnce((...payment) => {
    if (isTaken) accept(...payment)
    throw new Error('The line broke.')
  })
  await expect(send('3', () => false, 0)).rejects.toMatchObject({ code: 'outcome-unknown' })
  // If the first try was taken, the payee has 3 already, so `ready` waits for more than 3, which
  // must not come. The loop then ends because the send is rejected.
  const again = send('3', () => received() > (isTaken ? 3n * SAITO : 0n), 2_000).catch(({ code }) => code)
  expect(await again).toEqual(isTaken ? 'outcome-unknown' : expect.objectContaining({ amount: '3' }))
  expect(received()).toBe(3n * SAITO)
  // By now a block has the payment, so the user hears that it went. Whoever asks once more pays a second time.
  list.mockRestore()
  if (isTaken) expect(await send('3', () => false, 0)).toMatchObject({ before: expect.any(Number) })
  // This one is a new payment: the payee goes from 3 to 6.
  await send('3', () => received() === 6n * SAITO, 2_000)
  expect(received()).toBe(6n * SAITO)
})

/** Sends the same amount from another phone to somebody else, and lets the node take that payment first. */
async function outrun(amount: string) {
  const { saito } = network.chains
  const key = mine.saito
  const to = chainKeysOf(PHRASE, `others ${accounts}`).saito.address
  const units = amount === 'all' ? amount : BigInt(amount) * SAITO
  // Signed before the slower payment is planned, while the node still lists the slips, so both
  // payments claim the same ones.
  const { tx } = await sender.sign(key, await sender.plan(key, { to, amount: units }))
  const accept = saito.accept.bind(saito)
  vi.spyOn(saito, 'accept').mockImplementation((payment, from, node) => {
    // The other phone's payment reaches the ledger first, with a hop made out to this node. The
    // slower payment then meets slips that are spent.
    accept(txForNet(tx, [firstHop(key, node, tx)]), from, node)
    accept(payment, from, node)
  })
}

test.each(['3', 'all'])(
  'if two phones send %s to two people at once, the slower one does not say that its payment went',
  async (amount) => {
    await outrun(amount)
    await expect(send(amount, () => false, 0)).rejects.toMatchObject({ code: 'outcome-unknown' })
    expect(received()).toBe(0n)
  },
)

test('a user hears no more of SAITO that arrived, even if its payee spends it at once', async () => {
  const told = vi.fn()
  const stop = listen('quenrix:told', told)
  await send('3', () => received() === 3n * SAITO, 2_000)
  // The payee's balance falls back to zero, so an app that judged by it would call the payment
  // lost.
  network.chains.saito.empty(theirs)
  // Four looks of 30 seconds cover two minutes. The 200 turns after each let real socket and HTTP
  // traffic finish before the clock moves on.
  for (let looks = 0; looks < 4; looks++) {
    vi.advanceTimersByTime(30_000)
    for (let turns = 0; turns < 200; turns++) await new Promise(setImmediate)
  }
  stop()
  expect(told).not.toHaveBeenCalled()
})

test('if the node cannot be reached, the user is told that nothing was sent', async () => {
  // The socket fails before any payment can be handed over, which is why the message may say that
  // nothing was sent.
  network.fault('saito', { drop: true, only: 'wsopen' })
  await expect(send('10', () => false, 0)).rejects.toThrow('Saito could not be reached. Nothing was sent.')
})

// The second node answers in the right form, with kind, key, 64 bytes of signature and 32 of
// challenge, but the 96 bytes are filler, so the signature does not fit the key.
test.each([
  ['says nothing', () => null, "Saito's node did not answer in time. Nothing was sent."],
  [
    'signs with another key',
    () => Buffer.concat([Buffer.of(2), mine.saito.publicKey, Buffer.alloc(96, 1)]),
    "Saito's node did not sign as itself. Nothing was sent.",
  ],
])('a node that %s gets no payment', async (_, said, message) => {
  const node = await otherNode(said)
  // A silent node needs the clock: once it has heard the app, 15 seconds go by. A node that signs
  // wrongly is rejected without waiting, so `ready` may stay false.
  await expect(send('10', said() ? () => false : node.heard, 15_000)).rejects.toThrow(message)
  node.close()
})
