// Pays an address.
import { assertMainnetAddress } from '#chain/payments/address-check.ts'
import { buildTransaction, summarise } from '#chain/payments/build.ts'
import type { CoinSelection } from '#chain/payments/select-coins.ts'
import { satoshisIn } from '#chain/payments/spendable.ts'
import type { Asked } from '#chain/wallet.ts'
import { now, within } from '#common/clock.ts'
import { codeOf, Failure, isUnpaid } from '#common/errors.ts'
import { sendWish } from '#common/paying/send-wish.ts'
import { groupWhole } from '#common/texts/numbers.ts'
import type { SendRequest, SendResult } from '#common/types/payments.ts'
import { saveLists } from '../../holdings/lists.ts'
import { letGo } from '../../holdings/spend.ts'
import { RECHECK_COINS, RECHECK_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { SignedSend } from '../../records.ts'
import { keyAt } from '../coin-keys.ts'
import { outlinesFirst } from '../outlines-first.ts'
import { checkOutputs } from '../prepared/sign.ts'
import { askedNow, withCoins } from '../with-coins.ts'
import { payOrTell } from './behind-lock.ts'
import { choiceFor, type SendOrder } from './choice.ts'
import { afterContest, PayWithOneOf } from './contested.ts'
import { writeDown } from './journal.ts'
import { mayBeOut, notMadeElsewhere, sendAgain, sendOnce, unsureBefore, wasOut } from './unsure.ts'
import { book } from './went-out.ts'

/** Says what the running send is doing. */
export function step(wallet: MasterWallet, words: string): void {
  wallet.sendStep = words
}

/** Pays an address. If coins turn out to be spent elsewhere, tries once more with others. */
export async function send(wallet: MasterWallet, request: SendRequest): Promise<SendResult> {
  wallet.sendStarted = now()
  wallet.step('choosing the coins')
  const asked = askedNow(wallet, request.fromSourceIds)
  const { satoshis = 0, extraOutputs = [] } = request
  const sent = satoshis + satoshisIn(extraOutputs)
  try {
    return await payOrTell(wallet, sendWish(request), sent, () => sendWithCoins(wallet, request, asked))
  } finally {
    wallet.sendStep = null
  }
}

const sendWithCoins = (wallet: MasterWallet, request: SendRequest, asked: Asked): Promise<SendResult> =>
  wallet.sendNow(request, asked).catch((error) => {
    if (codeOf(error) !== 'coins-gone') throw error
    wallet.step('choosing other coins')
    if (!(error instanceof PayWithOneOf)) return wallet.sendNow(request, asked, {})
    return wallet.sendNow(request, asked, { oneOf: error.coins }).catch((failure) => {
      if (!isUnpaid(failure)) throw failure
      // The second payment never went out, so the first may still be mined. If the user asks again, send the first
      // again.
      const first = { ...error.first, request: JSON.stringify(sendWish(request)), at: now() }
      // Write the first payment down: the app may end before it is in the wallet file.
      writeDown(wallet, [first])()
      throw mayBeOut(wallet, first, failure)
    })
  })

/**
 * One attempt at a send. `second` is set if an earlier attempt has failed. If the earlier payment may still be mined,
 * the new one has to spend one of the coins in `oneOf`.
 */
export async function sendNow(
  wallet: MasterWallet,
  request: SendRequest,
  asked: Asked,
  second?: Pick<SendOrder, 'oneOf'>,
): Promise<SendResult> {
  const order = { ...checkedOrder(wallet, request), asked, ...second }
  // "Everything" includes the coins that were made for clicks: somebody who sends it all has stopped clicking.
  if (order.sweep) wallet.clickHeldUntil = 0
  const before = unsureBefore(wallet, sendWish(request))
  if (before) {
    const isFromBefore = await wasOut(wallet, before)
    const result = await sendAgain(wallet, before, () => broadcastAndBook(wallet, order, before, false))
    return isFromBefore ? { ...result, before: before.at } : result
  }

  let checked = false
  let gone = 0
  const choose = (): CoinSelection => {
    try {
      return choiceFor(wallet, order)
    } catch (error) {
      if (gone === 0) throw error
      throw new Failure(
        'short-of-coins',
        `${groupWhole(gone)} of the coins this wallet had listed were already spent (merged, or spent somewhere else), ` +
          'so nothing was sent. It is reading the chain again now; try again in a minute.',
        { cause: error },
      )
    }
  }
  const pay = async (selection: CoinSelection): Promise<SendResult | null> => {
    if (!checked && (order.sweep || selection.chosen.length > RECHECK_COINS)) {
      checked = true
      gone = await dropGone(wallet, selection)
      if (gone > 0) return null
    }
    const payment = await unlessStopped(wallet, signPayment(wallet, order, selection))
    const noted = { ...payment, request: JSON.stringify(sendWish(request)), at: now() }
    await notMadeElsewhere(wallet, noted)
    return sendOnce(wallet, noted, () => broadcastAndBook(wallet, order, payment, !second))
  }
  for (;;) {
    const result = await withCoins(wallet, choose, pay, order.sweep)
    if (result) return result
  }
}

function checkedOrder(wallet: MasterWallet, request: SendRequest): Omit<SendOrder, 'asked'> {
  const { to, satoshis = 0, sweep = false } = request
  if (wallet.sources.length === 0) throw new Failure('not-found', 'Import a recovery phrase or private key first.')
  if (!sweep && !(Number.isFinite(satoshis) && satoshis > 0))
    throw new Failure('invalid', 'Enter an amount greater than zero.')
  if (!sweep && !Number.isSafeInteger(satoshis))
    throw new Failure('invalid', 'Amounts must be a whole number of satoshis.')
  assertMainnetAddress(to)
  const { extraOutputs = [], toLockingScriptHex = '' } = request
  for (const output of extraOutputs) if ('to' in output) assertMainnetAddress(output.to)
  const scripts = extraOutputs.map((output) => ({
    lockingScript: 'lockingScriptHex' in output ? output.lockingScriptHex : '',
    satoshis: output.satoshis,
  }))
  checkOutputs([{ lockingScript: toLockingScriptHex, satoshis: 0 }, ...scripts])
  return {
    ...request,
    to: to.trim(),
    satoshis: sweep ? 0 : satoshis,
    sweep,
    fromSourceIds: request.fromSourceIds ?? [],
    extraOutputs,
    feePerKb: Math.max(request.feePerKb || 0, wallet.feePerKb()),
  }
}

/**
 * Looks at the addresses of the chosen coins, and removes from the lists what is gone: a single missing coin would make
 * the whole payment fail. Returns how many were gone.
 */
async function dropGone(wallet: MasterWallet, { chosen }: CoinSelection): Promise<number> {
  wallet.step(`checking the ${chosen.length} coins it would use are still there`)
  // Don't wait long for a silent explorer: the miners will check the coins, too.
  const gone = await within(RECHECK_MS, wallet.goneAmong(chosen), new Set<string>())
  if (gone.size === 0) return 0
  letGo(wallet, gone)
  wallet.changed()
  wallet.readAgain()
  wallet.step('choosing other coins')
  return gone.size
}

async function signPayment(wallet: MasterWallet, order: SendOrder, selection: CoinSelection): Promise<SignedSend> {
  const { to, satoshis, toLockingScriptHex, extraOutputs, sweep, feePerKb } = order
  wallet.step('finding the address the change goes back to')
  const change = sweep ? null : await wallet.changeAddressFor(selection.chosen, order.changeSourceId, order.asked.front)
  const extra = satoshisIn(extraOutputs)
  const plan = wallet.changePlan(sweep ? 0 : selection.total - satoshis - extra - selection.estimatedFee)
  const tx = await buildTransaction({
    selection,
    woc: outlinesFirst(wallet),
    to,
    satoshis,
    toLockingScriptHex,
    extraOutputs,
    ...(change && { changeAddress: change.address }),
    changePieces: plan.pieces,
    changePieceSatoshis: plan.pieceSatoshis,
    sweep,
    feePerKb,
    keyFor: (coin) => keyAt(wallet, coin, `No key material loaded for source ${coin.sourceId}.`),
    onStep: (words) => wallet.step(words),
  })
  return { tx, selection, change }
}

/** Returns what the work returns, but throws as soon as the user stops the send. */
async function unlessStopped<Result>(wallet: MasterWallet, work: Promise<Result>): Promise<Result> {
  let stop = () => {}
  const stopped = new Promise<never>((_, reject) => {
    stop = () => reject(new Failure('declined', 'Stopped. Nothing was sent.'))
  })
  wallet.signing.add(stop)
  try {
    return await Promise.race([work, stopped])
  } finally {
    wallet.signing.delete(stop)
  }
}

/**
 * Sends a signed payment, and books it before the user hears that it went out. `isFirst` is set for the first try of a
 * request.
 */
async function broadcastAndBook(
  wallet: MasterWallet,
  order: SendOrder,
  payment: SignedSend,
  isFirst: boolean,
): Promise<SendResult> {
  const { tx, selection, change } = payment
  order.onSigned?.({ txid: tx.id('hex'), rawTx: tx.toHex() })
  wallet.step('handing it to the miners')
  await wallet.broadcastTx(tx).catch(async (error) => {
    throw await afterContest(wallet, payment, { payers: order.asked.payers, isFirst }, error)
  })
  const back = book(wallet, payment, order.to)
  saveLists(wallet)
  const changeOutputs = tx.outputs.length - 1 - order.extraOutputs.length

  const sources = [...new Set(selection.chosen.map(({ sourceId }) => sourceId))]
  const sent = tx.outputs[0]?.satoshis ?? 0
  return {
    ...summarise(tx, selection, sent, sources),
    change: back,
    changeOutputs: back > 0 ? changeOutputs : 0,
    changeSourceId: change?.sourceId ?? sources[0] ?? '',
  }
}
