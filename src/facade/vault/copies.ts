import { pause } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import type { VaultFile } from '#common/types/wallet-file.ts'
import type { Files } from '#phone/files.ts'

/** What is stored under one of the vault's file names. */
export type Copy =
  { state: 'missing' } | { state: 'bad'; why: string; size: number } | { state: 'ok'; file: VaultFile; text: string }

/**
 * How long to wait before each new try. A phone that is short of memory fails to read a large file, and can read it a
 * moment later.
 */
const READ_AGAIN_AFTER_MS = [100, 400, 1000]

export async function readCopy(files: Files, name: string): Promise<Copy> {
  for (const wait of READ_AGAIN_AFTER_MS) {
    const copy = await readOnce(files, name)
    if (!isUnread(copy)) return copy
    await pause(wait)
  }
  return readOnce(files, name)
}

async function readOnce(files: Files, name: string): Promise<Copy> {
  try {
    const text = await files.read(name)
    return text === null ? { state: 'missing' } : copyOf(text)
  } catch (error) {
    return { state: 'bad', why: `could not be read: ${scrubPaths(messageOf(error))}`, size: UNREAD }
  }
}

const UNREAD = -1

/** Whether the phone failed to read the file. That says nothing about what is in it: it may be whole. */
export const isUnread = (copy: Copy): boolean => copy.state === 'bad' && copy.size === UNREAD

function copyOf(text: string): Copy {
  const bad = (why: string): Copy => ({ state: 'bad', why, size: text.length })
  if (text.trim() === '') return bad('empty')
  let file: unknown
  try {
    file = JSON.parse(text)
  } catch {
    return bad(text.trimEnd().endsWith('}') ? 'not readable' : 'cut short')
  }
  return isVaultFile(file) ? { state: 'ok', file, text } : bad('not a wallet file')
}

/** Whether a parsed file looks like a sealed wallet. The rest is checked when it is opened. */
export const isVaultFile = (value: unknown): value is VaultFile =>
  typeof value === 'object' && value !== null && 'ciphertext' in value && typeof value.ciphertext === 'string'

export const NOT_A_QUENRIX_FILE =
  'That is not a Quenrix wallet file (the .json that Back up saves). A phrase, a key or a Yours key export each goes in its own place.'

/** The phone's file paths tell something about the user's device, so reports say <file> instead. */
const scrubPaths = (message: string): string => message.replace(/(?:file:\/\/)?\/[^\s'"]+/g, '<file>').slice(0, 160)
