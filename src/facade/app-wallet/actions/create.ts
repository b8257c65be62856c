// An app's payment, from the request to the sent transaction. The wallet chooses the coins, builds and signs. Before a
// page pays, it needs the user's yes or an allowance.
import { Transaction } from '@bsv/sdk'
import { addressOfHash } from '#chain/keys/address.ts'
import { satoshisIn } from '#chain/payments/spendable.ts'
import { identityAddressOf } from '#chain/tokens/held-tokens.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import type { ClientWallet } from '#chains/wallet-signer.ts'
import { fromHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import type { AppAction } from '#common/types/app-wallet.ts'
import { isGivenUp } from '#engine/holdings/reserve.ts'
import { noteLocks } from '../keys/locks.ts'
import { requireRoom } from '../outputs/kept.ts'
import type { PageArgs } from '../page-args.ts'
import { type Extras, extrasOf, NO_EXTRAS } from '../share/extras.ts'
import {
  type AppUnlock,
  type AppWalletState,
  type BasketOutput,
  dropPending,
  type SignedAction,
  setAwaited,
} from '../state.ts'
import type { PaidBefore } from '../unheard-payments.ts'
import { requireLook, requireMoreFee, requirePayment, requireSpending } from './asking.ts'
import { type AppTemplate, type NamedInputs, readNamedInputs, sortNamedInputs } from './named-inputs.ts'
import { type ActionInput, type ActionRequest, readActionRequest } from './request.ts'
import { bundleOf, forgetUnpaid, holdBack, markSent, type Sent, sendHeld, sendSigned } from './sending.ts'

const PENDING_ACTION_MS = 900_000
/** The name under which the app itself makes payments. */
export const OWN = 'Quenrix'

interface ActionAnswer {
  txid?: string
  tx?: number[]
  signableTransaction?: { tx: number[]; reference: string }
  noSendChange: string[]
  sendWithResults: Sent[]
}

/** Makes a page's payment, if it is allowed. */
export async function createAction(app: AppWalletState, args: PageArgs, originator: string): Promise<ActionAnswer> {
  const request = readActionRequest(args)
  const wish = app.unheard.nameOf([originator, request])
  forgetStale(app, wish)
  const { outputs, inputs, sendWith } = request
  if (outputs.length === 0 && inputs.length === 0 && sendWith.length > 0) {
    const what = sendWith.length === 1 ? 'a transaction' : `${sendWith.length} transactions`
    await requireSpending(app, originator, `wants to send ${what} you approved earlier and it held back`, request)
    return { sendWithResults: await sendHeld(app, sendWith, originator), noSendChange: [] }
  }
  needOutputs(request)
  if (outputs.some(({ basket }) => basket)) requireRoom(app, originator)
  const paid = await app.unheard.paidBefore(wish, () => app.isThere())
  if (paid) return answerPaid(app, request, { originator, isPage: true }, paid)
  const sourceIds = app.wallet.appSpendingSourceIds()
  const named = await sortNamedInputs(app, request, sourceIds, originator).catch(async (error: unknown) => {
    // This error tells the page whether the user owns an output, so ask the user first. Otherwise, a page could try
    // every output that it knows.
    if (codeOf(error) === 'refused' || codeOf(error) === 'not-found') await requireLook(app, originator, request)
    throw error
  })
  const isPlain = inputs.length === 0 && sendWith.length === 0 && request.signAndProcess && !request.noSend
  const extras = isPlain ? await extrasOf(app.wallet, { ...request, originator }) : NO_EXTRAS
  const countedFee = await requirePayment(app, { originator, request, named, extras, sourceIds })
  return carryOut(app, request, { originator, wish, named, extras, sourceIds, isPage: true, countedFee })
}

/**
 * Makes a payment of Quenrix itself, without asking the user. `onSigned` is called before the miners hear of the
 * payment, or later if an earlier try had already reached them.
 */
export async function ownCreateAction(app: AppWalletState, args: PageArgs): Promise<ActionAnswer> {
  const request = readActionRequest(args)
  const wish = app.unheard.nameOf([OWN, request])
  forgetStale(app, wish)
  const { outputs, inputs, sendWith } = request
  if (outputs.length === 0 && inputs.length === 0 && sendWith.length > 0)
    return { sendWithResults: await sendHeld(app, sendWith, OWN), noSendChange: [] }
  needOutputs(request)
  const { owned, templates } = readNamedInputs(request)
  // Quenrix names only the user's own money here, never a listing to buy.
  const named = { owned: owned.map((input) => ({ ...input, buyListing: false })), templates }
  const order = { originator: OWN, wish, named, extras: NO_EXTRAS, isPage: false }
  const { onSigned, mustBeNew = false } = args as Pick<
    Parameters<ClientWallet['createAction']>[0],
    'onSigned' | 'mustBeNew'
  >
  const paid = await app.unheard.paidBefore(wish, () => app.isThere())
  if (paid) return answerPaid(app, request, { ...order, ...(onSigned && { onSigned }) }, paid)
  const pay = async () => {
    // Payment clients wait for answers before they pay, so the user may have switched to another wallet by now.
    if (identityAddressOf(app.wallet) !== app.identity)
      throw new Failure('refused', 'You switched to another wallet, so nothing was sent.')
    return carryOut(app, request, {
      ...order,
      mustBeNew,
      sourceIds: app.wallet.appSpendingSourceIds(),
      ...(onSigned && { onSigned }),
    })
  }
  return pay().catch((error) => {
    if (codeOf(error) !== 'coins-gone') throw error
    // Try again with other coins: the first ones had already been spent.
    return pay()
  })
}

function needOutputs({ outputs }: ActionRequest): void {
  if (outputs.length > 0) return
  throw new Failure(
    'invalid',
    'createAction needs at least one output. Custom inputs are not supported by this wallet.',
  )
}

/**
 * Drops actions that have waited too long for their signatures. Also drops an earlier try of the same action if its
 * page is gone or the user said no. This frees its coins for the new try: two payments that spend the same coin can't
 * both be paid.
 */
function forgetStale(app: AppWalletState, asked: string): void {
  for (const [reference, { at, wish }] of app.pendingActions) {
    const entry = app.wallet.prepared.get(reference)
    const isMadeAnew = wish === asked && entry !== undefined && isGivenUp(entry) && !app.unheard.isOpen(entry.tx)
    if (isMadeAnew || now() - at > PENDING_ACTION_MS) dropPending(app, reference)
  }
}

interface Order {
  originator: string
  /** Names what was asked for, so that the same request is recognised. */
  wish: string
  named: Pick<NamedInputs, 'owned' | 'templates'> & Partial<NamedInputs>
  extras: Extras
  sourceIds: readonly string[]
  isPage: boolean
  /** The network fee that was expected when the payment was allowed. */
  countedFee?: number
  onSigned?: (txid: string) => void
  /** Whether to refuse a payment that the user has already made with another phone. */
  mustBeNew?: boolean
}

/**
 * Builds and signs the payment. Then sends it, holds it back or returns it for the app to sign, whichever the app asked
 * for. If an earlier payment for the same request may be out, uses that one.
 */
async function carryOut(app: AppWalletState, request: ActionRequest, order: Order): Promise<ActionAnswer> {
  const { wish, isPage, onSigned } = order
  const again = { wish, isThere: () => app.isThere(), isOwn: !isPage }
  // An earlier payment for the same request may be out. Let the app sign that one again, not a new one.
  const waiting = [...app.pendingActions.values()].find((one) => one.wish === wish && app.unheard.isOpen(one.tx))
  if (waiting) return answerSignable(app, waiting)
  const before = await app.unheard.sendAgain(again, {
    beforeSending: async (txid) => {
      onSigned?.(txid)
      await sendHeld(app, request.sendWith, order.originator)
    },
    onNever: (tx) => forgetUnpaid(app, tx),
  })
  if (before) return answerPaid(app, request, order, before)
  const { action, appUnlocks } = await buildAction(app, request, order)
  const { reference, tx } = action

  const waits = [...appUnlocks.values()].some(({ given }) => !given)
  if (!request.signAndProcess || waits) {
    app.pendingActions.set(reference, { ...action, noSend: request.noSend, wish, appUnlocks, at: now() })
    return answerSignable(app, action)
  }
  if (request.noSend) {
    const { txid, noSendChange } = holdBack(app, action)
    return { txid, ...(await txOf(app, tx, request, order)), noSendChange, sendWithResults: [] }
  }
  // If the payment may be out, the wallet's journal has it by now, so the prepared one is not needed any more.
  return sendOff(app, request, order, action).finally(() => app.wallet.discardPrepared(reference))
}

async function answerSignable(app: AppWalletState, { tx, reference }: SignedAction): Promise<ActionAnswer> {
  setAwaited(app, reference, () => app.isThere())
  const signable = { tx: await bundleOf(app, tx, false), reference }
  return { signableTransaction: signable, noSendChange: [], sendWithResults: [] }
}

async function sendOff(
  app: AppWalletState,
  request: ActionRequest,
  order: Order,
  action: SignedAction,
): Promise<ActionAnswer> {
  const others = await sendHeld(app, request.sendWith, order.originator)
  const { wish, onSigned, mustBeNew } = order
  const txid = action.tx.id('hex')
  return app.unheard.sendAndAnswer(
    { wish, txid, isThere: () => app.isThere(), isOwn: !order.isPage },
    async () => {
      if (mustBeNew) await app.wallet.requireNew(action.reference)
      onSigned?.(txid)
      return sendSigned(app, action, order.isPage ? wish : undefined)
    },
    () => answerSent(app, request, order, action.tx, others),
  )
}

async function answerSent(
  app: AppWalletState,
  request: ActionRequest,
  order: Pick<Order, 'isPage'>,
  tx: Transaction,
  others: readonly Sent[],
): Promise<ActionAnswer> {
  const txid = tx.id('hex')
  const sendWithResults: Sent[] = request.sendWith.length > 0 ? [...others, { txid, status: 'unproven' }] : []
  return { txid, ...(await txOf(app, tx, request, order)), noSendChange: [], sendWithResults }
}

/** Returns the answer for a payment that went out earlier without its app hearing of it. */
async function answerPaid(
  app: AppWalletState,
  request: ActionRequest,
  order: Pick<Order, 'originator' | 'isPage' | 'onSigned'>,
  paid: PaidBefore,
): Promise<ActionAnswer> {
  markSent(app, paid.txid)
  // This app expects a payment that it can still sign, but this one has already been sent.
  if (!request.signAndProcess || request.inputs.some(isOpenedLater)) return app.unheard.refusePaid(paid)
  return app.unheard.answer({ txid: paid.txid, isThere: () => app.isThere() }, async () => {
    order.onSigned?.(paid.txid)
    const tx = Transaction.fromHex(paid.rawTx)
    // Note again which outputs the payment locked: Quenrix may have been closed before that was saved.
    noteLocks(app, order.originator, tx)
    app.onChange()
    return answerSent(app, request, order, tx, await sendHeld(app, request.sendWith, order.originator))
  })
}

const isOpenedLater = ({ unlockingScript, unlockingScriptLength }: ActionInput): boolean =>
  unlockingScript === undefined && unlockingScriptLength > 0

async function buildAction(
  app: AppWalletState,
  request: ActionRequest,
  { originator, named, extras, sourceIds, isPage, countedFee = Number.POSITIVE_INFINITY }: Order,
): Promise<{ action: SignedAction; appUnlocks: Map<number, AppUnlock> }> {
  const { wallet } = app
  const outputs = [
    ...request.outputs.map(({ lockingScript, satoshis }) => ({ lockingScript, satoshis })),
    ...extras.outputs,
  ]
  const { reference, tx, fee } = await wallet.prepareToScripts(outputs, {
    fromSourceIds: sourceIds,
    inputs: named.owned,
    ...(isPage ? { inputSourceIds: sourceIds } : { isUsers: true }),
    untilSent: request.signAndProcess && !request.noSend && named.templates.every(({ given }) => given),
  })
  const letOthersPay = () => wallet.letOthersPay(reference)
  await requireMoreFee(app, originator, fee - countedFee, letOthersPay).catch((error: unknown) => {
    wallet.discardPrepared(reference)
    throw error
  })
  for (const { lockingScript } of request.outputs) {
    const owner = plainKeyOwnerOf(lockingScript)
    if (owner) app.paidTo.add(addressOfHash(fromHex(owner)))
  }
  const appUnlocks = unlocksIn(tx, named.templates)
  // If the wallet's keys changed while the user was being asked, the question was about other inputs.
  if (named.brought && appUnlocks.size !== named.brought.length) {
    wallet.discardPrepared(reference)
    throw new Failure('refused', 'Your wallet changed while you were asked, so nothing was sent. Try again.')
  }
  const record: AppAction = {
    txid: tx.id('hex'),
    description: request.description,
    labels: request.labels,
    satoshis: -(satoshisIn(request.outputs) + extras.share + fee),
    status: 'nosend',
    isOutgoing: true,
    createdAt: now(),
    rawTx: tx.toHex(),
    identity: app.identity,
  }
  // The change comes last: count back from it to find the first output that was asked for.
  const [changeFrom = tx.outputs.length] = wallet.preparedChange(reference)
  const baskets = basketsOf(app, request, originator, changeFrom - outputs.length)
  return { action: { originator, reference, record, baskets, tx }, appUnlocks }
}

const txOf = async (
  app: AppWalletState,
  tx: Transaction,
  { returnTXIDOnly }: ActionRequest,
  { isPage }: Pick<Order, 'isPage'>,
) => (returnTXIDOnly ? {} : { tx: await bundleOf(app, tx, !isPage) })

/** The inputs that the app opens, by their index. */
function unlocksIn(tx: Transaction, templates: readonly AppTemplate[]): Map<number, AppUnlock> {
  const unlocks = new Map<number, AppUnlock>()
  for (const [index, { unlockingScriptTemplate }] of tx.inputs.entries()) {
    const unlock = templates.find(({ template }) => template === unlockingScriptTemplate)
    if (unlock) unlocks.set(index, { length: unlock.length, given: unlock.given })
  }
  return unlocks
}

const basketsOf = (
  { identity }: AppWalletState,
  { outputs }: ActionRequest,
  site: string,
  first: number,
): BasketOutput[] =>
  outputs.flatMap(({ basket, tags, description, customInstructions, satoshis }, i) =>
    basket
      ? [
          {
            index: first + i,
            basket,
            tags,
            description,
            satoshis,
            identity,
            site,
            ...(customInstructions !== undefined && { customInstructions }),
          },
        ]
      : [],
  )
