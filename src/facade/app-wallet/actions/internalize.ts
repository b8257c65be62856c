// Adds to the wallet a payment that an app hands over as a whole transaction.
import { Transaction } from '@bsv/sdk'
import type { Lane } from '#chain/explorer/scheduler.ts'
import { addressOfHash } from '#chain/keys/address.ts'
import { parseSigilScript } from '#chain/sigils/script.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import { fromHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure, invalid, messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { ensureOpen } from '#engine/contents/close.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { cleanText } from '../clean-text.ts'
import { looksOf } from '../keys/looks.ts'
import { requireRoom } from '../outputs/kept.ts'
import { listIn, needBytes, needText, type PageArgs } from '../page-args.ts'
import { type AppWalletState, keepAction } from '../state.ts'
import { OWN } from './create.ts'
import { basketIn, descriptionIn, labelsIn } from './request.ts'

/** How many outputs a page may bring at once. Each of them is looked up on the chain. */
const OUTPUTS_MAX = 1_000

/** How many transactions to check, and send if need be: the payment and its ancestors. */
const ANCESTORS_MAX = 40

export async function internalizeAction(app: AppWalletState, args: PageArgs, originator: string) {
  await app.permissions.require({
    originator,
    action: 'basket',
    basket: 'default',
    reason: `${originator} wants to bring a payment into your wallet: ${cleanText(pick(args, 'description'), 140)}`,
  })
  const outputs = listIn(args, 'outputs')
  requireRoom(app, originator, outputs)
  if (outputs.length > OUTPUTS_MAX) throw invalid(`At most ${OUTPUTS_MAX} outputs at once.`)
  await looksOf(app, originator).inTurn(app, () => ownInternalizeAction(app, args, originator))
  return { accepted: true }
}

interface Internalized {
  accepted: true
  /** Whether the payment is new to the wallet. */
  isNew: boolean
  /**
   * false if the address book could not be stored yet. Then the caller must not forget the payment: a new phone that
   * only has the recovery phrase could not find the money.
   */
  isKept: boolean
}

export async function ownInternalizeAction(app: AppWalletState, args: PageArgs, site = OWN): Promise<Internalized> {
  const tx = readPayment(needBytes(args, 'tx'))
  // Look up the user's own payments before those of pages.
  const lane = site === OWN ? 'now' : 'soon'
  await ensureOnChain(app.wallet, tx, lane)
  const payment = { tx, txid: tx.id('hex'), rawTx: tx.toHex() }
  const unspent = await listedUnspent(app.wallet, payment, listIn(args, 'outputs'), lane)
  let satoshis = 0
  let taken = false
  let isNews = false
  for (const output of listIn(args, 'outputs')) {
    const index = pick(output, 'outputIndex')
    const paid = typeof index === 'number' ? tx.outputs[index] : undefined
    if (!paid || typeof index !== 'number') continue
    // Leave out spent outputs: somebody may bring a payment again that is years old.
    const isSpent = !unspent.has(index) && (await app.wallet.woc.spentBy(payment.txid, index, lane).catch(() => null))
    if (isSpent) continue
    satoshis += paid.satoshis ?? 0
    // The payment is not new if the wallet already has the money. For example, another phone with the same recovery
    // phrase may have accepted the payment.
    isNews ||= !app.wallet.utxos.some(({ txid, vout }) => txid === payment.txid && vout === index)
    taken = (await takeIn(app, payment, index, output, site)) || taken
  }
  // Keep no record if no output was added. Otherwise, any page could fill the wallet file with other people's payments.
  if (!taken) return { accepted: true, isNew: false, isKept: true }
  // If the wallet was locked in the meantime, nothing is saved any more: the caller must not forget the payment.
  ensureOpen(app.wallet)
  const { actions } = app.storage
  app.storage.actions = actions.filter(({ txid, isOutgoing }) => isOutgoing || txid !== payment.txid)
  const isNew = isNews && app.storage.actions.length === actions.length
  keepAction(app, {
    txid: payment.txid,
    description: descriptionIn(args),
    labels: labelsIn(args),
    satoshis,
    status: 'unproven',
    isOutgoing: false,
    createdAt: now(),
    identity: app.identity,
  })
  // Save before answering. The caller then forgets the payment, and nothing else says which key holds the money.
  const [isKept] = await Promise.all([app.wallet.keepKeys(), app.save()])
  return { accepted: true, isNew, isKept }
}

function readPayment(bytes: number[]): Transaction {
  try {
    return Transaction.fromAtomicBEEF(bytes)
  } catch (cause) {
    throw new Failure('invalid', `That payment cannot be read: ${messageOf(cause)}`, { cause })
  }
}

/**
 * Makes sure that the network has the payment. If it does not, sends the payment, together with the ancestors that came
 * along. Throws if the payment is refused, or if nobody can say whether it exists.
 */
async function ensureOnChain(wallet: MasterWallet, payment: Transaction, lane: Lane): Promise<void> {
  let left = ANCESTORS_MAX
  const seen = new Set<string>()
  const send = async (tx: Transaction): Promise<void> => {
    const txid = tx.id('hex')
    if (seen.has(txid) || --left < 0) return
    seen.add(txid)
    const isMined = tx !== payment && tx.merklePath
    if (isMined || (await wallet.woc.txKnown(txid, lane))) return
    for (const { sourceTransaction } of tx.inputs) if (sourceTransaction) await send(sourceTransaction)
    await wallet.broadcastRaw(tx.toHex())
  }
  try {
    await send(payment)
  } catch (cause) {
    const known = await wallet.woc.txKnown(payment.id('hex'), lane)
    if (known) return
    const refused = codeOf(cause) === 'refused'
    throw new Failure(
      refused ? 'refused' : 'busy',
      refused
        ? `The network refused that payment, so it was not taken: ${messageOf(cause)}`
        : 'The network could not say whether that payment exists, so it was not taken. Try again in a moment.',
      { cause },
    )
  }
}

interface Payment {
  tx: Transaction
  txid: string
  rawTx: string
}

/** With fewer outputs than this, each output is looked up by itself. */
const MANY_OUTPUTS = 5

/**
 * Returns the indexes of the outputs that the explorer lists as unspent, or none if there are only a few outputs. The
 * explorer lists twenty addresses in one answer, which saves minutes if there are hundreds of outputs.
 */
async function listedUnspent(
  { woc }: MasterWallet,
  { tx, txid }: Payment,
  outputs: readonly unknown[],
  lane: Lane,
): Promise<Set<number>> {
  const places = new Set(outputs.map((output) => Number(pick(output, 'outputIndex'))))
  if (places.size < MANY_OUTPUTS) return new Set()
  const addresses = [...places].flatMap((place) => {
    const owner = plainKeyOwnerOf(tx.outputs[place]?.lockingScript.toHex() ?? '')
    return owner === null ? [] : addressOfHash(fromHex(owner))
  })
  const lists = await woc.unspentFew([...new Set(addresses)], lane)
  const rows = [...lists.values()].flatMap(({ result }) => result)
  return new Set(rows.flatMap((row) => (row.tx_hash === txid && !row.isSpentInMempoolTx ? row.tx_pos : [])))
}

/**
 * Adds one output to the wallet. Returns false if the page did not say how the output belongs to the wallet. Throws if
 * the output belongs to somebody else, or is in another basket.
 */
async function takeIn(
  app: AppWalletState,
  { tx, txid, rawTx }: Payment,
  index: number,
  output: unknown,
  site: string,
): Promise<boolean> {
  const { wallet, storage } = app
  const remittance = pick(output, 'paymentRemittance')
  if (pick(output, 'protocol') === 'wallet payment' && remittance) {
    await wallet.internalizePayment({
      rawTx,
      outputIndex: index,
      senderIdentityKey: needText(remittance, 'senderIdentityKey'),
      derivationPrefix: needText(remittance, 'derivationPrefix'),
      derivationSuffix: needText(remittance, 'derivationSuffix'),
    })
    return true
  }
  const insertion = pick(output, 'insertionRemittance')
  if (pick(output, 'protocol') !== 'basket insertion' || !insertion) return false
  const { basket = 'default', tags, customInstructions } = basketIn(insertion)
  const { lockingScript, satoshis = 0 } = tx.outputs[index] ?? {}
  const refuse = (why: string) => new Failure('refused', `Output ${index} is ${why}, so it cannot be put in a basket.`)
  const place = `${txid}.${index}`
  if ((storage.baskets[place]?.basket ?? basket) !== basket) throw refuse('in another basket')
  if (parseSigilScript(lockingScript?.toHex() ?? '')) {
    if (!wallet.takeSigilOutput(rawTx, index, {}, wallet.appSpendingSourceIds()))
      throw refuse("a Sigil locked to a key that is not in the wallet you're on")
  } else if (!isForApps(wallet, lockingScript?.toHex()) || !(await wallet.registerOutputIfOurs(rawTx, index)))
    throw refuse('not locked to any key this wallet holds')
  // Keep an existing entry: another site may have noted there how to spend the output.
  storage.baskets[place] ??= {
    basket,
    tags,
    description: customInstructions ?? '',
    satoshis,
    identity: app.identity,
    site,
    ...(customInstructions !== undefined && { customInstructions }),
  }
  return true
}

/**
 * Whether the output belongs to a wallet that pages may know of. Without this check, a page could find out which other
 * wallets the user has.
 */
function isForApps(wallet: MasterWallet, script = ''): boolean {
  const owner = plainKeyOwnerOf(script)
  const identity = wallet.identitySource()?.id
  const sources = [...wallet.appSpendingSourceIds(), ...(identity ? [identity] : [])]
  return owner !== null && wallet.holderOf(owner, sources) !== null
}
