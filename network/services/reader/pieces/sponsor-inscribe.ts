// The house inscribes cards and pictures for people, and pays for it.
import { fromBase64, toHex } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { pick } from '#common/json.ts'
import { inscribe } from '../../../assets.ts'
import { Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { isFree } from '../records/writing.ts'
import { knownSigner } from '../signed.ts'

/** The largest pictures that the house pays for, in bytes. `FREE_MAX` is for people for whom it pays everything. */
const PAID_MAX = 1_000_000
const MEME_MAX = 262_144
const FREE_MAX = 8_388_608

export function sponsorInscribeRoutes(world: World): Routes {
  /** Signature of the order → the piece, so that an order that comes twice makes only one. */
  const made = new Map<string, string>()
  return {
    'POST /api/sponsor/inscribe': async (call) => {
      const { toAddress, contentType, base64, map, pub, sig, t } = await recordIn(call)
      const body = fromBase64(String(base64))
      const { address } = knownSigner(world, {
        p: 'morvik-sponsor',
        a: toAddress,
        sha: toHex(sha256(body)),
        t,
        pub,
        sig,
      })
      if (typeof contentType !== 'string' || !contentType.startsWith('image/'))
        throw new Refused(400, { error: 'The house inscribes pictures alone.' })
      const paid = pick(map, 'p') === 'skorvy-library' ? MEME_MAX : PAID_MAX
      if (body.length > (isFree(world, address) ? FREE_MAX : paid))
        throw new Refused(413, { error: 'The house writes no file that large.', fallback: true })
      const order = String(sig)
      const labels = map as Record<string, unknown>
      const piece = made.get(order) ?? inscribe(world.main, String(toAddress), { contentType, body, map: labels })
      made.set(order, piece)
      return { txid: piece.split('_')[0], outpoint: piece }
    },
  }
}
