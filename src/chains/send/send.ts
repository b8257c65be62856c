// Sends the coins of all chains other than BSV: plan, sign, hand over, settle. Each coin only describes itself
// (`sender.ts`).
import { pause } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { hearing } from '#common/paying/hearing.ts'
import type { ChainPreview } from '#common/types/facade-services.ts'
import { payUnlessCutShort } from './cut-short.ts'
import { refusalText, SAYS_SPENT } from './refusals.ts'
import type { Plan, Sender, SendRequest } from './sender.ts'
import { isReplaced, noteAtEnd, release, reserve } from './taken.ts'
import { findOrHandOver, UnsurePayments } from './unsure.ts'

export interface Receipt extends Plan {
  id: string
  /** When the payment went out, if that was before this call. Then nothing was paid now. */
  before?: number
}

type Network = Pick<Sender<never, Plan, never>, 'network' | 'coin' | 'explorer' | 'findMade'>

interface Account {
  address: string
}

const unsure = new UnsurePayments<Receipt>()

/** The latest payment on each network, for the next one to wait for. */
const last = new Map<string, Promise<Receipt>>()

/**
 * Pays once. Payments on one network go one after the other: planned at the same time, they would spend the same coins
 * or take the same nonce, and only one of them could go through.
 */
export function send<Key extends Account, P extends Plan, Signed>(
  sender: Sender<Key, P, Signed>,
  key: Key,
  request: SendRequest,
): Promise<Receipt> {
  // Ask now: the user may lock the wallet while this payment waits for its turn.
  const isHeard = hearing()
  const before = last.get(sender.network)
  const pay = () => sendNow(sender, key, request, isHeard)
  const sending = before ? before.then(pay, pay) : pay()
  last.set(sender.network, sending)
  return sending
}

const wishOf = (sender: unknown, key: Account, { to, amount, order }: SendRequest): readonly unknown[] =>
  // "All" is a different amount for each wallet, so the wallet's address tells two such payments apart.
  [sender, to.trim(), amount, order, amount === 'all' && key.address]

/**
 * Plans the payment without making it, and throws if it would be refused. null if the same payment may already have
 * gone out.
 */
export async function preview<Key extends Account, P extends Plan, Signed>(
  sender: Sender<Key, P, Signed>,
  key: Key,
  request: SendRequest,
): Promise<(Plan & Pick<ChainPreview, 'isDoubtful' | 'isKeyless' | 'waits'>) | null> {
  if (unsure.has(wishOf(sender, key, request))) return null
  const to = request.to.trim()
  const [plan, isDoubtful = false, waits = false] = await Promise.all([
    sender.plan(key, { ...request, to }),
    // If nobody can say, treat the address as doubtful. At worst, the payer compares its letters once for nothing.
    sender.isDoubtful?.(to).catch(() => true),
    sender.waitsForAnother?.(key).catch(() => false),
  ])
  const isKeyless = isDoubtful && sender.isKeyless?.(to) === true
  return { ...plan, isDoubtful, ...(isKeyless && { isKeyless }), ...(waits && { waits }) }
}

/**
 * Makes a payment when its turn has come. If the answer is lost, asks the network what became of the payment, and never
 * pays again to find out.
 */
async function sendNow<Key extends Account, P extends Plan, Signed>(
  sender: Sender<Key, P, Signed>,
  key: Key,
  request: SendRequest,
  isHeard: () => boolean,
): Promise<Receipt> {
  const to = request.to.trim()
  const { order } = request
  const wish = wishOf(sender, key, request)
  const make = async (): Promise<Receipt> => {
    const plan = await sender.plan(key, { ...request, to })
    const receipt = { to: plan.to, amount: plan.amount, fee: plan.fee, order }
    const pay = async (noteTrace: (trace: string) => Promise<void>): Promise<Receipt> => {
      const signed = await sender.sign(key, plan)
      reserve(sender.takes(signed), signed, sender.network)
      if (sender.traceOf) await noteTrace(sender.traceOf(signed))
      const handed = handOver(sender, signed).catch((failure: unknown) => settle(sender, signed, failure))
      const id = await handed.catch((failure: unknown) => {
        if (codeOf(failure) === 'outcome-unknown') noteUnsure(sender, signed, wish, receipt)
        else release(sender.takes(signed))
        throw failure
      })
      return { ...receipt, id }
    }
    return payOnce(sender, receipt, pay, isHeard)
  }
  return unsure.pay(wish, make, isHeard)
}

type OrderPlan = Plan & Pick<SendRequest, 'order'>

const payOnce = <Result>(
  sender: Network,
  plan: OrderPlan,
  pay: (noteTrace: (trace: string) => Promise<void>) => Promise<Result>,
  isHeard: () => boolean,
): Promise<Result | Receipt> => {
  const { to, amount, order } = plan
  const find = async (trace: string, before: number): Promise<Receipt | null> => {
    const id = (await sender.findMade?.(trace).catch(() => null)) ?? null
    return id === null ? null : { ...plan, id, before }
  }
  const { network, coin } = sender
  const wish = { network, coin, to, amount: String(amount), order }
  return payUnlessCutShort<Result | Receipt>(wish, placeOf(sender), pay, isHeard, find)
}

/**
 * Notes a payment that may have gone out. If the payer asks for it again, the network is asked whether it has the
 * payment. If not, the very same one is handed over again, which pays only once.
 */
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
        // Until the network counts one of the two payments, nobody can tell which one went through.
        throw (await isSpent(signed).catch(() => false)) ? cause : nobodyKnows(sender, cause)
      }
      if (await sender.isTooCheap?.(signed).catch(orUnknown)) throw new Failure('refused', 'Its fee is too low by now.')
      return { ...plan, id: await handOver(sender, signed).catch(orUnknown) }
    },
  }
  unsure.note(wish, (before, isHeard) => {
    const pay = async (noteTrace: (trace: string) => Promise<void>) => {
      if (sender.traceOf) await noteTrace(sender.traceOf(signed))
      return findOrHandOver(ways, before)
    }
    return payOnce(sender, plan, pay, isHeard)
  })
}

const LAG_MS = 6_000

/**
 * Hands a payment over. If a node refuses it because its coins or its nonce are already spent, asks the network whether
 * they are. If not, the outcome is unknown: this very payment may have spent them, at a node that is ahead of the
 * others.
 */
function handOver<Key, P extends Plan, Signed>(sender: Sender<Key, P, Signed>, signed: Signed): Promise<string> {
  const posted = sender.post(signed).catch(async (cause: unknown) => {
    const { isSpent } = sender
    if (!isSpent || codeOf(cause) !== 'refused' || !SAYS_SPENT.test(messageOf(cause))) throw cause
    // Several machines answer for one endpoint. After this pause, none of them is far behind the one that refused.
    await pause(LAG_MS)
    throw (await isSpent(signed).catch(() => false)) ? cause : nobodyKnows(sender, cause)
  })
  return noteAtEnd(sender.takes(signed), signed, posted)
}

/** Where the user can look for the payment, in words. */
const placeOf = ({ network, explorer = 'an explorer' }: Network): string =>
  `this wallet's ${network} address on ${explorer}`

/**
 * Finds out what became of a payment that could not be handed over. Returns its id if the network has it all the same.
 * Otherwise throws what the payer should know.
 */
async function settle<Key, P extends Plan, Signed>(
  sender: Sender<Key, P, Signed>,
  signed: Signed,
  cause: unknown,
): Promise<string> {
  const { network, find } = sender
  // If the connection broke, the payment may have been handed over twice: the second time, it is refused because the
  // network has it. And a gateway may say that it is busy after it has passed the payment on.
  const id = find ? await find(signed).catch(() => undefined) : null
  if (id) return id
  if (codeOf(cause) === 'busy') throw cause
  const mayHaveIt = id === undefined && SAYS_SPENT.test(messageOf(cause))
  if (codeOf(cause) === 'refused' && !mayHaveIt)
    throw new Failure('refused', `${network} did not take it: ${refusalText(messageOf(cause))}`, { cause })
  throw nobodyKnows(sender, cause)
}

const nobodyKnows = (sender: Network, cause: unknown): Failure =>
  new Failure(
    'outcome-unknown',
    `${sender.network} could not be reached to say whether it went: look at ${placeOf(sender)} before sending again.`,
    { cause },
  )
