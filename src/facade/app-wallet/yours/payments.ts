// Money and pieces that a page sends through the Yours interface. Payments are built and signed before the user is
// asked, so that the question names the exact sum.
import { satoshisIn } from '#chain/payments/spendable.ts'
import { inscriptionScript, mapScript } from '#chain/scripts/inscriptions/write.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { type PaymailDestination, paymailDestination } from '#chains/paymail/destination.ts'
import { isPaymail } from '#common/addresses/paymail-address.ts'
import { type Bytes, fromBase64, fromHex, isHex, joinBytes, toHex } from '#common/bytes.ts'
import { Failure, invalid } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupWhole } from '#common/texts/numbers.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { INSCRIPTION_MAX_BYTES } from '#engine/limits.ts'
import { checkLabels } from '#engine/pieces/inscribe.ts'
import { cleanText, shortened } from '../clean-text.ts'
import { asRecord, type PageArgs } from '../page-args.ts'
import { extrasOf } from '../share/extras.ts'
import type { PaidBefore } from '../unheard-payments.ts'
import { needAddress } from './mnee.ts'
import { sendNoted, tellPaymails } from './paymails.ts'
import { type BuiltPayment, largestFirst, type YoursState } from './state.ts'

const PAYMENTS_MAX = 20
/**
 * All the satoshis there can be: 21 million coins of 100,000,000 each. One amount within this
 * limit is still an exact integer in JavaScript.
 */
const SATOSHIS_MAX = 2_100_000_000_000_000
const TYPE_MAX = 100

/**
 * One checked payment. Without an output, builtPayment takes the text in `shown` as the paymail to
 * look up, so for a paymail that text must stay the bare paymail.
 */
interface Wish {
  satoshis: number
  /** Who gets the money, as the question to the user names them. */
  shown: string
  /** Missing for a paymail, whose host says where to pay. */
  output?: ScriptOutput
}

/** Checks the payments that a page asks for. */
export function yoursOutputs(payments: unknown): Wish[] {
  if (!Array.isArray(payments) || payments.length === 0) throw invalid('Say what to send: a list of payments.')
  if (payments.length > PAYMENTS_MAX) throw invalid(`At most ${PAYMENTS_MAX} payments at once.`)
  return payments.map(readWish)
}

/**
 * Looks at paymail, address, script and data in this order, and the first that is filled in
 * decides. A payment with both an address and a script therefore pays the address, and the script
 * is not read.
 */
function readWish(payment: unknown): Wish {
  const satoshis = pick(payment, 'satoshis')
  // Zero passes here because a script or a data output may carry no money. The branches for a
  // paymail and a plain address ask for at least 1 themselves.
  if (typeof satoshis !== 'number' || !Number.isSafeInteger(satoshis) || satoshis < 0 || satoshis > SATOSHIS_MAX)
    throw invalid('Each payment needs a whole number of satoshis.')
  const { paymail, address, inscription, script, data } = asRecord(payment)
  // Puts the same amount into the wish and its output, so the sum in the question cannot differ
  // from what the output pays. Only an inscription passes an amount of its own.
  const paying = (lockingScript: string, shown: string, amount = satoshis): Wish => ({
    satoshis: amount,
    shown,
    output: { lockingScript, satoshis: amount },
  })

  if (paymail) {
    if (typeof paymail !== 'string' || !isPaymail(paymail))
      throw invalid(`"${shortened(cleanText(paymail, 200), 60)}" is not a paymail address.`)
    if (satoshis < 1) throw invalid('A payment to a paymail needs at least one satoshi.')
    return { satoshis, shown: paymail.trim() }
  }
  if (address) {
    const to = needAddress(address)
    // An inscription has to sit on at least one satoshi, so a request for 0 is raised to 1 instead
    // of being refused, while 500 stays 500.
    if (inscription) {
      const { bytes, type, map } = readFile(inscription)
      return paying(yoursInscription(to, bytes, type, map), `${to} (an inscription, ${type})`, Math.max(1, satoshis))
    }
    if (satoshis < 1) throw invalid('A payment to an address needs at least one satoshi.')
    return paying(toHex(p2pkhScript(to)), to)
  }
  if (script) {
    if (typeof script !== 'string' || !isHex(script)) throw invalid('A script is given as hex.')
    // Hex may come in capitals: "6AFF" goes out as "6aff".
    return paying(script.toLowerCase(), "a script of the page's own")
  }
  // An empty list of data does not count as data and ends in the refusal below.
  if (Array.isArray(data) && data.length > 0) {
    if (!data.every((item) => typeof item === 'string' && isHex(item))) throw invalid('Data is given as hex.')
    // Each item becomes an element of its own after OP_FALSE OP_RETURN: ["6869"] gives one element
    // with the two bytes of "hi".
    return paying(toHex(writeScript(OP.FALSE, OP.RETURN, ...data.map((item) => fromHex(item)))), 'data on the chain')
  }
  throw invalid('Each payment needs an address, a script or data.')
}

/** Reads a file that a page wants inscribed. */
function readFile(file: unknown): { bytes: Bytes; type: string; map: Record<string, string> } {
  const { base64Data, mimeType } = asRecord(file)
  const type = typeof mimeType === 'string' ? mimeType.trim() : ''
  // Pages may send a whole data URL. Everything up to the first comma is cut off, so
  // "data:text/plain;base64,aGk=" leaves "aGk=". A value that is not text becomes empty and is
  // refused below.
  const base64 = typeof base64Data === 'string' ? base64Data.replace(/^data:[^,]*,/, '') : ''
  // Labels whose value is not text are left out without an error: { app: 'shop', n: 1 } keeps only
  // app.
  const map = Object.entries(asRecord(pick(file, 'map'))).filter(
    (entry): entry is [string, string] => typeof entry[1] === 'string',
  )
  // The question to the user names the type. A long type would push the rest of the question out of sight.
  if (!base64 || type.length > TYPE_MAX || !/^[\w.+-]+\/[\w.+-]+(;[ \w=."-]*)?$/.test(type))
    throw invalid('An inscription needs its data and its type.')
  try {
    return { bytes: fromBase64(base64), type, map: Object.fromEntries(map) }
  } catch {
    throw invalid('An inscription needs its data and its type.')
  }
}

const LABEL_MAX = 127

/** Returns the script of an inscription: the file, the lock of the address, and the labels at the end. */
export function yoursInscription(
  address: string,
  bytes: Uint8Array,
  type: string,
  map: Record<string, string>,
): string {
  // Keys that are empty or longer than LABEL_MAX are dropped silently. If none is left, the script
  // ends after the inscription, with no empty label part.
  const labels = Object.entries(map).filter(([key]) => key.length >= 1 && key.length <= LABEL_MAX)
  const piece = inscriptionScript(address, type, bytes)
  return toHex(labels.length > 0 ? joinBytes(piece, mapScript(Object.fromEntries(labels))) : piece)
}

const inBsv = (satoshis: number): string => `${formatBsv(satoshis)} BSV`

/**
 * The building is handed over as a function, because payWhenAllowed must first look for an earlier
 * payment and may never need a new one.
 */
export async function sendBsv(yours: YoursState, _: PageArgs, site: string, payments: unknown) {
  const { txid, rawTx } = await payWhenAllowed(yours, site, payments, () => builtPayment(yours, site, payments))
  return { txid, rawtx: rawTx }
}

/**
 * Turns the page's list into one transaction and the question about it. Paymail hosts are asked
 * before the transaction is built, since their outputs have to be part of it. If a host fails,
 * nothing has been prepared yet.
 */
async function builtPayment(yours: YoursState, site: string, payments: unknown): Promise<BuiltPayment> {
  const wishes = yoursOutputs(payments)
  const paymails: PaymailDestination[] = []
  const outputs: ScriptOutput[] = []
  for (const { output, shown, satoshis } of wishes) {
    if (output) outputs.push(output)
    else {
      // One paymail may be paid through several outputs, so outputs and wishes need not match one
      // to one. The destination is kept as well, because its host has to hear of the payment
      // later.
      const destination = await paymailDestination(shown, satoshis)
      paymails.push(destination)
      outputs.push(...destination.outputs)
    }
  }
  // Made from the wishes rather than the outputs, so a paymail appears once and by its name. The
  // sorting has to come before the text is shortened to 300 characters, or a large payment at the
  // end could be cut off.
  const list = largestFirst(wishes, ({ satoshis }) => satoshis)
    .map(({ satoshis, shown }) => `${inBsv(satoshis)} to ${shown}`)
    .join('; ')
  // Worked out from the complete outputs, so this has to wait until the paymails are resolved.
  const extras = await extrasOf(yours.wallet, { originator: site, outputs })
  const { reference, txid, fee } = await signedPayment(yours, [...outputs, ...extras.outputs])
  // The title and the reason name this total without the fee, while the question's `amount`
  // includes it. With outputs of 5,000 and 0, no extras and a fee of 20, the user reads 0.00005
  // BSV and the permission is checked for 5,020 satoshis.
  const total = satoshisIn(outputs) + extras.share
  return {
    reference,
    txid,
    paymails,
    question: {
      payees: extras.payees,
      amount: total + fee,
      title: `Send ${inBsv(total)}?`,
      reason: `${site} wants to send ${inBsv(total)} (fee ${groupWhole(fee)} satoshis): ${shortened(list, 300)}.${extras.text}`,
    },
  }
}

/**
 * Takes money only from the wallets that apps may spend from. The prepared payment stays with the
 * wallet under its reference until it is committed or discarded.
 */
const signedPayment = ({ wallet }: YoursState, outputs: readonly ScriptOutput[]) =>
  wallet.sendToScripts(outputs, { sign: false, fromSourceIds: wallet.appSpendingSourceIds() })

/**
 * Asks the user about the sum, then sends the payment. If an earlier payment for the same request went out, returns
 * that one instead. Drops a payment that was built but not sent.
 */
async function payWhenAllowed(
  yours: YoursState,
  site: string,
  asked: unknown,
  build: () => Promise<BuiltPayment>,
): Promise<{ txid: string; rawTx: string }> {
  const { wallet, permissions, parts, unheard } = yours
  // Calls the method through `yours` each time, so the test keeps its `this` and gives the state
  // at that moment, not the state when the payment began.
  const isThere = () => yours.isThere()
  // Uses the page's raw value, so only a repeat with the same content is taken for the same
  // request.
  const wish = unheard.nameOf([site, asked])
  // The steps after a payment, new or found again: tell the paymail hosts that have not heard,
  // then report the change. A repeated request thus gives those hosts another chance to hear of
  // it.
  const answer = async (sent: PaidBefore) => {
    tellPaymails(yours, sent)
    parts.onChange()
    return sent
  }
  // The first look comes before anything is built, so a payment that is known to have gone out is
  // answered without a question.
  const paid = await unheard.paidBefore(wish, isThere)
  if (paid) return unheard.answer({ txid: paid.txid, isThere }, () => answer(paid))
  const payment = await build()
  const { reference, txid, question } = payment
  try {
    await permissions.require({ originator: site, action: 'spending', ...question })
    // The second look is needed because the user may take a while to answer, and an earlier
    // payment may turn up in the meantime. If it does, that one is returned and the new one is
    // dropped.
    const before = await unheard.sendAgain({ wish, isThere })
    if (before) return await unheard.answer({ txid: before.txid, isThere }, () => answer(before))
    unheard.requireNew(txid)
    return await unheard.sendAndAnswer({ wish, txid, isThere }, () => sendNoted(yours, site, payment, wish), answer)
  } finally {
    // Runs however the attempt ends: a no, an error, an earlier payment found, or success. Without
    // it, a declined payment would stay prepared in the wallet.
    wallet.discardPrepared(reference)
  }
}

/**
 * Asks with `confirm` as a guarded action, so a spending allowance does not cover it. The piece
 * must belong to a wallet that apps may spend from, and this is checked before the user is asked.
 */
export async function transferOrdinal(yours: YoursState, args: PageArgs, site: string): Promise<string> {
  const { wallet, permissions, parts } = yours
  const to = needAddress(args.address)
  // Pages may write the outpoint as txid.0 or txid_0, in capitals or not. All become the
  // lower-case form with an underscore that the comparison below and the wallet use.
  const outpoint = String(args.outpoint ?? '')
    .replace('.', '_')
    .toLowerCase()
  if (!/^[0-9a-f]{64}_\d+$/.test(outpoint)) throw invalid('Say which piece: its outpoint.')
  const piece = yours.among(wallet.state().ordinals).find((one) => `${one.txid}_${one.vout}` === outpoint)
  if (!piece) throw new Failure('refused', 'That piece is not in a wallet this page may use.')
  const name = cleanText(piece.name, 200)
  const what = name ? `"${shortened(name, 60)}"` : 'one of your pieces'
  await permissions.confirm({
    originator: site,
    action: 'guarded',
    title: 'Send this piece?',
    reason: `${site} wants to send ${what} (${outpoint.slice(0, 12)}…) to ${to}. It leaves your wallet for good.`,
    detail:
      'It goes to that address and cannot be called back. Allow it only if you are using that site right now and asked it to send this.',
  })
  const { txid } = await wallet.sendAsset(outpoint, to)
  parts.onChange()
  return txid
}

/**
 * Accepts one inscription, bare or in a list of one. It then takes the same path as sendBsv, so a
 * repeated request is not paid twice.
 */
export async function inscribe(yours: YoursState, _: PageArgs, site: string, given: unknown) {
  const list: unknown[] = Array.isArray(given) ? given : [given]
  if (list.length !== 1) throw invalid('One inscription at a time.')
  const to = needAddress(pick(list[0], 'address'))
  const { bytes, type, map } = readFile(list[0])
  checkLabels({ map })
  if (bytes.length > INSCRIPTION_MAX_BYTES) throw invalid('One inscription holds up to 99 MB.')
  const what = `${groupWhole(bytes.length)} bytes of ${type}`
  const output = { lockingScript: yoursInscription(to, bytes, type, map), satoshis: 1 }
  // Passes on the page's own value, since the request is named from that and not from the finished
  // script.
  const { txid } = await payWhenAllowed(yours, site, given, () => builtInscription(yours, site, output, what, to))
  return { txid, rawtx: '' }
}

async function builtInscription(
  yours: YoursState,
  site: string,
  output: ScriptOutput,
  what: string,
  to: string,
): Promise<BuiltPayment> {
  const { reference, txid, fee } = await signedPayment(yours, [output])
  // The output holds 1 satoshi, so with a fee of 30 the user is asked about 31 satoshis. The list
  // of paymails is empty, which leaves sendNoted no hosts to note.
  const amount = output.satoshis + fee
  const reason = `${site} wants to inscribe ${what} for ${to}, paid by you: ${groupWhole(amount)} satoshis.`
  return { reference, txid, paymails: [], question: { amount, title: 'Inscribe this?', reason } }
}
