// Flags that people earn and show beside their name.
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { listOf, or, record, text } from '#common/shape.ts'
import { askReader, jsonPost, readerAnswer, refusalOf } from '#reader/answer.ts'

/**
 * The app hashes this label together with the secret text. The hashes from the reader were made with the same label, so
 * it must not change.
 */
export const FLAG_LABEL = 'quenrix-flag:'

interface ClaimableFlag {
  /** The way to get the flag. "secret" means that the user has to know a text. */
  kind: string
  code: string
  name: string
  /** The hash of the flag's secret; empty if it has none. */
  hash: string
}

const Flag = record({ kind: text, code: or(text, ''), name: text, hash: or(text, '') })

type FlagClaim = { code: string } | { flag: string; secret: string }

interface ClaimedFlag {
  flag?: { name: string }
  /** Whether the user already had this flag. */
  already?: boolean
}

/** Adds a flag to the user's profile, with a code or with a secret from `matchSecretFlag`. */
export async function claimFlag(claim: FlagClaim): Promise<ClaimedFlag> {
  const record = await window.quenrix.wallet.signRecord({ p: 'morvik-flag-claim', t: unixNow(), ...claim })
  const answer = await readerAnswer('/api/flags/claim', jsonPost(record))
  if (answer.ok) return answer.body
  const notYet = 'Flags cannot be claimed here yet. Try again in a day or two.'
  throw refusalOf(answer, answer.status === 404 ? notYet : `The network said ${answer.status}.`)
}

let claimable: Promise<ClaimableFlag[]> | null = null

/**
 * Returns the flags that can be claimed. Reads them only once while the app is open. If that fails, returns an empty
 * list, and the next call tries again.
 */
function claimableFlags(): Promise<ClaimableFlag[]> {
  claimable ??= askReader('/api/flags/claimable', record({ flags: listOf(Flag) })).then(
    ({ flags }) => flags,
    () => {
      claimable = null
      return []
    },
  )
  return claimable
}

/** Returns the flag whose secret is this text; null if there is none, or if the flags can't be read now. */
export async function matchSecretFlag(text: string): Promise<(ClaimableFlag & { secret: string }) | null> {
  const hunted = (await claimableFlags()).filter(({ kind, hash }) => kind === 'secret' && /^[0-9a-f]{64}$/.test(hash))
  if (hunted.length === 0) return null
  const secret = toHex(sha256(utf8(FLAG_LABEL + text)))
  const hash = toHex(sha256(fromHex(secret)))
  const flag = hunted.find((flag) => flag.hash === hash)
  return flag ? { ...flag, secret } : null
}
