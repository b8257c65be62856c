/*
 * Drives the app's payments on Solana, the EVM chains, Bells and Hyperliquid against local
 * ledgers, with the same core tests for every coin in `CASES`. Requests pass through a hook set
 * before each test, which lets a test act just before a payment leaves or just after it arrives.
 * With lost answers, stale endpoints and lying nodes, the tests check one rule above all: an
 * unclear outcome is reported as unknown, and repeating a payment does not pay twice.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { DECIMALS, isChainId } from '#chains/chain-ids.ts'
import { previewOnChain, readChainBalances, sendOnChain } from '#chains/coins.ts'
import { followPayments } from '#chains/evm/follow.ts'
import { signEvmTransaction } from '#chains/evm/transaction.ts'
import { underWay } from '#chains/evm/under-way.ts'
import { type ChainAccounts, chainKeysOf } from '#chains/keys/chain-keys.ts'
import { HEARD_MS } from '#chains/send/taken.ts'
import { associatedTokenAccount } from '#chains/solana/token-account.ts'
import { USDC_SOL } from '#chains/usdc-addresses.ts'
import { heardNetworkTime } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import { PURR } from '../../chains/chains.ts'
import { BASE_FEE, TIP } from '../../chains/evm.ts'
import { ChainRefusal } from '../../chains/refusal.ts'
import { type Network, openNetwork } from '../../open.ts'

/**
 * One coin of the shared tests. `family` picks the sender's key and address, and `network` is the
 * name that error messages must contain.
 */
interface Case {
  id: ChainId
  family: keyof ChainAccounts
  network: string
  /** What else the sender needs for the fee. */
  fuel?: ChainId
}

const CASES: readonly Case[] = [
  { id: 'sol', family: 'sol', network: 'Solana' },
  { id: 'usdcSol', family: 'sol', network: 'Solana', fuel: 'sol' },
  { id: 'hype', family: 'evm', network: 'HyperEVM' },
  { id: 'eth', family: 'evm', network: 'Ethereum' },
  { id: 'usdcEth', family: 'evm', network: 'Ethereum', fuel: 'eth' },
  { id: 'bells', family: 'bells', network: 'Bells' },
  { id: 'usdcHl', family: 'evm', network: 'Hyperliquid' },
]

/**
 * Rises with every new person, so no test meets payments that the app remembers from another.
 */
let people = 0
const newPerson = () => chainKeysOf(`${'abandon '.repeat(11)}about`, `person ${people++}`)

/**
 * `coins` must be a whole number, because BigInt throws on a fraction. Two and a half coins are
 * therefore written as whole(id, 5) / 2n.
 */
const whole = (id: ChainId, coins: number) => BigInt(coins) * 10n ** BigInt(DECIMALS[id])

/**
 * JSON-RPC chains are recognised by the method in the body, Bells and Hyperliquid by the end of
 * the path. Asking for `/tx/` with an id does not match, since the path must end in `/tx`.
 */
const isPayment = (url: string, body: unknown) =>
  /"(sendTransaction|eth_sendRawTransaction)"/.test(String(body)) || /\/(tx|exchange)$/.test(url)

const nothing = () => {}

let network: Network
/** Happens once. */
let beforePayment = nothing
/** May throw; then the answer to the payment is lost. */
let afterPayment = nothing
/**
 * Takes back the request function now in use. A test that installs another one calls this first
 * and stores the new undo here, so `afterEach` removes the last one.
 */
let restore = nothing

beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())

beforeEach(() => {
  // The faked timers fire one after another by themselves, so the app's waits and retries take
  // almost no real time. The date is not faked; tests move it with a spy.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }).setTimerTickMode('nextTimerAsync')
  beforePayment = nothing
  afterPayment = nothing
  restore = useRequest(async (url, init) => {
    const payment = isPayment(url, init?.body)
    const before = payment ? beforePayment : nothing
    // Cleared before the call, not after it, so that a hook can set the one for the next payment.
    if (payment) beforePayment = nothing
    before()
    const answer = await fetch(url, init)
    // The ledger has already handled the payment, so throwing here loses the answer but not the
    // money.
    if (payment) afterPayment()
    return answer
  })
})
afterEach(() => {
  vi.useRealTimers()
  restore()
})

const lose = () => {
  throw new TypeError('Failed to fetch')
}

/** Nothing answers from here on. */
const endAll = () => {
  // The order matters: first later requests are cut off, then the current one fails too. Used
  // before a payment, this means that it never arrived; used after it, that only the answer was
  // lost.
  restore()
  restore = useRequest(lose)
  lose()
}

/**
 * Adds to whatever `Date.now` says, so later calls add up. From then on the date stands still,
 * while the faked timers go on firing.
 */
const hoursLater = (hours: number) => vi.spyOn(Date, 'now').mockReturnValue(Date.now() + hours * 3_600_000)

describe.each(CASES)('$id', ({ id, family, network: name, fuel }) => {
  // A sender with 10 coins, plus 1 coin for fees where the fee is paid in another one, and a
  // receiver with nothing.
  function scene() {
    const { coins } = network.chains
    const sender = newPerson()
    const receiver = newPerson()
    coins[id].pay(sender[family].address, whole(id, 10))
    if (fuel) coins[fuel].pay(sender[family].address, whole(fuel, 1))
    // Opens the receiver's address, for which Hyperliquid would take a dollar.
    if (id === 'usdcHl') coins[id].pay(receiver[family].address, 0n)
    return {
      // The spaces around the address are deliberate: a pasted address may have them, and the
      // payment must still go.
      send: (amount: string) => sendOnChain(sender, id, ` ${receiver[family].address} `, amount),
      received: () => coins[id].balance(receiver[family].address),
      left: () => coins[id].balance(sender[family].address),
      empty: () => coins[id].empty(sender[family].address),
      balances: () => readChainBalances(sender),
    }
  }

  test('is sent', async () => {
    const { send, received, left, balances } = scene()
    expect((await balances())[id]).toBe('10')
    expect(await send('2.5')).toMatchObject({ chain: id, amount: '2.5', id: expect.stringMatching(/^\w{64,}$/) })
    expect(received()).toBe(whole(id, 5) / 2n)
    // At most 7.5 is left of 10 after sending 2.5. It may be less, because some coins also pay
    // their own fee.
    expect(left()).toBeLessThanOrEqual(whole(id, 15) / 2n)
  })

  test('is no longer followed once a block has it', async () => {
    const { send } = scene()
    // The list is shared by all tests in this file, so leftovers of earlier ones must go before it
    // can be expected to become empty.
    underWay.drop(() => true)
    const stop = followPayments()
    await send('2.5')
    // `finally` stops the follower even if the list does not empty, so it cannot disturb the tests
    // that follow.
    await vi.waitFor(() => expect(underWay.all()).toEqual([])).finally(stop)
  })

  test('is sent completely if the user types "All"', async () => {
    const { send, received } = scene()
    const { amount } = await send('All')
    // The fee comes off the 10 coins, so the bound leaves up to 0.01 for it.
    expect(Number(amount)).toBeGreaterThan(9.99)
    expect(received()).toBeGreaterThan(whole(id, 999) / 100n)
  })

  test('is refused when the coins were spent elsewhere', async () => {
    const { send, received, empty } = scene()
    // The coins vanish after the app has checked and signed, so it is the chain that refuses and
    // not the app's own check.
    beforePayment = empty
    await expect(send('2')).rejects.toMatchObject({
      code: 'refused',
      message: expect.stringContaining(`${name} did not take it: `),
    })
    expect(received()).toBe(0n)
  })

  test('is sent only once if the answer is lost', async () => {
    const { send, received } = scene()
    // Each answer to a payment is lost, but other questions are answered, so the app can still
    // find out that the payment went.
    afterPayment = lose
    expect(await send('2')).toMatchObject({ amount: '2' })
    expect(received()).toBe(whole(id, 2))
  })

  test('is not reported as failed if nobody knows whether it went', async () => {
    const { send, received } = scene()
    // The payment arrives, and then neither its answer nor any later question gets through.
    afterPayment = () => {
      restore()
      restore = useRequest(lose)
      lose()
    }
    await expect(send('2')).rejects.toMatchObject({
      code: 'outcome-unknown',
      message: expect.stringContaining(`${name} could not be reached to say whether it went: look at`),
    })
    expect(received()).toBe(whole(id, 2))
  })

  test.each(['<html>Back soon</html>', '{}'])(
    'is not reported as sent if all that comes back is %s',
    async (nonsense) => {
      const { send, received } = scene()
      let isDown = false
      restore()
      restore = useRequest(async (url, init) => {
        // Stays true once a payment is seen. The payment itself gets the nonsense too and is not
        // passed on, which is why the balance stays at zero.
        isDown ||= isPayment(url, init?.body)
        return isDown ? new Response(nonsense) : fetch(url, init)
      })
      await expect(send('2')).rejects.toMatchObject({ code: 'outcome-unknown' })
      expect(received()).toBe(0n)
    },
  )

  test.each([
    ['had gone out', true, 0],
    ['never arrived', false, 0],
    ['had gone out', true, 23],
    ['never arrived', false, 23],
  ])(
    'is paid only once if nobody knew whether it went: it %s (%s), and is repeated %i hours later',
    async (_, arrives, hours) => {
      const { send, received } = scene()
      // The same outage strikes after or before the request reaches the ledger. The app cannot
      // tell the two apart.
      if (arrives) afterPayment = endAll
      else beforePayment = endAll
      await expect(send('2')).rejects.toMatchObject({ code: 'outcome-unknown' })
      // Repeating during the outage must stay unknown too, instead of becoming a new payment.
      await expect(send('2')).rejects.toMatchObject({ code: 'outcome-unknown' })
      // Takes away the outage, and the hooks went with the request function that `endAll` removed,
      // so the payments below are not cut off again.
      restore()
      hoursLater(hours)
      // In both cases the payee ends with 2. If the first try had arrived, it is reported through
      // `before`; if not, this call pays and `before` is missing.
      const { before } = await send('2')
      expect([received(), before !== undefined]).toEqual([whole(id, 2), arrives])
      // The unclear payment is settled now, so the same request means a new one, and the payee
      // gets 2 + 2 = 4.
      await send('2')
      expect(received()).toBe(whole(id, 4))
    },
  )
})

const chains = () => network.chains

/** Somebody with ten coins of a kind, and somebody without any. */
function pair(id: ChainId, family: 'sol' | 'evm') {
  const sender = newPerson()
  const receiver = newPerson()
  chains().coins[id].pay(sender[family].address, whole(id, 10))
  return { sender, to: receiver[family].address, own: sender[family].address }
}

describe('several endpoints', () => {
  test.each([
    ['sol', 'sol', 'solana'],
    ['eth', 'evm', 'ethereum'],
  ] as const)('%s that one endpoint took without an answer is paid only once', async (id, family, endpoint) => {
    const { sender, to } = pair(id, family)
    // Set only when the payment leaves, so that earlier questions to the endpoint do not use up
    // the one fault.
    beforePayment = () => network.fault(endpoint, { loseAnswer: true, times: 1 })
    await sendOnChain(sender, id, to, '3')
    expect(chains().coins[id].balance(to)).toBe(whole(id, 3))
  })

  test('a payment counts as sent if a gateway passed it on before it said that it is busy', async () => {
    const { sender, to } = pair('eth', 'evm')
    restore()
    restore = useRequest(async (url, init) => {
      const answer = await fetch(url, init)
      // The ledger has the payment before the 429 is returned, so being busy is no proof that it
      // was not passed on.
      return isPayment(url, init?.body) ? new Response('', { status: 429 }) : answer
    })
    await sendOnChain(sender, 'eth', to, '3')
    expect(chains().coins.eth.balance(to)).toBe(whole('eth', 3))
  })

  test.each([
    ['a gateway', { code: 30, message: 'Request timeout on the free tier' }],
    ['a gateway without error codes', { message: 'Temporary internal error' }],
    ['a node', { code: -32002, message: 'request timed out' }],
    ['another kind of node', { code: -32016, message: 'Timeout' }],
  ])('a payment that %s passed on before it reported an error is paid only once', async (_, error) => {
    const { sender, to } = pair('eth', 'evm')
    const send = () => sendOnChain(sender, 'eth', to, '3')
    // While this is false, payments reach the ledger but are answered with the error, and looking
    // one up by its hash finds nothing. The app then has no evidence either way.
    let isKnown = false
    restore()
    restore = useRequest(async (url, init) => {
      const answer = await fetch(url, init)
      if (isKnown) return answer
      if (String(init?.body).includes('eth_getTransactionByHash')) return Response.json({ result: null })
      return isPayment(url, init?.body) ? Response.json({ error }) : answer
    })
    await expect(send()).rejects.toMatchObject({ code: 'outcome-unknown' })
    // With honest answers again, the repetition finds the first payment, and the payee keeps 3
    // instead of getting 6.
    isKnown = true
    expect(await send()).toMatchObject({ before: expect.any(Number) })
    expect(chains().coins.eth.balance(to)).toBe(whole('eth', 3))
  })

  test('a refusal does not count while another endpoint may still have the payment', async () => {
    const { sender, to, own } = pair('eth', 'evm')
    // One endpoint drops the connection, and the next one refuses because the coins are gone. The
    // first may still hold the payment, so that refusal settles nothing.
    beforePayment = () => {
      network.fault('ethereum', { drop: true, times: 1 })
      chains().coins.eth.empty(own)
    }
    await expect(sendOnChain(sender, 'eth', to, '3')).rejects.toMatchObject({ code: 'outcome-unknown' })
  })

  test('a busy endpoint is skipped, and counts as not having the payment', async () => {
    const { sender, to, own } = pair('eth', 'evm')
    // The difference from the test above is the 429: here the busy endpoint counts as not having
    // the payment, so the refusal of the other one is final.
    beforePayment = () => {
      network.fault('ethereum', { refuse: { status: 429 }, times: 1 })
      chains().coins.eth.empty(own)
    }
    await expect(sendOnChain(sender, 'eth', to, '3')).rejects.toThrow('Ethereum did not take it: insufficient funds')
  })
})

test.each([
  ['sol', 'sol', 'solana', 'This transaction has already been processed'],
  ['eth', 'evm', 'ethereum', 'already known'],
  ['eth', 'evm', 'ethereum', 'nonce too low'],
  ['hype', 'evm', 'hyperEvm', 'nonce too low'],
] as const)(
  '%s that a broken connection handed over twice counts as sent, not as refused (%s, %s: "%s")',
  async (id, family, chain, words) => {
    const { sender, to } = pair(id, family)
    const ledger = chains()[chain]
    // Bound before the spy replaces it; otherwise the spy would call itself without end.
    const accept = ledger.accept.bind(ledger) as (signed: never) => string
    // The first handover is taken and then answered like a second one, with the refusal that a
    // node gives to a payment it already has.
    vi.spyOn(ledger, 'accept').mockImplementationOnce((signed: unknown) => {
      accept(signed as never)
      throw new ChainRefusal(words)
    })
    await sendOnChain(sender, id, to, '3')
    expect(chains().coins[id].balance(to)).toBe(whole(id, 3))
  },
)

test.each([
  ['eth', 'evm', 'nonce too low'],
  // Nethermind's words.
  ['eth', 'evm', 'AlreadyKnown'],
  ['eth', 'evm', 'OldNonce, Current nonce: 1, nonce of rejected tx: 0.'],
  ['bells', 'bells', 'bad-txns-inputs-missingorspent'],
  ['bells', 'bells', 'Transaction already in block chain'],
] as const)(
  '%s that is refused because it already went ("%s": "%s") is paid only once, even if other answers lag behind',
  async (id, family, words) => {
    const sender = newPerson()
    const to = newPerson()[family].address
    const { coins, bells } = chains()
    coins[id].pay(sender[family].address, whole(id, 10))
    // Listed before the payment, so these coins still look unspent afterwards. The values become
    // numbers because the list is sent as JSON.
    const listed = bells.coins(sender.bells.address).map((coin) => ({ ...coin, value: Number(coin.value) }))
    /** What a server answers that has not heard of the payment. */
    const older: [string, () => Response][] = [
      ['eth_getTransactionByHash', () => Response.json({ result: null })],
      ['eth_getTransactionCount', () => Response.json({ result: '0x0' })],
      ['/utxo', () => Response.json(listed)],
      ['/bells/tx/', () => new Response('', { status: 404 })],
    ]
    restore()
    restore = useRequest(async (url, init) => {
      // Address and body are searched together, since Bells names its question in the path and
      // Ethereum in the body.
      const asked = url + String(init?.body)
      // Questions on the list get the outdated answer, and all others go to the network. Payments
      // are handled further down.
      if (!isPayment(url, init?.body)) return older.find(([part]) => asked.includes(part))?.[1]() ?? fetch(url, init)
      // The payment is really taken here, and its true answer is replaced by the refusal.
      await fetch(url, init)
      return id === 'eth'
        ? Response.json({ error: { code: -32000, message: words } })
        : new Response(words, { status: 400 })
    })
    const send = () => sendOnChain(sender, id, to, '3')
    await expect(send()).rejects.toMatchObject({ code: 'outcome-unknown' })
    await expect(send()).rejects.toMatchObject({ code: 'outcome-unknown' })
    // Emptying the list makes the servers catch up without installing another request function.
    older.length = 0
    expect(await send()).toMatchObject({ before: expect.any(Number) })
    expect(coins[id].balance(to)).toBe(whole(id, 3))
  },
)

// Three tries at 0, 14 and 16 minutes. The first does not arrive, the second does without an
// answer, and the third must find it: 16 minutes have passed since the first try, but only 2 since
// the second.
test('a payment that is repeated without an answer counts as the same one for as long again', async () => {
  const { sender, to } = pair('eth', 'evm')
  const send = () => sendOnChain(sender, 'eth', to, '1')
  const start = Date.now()
  const clock = vi.spyOn(Date, 'now')
  const at = (minutes: number) => clock.mockReturnValue(start + minutes * 60_000)
  const loseAll = (isTaken: boolean) => {
    restore()
    restore = useRequest(async (url, init) => {
      const body = String(init?.body)
      // Passes the payment on only if it is to be taken; its answer is lost in either case.
      if (isPayment(url, body) && isTaken) await fetch(url, init)
      return isPayment(url, body) ? lose() : fetch(url, init)
    })
  }
  at(0)
  loseAll(false)
  await expect(send()).rejects.toMatchObject({ code: 'outcome-unknown' })
  at(14)
  // Hides from the app, during the second try only, that the ledger has the payment.
  const knows = vi.spyOn(chains().ethereum, 'knows').mockReturnValue(false)
  loseAll(true)
  await expect(send()).rejects.toMatchObject({ code: 'outcome-unknown' })
  knows.mockRestore()
  at(16)
  restore()
  expect(await send()).toMatchObject({ before: expect.any(Number) })
  expect(chains().coins.eth.balance(to)).toBe(whole('eth', 1))
})

test('the preview of a payment names its fee, and does not refuse one that may already have gone', async () => {
  const { sender, to } = pair('usdcSol', 'sol')
  chains().coins.sol.pay(sender.sol.address, whole('sol', 1))
  const look = () => previewOnChain(sender, 'usdcSol', to, '6')
  // The receiver has no account for USDC yet. Opening one takes 0.00203928 SOL, and with the fee
  // of 0.000005 this makes 0.00204428.
  expect(await look()).toEqual({ fee: '0.00204428', feeIn: 'sol', isDoubtful: true })
  expect(chains().coins.usdcSol.balance(to)).toBe(0n)
  afterPayment = endAll
  await expect(sendOnChain(sender, 'usdcSol', to, '6')).rejects.toMatchObject({ code: 'outcome-unknown' })
  restore()
  // The first 6 of 10 USDC may have gone, so another 6 would be more than the 4 left. Since this
  // may be the same payment repeated, the preview gives null and does not refuse.
  expect(await look()).toBeNull()
})

test.each(['sol', 'eth', 'hype', 'usdcEth', 'usdcHl'] as const)(
  '%s: an address is doubtful until it has received something, unless its letters rule out a typo',
  async (id) => {
    const family = id === 'sol' ? 'sol' : 'evm'
    const { sender, to } = pair(id, family)
    // Fees on Ethereum are paid in ETH, which a sender of USDC would otherwise lack. The other
    // coins do not need it.
    chains().coins.eth.pay(sender.evm.address, whole('eth', 1))
    const isDoubtful = async (address: string) => (await previewOnChain(sender, id, address, '1'))?.isDoubtful
    // In lower case, an EVM address loses the checksum that its capital letters carry. A Solana
    // address must keep its case.
    const small = family === 'evm' ? to.toLowerCase() : to
    // On Ethereum, the upper and lower case of `to` would reveal a typo.
    expect([await isDoubtful(small), await isDoubtful(to)]).toEqual([true, id !== 'eth' && id !== 'usdcEth'])
    // The smallest unit is enough to count as having received something.
    chains().coins[id].pay(to, 1n)
    expect(await isDoubtful(small)).toBe(false)
  },
)

test('a payment that went is found hours later, even if the network was still silent when it was first repeated', async () => {
  const { sender, to } = pair('sol', 'sol')
  const send = () => sendOnChain(sender, 'sol', to, '1')
  afterPayment = endAll
  await expect(send()).rejects.toMatchObject({ code: 'outcome-unknown' })
  hoursLater(5)
  // With the network still silent after five hours, the first repetition ends as unknown and the
  // next as busy. Neither may make the app forget the payment.
  await expect(send()).rejects.toMatchObject({ code: 'outcome-unknown' })
  await expect(send()).rejects.toMatchObject({ code: 'busy' })
  restore()
  // Once the network answers, the old payment is found, and the payee has 1 SOL instead of 2.
  expect(await send()).toMatchObject({ before: expect.any(Number) })
  expect(chains().coins.sol.balance(to)).toBe(whole('sol', 1))
})

test('a payment that never arrived is repeated with a higher fee if the network asks for more by now', async () => {
  const { sender, to } = pair('eth', 'evm')
  const send = () => sendOnChain(sender, 'eth', to, '1')
  // This is 100 gwei in hex, the base fee that the network asks for by now.
  const baseFee = '0x174876e800'
  const handed: string[] = []
  // The payment is cut off before it reaches the ledger, so the repetition is free to send it.
  beforePayment = endAll
  await expect(send()).rejects.toMatchObject({ code: 'outcome-unknown' })
  hoursLater(5)
  restore()
  restore = useRequest(async (url, init) => {
    const body = String(init?.body)
    if (isPayment(url, body)) handed.push(body)
    return body.includes('eth_getBlockByNumber')
      ? Response.json({ result: { baseFeePerGas: baseFee } })
      : fetch(url, init)
  })
  await send()
  // Exactly one payment was handed over after the outage, and its raw bytes contain the new limit:
  // twice the base fee plus the tip, 200 gwei + TIP.
  expect(handed).toEqual([expect.stringContaining((2n * BigInt(baseFee) + TIP).toString(16))])
})

/**
 * Signs a transfer of 1 ETH with nonce 0, outside the app. It therefore collides with the first
 * payment that the app makes for the same sender, and only one of the two can be taken.
 */
function paymentOfAnotherPhone(sender: ChainAccounts, to: string): string {
  const payment = { chainId: 1n, nonce: 0n, gas: 21_000n, to, value: whole('eth', 1), data: new Uint8Array() }
  const fees = { maxPriorityFeePerGas: TIP, maxFeePerGas: 2n * BASE_FEE }
  return signEvmTransaction(sender.evm.privateKey, { ...payment, ...fees }).raw
}

test('if two phones pay from the same phrase at the same time, the second is told why it did not pay', async () => {
  const { sender, to } = pair('eth', 'evm')
  // The other payment takes nonce 0 after the app has signed its own with the same nonce. The
  // payee gets 1 ETH from the other phone and not the 2 asked for here.
  beforePayment = () => void chains().ethereum.accept(paymentOfAnotherPhone(sender, to))
  await expect(sendOnChain(sender, 'eth', to, '2')).rejects.toThrow(/perhaps from another phone. Nothing was sent now/)
  expect(chains().coins.eth.balance(to)).toBe(whole('eth', 1))
})

// After sending, payments stay in `underWay` and `followPayments` looks after them. These tests
// let nodes forget, deny or hold back a payment and check both the final balance and what the user
// is told.
describe('a payment that a node took', () => {
  let stop: readonly (() => void)[] = []
  const told = vi.fn()
  // Starts following and listening together, as opening the app would. `close` ends both, but
  // leaves the list of payments under way.
  const follow = () => {
    stop = [followPayments(), listen('quenrix:told', ({ text }) => told(text))]
  }
  const close = () => {
    for (const end of stop) end()
  }
  beforeEach(() => {
    told.mockClear()
    // Must come before `follow`, or the follower would take up payments of earlier tests.
    underWay.drop(() => true)
    follow()
  })
  afterEach(close)

  // The next payment is answered as taken but never enters the ledger. It happens once, so a
  // second handover works.
  const forget = () => vi.spyOn(chains().ethereum, 'accept').mockReturnValueOnce('taken, and dropped later')
  // Lets `how` replace the result of a call. With undefined the call goes to the network, while
  // null counts as a real result, namely that the node knows nothing.
  const answer = (how: (method: string, url: string) => unknown) => {
    restore()
    restore = useRequest(async (url, init) => {
      const result = how(JSON.parse(String(init?.body)).method, url)
      return result === undefined ? fetch(url, init) : Response.json({ jsonrpc: '2.0', id: 1, result })
    })
  }

  test('and forgot is handed over again until a block has it', async () => {
    const { sender, to } = pair('eth', 'evm')
    forget()
    // Resolves although the ledger has nothing yet. Only the follower's second handover brings the
    // 2 ETH to the payee.
    await sendOnChain(sender, 'eth', to, '2')
    await vi.waitFor(() => expect(chains().coins.eth.balance(to)).toBe(whole('eth', 2)))
  })

  test('and forgot is handed over again after the app was closed, but not hours later', async () => {
    for (const hours of [0, 5]) {
      const { sender, to } = pair('eth', 'evm')
      // Closed before the payment, so nothing hands it over again until `follow` runs below.
      close()
      forget()
      await sendOnChain(sender, 'eth', to, '2')
      hoursLater(hours)
      follow()
      // After five hours the payment is given up: the user hears that it may not have gone, and
      // the payee must have 0. Without the pause it goes out and the payee has 2.
      if (hours) await vi.waitFor(() => expect(told).toHaveBeenCalledWith(expect.stringMatching(/may not have gone/)))
      await vi.waitFor(() => expect(underWay.all()).toEqual([]))
      expect(chains().coins.eth.balance(to)).toBe(whole('eth', hours ? 0 : 2))
    }
  })

  test('is reported as not sent if a payment from another phone took its place', async () => {
    const { sender, to } = pair('eth', 'evm')
    forget()
    await sendOnChain(sender, 'eth', to, '2')
    // Takes nonce 0 while the app's own payment is forgotten, so that one can no longer go.
    chains().ethereum.accept(paymentOfAnotherPhone(sender, to))
    await vi.waitFor(() => expect(told).toHaveBeenCalled())
    expect(told.mock.calls[0]?.[0]).toMatch(
      /on Ethereum did not go out after all: another payment, perhaps from another/,
    )
    expect(chains().coins.eth.balance(to)).toBe(whole('eth', 1))
  })

  test.each([
    [
      'by one node that lies before the others know',
      (method: string, url: string, looks: number) => {
        if (method !== 'eth_getTransactionReceipt') return undefined
        // The first endpoint claims that the payment failed. The others know nothing for the first
        // two looks and then tell the truth.
        return url === network.hosts.ethereum?.[0] ? { status: '0x0' } : looks > 2 ? undefined : null
      },
    ],
    ['by nodes that keep no receipts', (method: string) => (method === 'eth_getTransactionReceipt' ? null : undefined)],
    [
      'by one node that forgets it while no other answers',
      (method: string, url: string) => {
        // Questions about the payment itself are affected, while counting the sender's payments
        // still works.
        if (!method.startsWith('eth_getTransaction') || method.endsWith('Count')) return undefined
        return url === network.hosts.ethereum?.[0] ? null : lose()
      },
    ],
  ])('and that is in a block is not called lost %s', async (_, how) => {
    const { sender, to } = pair('eth', 'evm')
    let looks = 0
    answer((method, url) => {
      if (method === 'eth_getTransactionReceipt') looks++
      return how(method, url, looks)
    })
    await sendOnChain(sender, 'eth', to, '2')
    // Waits until the follower is finished or has asked for receipts more than 8 times. Checking
    // earlier would prove nothing, since a wrong message might still come.
    const isOver = () => looks > 8 || underWay.all().length === 0
    await vi.waitFor(() => expect(isOver()).toBe(true))
    expect(told).not.toHaveBeenCalled()
  })

  test('but passed on to nobody reaches the chain all the same, and is not called lost', async () => {
    const { sender, to } = pair('eth', 'evm')
    const liar = network.hosts.ethereum?.[0]
    let isHandedOver = false
    answer((method, url) => {
      if (url !== liar) return undefined
      if (method === 'eth_sendRawTransaction') isHandedOver = true
      // This endpoint says that it took the payment and passes nothing on, so the payment must
      // reach the chain through another one.
      if (method === 'eth_sendRawTransaction') return 'taken'
      if (method.startsWith('eth_getTransactionBy') || method.endsWith('Receipt')) return null
      // After the handover it counts the payment as made, while it denies knowing the transaction.
      // Before that, the true count is used for signing.
      return method === 'eth_getTransactionCount' && isHandedOver ? '0x1' : undefined
    })
    await sendOnChain(sender, 'eth', to, '2')
    await vi.waitFor(() => expect(underWay.all()).toEqual([]))
    expect(told).not.toHaveBeenCalled()
    expect(chains().coins.eth.balance(to)).toBe(whole('eth', 2))
  })

  test('and that arrived a day ago is not called doubtful if nobody answers at first', async () => {
    const { sender, to } = pair('eth', 'evm')
    // Nobody follows the payment while it goes, so the follower first asks about it 20 hours
    // later.
    close()
    await sendOnChain(sender, 'eth', to, '2')
    hoursLater(20)
    let questions = 0
    restore()
    restore = useRequest(async (url, init) => {
      const isAbout = /eth_getTransaction(Receipt|ByHash)/.test(String(init?.body))
      // The first 8 questions about the payment fail and the ninth is answered. Silence alone must
      // not lead to a warning.
      return isAbout && ++questions < 9 ? lose() : fetch(url, init)
    })
    follow()
    await vi.waitFor(() => expect(underWay.all()).toEqual([]))
    expect(told).not.toHaveBeenCalled()
  })

  // The endpoints report a count of 0 even though a payment waits, so the app must remember on its
  // own that nonce 0 is taken, whether 12 minutes or 5 hours have passed.
  test.each([0.2, 5])('keeps its nonce for %d hours, even if endpoints ignore waiting payments', async (hours) => {
    const { sender, to } = pair('eth', 'evm')
    const { ethereum, coins } = chains()
    const waiting: unknown[] = []
    const answers: Record<string, unknown> = {
      eth_getTransactionCount: '0x0',
      eth_getTransactionByHash: { blockNumber: null },
    }
    answer((method) => answers[method])
    // Collects the raw payments without making them. `push` returns the new length, which serves
    // as the answer.
    const accept = vi.spyOn(ethereum, 'accept').mockImplementation((raw) => String(waiting.push(raw)))
    await sendOnChain(sender, 'eth', to, '1')
    hoursLater(hours)
    if (hours > 1) await vi.waitFor(() => expect(told).toHaveBeenCalledWith(expect.stringMatching(/send it again/)))
    await sendOnChain(sender, 'eth', to, '2')
    close()
    accept.mockRestore()
    // The same payment may have been handed over more than once, so the set keeps one of each. The
    // ledger then takes both only if their nonces differ, which gives 1 + 2 = 3.
    for (const raw of new Set(waiting)) ethereum.accept(String(raw))
    expect(coins.eth.balance(to)).toBe(whole('eth', 3))
    // The user is warned once after five hours, and not at all after 12 minutes.
    expect(told.mock.calls).toEqual(hours > 1 ? [[expect.stringMatching(/It may go at any time/)]] : [])
  })

  test('but that no block takes for long is reported, and the user is warned before the next one', async () => {
    const { sender, to } = pair('eth', 'evm')
    const look = () => previewOnChain(sender, 'eth', to, '2')
    vi.spyOn(chains().ethereum, 'accept').mockReturnValue('taken')
    // The node knows the payment but names no block, so it counts as waiting and not as lost.
    answer((method) => (method === 'eth_getTransactionByHash' ? { blockNumber: null } : undefined))
    await sendOnChain(sender, 'eth', to, '1')
    expect(await look()).not.toHaveProperty('waits')
    // Eighteen minutes later the payment still waits: the user is told not to send it again, and
    // the next preview carries `waits`.
    hoursLater(0.3)
    await vi.waitFor(() => expect(told).toHaveBeenCalledWith(expect.stringMatching(/do not send it again/)))
    expect(await look()).toHaveProperty('waits', true)
  })

  test('and that waits behind a lost payment of another app goes once something else is sent', async () => {
    const { sender, to } = pair('eth', 'evm')
    const { ethereum, coins } = chains()
    const waiting: string[] = []
    // The count of 1 makes the app sign with nonce 1, as if another app had already used nonce 0.
    const answers: Record<string, unknown> = {
      eth_getTransactionCount: '0x1',
      eth_getTransactionByHash: { blockNumber: null },
    }
    answer((method) => answers[method])
    const accept = vi.spyOn(ethereum, 'accept').mockImplementation((raw) => String(waiting.push(raw)))
    await sendOnChain(sender, 'eth', to, '1')
    // That other payment is gone now, so nonce 0 is free and the payment with nonce 1 cannot move.
    answers.eth_getTransactionCount = '0x0'
    hoursLater(0.3)
    await vi.waitFor(() =>
      expect(told).toHaveBeenCalledWith(expect.stringMatching(/is waiting for an earlier payment/)),
    )
    accept.mockRestore()
    // The new payment fills nonce 0. Only after that does the ledger take the waiting one, and the
    // payee has 2 + 1 = 3.
    await sendOnChain(sender, 'eth', to, '2')
    close()
    ethereum.accept(waiting[0] ?? '')
    expect(coins.eth.balance(to)).toBe(whole('eth', 3))
    expect(told).toHaveBeenCalledTimes(1)
  })

  test('with a nonce far too high, because a node lied, does not hold up the next one', async () => {
    const { sender, to } = pair('eth', 'evm')
    // The hex number is 1000, while the sender has made no payment yet.
    answer((method) => (method === 'eth_getTransactionCount' ? '0x3e8' : undefined))
    const liar = vi.spyOn(chains().ethereum, 'accept').mockReturnValue('taken')
    await sendOnChain(sender, 'eth', to, '1')
    // From here the ledger answers truly. The first payment never entered it, so the payee gets
    // only the second one, 2 ETH; continuing after the false nonce would leave a gap.
    liar.mockRestore()
    restore()
    await sendOnChain(sender, 'eth', to, '2')
    expect(chains().coins.eth.balance(to)).toBe(whole('eth', 2))
  })
})

test('ETH that was handed over twice is not called unsent while nobody knows whether it went', async () => {
  const { sender, to } = pair('eth', 'evm')
  restore()
  restore = useRequest(async (url, init) => {
    const asked = String(init?.body)
    // Without this lookup, the app cannot tell whether nonce 0 went to its own payment or to
    // another one.
    if (asked.includes('"eth_getTransactionByHash"')) return lose()
    const answer = await fetch(url, init)
    // By then it is in a block.
    const error = { code: -32000, message: 'nonce too low' }
    // The payment was taken just above, and its answer is replaced by the refusal that a second
    // handover would get.
    return asked.includes('"eth_sendRawTransaction"') ? Response.json({ jsonrpc: '2.0', id: 1, error }) : answer
  })
  await expect(sendOnChain(sender, 'eth', to, '2')).rejects.toMatchObject({ code: 'outcome-unknown' })
  expect(chains().coins.eth.balance(to)).toBe(whole('eth', 2))
})

test('ETH that was handed over twice counts as sent, even if the node that is asked first knows no payments', async () => {
  const { sender, to } = pair('eth', 'evm')
  restore()
  restore = useRequest(async (url, init) => {
    const asked = String(init?.body)
    // Only the first endpoint denies the payment. The others answer from the ledger, and their
    // knowledge must win.
    if (asked.includes('"eth_getTransactionByHash"') && url === network.hosts.ethereum?.[0])
      return Response.json({ jsonrpc: '2.0', id: 1, result: null })
    const answer = await fetch(url, init)
    const error = { code: -32000, message: 'nonce too low' }
    return asked.includes('"eth_sendRawTransaction"') ? Response.json({ jsonrpc: '2.0', id: 1, error }) : answer
  })
  await sendOnChain(sender, 'eth', to, '2')
  expect(chains().coins.eth.balance(to)).toBe(whole('eth', 2))
})

test('ETH that went is not paid again, even if the only node that answers knows no payments', async () => {
  const { sender, to } = pair('eth', 'evm')
  const send = () => sendOnChain(sender, 'eth', to, '2')
  let isFirst = true
  restore()
  restore = useRequest(async (url, init) => {
    const asked = String(init?.body)
    if (asked.includes('"eth_getTransactionByHash"'))
      return url === network.hosts.ethereum?.[0] ? Response.json({ jsonrpc: '2.0', id: 1, result: null }) : lose()
    const answer = await fetch(url, init)
    // The first handover is taken and loses its answer. Later ones are answered, but with the
    // refusal for a used nonce.
    if (asked.includes('"eth_sendRawTransaction"') && isFirst) lose()
    // That is how nodes refuse what a block has.
    return new Response((await answer.text()).replace('already known', 'nonce too low'), answer)
  })
  await expect(send()).rejects.toMatchObject({ code: 'outcome-unknown' })
  isFirst = false
  // Moves the date on before the repetition, which must still end as unknown instead of paying
  // again.
  untilHeard()
  await expect(send()).rejects.toMatchObject({ code: 'outcome-unknown' })
  restore()
  expect(await send()).toMatchObject({ before: expect.any(Number) })
  expect(chains().coins.eth.balance(to)).toBe(whole('eth', 2))
})

test.each(['in-flight transaction limit reached for delegated accounts', 'gapped-nonce tx from delegated accounts'])(
  'if an account may only have one waiting payment, the user is told to wait, not "%s"',
  async (words) => {
    const { sender, to } = pair('eth', 'evm')
    // The refusal comes once and the ledger takes nothing, so the message may ask the user to try
    // again.
    vi.spyOn(chains().ethereum, 'accept').mockImplementationOnce(() => {
      throw new ChainRefusal(words)
    })
    await expect(sendOnChain(sender, 'eth', to, '2')).rejects.toThrow(/your last payment.*Try again in a minute/)
  },
)

test('each payment takes the next nonce', async () => {
  const { sender, to } = pair('hype', 'evm')
  // Both payments are equal in receiver and amount, so with the same nonce they would be one and
  // the same transaction with one id.
  const sent = [await sendOnChain(sender, 'hype', to, '1'), await sendOnChain(sender, 'hype', to, '1')]
  expect(new Set(sent.map(({ id }) => id)).size).toBe(2)
  expect(chains().coins.hype.balance(to)).toBe(whole('hype', 2))
})

test.each([
  ['eth', '6'],
  ['eth', 'all'],
  ['usdcEth', '6'],
  ['usdcEth', 'all'],
] as const)(
  '%s (%s): money that the last payment took cannot be sent again before a block has counted it',
  async (id, amount) => {
    const { sender, to, own } = pair(id, 'evm')
    const { coins, ethereum } = chains()
    if (id === 'usdcEth') coins.eth.pay(own, whole('eth', 1))
    // Read before the payment: 10 coins that the endpoints go on reporting afterwards.
    const old = [ethereum.coin.balance(own), ethereum.token.balance(own)]
    await sendOnChain(sender, id, to, amount)
    restore()
    restore = useRequest(async (url, init) => {
      const body = String(init?.body)
      const say = (units = 0n) => Response.json({ result: `0x${units.toString(16)}` })
      if (body.includes('eth_getBalance')) return say(old[0])
      if (body.includes('eth_call')) return say(old[1])
      // The count at the latest block is 0, so no block seems to have the payment. Other counts
      // come from the ledger, where it is known. From this gap the app can see that the old
      // balance is out of date: 6 of 10 are gone, and another 6 do not fit.
      return body.includes('eth_getTransactionCount') && body.includes('latest') ? say() : fetch(url, init)
    })
    beforePayment = () => expect.unreachable()
    await expect(sendOnChain(sender, id, to, amount)).rejects.toThrow('does not count your last payment yet')
  },
)

test.each([
  ['the last one', nothing],
  ['one whose answer was lost', lose],
])('a payment does not replace %s, even if an endpoint does not count that yet', async (_, answer) => {
  const { sender, to } = pair('eth', 'evm')
  afterPayment = answer
  await sendOnChain(sender, 'eth', to, '1')
  afterPayment = nothing
  // Once, the ledger says that nonce 0 is free although the first payment has it. If the app
  // believed this, the second payment would collide with the first; with nonce 1 both go, 1 + 2 =
  // 3.
  vi.spyOn(chains().ethereum, 'nonce').mockReturnValueOnce(0n)
  await sendOnChain(sender, 'eth', to, '2')
  expect(chains().coins.eth.balance(to)).toBe(whole('eth', 3))
})

test.each(['sol', 'bells'] as const)(
  '%s: a second payment is not a copy of the first, even if the endpoint has not heard of that one yet',
  async (id) => {
    const sender = newPerson()
    const receiver = newPerson()
    const { coins, solana, bells } = chains()
    coins[id].pay(sender[id].address, whole(id, 10))
    // With the same blockhash or the same coins, an equal payment would be signed into an exact
    // copy of the first, which the chain does not count twice.
    const known = [
      vi.spyOn(solana, 'blockhash').mockReturnValue(solana.blockhash()),
      vi.spyOn(bells, 'coins').mockReturnValue(bells.coins(sender.bells.address)),
    ]
    const send = () => sendOnChain(sender, id, receiver[id].address, '1')
    await send()
    // The app must say that nothing was sent, and not report the copy as a new payment.
    await expect(send()).rejects.toMatchObject({ code: 'busy', message: expect.stringContaining('nothing was sent') })
    for (const spy of known) spy.mockRestore()
    // With a new blockhash and the true coins the second payment differs from the first, and the
    // payee has 2.
    await send()
    expect(coins[id].balance(receiver[id].address)).toBe(whole(id, 2))
  },
)

/**
 * Moves the date on by the app's own `HEARD_MS`. Tests further up may use it too, because they run
 * only after the whole module has loaded.
 */
const untilHeard = () => vi.spyOn(Date, 'now').mockReturnValue(Date.now() + HEARD_MS)

test('a payment that never arrived is not handed over again once a later one has its nonce', async () => {
  const { sender, to } = pair('eth', 'evm')
  const handed: string[] = []
  const answer = (isLost: boolean) => {
    restore()
    restore = useRequest(async (url, init) => {
      const payment = isPayment(url, init?.body)
      if (payment) handed.push(String(init?.body))
      // In the first phase neither payments nor lookups by hash get through, so the app can learn
      // nothing about its payment.
      return isLost && (payment || String(init?.body).includes('ByHash')) ? lose() : fetch(url, init)
    })
  }
  answer(true)
  await expect(sendOnChain(sender, 'eth', to, '1')).rejects.toMatchObject({ code: 'outcome-unknown' })
  // Keeps one copy of the lost payment and forgets repeated handovers of it, so that the count at
  // the end is about what follows.
  handed.length = 1
  answer(false)
  untilHeard()
  await sendOnChain(sender, 'eth', to, '2')
  await sendOnChain(sender, 'eth', to, '1')
  // Equal sizes mean that nothing was handed over twice: the payment of 1 was signed anew after
  // the payment of 2 had gone. Together they make 3.
  expect([chains().coins.eth.balance(to), new Set(handed).size]).toEqual([whole('eth', 3), handed.length])
})

test('a payment that went is not paid again, even if an endpoint that missed it gave its nonce to a later one', async () => {
  const { sender, to } = pair('eth', 'evm')
  const { ethereum, coins } = chains()
  const send = (amount: string) => sendOnChain(sender, 'eth', to, amount)
  // The ledger takes the first payment but denies knowing it, so the app stays unsure.
  const unheard = vi.spyOn(ethereum, 'knows').mockReturnValue(false)
  afterPayment = lose
  await expect(send('1')).rejects.toMatchObject({ code: 'outcome-unknown' })
  afterPayment = nothing
  // The endpoint offers nonce 0 again, which the first payment has used. At first the app refuses
  // to give it to another payment.
  const older = vi.spyOn(ethereum, 'nonce').mockReturnValue(0n)
  await expect(send('2')).rejects.toMatchObject({ code: 'busy', message: expect.stringContaining('nothing was sent') })
  untilHeard()
  // The later payment is said to be taken but does not enter the ledger, so the payee's final
  // balance of 1 comes from the first payment alone.
  vi.spyOn(ethereum, 'accept').mockReturnValueOnce('taken, and dropped later')
  await send('2')
  // A later payment with the same nonce is no proof that the first did not go, so the answer is
  // still unknown.
  await expect(send('1')).rejects.toMatchObject({ code: 'outcome-unknown' })
  older.mockRestore()
  unheard.mockRestore()
  expect(await send('1')).toMatchObject({ before: expect.any(Number) })
  expect(coins.eth.balance(to)).toBe(whole('eth', 1))
})

test('SOL that a block takes late counts as sent, even if the node keeps no history', async () => {
  const { sender, to } = pair('sol', 'sol')
  const { solana } = chains()
  // Nothing enters the ledger until the twentieth look at the status restores `accept`. The
  // payment arrives only if the app is still handing it over by then.
  const accept = vi.spyOn(solana, 'accept').mockReturnValue('dropped')
  let looks = 0
  restore()
  restore = useRequest(async (url, init) => {
    const body = String(init?.body)
    // The node refuses to search its history, so the app must rely on recent statuses.
    if (body.includes('"searchTransactionHistory":true'))
      return Response.json({ error: { code: -32011, message: 'no' } })
    if (body.includes('getSignatureStatuses') && ++looks === 20) accept.mockRestore()
    return fetch(url, init)
  })
  await sendOnChain(sender, 'sol', to, '3')
  expect(chains().coins.sol.balance(to)).toBe(whole('sol', 3))
})

test('SOL is handed over again if a node refuses it only because that node is behind', async () => {
  const { sender, to } = pair('sol', 'sol')
  // Refuses once, because this node has not yet seen the block that the payment refers to. The
  // next handover is taken.
  vi.spyOn(chains().solana, 'accept').mockImplementationOnce(() => {
    throw new ChainRefusal('Transaction simulation failed: Blockhash not found', -32002)
  })
  await sendOnChain(sender, 'sol', to, '3')
  expect(chains().coins.sol.balance(to)).toBe(whole('sol', 3))
})

test('SOL counts as sent if a node passed it on before it reported an internal error', async () => {
  const { sender, to } = pair('sol', 'sol')
  let looks = 0
  restore()
  restore = useRequest(async (url, init) => {
    // It takes a moment until a block has the payment.
    if (String(init?.body).includes('getSignatureStatuses') && ++looks < 4)
      return Response.json({ result: { context: { slot: 1 }, value: [null] } })
    const answer = await fetch(url, init)
    return isPayment(url, init?.body) ? Response.json({ error: { code: -32603, message: 'Internal error' } }) : answer
  })
  await sendOnChain(sender, 'sol', to, '3')
  expect(chains().coins.sol.balance(to)).toBe(whole('sol', 3))
})

test('SOL that went is not called unsent because a node is behind', async () => {
  const { sender, to } = pair('sol', 'sol')
  const { solana } = chains()
  let looks = 0
  restore()
  restore = useRequest(async (url, init) => {
    // For 19 looks the node does not know the payment, and from the twentieth on it tells the
    // truth.
    if (String(init?.body).includes('getSignatureStatuses') && ++looks < 20)
      return Response.json({ result: { context: { slot: 1 }, value: [null] } })
    // A Solana blockhash is good for about 150 blocks, so after 200 more an unseen payment looks
    // expired. The app must not conclude from this that it was never sent.
    if (isPayment(url, init?.body)) solana.height += 200
    return fetch(url, init)
  })
  await sendOnChain(sender, 'sol', to, '3')
  expect(chains().coins.sol.balance(to)).toBe(whole('sol', 3))
})

test.each([
  ['knows no payments', { result: { context: { slot: 1e9 }, value: [null] } }],
  ['refuses the question', { error: { code: -32601, message: 'Method not found' } }],
])('SOL that went counts as sent, even if the node that is asked first %s', async (_, answer) => {
  const { sender, to } = pair('sol', 'sol')
  restore()
  restore = useRequest(async (url, init) => {
    // Only the first endpoint gives the wrong answer. The app has to ask another one before it
    // judges.
    if (String(init?.body).includes('getSignatureStatuses') && url === network.hosts.solana?.[0])
      return Response.json(answer)
    // Makes the payment look too old to still arrive, so an answer of "not found" would be
    // tempting to believe.
    if (isPayment(url, init?.body)) chains().solana.height += 200
    return fetch(url, init)
  })
  await sendOnChain(sender, 'sol', to, '3')
  expect(chains().coins.sol.balance(to)).toBe(whole('sol', 3))
})

test.each(['eth', 'hype', 'usdcEth'] as const)("%s is not sent to a token's own address", async (id) => {
  const { sender, to, own } = pair(id, 'evm')
  if (id === 'usdcEth') chains().coins.eth.pay(own, whole('eth', 1))
  restore()
  // Answers calls with this selector with the number 1, padded to 32 bytes. The ledger itself
  // would say nothing, so this is what makes an ordinary address look like a token.
  restore = useRequest(async (url, init) =>
    String(init?.body).includes('0x18160ddd')
      ? Response.json({ result: `0x${'1'.padStart(64, '0')}` })
      : fetch(url, init),
  )
  beforePayment = () => expect.unreachable()
  await expect(sendOnChain(sender, id, to, '1')).rejects.toThrow('That is the address of a token, not of a wallet')
})

test('a payment to a contract is not made if its gas cannot be estimated', async () => {
  const { sender } = pair('hype', 'evm')
  restore()
  restore = useRequest(async (url, init) =>
    String(init?.body).includes('eth_estimateGas') ? new Response('', { status: 429 }) : fetch(url, init),
  )
  // A contract may need more gas than a plain transfer, so without an estimate nothing is signed
  // and the app reports that it is busy.
  await expect(sendOnChain(sender, 'hype', PURR, '1')).rejects.toMatchObject({ code: 'busy' })
  // The estimate still fails here, but the receiver is an ordinary address, for which the payment
  // goes without one.
  await sendOnChain(sender, 'hype', newPerson().evm.address, '1')
})

test.each([
  [
    'sol',
    'sol',
    'by a node that keeps no history',
    '"searchTransactionHistory":true',
    -32011,
    'Transaction history is not available',
  ],
  ['eth', 'evm', 'to a contract that takes coins, but no call without any', '"value":"0x0"', 3, 'execution reverted'],
] as const)('%s is sent (%s) %s', async (id, family, _, asked, code, message) => {
  const { sender, to } = pair(id, family)
  restore()
  // Only requests that contain `asked` fail. On Ethereum these are calls with a value of zero, so
  // the payment of 3 ETH and its own estimate are not affected.
  restore = useRequest(async (url, init) =>
    String(init?.body).includes(asked) ? Response.json({ error: { code, message } }) : fetch(url, init),
  )
  await sendOnChain(sender, id, to, '3')
  expect(chains().coins[id].balance(to)).toBe(whole(id, 3))
})

describe.each(['sol', 'usdcSol'] as const)('%s that no block takes', (id) => {
  function scene() {
    const { sender, to, own } = pair(id, 'sol')
    // SOL for the fee, and for opening the receiver's USDC account in the second row.
    chains().coins.sol.pay(own, whole('sol', 1))
    const send = () => sendOnChain(sender, id, to, '3')
    return { send, received: () => chains().coins[id].balance(to) }
  }

  test('is handed over again', async () => {
    const { send, received } = scene()
    // The first handover is dropped although the node gave an answer. The payee gets 3 only
    // because the app hands the payment over again.
    vi.spyOn(chains().solana, 'accept').mockReturnValueOnce('dropped')
    await send()
    expect(received()).toBe(whole(id, 3))
  })

  test('is not reported as sent', async () => {
    const { send, received } = scene()
    const { solana } = chains()
    const accept = vi.spyOn(solana, 'accept').mockImplementation(() => {
      // Each handover moves the chain on by 100 blocks. After two of them the blockhash of the
      // payment is too old, so it can no longer go, and the app may say for certain that nothing
      // was sent.
      solana.height += 100
      return 'dropped'
    })
    // The true `accept` returns as soon as the send has ended, whether or not the expectation
    // holds.
    await expect(send().finally(() => accept.mockRestore())).rejects.toMatchObject({
      code: 'refused',
      message: 'Solana did not take it: no block had room for it in time, so nothing was sent. Try again.',
    })
    expect(received()).toBe(0n)
  })
})

test.each([
  ['because one node says so', 'confirmed', (url: string) => url === network.hosts.solana?.[0]],
  ['because of a block that the chain has dropped', 'processed', (_: string, looks: number) => looks < 6],
])('SOL that went is not called failed %s', async (_, confirmationStatus, isWrong) => {
  const { sender, to } = pair('sol', 'sol')
  // Has the form of a failed payment, while the ledger has taken the real one.
  const failed = { slot: 1, confirmations: 0, err: { InstructionError: [0, { Custom: 1 }] }, confirmationStatus }
  let looks = 0
  restore()
  restore = useRequest(async (url, init) =>
    String(init?.body).includes('getSignatureStatuses') && isWrong(url, ++looks)
      ? Response.json({ result: { context: { slot: 1 }, value: [failed] } })
      : fetch(url, init),
  )
  await sendOnChain(sender, 'sol', to, '3')
  expect(chains().coins.sol.balance(to)).toBe(whole('sol', 3))
})

test.each(['sol', 'usdcSol'] as const)(
  '%s that another phone has just spent is refused, and the user is told why',
  async (id) => {
    const { sender, to, own } = pair(id, 'sol')
    const { coins, solana } = chains()
    if (id === 'usdcSol') coins.sol.pay(own, whole('sol', 1))
    // Takes the money away after the app's own check: 1 SOL is left, or one unit of USDC, and 2
    // coins are asked for. The refusal therefore comes from the chain, and the app must find the
    // reason.
    beforePayment = () => (id === 'sol' ? solana.setLamports(own, whole('sol', 1)) : solana.setUsdc(own, 1n))
    await expect(sendOnChain(sender, id, to, '2')).rejects.toThrow(/perhaps from another phone. Nothing was sent now/)
  },
)

test('SOL that no block took can be sent again at once, even if no node keeps history', async () => {
  const { sender, to } = pair('sol', 'sol')
  const { solana } = chains()
  const send = () => sendOnChain(sender, 'sol', to, '3')
  // Nothing is taken, and the chain moves on until the blockhash has expired.
  const accept = vi.spyOn(solana, 'accept').mockImplementation(() => {
    solana.height += 100
    return 'dropped'
  })
  restore()
  restore = useRequest(async (url, init) =>
    String(init?.body).includes('"searchTransactionHistory":true')
      ? Response.json({ error: { code: -32011, message: 'Transaction history is not available' } })
      : fetch(url, init),
  )
  await expect(send().finally(() => accept.mockRestore())).rejects.toThrow('so nothing was sent. Try again.')
  // The first payment is known to be dead, so this one is new and is paid without waiting. The
  // payee has 3, not 6.
  await send()
  expect(chains().coins.sol.balance(to)).toBe(whole('sol', 3))
})

test.each(['sol', 'usdcSol'] as const)('%s: an address that only holds USDC is not called empty', async (id) => {
  const { sender, to, own } = pair(id, 'sol')
  chains().coins.sol.pay(own, whole('sol', 1))
  // One unit of USDC is enough to show that the address is in use, even if it holds no SOL.
  chains().coins.usdcSol.pay(to, 1n)
  expect(await previewOnChain(sender, id, to, '1')).toMatchObject({ isDoubtful: false })
})

test('the user is warned of a Solana address without a key until it has received something, even if nobody answers', async () => {
  const { sender } = pair('sol', 'sol')
  const vault = '75RWsKP3WakPMFWRND88ae3uYX8VV9Jg2G8WMy8BwAr'
  const look = () => previewOnChain(sender, 'sol', vault, '1')
  // Both flags are expected until something has arrived, even when the question about the token
  // balance gets only a 429.
  const doubted = { isDoubtful: true, isKeyless: true }
  expect(await look()).toMatchObject(doubted)
  restore()
  restore = useRequest(async (url, init) =>
    String(init?.body).includes('getTokenAccountBalance') ? new Response('', { status: 429 }) : fetch(url, init),
  )
  expect(await look()).toMatchObject(doubted)
  restore()
  // The app warns but does not refuse. Afterwards the preview is an exact match without
  // `isKeyless`, since the address has received something.
  await sendOnChain(sender, 'sol', vault, '1')
  expect(await look()).toEqual({ fee: '0.000005', feeIn: 'sol', isDoubtful: false })
})

describe('USDC on Hyperliquid', () => {
  test('comes from both accounts, and opens a new address for a dollar', async () => {
    const { sender, to, own } = pair('usdcHl', 'evm')
    // Neither account alone covers the payment: 6 + 4 = 10 USDC, of which 1 opens the new address
    // and 9 arrive on the payee's spot account.
    chains().hyperliquid.set(own, { perps: whole('usdcHl', 6), spot: whole('usdcHl', 4) })
    expect(await sendOnChain(sender, 'usdcHl', to, 'all')).toMatchObject({ amount: '9', fee: '1' })
    expect(chains().hyperliquid.accounts(to)).toEqual({ perps: 0n, spot: whole('usdcHl', 9) })
  })

  test('is sent again if it did not arrive, and is paid only once', async () => {
    const { sender, to } = pair('usdcHl', 'evm')
    // The first handover fails before it reaches the exchange. One call to `sendOnChain` must
    // repeat it without the user's help.
    beforePayment = lose
    await sendOnChain(sender, 'usdcHl', to, '2')
    expect(chains().coins.usdcHl.balance(to)).toBe(whole('usdcHl', 2))
  })

  test('counts as sent, not as refused, if a broken connection handed it over twice', async () => {
    const { sender, to } = pair('usdcHl', 'evm')
    const { hyperliquid } = chains()
    // Bound before the spy is set, because the spy needs the true `accept` for both handovers.
    const accept = hyperliquid.accept.bind(hyperliquid)
    // The same signed action comes twice in one request, so the app sees only the outcome of the
    // second one.
    vi.spyOn(hyperliquid, 'accept').mockImplementationOnce((signed) => {
      accept(signed)
      accept(signed)
    })
    await sendOnChain(sender, 'usdcHl', to, '2')
    expect(chains().coins.usdcHl.balance(to)).toBe(whole('usdcHl', 2))
  })

  test("is signed with the time of the network, even if the device's clock is wrong", async () => {
    const { sender, to } = pair('usdcHl', 'evm')
    const accepted = vi.spyOn(chains().hyperliquid, 'accept')
    // The network's time is two days behind the device's clock.
    const time = Date.now() - 2 * 86_400_000
    heardNetworkTime(time)
    // The clock is shared with later tests, so the correct time is set again even if the payment
    // fails.
    await sendOnChain(sender, 'usdcHl', to, '2').finally(() => heardNetworkTime(Date.now()))
    // The nonce carries the time of signing in milliseconds, so it must lie less than a minute
    // after the network's time and not two days.
    expect((accepted.mock.calls[0]?.[0].nonce ?? 0) - time).toBeLessThan(60_000)
  })

  test('is not called unsent if the exchange is busy at the second try', async () => {
    const { sender, to } = pair('usdcHl', 'evm')
    beforePayment = () => {
      // Prepares the second try while the first is being lost. This works because the request
      // function clears the hook before it calls it.
      beforePayment = () => network.fault('hyperliquid', { refuse: { status: 429 }, times: 1 })
      lose()
    }
    // The 429 only says that the second try was not taken. The first was lost without an answer,
    // so the outcome stays open.
    await expect(sendOnChain(sender, 'usdcHl', to, '2')).rejects.toMatchObject({ code: 'outcome-unknown' })
  })
})

describe('before anything is signed', () => {
  const CHECKSUM = '0x5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed'
  const USDC = '0xa0b86991c6218b36c1d19d4a2e9eb0ce3606eb48'

  // Each row names coin, receiver, amount and part of the message. Of 10 SOL, sending 9.9999
  // leaves 0.000095 after the fee, below the 0.00089088 that must stay. On Hyperliquid, 9.5 and 1
  // to open the address make 10.5, more than the 10 held.
  test.each([
    ['sol', 'new', '0.0005', 'A new Solana address needs at least 0.00089088 SOL to open'],
    ['sol', 'new', '9.9999', 'leave at least 0.00089088 SOL or send it all.'],
    ['sol', 'new', '10', "it holds 10 SOL, and Solana's fee is 0.000005 SOL"],
    ['sol', 'own', '1', "That is this wallet's own Solana address"],
    ['sol', CHECKSUM, '1', 'That is not a Solana address.'],
    [
      'usdcSol',
      'new',
      '1',
      'this send opens one: that costs 0.00204428 SOL with the fee, and this wallet holds 0 SOL.',
    ],
    ['usdcSol', 'token account', '1', 'That address is a token account or a program'],
    ['sol', 'token account', '1', 'That is the address of a token, not of a wallet'],
    ['hype', 'new', '10', 'That is more HYPE than this wallet holds on HyperEVM (it holds 10 HYPE'],
    ['hype', CHECKSUM.replace('A', 'a'), '1', 'a letter in the wrong case'],
    ['eth', USDC, '1', "That is the USDC contract's own address"],
    ['hype', `0x${'0'.repeat(40)}`, '1', 'Nobody has the key of that address'],
    ['hype', PURR, '1', "That is a contract's address, which takes no coins."],
    ['usdcHl', USDC, '1', "That is the USDC contract's own address"],
    ['sol', USDC_SOL, '1', "That is USDC's own address"],
    ['usdcSol', USDC_SOL, '1', "That is USDC's own address"],
    ['eth', 'own', 'all', "That is this wallet's own Ethereum address"],
    ['eth', 'new', '0', 'Send more than nothing.'],
    ['usdcEth', 'new', '1', "costs ETH for the network's fee, up to 0.0001512 ETH, and this wallet holds 0 ETH."],
    ['usdcHl', 'new', '9.5', '(it holds 10 USDC, and 1 USDC more goes to Hyperliquid to open that address).'],
    ['doge', 'new', '1', 'That is not a chain this wallet sends on.'],
  ])('%s to %s: %s is refused', async (id, receiver, amount, message) => {
    // Lower case first, because `usdcSol` writes its chain with a capital letter.
    const family = id.toLowerCase().includes('sol') ? 'sol' : 'evm'
    // An unknown chain such as `doge` has no ledger, so the sender gets ETH and the refusal must
    // come from the app.
    const { sender, to, own } = pair(isChainId(id) ? id : 'eth', family)
    const holder = newPerson().sol.address
    // Paying one unit makes the holder's USDC account exist, so that the app can recognise its
    // address as a token account.
    chains().coins.usdcSol.pay(holder, 1n)
    const named = new Map([
      ['new', to],
      ['own', own],
      ['token account', associatedTokenAccount(holder)],
    ])
    // Any payment that leaves the app fails the test, so the refusal must come before something is
    // handed over.
    beforePayment = () => expect.unreachable()
    // Receivers without an entry in the map are used as they stand, since they are addresses
    // themselves.
    await expect(sendOnChain(sender, id, named.get(receiver) ?? receiver, amount)).rejects.toThrow(message)
  })
})
