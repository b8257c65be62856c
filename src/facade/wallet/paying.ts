// Money that comes in and goes out. Once money has gone out, a save that fails is noted, and never reported as a failed
// payment.
import { isHex } from '#common/bytes.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import type { WithState } from '#common/types/facade.ts'
import type { ClickRun, ScriptsPaid } from '#common/types/facade-wallet.ts'
import type {
  HeldPayment,
  KeptPayment,
  OnSigned,
  PayScriptsOptions,
  ReceiveTarget,
  ScriptOutput,
  SendRequest,
  SendResult,
} from '#common/types/payments.ts'
import { MAY_BE_OUT } from '#engine/payments/following/broadcast.ts'
import { saveQuietly, saveSoon } from '../saving.ts'
import { requireWallet } from '../session.ts'
import { keepPayee } from './payees.ts'
import { saveOrUndo } from './save-or-undo.ts'
import { tellSending } from './sending.ts'
import { runAndSave, runWithState, saveAfterFailure, withState } from './with-state.ts'

const OUTPUTS_MAX = 20
const RAW_HEX_MAX = 200_000
const PAYEES_MAX = 3

export async function receiveAddress(
  sourceId?: string | null,
  options: { fresh?: boolean } = {},
): Promise<ReceiveTarget> {
  const target = await requireWallet().receiveAddress(sourceId ?? undefined, { fresh: options.fresh === true })
  void saveQuietly('receive address')
  return target
}

/** Notes what a payment buys before it leaves, so that this is saved together with the payment. */
const naming =
  (called?: string, onSigned?: OnSigned): OnSigned =>
  (payment) => {
    onSigned?.(payment)
    if (called) keepPayee({ txid: payment.txid, name: called, address: null, bought: true })
  }

export async function send({ called, ...request }: SendRequest): Promise<WithState<SendResult>> {
  const engine = requireWallet()
  const order = { ...request, onSigned: naming(called, request.onSigned) }
  const result = await tellSending(engine, () => engine.send(order)).catch((error) => saveAfterFailure('send', error))
  void saveQuietly('send')
  return withState(engine, result)
}

export async function payScripts(
  outputs: ScriptOutput[],
  { onSigned, called }: PayScriptsOptions = {},
): Promise<ScriptsPaid> {
  if (!Array.isArray(outputs) || outputs.length < 1 || outputs.length > OUTPUTS_MAX)
    throw new Failure('invalid', 'outputs: one to twenty')
  const scripts = outputs.map(({ lockingScript, satoshis }) => ({
    lockingScript: String(lockingScript ?? ''),
    satoshis: Math.floor(Number(satoshis)),
  }))
  const { txid, fee, rawTx, before } = await runAndSave('pay scripts', (engine) =>
    engine.sendToScripts(scripts, { onSigned: naming(called, onSigned) }),
  )
  return { txid, fee, rawTx, ...(before !== undefined && { before }) }
}

export const boost = (txid: string, times?: number) =>
  runWithState('boost', (engine) => engine.boostTransaction(txid, times))

export async function radioPrepare(to: string, satoshis: number): Promise<HeldPayment> {
  const engine = requireWallet()
  const payment = await engine.radioPayment(String(to ?? ''), Number(satoshis))
  // Save the payment before it is played as sound: anybody who hears it can send it, whatever becomes of this phone.
  await saveOrUndo(engine, () => engine.discardPrepared(payment.reference))
  return payment
}

export const radioKept = async (): Promise<KeptPayment[]> => requireWallet().keptPayments()

export const radioCommit = (reference: string): Promise<{ txid: string; rawTx: string }> =>
  runAndSave('radio payment', (engine) => engine.commitPrepared(String(reference ?? ''))).catch((cause: unknown) => {
    // Don't pass on the miners' own words: they sound like a refusal, and the user would pay again.
    if (codeOf(cause) !== 'outcome-unknown') throw cause
    throw new Failure('outcome-unknown', `${MAY_BE_OUT} You can safely send it again: you only pay once.`, { cause })
  })

export const radioDiscard = (reference: string): Promise<boolean> =>
  runAndSave('radio payment let go', async (engine) => {
    const kept = engine.keptPayments().find((payment) => payment.reference === reference)
    // Somebody who heard the payment may have handed it on before this wallet noticed.
    if (kept && (await engine.networkHas(kept.txid, 'now')))
      throw new Failure('refused', 'Somebody who heard it has handed it on: it is paid.')
    return engine.discardPrepared(String(reference ?? ''))
  })

export async function radioBroadcast(rawHex: string): Promise<string> {
  const engine = requireWallet()
  if (typeof rawHex !== 'string' || rawHex === '' || rawHex.length > RAW_HEX_MAX || !isHex(rawHex))
    throw new Failure('invalid', 'That is not a transaction.')
  return engine.broadcastRaw(rawHex)
}

export async function clicks(
  word: string,
  count: number,
  start = 1,
  payees: { address: string; sats: number }[] = [],
): Promise<ClickRun> {
  const tips = (Array.isArray(payees) ? payees : []).slice(0, PAYEES_MAX).map((payee: unknown) => ({
    address: String(pick(payee, 'address') ?? ''),
    sats: Number(pick(payee, 'sats')) || 0,
  }))
  const run = await requireWallet().clicks(String(word ?? ''), Number(count), Number(start), tips)
  saveSoon('clicks')
  return run
}
