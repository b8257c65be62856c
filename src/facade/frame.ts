// window.quenrix: the one door through which screens and apps reach the wallet. At start only the names stand; the module
// behind a group loads at the first call.
import { askCover } from '#chains/cover/ask.ts'
import { wrapWithCover } from '#chains/cover/cover.ts'
import { listen } from '#common/events.ts'
import { lazily } from './lazily.ts'
import { onProgress } from './progress.ts'
import { reported } from './reporting.ts'
import { serviceGroups } from './services/members.ts'
import { walletMembers } from './wallet/members.ts'

const vault = lazily(
  ['status', 'create', 'unlock', 'phraseWritten', 'lock', 'restoreBackup', 'reset', 'exportFile', 'importFile'],
  () => import('./vault/operations.ts'),
)

/** Puts the facade on the page, once, before the first screen. */
export function installMobileFacade(): void {
  const wallet = walletMembers()
  // Inside the reports: a shortfall that the user covers is no failure.
  wrapWithCover(wallet, askCover(window))
  window.quenrix = {
    platform: 'mobile',
    vault: reported('vault', vault),
    wallet: reported('wallet', wallet),
    ...serviceGroups(),
    ...lazily(['diagnostics'], () => import('./diagnostics.ts')),
    onProgress,
    onChanged: (listener) => listen('quenrix:wallet-changed', listener),
    onReading: (listener) => listen('quenrix:reading', listener),
    onSending: (listener) => listen('quenrix:sending', listener),
  }
}
