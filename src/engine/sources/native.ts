// The app's own kind of wallet: a recovery phrase whose identity key lies at the app's path.
import { generateMnemonic, isValidMnemonic, normaliseMnemonic } from '#chain/keys/bip39.ts'
import { IDENTITY_PATH } from '#chain/keys/key-paths.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { newId } from '#common/random.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { POCKET_LABEL } from './apart.ts'
import { enter } from './enter.ts'
import { NATIVE_TEMPLATE } from './identity-keys.ts'
import { loadMaterial } from './keys.ts'
import { findSource } from './list.ts'

/** The phrase in lower case, with single spaces between its words; throws if it is not valid. */
export function checkedPhrase(text: string): string {
  if (!isValidMnemonic(text)) throw new Failure('invalid', 'That is not a valid recovery phrase.')
  return normaliseMnemonic(text)
}

/**
 * Adds a wallet of the app's own kind, with the given phrase or a new one. If no wallet was chosen as the one the user
 * is on, the new one becomes that wallet.
 */
export async function createNativeWallet(
  wallet: MasterWallet,
  label = 'Quenrix',
  phrase?: string,
): Promise<{ source: WalletSource; recoveryPhrase: string }> {
  const recoveryPhrase = phrase === undefined ? generateMnemonic() : checkedPhrase(phrase)
  const source = enter(wallet, nativeSource(label, recoveryPhrase))
  if (!wallet.settings.identitySourceId)
    wallet.contents.settings = { ...wallet.settings, identitySourceId: source.id, appSpendingSourceIds: [source.id] }
  return { source, recoveryPhrase }
}

/** Adds the posting pocket, under a phrase of its own. */
export const createPocket = (wallet: MasterWallet): WalletSource =>
  enter(wallet, { ...nativeSource(POCKET_LABEL, generateMnemonic()), keepApart: true })

const nativeSource = (label: string, phrase: string): WalletSource => ({
  id: newId(),
  kind: 'mnemonic',
  role: 'native',
  origin: 'quenrix',
  label,
  secret: phrase,
  createdAt: now(),
  activeTemplates: [NATIVE_TEMPLATE],
  keys: [],
})

/** Turns the wallet of an imported phrase into one of the app's own kind. */
export function markAsQuenrix(wallet: MasterWallet, sourceId: string): void {
  const source = findSource(wallet, sourceId)
  const { kind, identityPath = IDENTITY_PATH, identityWif, label, activeTemplates } = source
  if (kind !== 'mnemonic') throw new Failure('invalid', 'Only a wallet with a recovery phrase can be a Quenrix wallet.')
  if (identityWif || identityPath !== IDENTITY_PATH)
    throw new Failure('invalid', `"${label}" keeps its identity on another path, so it is not a Quenrix wallet.`)
  delete source.identityPath
  source.role = 'native'
  source.origin = 'quenrix'
  source.activeTemplates = [...new Set([NATIVE_TEMPLATE, ...activeTemplates])]
  loadMaterial(wallet, source)
  wallet.invalidateKeys()
  wallet.ensureIdentityKeys()
}
