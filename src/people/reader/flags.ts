// Flags that people earn and show beside their name.
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { listOf, or, record, text } from '#common/shape.ts'
import { askReader, jsonPost, readerAnswer, refusalOf } from '#reader/answer.ts'

/** Goes in front of a typed text before it is hashed into the flag's secret. The reader uses the same label. */
export const FLAG_LABEL = 'quenrix-flag:'

interface ClaimableFlag {
  /** "secret" for flags that are won by knowing a text. */
  kind: string
  code: string
  name: string
  /** Hash of the secret; "" for flags without one. */
  hash: string
}

const Flag = record({ kind: text, code: or(text, ''), name: text, hash: or(text, '') })

type FlagClaim = { code: string } | { flag: string; secret: string }

interface ClaimedFlag {
  flag?: { name: string }
  /** Whether the identity had the flag before. */
  already?: boolean
}

/** Claims a flag by its typed code, or with the secret of `matchSecretFlag`. */
export async function claimFlag(claim: FlagClaim): Promise<ClaimedFlag> {
  const record = await window.quenrix.wallet.signRecord({ p: 'morvik-flag-claim', t: unixNow(), ...claim })
  const answer = await readerAnswer('/api/flags/claim', jsonPost(record))
  if (answer.ok) return answer.body
  const notYet = 'Flags cannot be claimed here yet. Try again in a day or two.'
  throw refusalOf(answer, answer.status === 404 ? notYet : `The network said ${answer.status}.`)
}

let claimable: Promise<ClaimableFlag[]> | null = null

/** The flags that can be claimed now; none if they can't be read. Once read, they are kept as long as the page. */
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

/** The flag that a typed text wins, with the secret that proves it. */
export async function matchSecretFlag(text: string): Promise<(ClaimableFlag & { secret: string }) | null> {
  const hunted = (await claimableFlags()).filter(({ kind, hash }) => kind === 'secret' && /^[0-9a-f]{64}$/.test(hash))
  if (hunted.length === 0) return null
  const secret = toHex(sha256(utf8(FLAG_LABEL + text)))
  const hash = toHex(sha256(fromHex(secret)))
  const flag = hunted.find((flag) => flag.hash === hash)
  return flag ? { ...flag, secret } : null
}
