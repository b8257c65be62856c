// Brings Twetch's own count for an account back in step with the chain.

import { postTwetch } from '#chain/twetch/requests.ts'
import { requestTwetch } from '#chain/twetch/signed-request.ts'
import { pause } from '#common/clock.ts'
import type { TwetchStanding, TwetchSync } from '#common/types/facade-twetch.ts'
import { TWETCH_RESYNC_WAIT_MS, TWETCH_TELL_GAP_MS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { missedPayments } from './missed-payments.ts'
import type { TwetchAccount } from './standing.ts'

const TOLD_BETWEEN_LOOKS = 20
const BROADCAST_LIMIT_S = 15

/**
 * If Twetch's count is off or unknown, asks Twetch to read the chain again. If that does not help, tells Twetch of the
 * account's payments one by one.
 */
export async function syncTwetch(
  wallet: MasterWallet,
  sourceId: string,
  onStep: (text: string) => void = () => {},
): Promise<TwetchSync> {
  const step = (text: string) => {
    try {
      onStep(text)
    } catch {
      // A screen that cannot show the step must not stop the work.
    }
  }
  const account = wallet.twetchSyncAccount(sourceId)
  const { userId } = account
  const send = wallet.twetchFetch

  step('Asking Twetch what it counts')
  const before = await wallet.twetchStanding(sourceId)
  const sync: TwetchSync = { before, after: before, asked: false, askedStatus: 0, looked: 0, told: 0, toldOk: 0 }
  const lookAgain = async (): Promise<TwetchStanding> => {
    sync.after = await wallet.twetchStanding(sourceId)
    return sync.after
  }
  if (before.inStep) return sync

  step('Asking Twetch to read the chain again')
  const asked = await requestTwetch(account, 'GET', `/v1/wallet/${userId}/onchain`, '', '?sync=1', send).catch(
    () => null,
  )
  if (asked) {
    sync.asked = true
    sync.askedStatus = asked.status
  }
  await pause(TWETCH_RESYNC_WAIT_MS)
  if ((await lookAgain()).inStep) return sync

  step('Finding the payments Twetch missed')
  const { looked, missed } = await missedPayments(wallet, sourceId, account)
  sync.looked = looked
  for (const [i, txid] of missed.entries()) {
    step(`Telling Twetch of a payment it missed, ${i + 1} of ${missed.length}`)
    sync.told++
    if (await tell(wallet, account, txid)) sync.toldOk++
    await pause(TWETCH_TELL_GAP_MS)
    if (sync.told % TOLD_BETWEEN_LOOKS === 0 && (await lookAgain()).inStep) return sync
  }
  await pause(TWETCH_RESYNC_WAIT_MS)
  await lookAgain()
  return sync
}

/** Tells Twetch the txid of one payment or, if that fails, the whole transaction. Returns whether Twetch took it. */
async function tell({ woc, twetchFetch }: MasterWallet, account: TwetchAccount, txid: string): Promise<boolean> {
  try {
    const path = `/v1/wallet/${account.userId}/reconcile`
    const named = await requestTwetch(account, 'POST', path, JSON.stringify({ txid }), '', twetchFetch).catch(
      () => null,
    )
    if (named?.ok) return true
    const txHex = await woc.rawTx(txid)
    return (await postTwetch('/v1/wallet/broadcast', { txHex }, BROADCAST_LIMIT_S, twetchFetch)).ok
  } catch {
    return false
  }
}
