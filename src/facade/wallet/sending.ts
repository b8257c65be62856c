/*
 * Runs a payment while a one-second timer tells the screens its step and a listener passes their
 * stop requests to the engine. The caller gets the payment's own result or error. The timer and
 * the listener end with the payment, even if it fails.
 */
import { every, now } from '#common/clock.ts'
import { announce, listen } from '#common/events.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { reportFailure } from '../reporting.ts'

const SLOW_MS = 30_000
const SLOW = 'wallet:send slow'

/**
 * Makes a payment. Tells the screens every second how far the payment is, and reports one that takes over 30 seconds.
 */
export async function tellSending<Result>(engine: MasterWallet, pay: () => Promise<Result>): Promise<Result> {
  const began = now()
  const seconds = () => Math.round((now() - began) / 1000)
  let slow = false
  const stop = every(1_000, () => {
    const step = engine.sendStep ?? 'getting ready'
    announce('quenrix:sending', { step, seconds: seconds(), canStop: engine.stopSend !== null })
    // `slow` keeps this to one report per payment, and leads to a second one if the payment
    // succeeds.
    if (slow || now() - began < SLOW_MS) return
    slow = true
    reportFailure(SLOW, `still sending after 30 s, at: ${step}`)
  })
  // `stopSend` is read when the request comes; while it is null, the request does nothing.
  const stopHearing = listen('quenrix:stop-sending', () => engine.stopSend?.())
  try {
    const result = await pay()
    if (slow) reportFailure(SLOW, `sent after ${seconds()} s`)
    return result
  } finally {
    stop()
    stopHearing()
    // Comes after the timer has stopped, so no later step can replace the null.
    announce('quenrix:sending', null)
  }
}
