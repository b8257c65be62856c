// How money leaves on any other chain: plan, sign, hand over, settle. The chains are descriptions for this one routine.
import { pause } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { payUnlessCutShort } from './cut-short.ts'
import { giveBack, isReplaced, noteAtEnd, take } from './taken.ts'
import { findOrHandOver, SAYS_SPENT, UnsurePayments } from './unsure.ts'

export interface SendRequest {
  /** The receiver as typed. */
  to: string
  /** In the coin's smallest unit, or everything there is. */
  amount: bigint | 'all'
  /** What is paid for: payments of two orders that look alike are not taken for one. */
  order?: string | undefined
}

export interface Plan {
  to: string
  amount: bigint
  fee: bigint
}

export interface Receipt extends Plan {
  id: string
  /** When it had gone out; nothing was paid now. */
  before?: number
}

interface Account {
  address: string
}

/** One coin: `Key` is the account it is sent from, `Signed` what is handed to the network. */
export interface Sender<Key, P extends Plan, Signed> {
  /** The network's name in sentences. */
  network: string
  /** Where the user can look when nobody else can tell. */
  explorer?: string
  /** Checks the receiver, the amount and the fee; refuses with a sentence the user can act on. */
  plan(key: Key, request: SendRequest): Promise<P>
  /** Whether the receiver may be wrong: nothing was ever there, and nothing in the address tells. */
  isDoubtful?(to: string): Promise<boolean>
  sign(key: Key, plan: P): Promise<Signed>
  /** The names of what no other payment can take. */
  takes(signed: Signed): readonly string[]
  /**
   * Gives the payment to the network and answers its id there. Fails with the code "refused" when the network said no and
   * with "busy" when it was never given the payment; after any other failure the payment may have gone.
   */
  post(signed: Signed): Promise<string>
  /** The payment's id when the network already knows it, else null; fails when nobody can tell. */
  find?(signed: Signed): Promise<string | null>
  /** Whether the network counts as gone what this payment spends: its coins, or its place in the account's order. */
  isSpent?(signed: Signed): Promise<boolean>
  /** Whether it offers too little by now: nodes would take it all the same, and no block. What is signed next then has its place. */
  isTooCheap?(signed: Signed): Promise<boolean>
}

const unsure = new UnsurePayments<Receipt>()

/** The last payment on each network. */
const last = new Map<string, Promise<Receipt>>()

/**
 * Pays once. Payments on one network go one after the other: planned at the same time, they would spend the same coins or take
 * the same place, and only one of them could go through.
 */
export function send<Key extends Account, P extends Plan, Signed>(
  sender: Sender<Key, P, Signed>,
  key: Key,
  request: SendRequest,
): Promise<Receipt> {
  const before = last.get(sender.network)
  const pay = () => sendNow(sender, key, request)
  const sending = before ? before.then(pay, pay) : pay()
  last.set(sender.network, sending)
  return sending
}

const wishOf = (sender: unknown, key: Account, { to, amount, order }: SendRequest): readonly unknown[] =>
  // All that one wallet holds is not all of another.
  [sender, to.trim(), amount, order, amount === 'all' && key.address]

/** The payment as it would be made, or its refusal; null when the same one of before may have gone. */
export async function preview<Key extends Account, P extends Plan, Signed>(
  sender: Sender<Key, P, Signed>,
  key: Key,
  request: SendRequest,
): Promise<(Plan & { isDoubtful: boolean }) | null> {
  if (unsure.has(wishOf(sender, key, request))) return null
  const to = request.to.trim()
  const [plan, isDoubtful = false] = await Promise.all([
    sender.plan(key, { ...request, to }),
    sender.isDoubtful?.(to).catch(() => false),
  ])
  return { ...plan, isDoubtful }
}

/** A lost answer is settled by asking the network, never by paying again. */
async function sendNow<Key extends Account, P extends Plan, Signed>(
  sender: Sender<Key, P, Signed>,
  key: Key,
  request: SendRequest,
): Promise<Receipt> {
  const to = request.to.trim()
  const { order } = request
  const wish = wishOf(sender, key, request)
  return unsure.pay(wish, async () => {
    const plan = await sender.plan(key, { ...request, to })
    const receipt = { to: plan.to, amount: plan.amount, fee: plan.fee, order }
    return payOnce(sender, receipt, async () => {
      const signed = await sender.sign(key, plan)
      take(sender.takes(signed), signed, sender.network)
      const handed = handOver(sender, signed).catch((failure: unknown) => settle(sender, signed, failure))
      const id = await handed.catch((failure: unknown) => {
        if (codeOf(failure) === 'outcome-unknown') noteUnsure(sender, signed, wish, receipt)
        else giveBack(sender.takes(signed))
        throw failure
      })
      return { ...receipt, id }
    })
  })
}

type OrderPlan = Plan & Pick<SendRequest, 'order'>

const payOnce = <Result>(
  sender: { network: string; explorer?: string },
  { to, amount, order }: OrderPlan,
  pay: () => Promise<Result>,
): Promise<Result> =>
  payUnlessCutShort({ network: sender.network, to, amount: String(amount), order }, placeOf(sender), pay)

/** Where nobody can look for a payment, it is only handed over again, which pays once. */
function noteUnsure<Key, P extends Plan, Signed>(
  sender: Sender<Key, P, Signed>,
  signed: Signed,
  wish: readonly unknown[],
  plan: OrderPlan,
): void {
  const { find = async () => null, isSpent = async () => true } = sender
  const orUnknown = (failure: unknown) => {
    throw codeOf(failure) === 'refused' ? failure : nobodyKnows(sender, failure)
  }
  const ways = {
    find: async () => {
      const id = await find(signed).catch((cause: unknown) => {
        throw nobodyKnows(sender, cause)
      })
      return id === null ? null : { ...plan, id }
    },
    handOver: async () => {
      if (isReplaced(sender.takes(signed), signed)) {
        const cause = new Failure('refused', 'A later payment took its place.')
        // Until the network counts one of the two, it may still be this one that went.
        throw (await isSpent(signed).catch(() => false)) ? cause : nobodyKnows(sender, cause)
      }
      if (await sender.isTooCheap?.(signed).catch(orUnknown))
        throw new Failure('refused', 'It offers too little by now.')
      return { ...plan, id: await handOver(sender, signed).catch(orUnknown) }
    },
  }
  unsure.note(wish, (before) => payOnce(sender, plan, () => findOrHandOver(ways, before)))
}

const LAG_MS = 6_000

/** Such a refusal says nothing while the network's answers are older than whatever took it: they don't tell of this payment either. */
function handOver<Key, P extends Plan, Signed>(sender: Sender<Key, P, Signed>, signed: Signed): Promise<string> {
  const posted = sender.post(signed).catch(async (cause: unknown) => {
    const { isSpent } = sender
    if (!isSpent || codeOf(cause) !== 'refused' || !SAYS_SPENT.test(messageOf(cause))) throw cause
    // Endpoints are many machines behind one address: by then none is so far behind the one that refused.
    await pause(LAG_MS)
    throw (await isSpent(signed).catch(() => false)) ? cause : nobodyKnows(sender, cause)
  })
  return noteAtEnd(sender.takes(signed), signed, posted)
}

/** Where the user can look. */
const placeOf = ({ network, explorer = 'an explorer' }: { network: string; explorer?: string }): string =>
  `this wallet's ${network} address on ${explorer}`

/** What nodes call it when two phones with the same phrase pay at the same time. Solana has a number for it, and words when all is gone. */
const SAYS_TAKEN =
  /nonce too low|OldNonce|replacement transaction underpriced|missing-?or-?spent|mempool-conflict|program error: 0x1$|no record of a prior credit/i

/** An Ethereum account that another app has made a smart one may have a single payment waiting. */
const SAYS_ONE_ONLY = /delegated accounts/i

function refusalText(words: string): string {
  if (SAYS_ONE_ONLY.test(words))
    return 'your last payment must be in a block first. Nothing was sent now. Try again in a minute.'
  return SAYS_TAKEN.test(words)
    ? 'another payment of this wallet went at the same time, perhaps from another phone. Nothing was sent now: look at what you hold, and send it again.'
    : words
}

async function settle<Key, P extends Plan, Signed>(
  sender: Sender<Key, P, Signed>,
  signed: Signed,
  cause: unknown,
): Promise<string> {
  const { network, find } = sender
  if (codeOf(cause) === 'busy') throw cause
  // A line that broke may have handed it over twice: the second time it is refused, since the network has it.
  const id = find ? await find(signed).catch(() => undefined) : null
  if (id) return id
  const mayHaveIt = id === undefined && SAYS_SPENT.test(messageOf(cause))
  if (codeOf(cause) === 'refused' && !mayHaveIt)
    throw new Failure('refused', `${network} did not take it: ${refusalText(messageOf(cause))}`, { cause })
  throw nobodyKnows(sender, cause)
}

const nobodyKnows = (sender: { network: string; explorer?: string }, cause: unknown): Failure =>
  new Failure(
    'outcome-unknown',
    `${sender.network} could not be reached to say whether it went: look at ${placeOf(sender)} before sending again.`,
    { cause },
  )

/** The amount to send; `most` is what "all" comes to, and `nothing` says why that is not enough. */
export function amountOf({ amount }: SendRequest, most: bigint, nothing: string): bigint {
  if (amount === 'all' && most <= 0n) throw new Failure('short-of-coins', nothing)
  const asked = amount === 'all' ? most : amount
  if (asked <= 0n) throw new Failure('invalid', 'Send more than nothing.')
  return asked
}

export const payingItself = (network: string): Failure =>
  new Failure('invalid', `That is this wallet's own ${network} address: it would pay itself.`)
