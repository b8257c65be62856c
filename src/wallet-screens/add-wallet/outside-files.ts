// Recognises wallet files by their text, without their password.
import { parseJson, pick } from '#common/json.ts'

/** How many wallets an unlocked backup file holds; null for any other text. */
export function plainBackupCount(text: string): number | null {
  const file = parseJson(text)
  const wallets = pick(file, 'wallets')
  return pick(file, 'quenrix') === 'wallet backup' && Array.isArray(wallets) ? wallets.length : null
}

/** Whether a text looks like a wallet file or a locked backup: both open with the password that locked them. */
export const isLockedFile = (text: string): boolean => typeof pick(parseJson(text), 'ciphertext') === 'string'

interface YoursExportSummary {
  phrase: boolean
  ord: boolean
  identity: boolean
  identityPath: string
}

/** What a key export of the Yours wallet holds; null for any other text. */
export function yoursExportSummary(text: string): YoursExportSummary | null {
  const file = parseJson(text)
  const textAt = (name: string): string | null => {
    const value = pick(file, name)
    return typeof value === 'string' ? value : null
  }
  if (textAt('payPk') === null) return null
  return {
    phrase: Boolean(textAt('mnemonic')?.trim()),
    ord: textAt('ordPk') !== null,
    identity: textAt('identityPk') !== null,
    identityPath: textAt('identityDerivationPath') ?? "m/0'/236'/0'/0/0",
  }
}
