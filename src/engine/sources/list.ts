// The wallets inside the app.
import { Failure } from '#common/errors.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { isApart, refusePocketName } from './apart.ts'

/** The wallet with that id; throws when there is none. */
export function findSource(wallet: MasterWallet, sourceId: string): WalletSource {
  const source = wallet.sources.find(({ id }) => id === sourceId)
  if (!source) throw new Failure('not-found', 'That wallet is not in Quenrix.')
  return source
}

export const nativeSources = (wallet: MasterWallet): WalletSource[] =>
  wallet.sources.filter(({ role }) => role === 'native')

export const importedSources = (wallet: MasterWallet): WalletSource[] =>
  wallet.sources.filter(({ role }) => role !== 'native')

export const watchedSourceIds = (wallet: MasterWallet): Set<string> =>
  new Set(wallet.sources.filter(({ kind }) => kind === 'watch').map(({ id }) => id))

export function renameSource(wallet: MasterWallet, sourceId: string, label: string): void {
  const source = wallet.sources.find(({ id }) => id === sourceId)
  if (!source || source.label === label) return
  refusePocketName(label)
  source.label = label
}

/** The wallets to back up; throws when none is chosen. */
export function backupSources(wallet: MasterWallet, which: 'all' | readonly string[]): WalletSource[] {
  const chosen = which === 'all' ? [...wallet.sources] : wallet.sources.filter(({ id }) => which.includes(id))
  if (chosen.length === 0) throw new Failure('not-found', 'No such wallet.')
  return chosen
}

/**
 * The note after a wallet's name in a written backup. It says what kind of wallet this is, so that the user can add it
 * back as the same kind.
 */
export function backupNote(source: WalletSource): string {
  const { kind, origin, role } = source
  // Warn people who restore these words as their main wallet: they would find next to nothing.
  if (isApart(source)) return ' (pays for posts only)'
  if (kind === 'wif') return ' (private keys)'
  if (origin === 'yours') return ' (a Yours wallet: add it back as a Yours wallet)'
  if (origin === 'twetch') return ' (a Twetch wallet: add it back as a Twetch wallet)'
  return role === 'native' ? ' (your Quenrix wallet)' : ''
}
