// window.quenrix: the one door through which screens and apps reach the wallet. At start only the names stand; the module
// behind a group loads at the first call.
import { listen } from '#common/events.ts'
import type { Quenrix } from '#common/types/facade.ts'
import { lazily } from './lazily.ts'
import { reported } from './reporting.ts'

const vault = lazily(
  ['status', 'create', 'unlock', 'lock', 'restoreBackup', 'reset', 'exportFile', 'importFile'],
  () => import('./vault/operations.ts'),
)

const wallet = {
  ...lazily(['state', 'readingNow'], () => import('./wallet/reading.ts')),
  ...lazily(['receiveAddress'], () => import('./wallet/paying.ts')),
  ...lazily(['identityAddress', 'signRecord'], () => import('./wallet/identity.ts')),
}

/** Puts the facade on the page, once, before the first screen. */
export function installMobileFacade(): void {
  const facade: Partial<Quenrix> = {
    platform: 'mobile',
    vault: reported('vault', vault),
    wallet: reported('wallet', wallet) as Quenrix['wallet'],
    onChanged: (listener) => listen('quenrix:wallet-changed', listener),
    onReading: (listener) => listen('quenrix:reading', listener),
    onSending: (listener) => listen('quenrix:sending', listener),
  }
  window.quenrix = facade as Quenrix
}
