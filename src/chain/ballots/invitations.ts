// Invitation codes. They are made on the device of the person who starts the poll. Until somebody votes with a code,
// the network only knows its hash.
import { randomBytes } from '#common/random.ts'
import { hashHex } from './group.ts'

/** The letters and digits of a code. I, L, O and U are left out, because they are easy to misread. */
const ALPHABET = '0123456789ABCDEFGHJKMNPQRSTVWXYZ'
const LENGTH = 16

/** "4K7T-9QXM-02HD-WR5C": 80 bits. */
export const newCode = (): string =>
  Array.from(randomBytes(LENGTH), (byte) => ALPHABET[byte & 31])
    .join('')
    .replace(/(.{4})(?=.)/g, '$1-')

/** Brings a typed code into one form. O, I and L, which no code has, are read as 0 and 1. */
export const normCode = (code: string | null | undefined): string =>
  (code ?? '').toUpperCase().replace(/[\s-]/g, '').replaceAll('O', '0').replace(/[IL]/g, '1')

export const inviteHash = (code: string): string => hashHex(`quenrix-invite|${normCode(code)}`)

/**
 * The Merkle root of the invitations' hashes, in the order given. If a level of the tree has an odd number of hashes,
 * the last one is paired with itself.
 */
export async function rollRoot(
  hashes: readonly string[],
  breathe: () => Promise<void> | void = () => {},
): Promise<string> {
  let level = hashes
  while (level.length > 1) {
    const next: string[] = []
    for (let at = 0; at < level.length; at += 2) {
      next.push(hashHex(`vox-node|${level[at]}|${level[at + 1] ?? level[at]}`))
      await breathe()
    }
    level = next
  }
  return level[0] ?? hashHex('vox-empty')
}
