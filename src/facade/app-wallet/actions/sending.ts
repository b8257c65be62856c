// What happens to an action once it is signed: it goes out, or is held back until its app asks to send it.
import { Transaction, type TransactionInput } from '@bsv/sdk'
import { proveAncestry } from '#chain/provenance/prove-ancestry.ts'
import { isTxid, readTxHex } from '#chain/tx/read.ts'
import { within } from '#common/clock.ts'
import { Failure, isUnpaid, messageOf } from '#common/errors.ts'
import type { AppAction } from '#common/types/app-wallet.ts'
import { forgetLock, forgetLocksOf, noteLocks } from '../keys/locks.ts'
import { type AppWalletState, type HeldAction, keepAction, type SignedAction, setAwaited } from '../state.ts'
import { noteSigilMoves } from './sigil-moves.ts'

export interface Sent {
  txid: string
  /**
   * "sending" means that nobody knows yet whether the payment is out. It can safely be sent again: it is only paid
   * once.
   */
  status: 'unproven' | 'sending' | 'failed'
}

/** Sends the action and records it. `wish` identifies the page's request. */
export async function sendSigned(
  app: AppWalletState,
  action: SignedAction,
  wish?: string,
): Promise<{ txid: string; rawTx: string }> {
  const { tx, record } = action
  const txid = tx.id('hex')
  const keep = (status: AppAction['status']) => {
    noteSigilMoves(app, tx)
    keepAction(app, finished(record, txid, status))
    app.onChange()
  }
  noteLocks(app, action.originator, tx)
  const sent = await commit(app, txid, action, wish).catch((error: unknown) => {
    if (isUnpaid(error)) forgetLocksOf(app, tx)
    else keep('nosend')
    throw error
  })
  updateBaskets(app, sent, action)
  keep('unproven')
  return sent
}

/**
 * Sends the action. If outputs go into baskets, first saves how the app can spend them later: only the wallet file
 * knows that.
 */
async function commit(
  app: AppWalletState,
  txid: string,
  action: HeldAction,
  wish?: string,
): Promise<{ txid: string; rawTx: string }> {
  const { baskets, reference } = action
  const takeOut = () => {
    for (const { index } of baskets) delete app.storage.baskets[`${txid}.${index}`]
  }
  if (baskets.length > 0) {
    putInBaskets(app, txid, action)
    await app.save().catch((cause: unknown) => {
      const why = `This device could not keep how its outputs are spent: ${messageOf(cause)}`
      if (app.wallet.journal.has(txid)) throw new Failure('outcome-unknown', why, { cause, txid })
      takeOut()
      throw new Failure('refused', `Nothing was paid. ${why}`, { cause })
    })
  }
  return app.wallet.commitPrepared(reference, wish).catch((error: unknown) => {
    if (isUnpaid(error)) takeOut()
    throw error
  })
}

/** Holds back a signed action; returns its txid and the outpoints of its change. */
export function holdBack(app: AppWalletState, action: SignedAction): { txid: string; noSendChange: string[] } {
  const { tx, ...held } = action
  const txid = tx.id('hex')
  noteSigilMoves(app, tx)
  // Note now which outputs the payment locks: the site has the signed transaction, and may send it by itself at any
  // time.
  noteLocks(app, action.originator, tx)
  setAwaited(app, action.reference, () => true)
  const record = finished(action.record, txid, 'nosend')
  app.held.set(txid, { ...held, record })
  keepAction(app, record)
  app.onChange()
  return { txid, noSendChange: app.wallet.preparedChange(action.reference).map((index) => `${txid}.${index}`) }
}

const finished = ({ rawTx: _, ...record }: AppAction, txid: string, status: AppAction['status']): AppAction => ({
  ...record,
  txid,
  status,
})

/** Sends the actions that this app held back. For other txids, only says whether the network has them. */
export async function sendHeld(app: AppWalletState, txids: readonly string[], originator: string): Promise<Sent[]> {
  const sent: Sent[] = []
  let looks = 0
  for (const txid of txids) {
    const action = heldOf(app, txid, originator)
    if (action) sent.push({ txid, status: await sendOne(app, txid, action) })
    else if (app.heldSent.get(txid) === originator) sent.push({ txid, status: 'unproven' })
    else sent.push({ txid, status: ++looks > LOOKS_MAX ? 'sending' : await fateOf(app, txid) })
  }
  if (sent.length > 0) app.onChange()
  return sent
}

/**
 * How many unknown actions one call looks up; the rest count as still being sent. The user's own reads wait for the
 * same explorer.
 */
const LOOKS_MAX = 20

/** Removes the record and the basket entries of a payment that might have gone out, but never did. */
export function forgetUnpaid(app: AppWalletState, tx: Transaction): void {
  const txid = tx.id('hex')
  for (const index of tx.outputs.keys()) delete app.storage.baskets[`${txid}.${index}`]
  forgetLocksOf(app, tx)
  app.storage.actions = app.storage.actions.filter((action) => action.txid !== txid)
}

/**
 * Marks a payment as sent in its record. The record was written while the payment was held back, or while nobody knew
 * whether it was out.
 */
export function markSent({ storage }: AppWalletState, txid: string): void {
  const record = storage.actions.find((action) => action.txid === txid)
  if (record) record.status = 'unproven'
}

/**
 * Asks the network what became of an action that is not held back for this site. Returns "sending" if nobody can say,
 * because "failed" would make the site pay again. Only the network is asked, so that a site learns nothing about the
 * wallet.
 */
async function fateOf(app: AppWalletState, txid: string): Promise<Sent['status']> {
  const isOut = isTxid(txid) && (await app.wallet.networkHas(txid, 'now'))
  if (!isOut) return isOut === null ? 'sending' : 'failed'
  markSent(app, txid)
  return 'unproven'
}

export const heldOf = ({ held }: AppWalletState, txid: string, originator: string): HeldAction | undefined => {
  const action = held.get(txid)
  return action?.originator === originator ? action : undefined
}

async function sendOne(app: AppWalletState, txid: string, action: HeldAction): Promise<Sent['status']> {
  try {
    const sent = await commit(app, txid, action)
    app.held.delete(txid)
    app.heldSent.set(txid, action.originator)
    action.record.status = 'unproven'
    updateBaskets(app, sent, action)
    return 'unproven'
  } catch (error) {
    return isUnpaid(error) ? 'failed' : 'sending'
  }
}

type Baskets = Pick<HeldAction, 'baskets'>

/** Puts the outputs of a sent action into their baskets, and takes out what it spent. */
function updateBaskets(app: AppWalletState, { txid, rawTx }: { txid: string; rawTx: string }, action: Baskets): void {
  for (const spent of readTxHex(rawTx).inputs) {
    const outpoint = `${spent.txid}.${spent.vout}`
    delete app.storage.baskets[outpoint]
    forgetLock(app.storage, outpoint)
  }
  putInBaskets(app, txid, action)
}

function putInBaskets({ storage }: AppWalletState, txid: string, { baskets }: Baskets): void {
  for (const { index, ...entry } of baskets) storage.baskets[`${txid}.${index}`] = entry
}

/** How long a page waits for the proofs. Its payment may already be out, and the page must hear that soon. */
const PROOFS_WAIT_MS = 8_000

/** Whether the money comes from a transaction of which only the outline was read. */
const isFromOutline = ({ sourceTransaction, sourceTXID }: TransactionInput): boolean =>
  sourceTransaction !== undefined && sourceTXID !== undefined && sourceTransaction.id('hex') !== sourceTXID

/**
 * Returns the transaction in the format that apps read (AtomicBEEF). Adds proofs of the spent coins if those can be
 * read: the receiver checks such proofs. For the user's own payments, large files are not fetched for this.
 */
export async function bundleOf({ wallet }: AppWalletState, tx: Transaction, isOwn: boolean): Promise<number[]> {
  if (tx.inputs.some(isFromOutline)) return Transaction.fromHex(tx.toHex()).toAtomicBEEF(true)
  const proofs = proveAncestry(tx, wallet.chainForProof(!isOwn)).catch(() => {})
  await (isOwn ? proofs : within(PROOFS_WAIT_MS, proofs, null))
  return tx.toAtomicBEEF(true)
}
