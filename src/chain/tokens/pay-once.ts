// Pays for an order only once, even if the answer to the payment is lost: the same order then sends the same
// transaction again. A new plan could pay a second time, because the wallet's tokens and the pools have changed since.
// If the app was closed in the meantime, the chain says whether the payment went out.
import { now } from '#common/clock.ts'
import { Failure, isCalledOff, isUnpaid } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { hearing } from '#common/paying/hearing.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { OnSigned, ScriptOutput, ScriptPayment } from '#common/types/payments.ts'
import { rawTransaction, wentOut } from '../tx/raw-transaction.ts'
import type { OwnedInput, TokenWallet } from '../wallet.ts'
import { identityAddressOf } from './held-tokens.ts'
import { payWithTokens, type TokenSend, tokenSend } from './pay-tokens.ts'

interface TokenPayment {
  outputs: readonly ScriptOutput[]
  inputs: readonly OwnedInput[]
  /** How many tokens, in the smallest unit, and how many satoshis the order moves. */
  coins: bigint
  sats: bigint
  shares?: bigint
}

/** Payments that may or may not have gone out, by the key of their order (`keyOf`). */
const unsure = new Map<string, TokenPayment>()

interface Signed {
  order: string
  txid: string
  /** When the payment was signed. */
  at: number
}

const isSigned = (value: unknown): value is Signed =>
  ['order', 'txid'].every((name) => typeof pick(value, name) === 'string') && typeof pick(value, 'at') === 'number'

/** Payments whose outcome the user may not know yet, kept for the next start of the app. */
const signed = storedList('quenrix.paid.pools.v1', isSigned, writeNote)

const forget = (order: string): void => signed.drop((one) => one.order === order)

const noteOf = (order: string): Signed | undefined => signed.all().find((one) => one.order === order)

/** Forgets an order for good. */
function end(order: string): void {
  unsure.delete(order)
  forget(order)
}

/**
 * The satoshis in an order. If the user typed dollars, the same order has a few more or fewer satoshis after the price
 * of BSV has moved.
 */
const TYPED = /"(?:spendSats|bsvSats)":(\d+)/
/** The price that a seller asks. A listing at another price is another order. */
const ASKED = /"priceSats":(\d+)/

function isSameOrder(one: string, other: string): boolean {
  const [a = 0, b = 0] = [one, other].map((order) => Number(TYPED.exec(order)?.[1] ?? 0))
  return one.replace(TYPED, '') === other.replace(TYPED, '') && isSameMoney(a, b)
}

/** Whether both orders sell the same amount of a token, but at different prices. */
const isOtherPrice = (one: string, other: string): boolean =>
  one !== other && ASKED.test(one) && one.replace(ASKED, '') === other.replace(ASKED, '')

const keyOf = (address: string, order: object): string => JSON.stringify([address, order])

/**
 * The keys of earlier orders that may have been paid, and for which `isMeant` returns true. Some may be from another of
 * the user's wallets.
 */
function ordersBefore(wallet: TokenWallet, order: object, isMeant: typeof isSameOrder): string[] {
  const home = identityAddressOf(wallet)
  const isFound = (known: string) => {
    const address = String(pick(parseJson(known), '0'))
    return (
      isMeant(known, keyOf(address, order)) &&
      (address === home || wallet.identities().some(({ identityAddress }) => identityAddress === address))
    )
  }
  return [...new Set([...unsure.keys(), ...signed.all().map((one) => one.order)])].filter(isFound)
}

/**
 * Throws if the order was already paid, but the app was closed or the wallet locked before the user heard of it.
 * Pressing again then makes a new payment.
 */
async function checkBefore(wallet: TokenWallet, order: string, isHeard: () => boolean): Promise<void> {
  const before = noteOf(order)
  if (!before) return
  if (isPastWish(before.at)) return forget(order)
  // Services lag behind the miners. If they don't know the payment, ask the wallet, which sends it again if need be.
  const isOut = (await rawTransaction(before.txid)) !== null || (await wallet.sendOpen(before.txid))
  // If the wallet was locked in the meantime, the user has not seen the answer. Then keep the note for the next press.
  if (!isOut || isHeard()) forget(order)
  if (isOut)
    throw new Failure(
      'refused',
      'This went out after all, and your wallet shows it. Nothing was done now. Press again to do it a second time.',
    )
}

/**
 * Whether an earlier listing of the same tokens, at another price, may still go out. Throws if it went out, so that the
 * user doesn't offer twice as many tokens without knowing.
 */
async function mayBeListed(order: string, isHeard: () => boolean): Promise<boolean> {
  const { txid, at = 0 } = noteOf(order) ?? {}
  const isOut = txid && !isPastWish(at) ? await wentOut(txid, at) : false
  if (isOut !== null && isHeard()) end(order)
  if (isOut)
    throw new Failure(
      'refused',
      `Your earlier listing went out after all, for ${groupDigits(Number(ASKED.exec(order)?.[1]))} sats. ` +
        'Nothing was listed now. Press again to list more.',
    )
  return isOut === null
}

/** Whether both payments spend one of the same outputs, so that only one of them can go out. */
const areRivals = (one: TokenPayment, other?: TokenPayment): boolean =>
  one.inputs.some((input) => other?.inputs.some(({ outpoint }) => outpoint === input.outpoint))

/**
 * Pays for an order with the payment that `plan` makes. If an earlier press with an equal `order` may already have
 * paid, no second payment is planned.
 */
export async function payOnce(
  wallet: TokenWallet,
  order: object,
  plan: () => Promise<TokenPayment>,
  onSigned?: OnSigned,
): Promise<TokenPayment & { payment: ScriptPayment }> {
  const isHeard = hearing()
  const [key = keyOf(identityAddressOf(wallet), order)] = ordersBefore(wallet, order, isSameOrder)
  const open = unsure.get(key)
  if (!open) await checkBefore(wallet, key, isHeard)
  const others: string[] = []
  for (const other of ordersBefore(wallet, order, isOtherPrice))
    if (await mayBeListed(other, isHeard)) others.push(other)
  const planned = open ?? (await plan())
  if (!others.every((other) => areRivals(planned, unsure.get(other))))
    throw new Failure('busy', 'Your earlier listing may still be on its way. Try again in a few minutes.')
  const note: OnSigned = (payment) => {
    onSigned?.(payment)
    forget(key)
    signed.add({ order: key, txid: payment.txid, at: now() })
  }
  try {
    const payment = await payWithTokens(wallet, planned.outputs, planned.inputs, note)
    unsure.delete(key)
    // If the wallet was locked, the note stays, and the next press says that the payment went out.
    if (isHeard()) forget(key)
    others.forEach(end)
    return { ...planned, payment }
  } catch (error) {
    if (isCalledOff(error)) end(key)
    else if (!isUnpaid(error)) unsure.set(key, planned)
    throw error
  }
}

/**
 * Sends tokens to somebody. If the user presses Send again after a lost answer, the tokens are still sent only once.
 */
export async function sendTokenOnceFor(wallet: TokenWallet, request: TokenSend): Promise<ScriptPayment> {
  const { id, amt, to, onSigned } = request
  const plan = async () => ({ ...(await tokenSend(wallet, request)), coins: BigInt(amt), sats: 0n })
  return (await payOnce(wallet, { sends: id, amt, to }, plan, onSigned)).payment
}
