// Finishes an action that was handed back to the app before it was sent: puts in the app's own unlocking scripts, if
// there are any, then sends the payment or holds it back.
import { type Transaction, UnlockingScript } from '@bsv/sdk'
import { addressOfHash } from '#chain/keys/address.ts'
import { parseSigilScript } from '#chain/sigils/script.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import { fromHex, isHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { asRecord, type PageArgs, textIn, textsIn } from '../page-args.ts'
import { type AppWalletState, dropPending, type PendingAction, setAwaited } from '../state.ts'
import { requireSpending } from './asking.ts'
import { OWN } from './create.ts'
import { bundleOf, heldOf, holdBack, type Sent, sendHeld, sendSigned } from './sending.ts'

const FINAL = 0xffffffff

interface SignAnswer {
  txid: string
  tx: number[]
  sendWithResults?: Sent[]
}

export async function signAction(app: AppWalletState, args: PageArgs, originator: string): Promise<SignAnswer> {
  const { reference, record } = pendingOf(app, args, originator)
  await requireSpending(app, originator, 'wants to broadcast a prepared transaction', record).catch(
    (error: unknown) => {
      setAwaited(app, reference, () => false)
      throw error
    },
  )
  return signPending(app, args, originator)
}

export const ownSignAction = (app: AppWalletState, args: PageArgs): Promise<SignAnswer> => signPending(app, args, OWN)

function pendingOf({ pendingActions }: AppWalletState, args: PageArgs, originator: string): PendingAction {
  const action = pendingActions.get(textIn(args, 'reference') ?? '')
  // Another site's action gives the same error, so that no site finds out about it.
  if (action?.originator !== originator)
    throw new Failure('not-found', 'No action is waiting to be signed under that reference.')
  return action
}

async function signPending(app: AppWalletState, args: PageArgs, originator: string): Promise<SignAnswer> {
  const action = pendingOf(app, args, originator)
  putScripts(action, asRecord(pick(args, 'spends')))
  const { tx, reference } = action
  const noSend = pick(args, 'options', 'noSend')
  if (noSend === true || (noSend === undefined && action.noSend)) {
    app.pendingActions.delete(reference)
    const { txid } = holdBack(app, signed(action))
    return { txid, tx: await bundleOf(app, tx, originator === OWN) }
  }
  const sendWith = textsIn(pick(args, 'options'), 'sendWith')
  // Take the action out of the list first, so that it is sent only once even if two calls come at the same time. If
  // sending fails and its coins are still set aside, the action goes back into the list.
  app.pendingActions.delete(reference)
  const sent = await sendHeld(app, sendWith, originator)
  const txid = tx.id('hex')
  const results: Sent[] = [...sent, { txid, status: 'unproven' }]
  const answer = async () => ({
    txid,
    tx: await bundleOf(app, tx, originator === OWN),
    ...(sendWith.length > 0 && { sendWithResults: results }),
  })
  const { wish } = action
  return app.unheard
    .sendAndAnswer(
      { wish, txid, isThere: () => app.isThere() },
      () => sendSigned(app, signed(action), originator === OWN ? undefined : wish),
      answer,
    )
    .catch((error: unknown) => {
      if (app.wallet.prepared.has(reference)) app.pendingActions.set(reference, action)
      throw error
    })
}

const signed = ({ originator, reference, record, baskets, tx }: PendingAction) => ({
  originator,
  reference,
  record,
  baskets,
  tx,
})

/** Puts in the app's unlocking scripts, after checking all of them. */
function putScripts({ tx, appUnlocks }: PendingAction, spends: PageArgs): void {
  const scripts = Object.entries(spends).map(([place, spend]) => {
    const index = Number(place)
    const unlock = appUnlocks.get(index)
    const input = tx.inputs[index]
    const refuse = (message: string) => new Failure('invalid', message)
    if (!unlock || !input)
      throw refuse(`Input ${place} is not one the app unlocks: this wallet signs its own inputs itself.`)
    const sequence = pick(spend, 'sequenceNumber')
    if (sequence !== undefined && sequence !== null && sequence !== (input.sequence ?? FINAL))
      throw refuse(
        `Input ${place}'s sequence number is set when the action is created; it cannot change at signAction.`,
      )
    const script = textIn(spend, 'unlockingScript')
    if (!script || !isHex(script)) throw refuse(`Input ${place} needs its unlockingScript.`)
    const length = script.length / 2
    if (length > unlock.length)
      throw refuse(
        `Input ${place}'s unlock is ${length} bytes, longer than the ${unlock.length} said when the action was created.`,
      )
    return { input, script, index }
  })
  const brought = new Set(scripts.map(({ index }) => index))
  const missing = [...appUnlocks].filter(([index, { given }]) => !given && !brought.has(index)).map(([index]) => index)
  if (missing.length > 0) throw new Failure('invalid', missingText(tx, missing))
  for (const { input, script } of scripts) input.unlockingScript = UnlockingScript.fromHex(script)
}

function missingText(tx: Transaction, missing: readonly number[]): string {
  const list = missing.join(', ')
  const still =
    missing.length === 1
      ? `Input ${list} still needs its unlockingScript in spends.`
      : `Inputs ${list} still need their unlockingScript in spends.`
  return [still, ...missing.map((index) => notHeldHere(tx, index)).filter(Boolean)].join(' ')
}

/** Explains why the wallet did not sign an input, in case the app expected it to. */
function notHeldHere(tx: Transaction, index: number): string {
  const input = tx.inputs[index]
  const script = input?.sourceTransaction?.outputs[input.sourceOutputIndex]?.lockingScript.toHex() ?? ''
  const sigil = parseSigilScript(script)
  const owner = sigil?.ownerHash160 ?? plainKeyOwnerOf(script)
  if (!owner) return ''
  return (
    `Input ${index} is ${sigil ? 'a Sigil' : 'a coin'} at ${addressOfHash(fromHex(owner))}, and no wallet in Quenrix holds the key for ` +
    'that address, so Quenrix did not sign it. If it is yours, add the wallet it is in by its recovery phrase (a Twetch wallet ' +
    'with Add a Twetch wallet: Quenrix then keeps its account key, its Derev addresses m/0/1 to m/0/3 and the address Twetch ' +
    "delivers to), make it the wallet you're on, and try again."
  )
}

/** Drops an action that this site has not sent yet. Actions of other sites stay as they are. */
export async function abortAction(app: AppWalletState, args: PageArgs, originator: string): Promise<{ aborted: true }> {
  const reference = textIn(args, 'reference') ?? ''
  const byReference = [...app.held].find(([, action]) => action.reference === reference)?.[0]
  const txid = app.held.has(reference) ? reference : (byReference ?? '')
  const held = heldOf(app, txid, originator)
  if (held) {
    app.held.delete(txid)
    app.wallet.discardPrepared(held.reference)
    held.record.status = 'failed'
    app.onChange()
  } else if (app.pendingActions.get(reference)?.originator === originator) {
    dropPending(app, reference)
  }
  return { aborted: true }
}
