// Builds and signs payments to any scripts, with inputs that the caller names.
import { LockingScript, Transaction } from '@bsv/sdk'
import { addCoinInputs, readCoinSources } from '#chain/payments/coin-inputs.ts'
import { feeFor, feeOf, inputSatoshis, outputSatoshis, settleChange } from '#chain/payments/fee.ts'
import { type CoinSelection, selectCoins } from '#chain/payments/select-coins.ts'
import type { SourceReader } from '#chain/payments/sources.ts'
import { outpointOf, satoshisIn, spendable } from '#chain/payments/spendable.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import type { Asked, PrepareOptions } from '#chain/wallet.ts'
import { isHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { groupWhole } from '#common/texts/numbers.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import type { Coin } from '#common/types/wallet.ts'
import { withLargeFiles } from '../../history/transactions.ts'
import { liesAt } from '../../holdings/lists.ts'
import { areEnough, chooseForUser, preparedCoins, reserve } from '../../holdings/reserve.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { PreparedEntry } from '../../records.ts'
import { keyAt } from '../coin-keys.ts'
import { openUnsent } from '../following/after-all.ts'
import { coinsOfUnsent } from '../spent.ts'
import { askedNow, payingCoins, withCoins } from '../with-coins.ts'
import type { ResolvedInput } from './owned-inputs.ts'
import { type Purchase, purchaseIn } from './purchase.ts'

/** OP_FALSE OP_RETURN: the script of an empty output, which only keeps the following outputs in their places. */
const EMPTY_PLACE = '006a'

interface Order {
  outputs: readonly ScriptOutput[]
  owned: readonly ResolvedInput[]
  purchase: Purchase | null
  fromSourceIds?: readonly string[]
  asked: Asked
  isUsers: boolean
  isHandedOn: boolean
  /** Satoshis that the wallet's coins must bring, besides the fee and what the sellers of v2 listings get. */
  target: number
  feePerKb: number
  /** Reads the transactions that the coins come from. */
  reader: SourceReader
}

interface Choice {
  chosen: Coin[]
  /** Coins that pay the sellers. Among the inputs, they come before the listings. */
  sellers: Coin[]
  /** null if the coins for the sellers pay for everything. */
  rest: CoinSelection | null
}

/** Throws if an output has an invalid amount or script. */
export function checkOutputs(outputs: readonly ScriptOutput[]): void {
  for (const { satoshis, lockingScript } of outputs) {
    if (!Number.isSafeInteger(satoshis) || satoshis < 0)
      throw new Failure('invalid', 'Output amounts must be whole, non-negative satoshi values.')
    if (typeof lockingScript !== 'string' || !isHex(lockingScript))
      throw new Failure('invalid', 'An output locking script is not valid hex.')
  }
}

export interface SignedPayment {
  entry: PreparedEntry
  fee: number
}

interface SigningOptions extends PrepareOptions {
  /** Whether a site or a payee gets the payment together with the transactions that its coins come from. */
  isHandedOn?: boolean
}

/** Chooses coins, signs the payment, and passes it to `use`. No other payment takes the coins until `use` is done. */
export async function withSigned<Result>(
  wallet: MasterWallet,
  outputs: readonly ScriptOutput[],
  {
    fromSourceIds,
    asked = askedNow(wallet, fromSourceIds),
    inputs = [],
    inputSourceIds,
    isUsers = false,
    isHandedOn = false,
  }: SigningOptions,
  use: (payment: SignedPayment) => Promise<Result>,
  reader: SourceReader = wallet.woc,
): Promise<Result> {
  await wallet.notTwice(inputs)
  const owned = await wallet.ownedInputs(inputs, inputSourceIds)
  const purchase = purchaseIn(owned, outputs)
  if (outputs.length === 0) throw new Failure('invalid', 'Nothing to pay.')
  checkOutputs(outputs)
  if (fromSourceIds?.length === 0)
    throw new Failure(
      'refused',
      'No wallet has been made available to applications. Choose one in Settings under Applications.',
    )
  const target = Math.max(0, satoshisIn(outputs) - satoshisIn(owned) - (purchase?.sellerTotal ?? 0))
  const feePerKb = wallet.feePerKb()
  const order = { outputs, owned, purchase, fromSourceIds, asked, isUsers, isHandedOn, target, feePerKb, reader }
  const pay = async (choice: Choice): Promise<Result> => {
    const release = reserve(
      wallet,
      owned.map(({ key }) => key),
    )
    try {
      return await use(await build(wallet, order, choice))
    } finally {
      release()
    }
  }
  return withCoins(wallet, () => choiceFor(wallet, order), pay)
}

/** How long sites can't pay with the coins of a payment that was signed but not sent. */
const KEPT_FROM_OTHER_SITES_MS = 900_000

/**
 * Chooses coins that are not set aside for another signed payment. If those are not enough, a payment by the user may
 * take the coins in `preparedCoins`, too. A site's payment may only take them if they were set aside long ago, or if
 * nobody waits for the other payment any more.
 */
function choiceFor(wallet: MasterWallet, order: Order, since = 0): Choice {
  if (order.isUsers) return chooseForUser(wallet, (taken) => lightChoice(wallet, order, taken))
  const setAside = preparedCoins(wallet, since)
  try {
    return lightChoice(wallet, order, setAside)
  } catch (error) {
    const isShort = codeOf(error) === 'short-of-coins'
    const wouldDo = isShort && setAside.size > 0 && areEnough(() => chooseWithout(wallet, order, new Set()))
    if (!wouldDo) throw error
    if (since === 0) return choiceFor(wallet, order, now() - KEPT_FROM_OTHER_SITES_MS)
    throw new Failure(
      'short-of-coins',
      'The coins for this are set aside for another payment, which is waiting for you or for its site. Try again once that is done.',
      { cause: error },
    )
  }
}

/** Those of the named inputs that are money of the wallet. */
const namedCoins = ({ utxos }: MasterWallet, { owned }: Order): Coin[] =>
  utxos.filter(liesAt(new Set(owned.map(({ key }) => key))))

/** Whether the named inputs are the wallet's own coins, and enough to pay for everything. */
function paysForItself(wallet: MasterWallet, order: Order): boolean {
  const { outputs, owned, isUsers, feePerKb } = order
  const isEnough = satoshisIn(owned) - satoshisIn(outputs) > feeFor(extraBytes(order, 0), feePerKb)
  return isUsers && isEnough && namedCoins(wallet, order).length === owned.length
}

/**
 * If a payment is handed on, spends another coin in the place of a large file's change, as long as one is enough. Sites
 * and payees check where the money comes from, and would need the file for that. The same holds for a stranger's money
 * that is in no block yet: there may be hundreds of payments before it that are in none, either.
 */
function lightChoice(wallet: MasterWallet, order: Order, setAside: ReadonlySet<string>): Choice {
  const choice = chooseWithout(wallet, order, setAside)
  // The wallet may not list the file: it was sealed or sold, or went out a moment ago. Then it has its outline.
  const large = order.isHandedOn ? new Set([...withLargeFiles(wallet), ...wallet.woc.outlines.keys()]) : new Set()
  // The payment may have to spend a certain coin, so that an earlier payment can't go out as well.
  const needed = new Set(openUnsent(wallet).flatMap(({ inputs }) => inputs))
  const isUnproven = ({ unconfirmed, pendingChange, txid }: Coin) =>
    order.isHandedOn && unconfirmed && !pendingChange && !wallet.ourPays.has(txid)
  const isHeavy = (coin: Coin) => (large.has(coin.txid) || isUnproven(coin)) && !needed.has(outpointOf(coin))
  if (!choice.chosen.some(isHeavy)) return choice
  try {
    const heavy = wallet.utxos.filter(isHeavy).map(outpointOf)
    const other = chooseWithout(wallet, order, new Set([...setAside, ...heavy]))
    return other.rest && other.chosen.length === 1 ? other : choice
  } catch {
    return choice
  }
}

function chooseWithout(wallet: MasterWallet, order: Order, setAside: ReadonlySet<string>): Choice {
  if (paysForItself(wallet, order)) return { chosen: [], sellers: [], rest: { chosen: [], total: 0, estimatedFee: 0 } }
  const { owned, purchase, fromSourceIds, asked, target, feePerKb } = order
  const taken = new Set([...setAside, ...owned.map(({ key }) => key)])
  const pool = payingCoins(wallet, asked.payers).filter((coin) => !taken.has(outpointOf(coin)))
  const sellers = purchase?.v2 ? coinsForSellers(wallet, order, pool, purchase.sellerTotal) : []
  try {
    const others = pool.filter((coin) => !sellers.includes(coin))
    const rest = selectCoins(others, {
      target,
      feePerKb,
      protectedOutpoints: wallet.protectedSet,
      oneOf: coinsOfUnsent(wallet, others),
      extraBytes: extraBytes(order, sellers.length),
    })
    return { chosen: [...sellers, ...rest.chosen], sellers, rest }
  } catch (error) {
    if (sellers.length === 0) throw wallet.othersCouldPay(error, fromSourceIds, asked.payers)
    if (codeOf(error) !== 'short-of-coins') throw error
    if (purchase?.tokens) return { chosen: sellers, sellers, rest: null }
    throw new Failure(
      'short-of-coins',
      'This purchase needs a second coin in the wallet for the network fee, after the one that pays the seller. ' +
        'Send yourself a small amount, then try again.',
      { cause: error },
    )
  }
}

/** The smallest coin that covers the sellers by itself, or else the largest coins together. */
function coinsForSellers(wallet: MasterWallet, order: Order, pool: readonly Coin[], total: number): Coin[] {
  const coins = spendable(pool, wallet.protectedSet)
    .filter((coin) => !wallet.protectedSet.has(outpointOf(coin)))
    .sort((a, b) => a.satoshis - b.satoshis)
  const alone = coins.find(({ satoshis }) => satoshis >= total)
  if (alone) return [alone]
  const together: Coin[] = []
  for (const coin of coins.reverse()) {
    together.push(coin)
    if (satoshisIn(together) >= total) return together
  }
  throw wallet.othersCouldPay(
    new Failure('short-of-coins', 'Not enough BSV in the wallet to pay the seller.'),
    order.fromSourceIds,
    order.asked.payers,
  )
}

/**
 * About how many bytes the payment needs besides the coins that `selectCoins` chooses and their change. Rather too many
 * than too few.
 */
function extraBytes({ outputs, owned, purchase }: Order, sellers: number): number {
  const scripts = outputs.reduce((bytes, { lockingScript }) => bytes + 9 + lockingScript.length / 2, 0)
  const buying = !purchase ? 0 : purchase.v2 ? 700 * purchase.listings + 184 * sellers : 1_600
  return Math.ceil(1.05 * scripts) + 150 * owned.length + 300 + buying
}

async function build(wallet: MasterWallet, order: Order, choice: Choice): Promise<SignedPayment> {
  const { outputs, owned, purchase, target, feePerKb } = order
  const { chosen, sellers, rest } = choice
  // Every payment must say which coins it spends: this is how the journal knows whose payment it is.
  const coins = chosen.length > 0 ? chosen : namedCoins(wallet, order)
  const change = await wallet.changeAddressFor(coins, undefined, order.asked.front)
  const changeLock = LockingScript.fromBinary(p2pkhScript(change.address))

  const tx = new Transaction()
  await addInputs(wallet, tx, order, choice)
  const left = satoshisIn(sellers) - (purchase?.sellerTotal ?? 0)
  addSellerPlaces(tx, choice, changeLock, left)
  for (const { lockingScript, satoshis } of outputs)
    tx.addOutput({ lockingScript: LockingScript.fromHex(lockingScript), satoshis })
  const from = tx.outputs.length

  if (rest) {
    const plan = wallet.changePlan(rest.total - target - rest.estimatedFee)
    for (let i = 0; i < plan.pieces; i++) tx.addOutput({ lockingScript: changeLock, satoshis: plan.pieceSatoshis })
    tx.addOutput({ lockingScript: changeLock, change: true })
    await settleChange(tx, feePerKb)
  } else await payFromFirstOutput(tx, feePerKb, satoshisIn(sellers))
  await tx.sign()

  const returned = !rest || (sellers.length > 0 && left > 1)
  return {
    entry: {
      tx,
      chosen: coins,
      change: { ...change, from, ...(returned && { cushion: 0 }) },
      owned: owned.map(({ key }) => key),
      at: now(),
    },
    fee: inputSatoshis(tx) - outputSatoshis(tx),
  }
}

/** Adds the coins that pay the sellers, then the inputs that the caller named, then the other coins. */
async function addInputs(
  wallet: MasterWallet,
  tx: Transaction,
  { owned, reader }: Order,
  { chosen, sellers, rest }: Choice,
): Promise<void> {
  const sources = await readCoinSources(reader, chosen)
  const addCoins = (coins: readonly Coin[]) => addCoinInputs(tx, coins, sources, (coin) => keyAt(wallet, coin))
  addCoins(sellers)
  for (const { key, parent, vout, unlocker } of owned)
    tx.addInput({
      sourceTransaction: parent,
      sourceTXID: key.slice(0, 64),
      sourceOutputIndex: vout,
      sequence: 0xffffffff,
      unlockingScriptTemplate: unlocker,
    })
  if (rest) addCoins(rest.chosen)
}

/**
 * Adds one output for each coin that pays the sellers, so that every payment stands at the same place as its listing.
 * What those coins have left goes into the first one.
 */
function addSellerPlaces(tx: Transaction, { sellers, rest }: Choice, changeLock: LockingScript, left: number): void {
  sellers.forEach((_, index) => {
    const returns = index === 0 && (left > 0 || !rest)
    tx.addOutput(
      returns
        ? { lockingScript: changeLock, satoshis: Math.max(1, left) }
        : { lockingScript: LockingScript.fromHex(EMPTY_PLACE), satoshis: 0 },
    )
  })
}

/** Lets the coins that pay the sellers pay the fee as well. The first output gets the change. */
async function payFromFirstOutput(tx: Transaction, feePerKb: number, held: number): Promise<void> {
  const [first, ...others] = tx.outputs
  if (!first) return
  const needed = others.reduce((total, { satoshis = 0 }) => total + satoshis, await feeOf(tx, feePerKb))
  const left = inputSatoshis(tx) - needed
  if (left < 1)
    throw new Failure(
      'short-of-coins',
      `Not enough BSV for this purchase and its network fee: it needs about ${groupWhole(needed - (inputSatoshis(tx) - held) + 1)} sats ` +
        `and the coin that would pay has ${groupWhole(held)}.`,
    )
  first.satoshis = left
}
