// The app's own kind of wallet: a recovery phrase whose identity key lies at the app's path.
import { generateMnemonic, isValidMnemonic, normaliseMnemonic } from '#chain/keys/bip39.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { newId } from '#common/random.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { NATIVE_TEMPLATE } from './identity-keys.ts'
import { loadMaterial } from './keys.ts'

/** The phrase with one space between its words; throws when it is none. */
export function checkedPhrase(text: string): string {
  if (!isValidMnemonic(text)) throw new Failure('invalid', 'That is not a valid recovery phrase.')
  return normaliseMnemonic(text)
}

/** Adds a wallet of the app's own from a phrase, or from a new one. The first becomes the wallet the user is on. */
export async function createNativeWallet(
  wallet: MasterWallet,
  label = 'Quenrix',
  phrase?: string,
): Promise<{ source: WalletSource; recoveryPhrase: string }> {
  const recoveryPhrase = phrase === undefined ? generateMnemonic() : checkedPhrase(phrase)
  const source: WalletSource = {
    id: newId(),
    kind: 'mnemonic',
    role: 'native',
    origin: 'quenrix',
    label,
    secret: recoveryPhrase,
    createdAt: now(),
    activeTemplates: [NATIVE_TEMPLATE],
    keys: [],
  }
  loadMaterial(wallet, source)
  wallet.contents.sources = [...wallet.sources, source]
  wallet.invalidateKeys()
  wallet.ensureIdentityKeys()
  if (!wallet.settings.identitySourceId)
    wallet.contents.settings = { ...wallet.settings, identitySourceId: source.id, appSpendingSourceIds: [source.id] }
  return { source, recoveryPhrase }
}
