// Reads wallet files, and recognises them by their text, without their password.
import { codeOf, invalid } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'

/** In bytes. A larger file may be a video that was chosen by mistake, and its text could fill a phone's memory. */
const LARGEST = 200_000_000

/** Reads a file that the user chose, or one that was kept on this device. */
export async function textIn(file: Pick<File, 'name' | 'text'> & { size?: number }): Promise<string> {
  if (file.size && file.size > LARGEST) throw invalid(`${file.name} is too large to be a wallet file.`)
  try {
    return await file.text()
  } catch (error) {
    if (codeOf(error)) throw error
    throw invalid(`${file.name} could not be read: if it is kept in a cloud, go online and choose it again.`)
  }
}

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
