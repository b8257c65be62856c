// Flags that people earn with a code that was given out, or by knowing a text.
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { FLAG_LABEL } from '#people/reader/flags.ts'
import { Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import type { Flag } from '../desk.ts'
import { signerOf } from '../signed.ts'

/**
 * What a claim must send for a secret flag: the hash of the label followed by the text, in hex.
 */
const secretOf = ({ text = '' }: Flag): string => toHex(sha256(utf8(FLAG_LABEL + text)))

export function flagRoutes(world: World): Routes {
  const { flags } = world.reader
  const earned = new Map<string, Set<Flag>>()
  // For an address without flags this is a new set that is not stored, so the claim below has to
  // store it.
  const earnedBy = (address: string) => earned.get(address) ?? new Set<Flag>()

  return {
    'GET /api/flags/claimable': () => ({
      flags: flags.map((flag) => {
        // Lists the hash of the secret's bytes, not of its hex. Someone who knows the text can
        // check it before claiming, while the list does not give the secret itself.
        const { kind, code, name } = flag
        // A code that was given out is a secret, too: it is not listed.
        return kind === 'secret' ? { kind, code, name, hash: toHex(sha256(fromHex(secretOf(flag)))) } : { kind, name }
      }),
    }),
    'GET /api/flags/:address': ({ part }) => ({
      earned: [...earnedBy(part('address'))].map(({ code, name }) => ({ code, name })),
    }),
    'POST /api/flags/claim': async (call) => {
      const { address, record } = signerOf(await recordIn(call))
      const code = record.flag ?? record.code
      const flag = flags.find((known) => known.code === code)
      // A flag of another kind needs only its code; a secret one needs the matching hash as well.
      if (record.p !== 'morvik-flag-claim' || !flag || (flag.kind === 'secret' && record.secret !== secretOf(flag)))
        throw new Refused(400, { error: 'No flag goes by that code.' })
      const own = earnedBy(address)
      // Read before the flag is added, or it would be true each time.
      const already = own.has(flag)
      earned.set(address, own.add(flag))
      return { flag: { name: flag.name }, already }
    },
  }
}
