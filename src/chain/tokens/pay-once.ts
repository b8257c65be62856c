// Tokens lie elsewhere after every payment, and a pool moves, so a payment that is made anew is another one. When the answer to one
// was lost, the same order sends the very same transaction again: however often it is pressed, it pays once. When the app ended
// meanwhile, the chain says whether it went out.
import { now } from '#common/clock.ts'
import { Failure, isCalledOff, isUnpaid } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { hearing } from '#common/paying/hearing.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { OnSigned, ScriptOutput, ScriptPayment } from '#common/types/payments.ts'
import { rawTransaction } from '../tx/raw-transaction.ts'
import type { OwnedInput, TokenWallet } from '../wallet.ts'
import { identityAddressOf } from './held-tokens.ts'
import { payWithTokens, type TokenSend, tokenSend } from './pay-tokens.ts'

interface TokenPayment {
  outputs: readonly ScriptOutput[]
  inputs: readonly OwnedInput[]
  /** What goes in or out. */
  coins: bigint
  sats: bigint
  shares?: bigint
}

/** Who ordered what → its payment, of which nobody knows whether it went out. */
const unsure = new Map<string, TokenPayment>()

interface Signed {
  order: string
  txid: string
  /** Older notes have none. */
  at?: number
}

const isSigned = (value: unknown): value is Signed =>
  typeof pick(value, 'order') === 'string' && typeof pick(value, 'txid') === 'string'

/** The same for the next start of the app. */
const signed = storedList('quenrix.paid.pools.v1', isSigned, writeNote)

const forget = (order: string): void => signed.drop((one) => one.order === order)

/** Typed in dollars, the same order comes to a little more or less once the price of BSV has moved. */
const TYPED = /"(?:spendSats|bsvSats|priceSats)":(\d+)/

function isSameOrder(one: string, other: string): boolean {
  const [a = 0, b = 0] = [one, other].map((order) => Number(TYPED.exec(order)?.[1] ?? 0))
  return one.replace(TYPED, '') === other.replace(TYPED, '') && isSameMoney(a, b)
}

const keyOf = (address: string, order: object): string => JSON.stringify([address, order])

/** The order of before that this one repeats, or itself. Another of the user's wallets may have been in front then. */
function orderOf(wallet: TokenWallet, order: object): string {
  const home = identityAddressOf(wallet)
  const isRepeated = (known: string) => {
    const address = String(pick(parseJson(known), '0'))
    return (
      isSameOrder(known, keyOf(address, order)) &&
      (address === home || wallet.identities().some(({ identityAddress }) => identityAddress === address))
    )
  }
  return [...unsure.keys(), ...signed.all().map((one) => one.order)].find(isRepeated) ?? keyOf(home, order)
}

/** Refuses an order whose payment of before the end of the app went out; the next press is a new one. */
async function checkBefore(wallet: TokenWallet, order: string): Promise<void> {
  const isHeard = hearing()
  const before = signed.all().find((one) => one.order === order)
  if (!before) return
  if (before.at !== undefined && isPastWish(before.at)) return forget(order)
  // Services lag behind the miners.
  const isOut = (await rawTransaction(before.txid)) !== null || (await wallet.sendOpen(before.txid))
  // Whoever locks the wallet meanwhile hears nothing of it, and presses again.
  if (!isOut || isHeard()) forget(order)
  if (isOut)
    throw new Failure(
      'refused',
      'This went out after all, and your wallet shows it. Nothing was done now. Press again to do it a second time.',
    )
}

/** `order`: what makes two presses the same order. `plan` makes its payment, unless one may be out already. */
export async function payOnce(
  wallet: TokenWallet,
  order: object,
  plan: () => Promise<TokenPayment>,
  onSigned?: OnSigned,
): Promise<TokenPayment & { payment: ScriptPayment }> {
  const isHeard = hearing()
  const key = orderOf(wallet, order)
  const open = unsure.get(key)
  if (!open) await checkBefore(wallet, key)
  const planned = open ?? (await plan())
  const note: OnSigned = (payment) => {
    onSigned?.(payment)
    forget(key)
    signed.add({ order: key, txid: payment.txid, at: now() })
  }
  try {
    const payment = await payWithTokens(wallet, planned.outputs, planned.inputs, note)
    unsure.delete(key)
    // After a lock the note says at the next press that it went out.
    if (isHeard()) forget(key)
    return { ...planned, payment }
  } catch (error) {
    if (isCalledOff(error)) {
      unsure.delete(key)
      forget(key)
    } else if (!isUnpaid(error)) unsure.set(key, planned)
    throw error
  }
}

/** Sends tokens to somebody; pressed again after a lost answer, they get them once. */
export async function sendTokenOnceFor(wallet: TokenWallet, request: TokenSend): Promise<ScriptPayment> {
  const { id, amt, to, onSigned } = request
  const plan = async () => ({ ...(await tokenSend(wallet, request)), coins: BigInt(amt), sats: 0n })
  return (await payOnce(wallet, { sends: id, amt, to }, plan, onSigned)).payment
}
