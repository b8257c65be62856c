// Hands a payment to the miners, and finds out what a refusal means for the wallet's coins.
import { Transaction, type TransactionInput } from '@bsv/sdk'
import { ANSWER_MS } from '#chain/broadcast/patience.ts'
import { refusalKind } from '#chain/broadcast/refusals.ts'
import { broadcastFast } from '#chain/broadcast/routes.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { later } from '#common/clock.ts'
import { Contested, codeOf, Failure, messageOf } from '#common/errors.ts'
import { notesOnDisk } from '#common/storage/on-disk.ts'
import { ensureNotEnded } from '../../contents/close.ts'
import { liesAt } from '../../holdings/lists.ts'
import { letGo, spentOutpoints } from '../../holdings/spend.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { addressesIn } from './addresses-in.ts'
import { plainInput } from './note-spent.ts'
import { fates } from './still-there.ts'

const READ_AGAIN = 'Your coins are being read again; try again in a moment.'
/**
 * How many inputs of one payment to check at most for another payment that spends them. A payment may buy a hundred
 * pieces, and asking about all of them would take too long.
 */
const ASKED_MAX = 25

/**
 * Sends a signed payment, starts to follow it, and returns its txid. The error `coins-gone` means that some of its
 * coins are spent or lost, and have left the lists: the caller may pay with others, unless the error is `Contested`.
 * After `outcome-unknown`, the payment may have gone out, so a new one could pay twice.
 */
export async function broadcastTx(wallet: MasterWallet, tx: Transaction): Promise<string> {
  await notesOnDisk()
  ensureNotEnded(wallet)
  await broadcastOrExplain(wallet, tx)
  wallet.noteSpent(tx)
  wallet.tellTwetch(tx)
  return tx.id('hex')
}

export const MAY_BE_OUT = 'No answer from the network. It may have gone out all the same.'

/**
 * Like `broadcastTx`, for callers who build a new transaction at each try. If the payment may have gone out, the error
 * tells the user to look at their activity before they try again.
 */
export async function broadcastMove(wallet: MasterWallet, tx: Transaction): Promise<string> {
  try {
    return await wallet.broadcastTx(tx)
  } catch (cause) {
    if (codeOf(cause) !== 'outcome-unknown') throw cause
    throw new Failure('outcome-unknown', `${MAY_BE_OUT} Look at your activity before you try again.`, { cause })
  }
}

/** Hands a payment to the miners. If the answer takes long, a user who is waiting is told so. */
async function broadcastTelling(wallet: MasterWallet, tx: Transaction): Promise<void> {
  const stopTelling = later(ANSWER_MS, () => {
    if (wallet.sendStep !== null) wallet.step('waiting for the miners to answer')
  })
  await broadcastFast(tx, wallet.woc).finally(stopTelling)
}

/** `earlier` is set if this is the second try. Its `mayBeOut` says whether the first one may have sent the payment. */
async function broadcastOrExplain(
  wallet: MasterWallet,
  tx: Transaction,
  earlier?: { mayBeOut: boolean },
): Promise<void> {
  try {
    await broadcastTelling(wallet, tx)
  } catch (error) {
    const mayBeOut = earlier?.mayBeOut || codeOf(error) === 'outcome-unknown'
    const kind = refusalKind(error)
    if (kind !== 'double-spend' && kind !== 'missing-inputs') throw mayBeOut ? unsure(error, tx.id('hex')) : error
    const outcome = await explainRefusal(wallet, tx, { error, kind, mayBeOut, isSecond: earlier !== undefined })
    if (outcome === 'try again') await broadcastOrExplain(wallet, tx, { mayBeOut })
  }
}

interface Refusal {
  error: unknown
  kind: 'double-spend' | 'missing-inputs'
  /** Whether this try or an earlier one may have sent the payment. */
  mayBeOut: boolean
  isSecond: boolean
}

/**
 * Finds out why the miners refused a payment because of its coins, and throws what the caller has to know. Returns "out"
 * if the network has the payment all the same.
 */
async function explainRefusal(
  wallet: MasterWallet,
  tx: Transaction,
  { error, kind, mayBeOut, isSecond }: Refusal,
): Promise<'out' | 'try again'> {
  const txid = tx.id('hex')
  // Some services say that a payment conflicts with itself if it is already out.
  const known = await wallet.networkHas(txid, 'now')
  if (known) return 'out'
  if (kind === 'missing-inputs' && !isSecond) {
    const isAnySent = await sendParents(wallet, tx).catch(() => {
      throw unsure(error, txid)
    })
    if (isAnySent) return 'try again'
  }

  if (wallet.sendStep !== null) wallet.step('checking the coins it used are still yours')
  const found = await lookAtInputs(wallet, tx)
  const lost = found.gone[0] ?? spentOutpoints(tx).find((outpoint) => wallet.spentByUs.has(outpoint))
  // If none of the wallet's own coins were taken, look at the other inputs: somebody else may have been faster to buy
  // a listing.
  const spender = await spenderOf(wallet, lost ? [lost] : ofOthers(wallet, tx))
  if (spender?.txid === txid) return 'out'
  // This payment may have gone out. Say that the outcome is unknown, or the caller might pay a second time.
  if (!spender && (mayBeOut || (known === null && found.gone.length > 0))) throw unsure(error, txid)
  if (kind === 'missing-inputs' && mayAllBeThere(found)) {
    // Perhaps some miners just don't know the coins yet. They may keep the payment until they do, so it does not count
    // as refused.
    if (isSecond) throw unsure(error, txid)
    return 'try again'
  }
  if (kind === 'missing-inputs' && (lost || !spender)) throw missingInputs(error, found)
  const failure = conflict(error, found)
  const isContested = mayBeOut && spender && !spender.isMined && found.gone.length > 0
  throw isContested ? new Contested(failure, spender.txid) : failure
}

/**
 * If the miners have lost the transactions that a payment's coins come from, sends those again. Returns whether the
 * miners took any of them. Throws if one of them can't be fetched. Don't pay with other coins instead: miners keep a
 * payment with missing coins for a while, so both payments could still go out.
 */
async function sendParents(wallet: MasterWallet, tx: Transaction): Promise<boolean> {
  const { woc } = wallet
  let taken = false
  for (const txid of new Set(spentOutpoints(tx).map((outpoint) => outpoint.slice(0, 64)))) {
    if (woc.readTx(txid) === undefined || (await woc.txKnown(txid, 'now'))) continue
    const parent = Transaction.fromHex(await woc.rawTx(txid))
    await sendParents(wallet, parent)
    // The user may have been told in the meantime that this parent never went out, and paid again. If it were sent now,
    // both payments could count.
    if (wallet.unsent.some((payment) => payment.txid === txid)) continue
    // Replace the parent's record. A check that is running (`pay-checks.ts`) may have found the parent missing, but
    // only gives it up if the record is still the same.
    const followed = wallet.ourPays.get(txid)
    if (followed) wallet.ourPays.set(txid, { ...followed })
    const sent = await broadcastFast(parent, woc).catch(() => null)
    taken ||= sent !== null
  }
  return taken
}

const unsure = (cause: unknown, txid: string): Failure =>
  new Failure('outcome-unknown', messageOf(cause), { cause, txid })

/** The first known transaction that spends one of these outputs, or null if none is known. */
async function spenderOf(
  { woc }: MasterWallet,
  outpoints: readonly string[],
): Promise<{ txid: string; isMined: boolean } | null> {
  const asked = outpoints.slice(0, ASKED_MAX).map(splitOutpoint)
  const spends = await Promise.all(asked.map(({ txid, vout }) => woc.spentBy(txid, vout, 'now').catch(() => null)))
  const spend = spends.find((one) => one !== null)
  return spend ? { txid: spend.txid, isMined: spend.status === 'confirmed' } : null
}

/**
 * Returns the inputs that belong to somebody else, such as a listing that the payment buys. Leaves out the wallet's own
 * coins and tokens, and inputs whose script is unknown: if the payment counted as refused because of them, other coins
 * could pay a second time.
 */
function ofOthers(wallet: MasterWallet, tx: Transaction): string[] {
  const outpoints = spentOutpoints(tx)
  return tx.inputs.flatMap(({ sourceTransaction, sourceOutputIndex }, index) => {
    const script = sourceTransaction?.outputs[sourceOutputIndex]?.lockingScript.toUint8Array()
    const isOwn = !script || addressesIn(script).some((address) => wallet.lookupKey(address))
    return isOwn ? [] : (outpoints[index] ?? [])
  })
}

interface Findings {
  /** Outpoints that are spent or lost. */
  gone: string[]
  /** How many of the wallet's own outputs could not be checked. */
  unread: number
  /** How many inputs were not checked, because they are on none of the wallet's lists. */
  foreign: number
}

const mayAllBeThere = ({ gone, foreign }: Findings): boolean => gone.length + foreign === 0

/** Asks what became of the wallet's own inputs, and removes from the lists those that are gone. */
async function lookAtInputs(wallet: MasterWallet, tx: Transaction): Promise<Findings> {
  const spends = new Set(spentOutpoints(tx))
  const isSpent = liesAt(spends)
  // Tokens that this wallet moved a moment ago are on no list yet. Ask about them, too: another device may have moved
  // them on.
  const tokens = [...wallet.ownCoins.keys()].filter((outpoint) => spends.has(outpoint)).map(splitOutpoint)
  const found = await fates(wallet, wallet.utxos.filter(isSpent), [...wallet.ordinals.filter(isSpent), ...tokens])
  const isOwn = (input: TransactionInput) => plainInput(input).some(({ address }) => wallet.lookupKey(address))
  // If a read of the chain has removed some of the wallet's coins from the lists in the meantime, those are gone, too.
  for (const [index, outpoint] of spentOutpoints(tx).entries()) {
    const input = tx.inputs[index]
    if (input && !found.has(outpoint) && !wallet.spentByUs.has(outpoint) && isOwn(input)) found.set(outpoint, 'gone')
  }
  const having = (wanted: string) => [...found].flatMap(([outpoint, fate]) => (fate === wanted ? [outpoint] : []))
  const gone = having('gone')
  const unread = having('unknown').length
  if (gone.length > 0) {
    letGo(wallet, gone)
    for (const outpoint of gone) wallet.ownCoins.delete(outpoint)
    wallet.changed()
  }
  if (gone.length > 0 || unread > 0) wallet.readAgain()
  return { gone, unread, foreign: spends.size - found.size }
}

function conflict(cause: unknown, { gone, unread }: Findings): Failure {
  if (gone.length > 0)
    return new Failure(
      'coins-gone',
      `A coin this needed had just been spent by another payment that has not confirmed yet, so nothing was sent. ${READ_AGAIN}`,
      { cause },
    )
  const words = 'Nothing was sent: something this payment spends was already spent by another payment'
  return unread > 0
    ? new Failure('refused', `${words}. ${READ_AGAIN}`, { cause })
    : new Failure(
        'refused',
        `${words} (a listing or a step bought a moment ago, by you or by someone first). None of your coins moved.`,
        { cause },
      )
}

function missingInputs(cause: unknown, { gone, unread, foreign }: Findings): Failure {
  const refused = `The miner refused the transaction: ${messageOf(cause)}\n`
  if (gone.length > 0) {
    const list = gone.map((outpoint) => `${outpoint.slice(0, 12)}…`).join(', ')
    return new Failure(
      'coins-gone',
      `${refused}These inputs are not on the chain and have been dropped: ${list}. ${READ_AGAIN}`,
      { cause },
    )
  }
  const unchecked = unread + foreign
  const which = unchecked === 1 ? 'one of the coins' : `${unchecked} of the coins`
  return new Failure(
    'refused',
    `${refused}The wallet could not check ${which} it used just now; nothing was sent. Try again in a moment.`,
    { cause },
  )
}
