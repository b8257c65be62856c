// Reads the key export of a Yours wallet.
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { isValidMnemonic, normaliseMnemonic } from '../keys/bip39.ts'
import { YOURS_IDENTITY_PATH } from '../keys/key-paths.ts'
import { loadWif } from '../keys/wif.ts'

/** Keys are in WIF. If the export has a phrase but names no path, the usual path is filled in. */
export interface YoursExport {
  /**
   * In normalised form, and checked.
   */
  mnemonic?: string
  payPk: string
  /**
   * Left out if the export names no path and has no phrase. The other two paths follow the same
   * rule.
   */
  payPath?: string
  ordPk: string
  ordPath?: string
  identityPk?: string
  identityPath?: string
}

const PAY_PATH = "m/44'/236'/0'/1/0"
const ORD_PATH = "m/44'/236'/1'/0/0"

/** Reads the keys from an export's text. If the text is not a key export, the error says why. */
export function parseYoursExport(text: string): YoursExport {
  const trimmed = text.trim()
  if (!trimmed) throw new Failure('invalid', 'That file is empty.')
  // Zip files begin with these letters. Checking before the JSON is parsed gives a more helpful
  // message than "not a JSON file".
  if (trimmed.startsWith('PK'))
    throw new Failure(
      'invalid',
      'That is a Yours master backup (a zip), not a key export. In Yours open Settings → Export keys and use the .json it downloads.',
    )
  const json = parseJson(trimmed)
  if (json === undefined)
    throw new Failure(
      'invalid',
      'That is not a JSON file. Yours exports keys as yours_wallet_keys.json from Settings → Export keys.',
    )
  // `typeof` is also "object" for null and for arrays, so both are excluded by name.
  if (typeof json !== 'object' || json === null || Array.isArray(json))
    throw new Failure('invalid', 'That JSON does not describe a wallet.')

  const field = (name: string): string | undefined => {
    const value = pick(json, name)
    // Blank text and values of other types become undefined, not an empty string, so that `??` in
    // `pathOf` can fall back to the usual path.
    return (typeof value === 'string' && value.trim()) || undefined
  }
  const [payPk, ordPk, identityPk, words] = ['payPk', 'ordPk', 'identityPk', 'mnemonic'].map(field)
  if (!payPk || !ordPk) throw new Failure('invalid', 'That JSON has no payPk / ordPk, so it is not a Yours key export.')
  // Called only because it throws on a bad key; the result is not used.
  for (const wif of [payPk, ordPk, identityPk]) if (wif) loadWif(wif)
  // Normalised before the check, so that the phrase that was checked is the one returned.
  const mnemonic = words && normaliseMnemonic(words)
  if (mnemonic && !isValidMnemonic(mnemonic))
    throw new Failure('invalid', 'The recovery phrase in that file is not valid.')

  // A path named in the export wins over the usual one, even without a phrase.
  const pathOf = (name: string, usual: string) => field(name) ?? (mnemonic ? usual : undefined)
  const payPath = pathOf('payDerivationPath', PAY_PATH)
  const ordPath = pathOf('ordDerivationPath', ORD_PATH)
  const identityPath = pathOf('identityDerivationPath', YOURS_IDENTITY_PATH)
  return {
    ...(mnemonic && { mnemonic }),
    payPk,
    ...(payPath && { payPath }),
    ordPk,
    ...(ordPath && { ordPath }),
    ...(identityPk && { identityPk }),
    ...(identityPath && { identityPath }),
  }
}
