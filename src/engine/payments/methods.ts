/*
 * Gathers the payment functions into one class, so that they can be called on the wallet instead
 * of being handed it. `sendMany`, for example, is written with the wallet as its first parameter,
 * but `sendInBatches` calls `wallet.sendMany(raws, index)` without it. The functions also reach
 * one another this way, which makes a field name here part of what the other modules rely on. As
 * fields, they belong to each instance and not to the prototype, so `super.send` would find
 * nothing in a subclass.
 */
import { keptPayments } from '../holdings/kept.ts'
import { method } from '../methods.ts'
import { boostTransaction, stuckTransactions } from './boost.ts'
import { chooseCoins, feeCoinsFor, notApart, othersCouldPay } from './choose-coins.ts'
import { feePerKb, syncFeePolicy } from './fee-rate.ts'
import { broadcastTx } from './following/broadcast.ts'
import { forgetPayment } from './following/forget.ts'
import { networkHas } from './following/network-has.ts'
import { noteSpent, touch } from './following/note-spent.ts'
import { learnToken } from './following/own-tokens.ts'
import { checkOurPays, payCheckSoon } from './following/pay-checks.ts'
import { readAgain } from './following/read-again.ts'
import { goneAmong } from './following/still-there.ts'
import { carryPendingChange, settleWaiting } from './following/waiting.ts'
import { splitForClicks } from './many/click-coins.ts'
import { clicks } from './many/clicks.ts'
import { payMany } from './many/pay-many.ts'
import { sendMany } from './many/send-many.ts'
import { outputScripts } from './output-scripts.ts'
import {
  commitPrepared,
  discardPrepared,
  letOthersPay,
  preparedChange,
  prepareToScripts,
  radioPayment,
  requireNew,
  sendToScripts,
} from './prepared/kept-back.ts'
import { notTwice } from './prepared/not-twice.ts'
import { ownedInputs } from './prepared/owned-inputs.ts'
import { changeAddressFor, hubSourceId, receiveAddress, receiveAddressInner } from './receive.ts'
import { beginLocking } from './sending/behind-lock.ts'
import { changePlan, noteSent, registerChange } from './sending/change.ts'
import { restoreCutShort, strikeSaved } from './sending/journal.ts'
import { send, sendNow, step } from './sending/send.ts'
import { sendOpen } from './sending/unsure.ts'
import { freshCoinOutputs, keptInputs, leaveOutSpent, spentAtLately, spentLatelyOutpoints } from './spent.ts'
import { paymentsThrough } from './with-coins.ts'

/** Money that comes in and goes out. */
export class PaymentMethods {
  beginLocking = method(beginLocking)
  boostTransaction = method(boostTransaction)
  broadcastTx = method(broadcastTx)
  carryPendingChange = method(carryPendingChange)
  changeAddressFor = method(changeAddressFor)
  changePlan = method(changePlan)
  checkOurPays = method(checkOurPays)
  chooseCoins = method(chooseCoins)
  clicks = method(clicks)
  commitPrepared = method(commitPrepared)
  discardPrepared = method(discardPrepared)
  feeCoinsFor = method(feeCoinsFor)
  feePerKb = method(feePerKb)
  forgetPayment = method(forgetPayment)
  freshCoinOutputs = method(freshCoinOutputs)
  goneAmong = method(goneAmong)
  hubSourceId = method(hubSourceId)
  keptInputs = method(keptInputs)
  keptPayments = method(keptPayments)
  learnToken = method(learnToken)
  leaveOutSpent = method(leaveOutSpent)
  letOthersPay = method(letOthersPay)
  notApart = method(notApart)
  networkHas = method(networkHas)
  noteSent = method(noteSent)
  noteSpent = method(noteSpent)
  notTwice = method(notTwice)
  /**
   * Returns the error instead of throwing it, so the caller has to write `throw
   * wallet.othersCouldPay(...)`, as `choiceFor` does.
   */
  othersCouldPay = method(othersCouldPay)
  outputScripts = method(outputScripts)
  ownedInputs = method(ownedInputs)
  payCheckSoon = method(payCheckSoon)
  /**
   * A lone payment goes through `sendToScripts`, where `noChange`, `arcFirst`, `batchArc` and
   * `concurrency` have no effect. With several, `concurrency` is held between 1 and 8, so 20
   * becomes 8 and 0 becomes 1.
   */
  payMany = method(payMany)
  paymentsThrough = method(paymentsThrough)
  preparedChange = method(preparedChange)
  prepareToScripts = method(prepareToScripts)
  radioPayment = method(radioPayment)
  readAgain = method(readAgain)
  receiveAddress = method(receiveAddress)
  receiveAddressInner = method(receiveAddressInner)
  requireNew = method(requireNew)
  /**
   * The last argument is the place of the first output to take in. After a split into three coins
   * `splitCoins` passes 3, which leaves outputs 0 to 2 out, or 0 if the new coins should be listed
   * too.
   */
  registerChange = method(registerChange)
  restoreCutShort = method(restoreCutShort)
  send = method(send)
  /**
   * The second argument decides which service comes first. `sendInBatches` passes the number of
   * the batch: with `door` at 1, batch 0 gives 1, which is odd, and starts at the relay, while
   * batch 1 gives 2 and starts at ARC. Two batches under way together thus start at different
   * services.
   */
  sendMany = method(sendMany)
  sendNow = method(sendNow)
  sendOpen = method(sendOpen)
  sendToScripts = method(sendToScripts)
  settleWaiting = method(settleWaiting)
  spentAtLately = method(spentAtLately)
  spentLatelyOutpoints = method(spentLatelyOutpoints)
  splitForClicks = method(splitForClicks)
  step = method(step)
  strikeSaved = method(strikeSaved)
  stuckTransactions = method(stuckTransactions)
  syncFeePolicy = method(syncFeePolicy)
  touch = method(touch)
}
