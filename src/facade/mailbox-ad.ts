// Makes sure that others find the wallet's message box. Checks this two minutes after the unlock, at most once a day.
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { appWallet } from './app-wallet/opened.ts'
import { reportFailure } from './reporting.ts'
import { saveNow, saveQuietly } from './saving.ts'
import { stillOpen } from './session.ts'

const AFTER_MS = 120_000
/** After these answers, there is nothing to report. */
const FINE: readonly string[] = ['listed', 'handed-in', 'made']

/** Returns a function that cancels the check. */
export const advertiseMailboxSoon = (engine: MasterWallet): (() => void) =>
  later(AFTER_MS, () => void advertise(engine))

async function advertise(engine: MasterWallet): Promise<void> {
  try {
    const payer = appWallet()?.ownPeerWallet()
    if (!payer || !stillOpen(engine)) return
    const answer = await engine.advertiseMailboxDaily(hosts.mail, payer, saveNow)
    if (!answer || !stillOpen(engine)) return
    await saveQuietly('mailbox advertisement')
    if (FINE.includes(answer.state)) return
    reportFailure('mail: advertisement', 'reason' in answer ? `${answer.state}: ${answer.reason}` : answer.state)
  } catch (error) {
    if (stillOpen(engine)) reportFailure('mail: advertisement failed', messageOf(error))
  }
}
