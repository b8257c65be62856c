// Anonymous posts, and pictures for posts. The house writes both, and tells nobody who asked for them.
import { recordScript } from '#chain/scripts/records/write.ts'
import { signerOf as keySigner, signRecord } from '#chain/scripts/signed-record.ts'
import { fromBase64, fromHex, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { storeFile } from '../../../assets.ts'
import { Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { HOUSE_KEY } from '../house.ts'
import { knownSigner, signerOf } from '../signed.ts'

const TEXT_MAX = 2000
/** Apps in which only holders of a number may post anonymously, and have to prove that they are one. */
const PROVEN = new Set(['declare'])

/**
 * Stands for one person under one post without saying who it is. It is the same for what they post under their name.
 */
export const secretOf = (address: string, on: string): string =>
  toHex(sha256(utf8(`${toHex(HOUSE_KEY)} ${address} ${on}`)))

interface Picture {
  type: string
  bytes: Uint8Array
}

/** The picture in a data URL. */
function pictureIn(data: unknown): Picture {
  const [, type = '', base64 = ''] = /^data:([^;,]+);base64,(.*)$/s.exec(String(data)) ?? []
  return { type, bytes: fromBase64(base64) }
}

const store = ({ main }: World, { type, bytes }: Picture): string => `b://${storeFile(main, type, bytes)}`

export const anonymousRoutes = (world: World): Routes => ({
  'POST /api/sponsor/anon': async (call) => {
    const { t, pub, sig, pass: _, imgData, imgType: _type, ...fields } = await recordIn(call)
    if (String(fields.b ?? '').length > TEXT_MAX) throw new Refused(400, { error: 'too long' })
    const proof: { secret?: string } = {}
    if (PROVEN.has(String(fields.app))) {
      const { address } = signerOf({ p: 'morvik-anon', t, pub, sig })
      if (!world.numbers.get(address)?.length) throw new Refused(403, { error: 'Only number holders may do that.' })
      proof.secret = secretOf(address, String(fields.reply))
    }
    const picture = imgData ? { img: store(world, pictureIn(imgData)) } : {}
    const post = { ...fields, ...picture, ...proof, p: 'morvik-post', anon: 1, t: unixNow() }
    const record = await signRecord(keySigner(HOUSE_KEY), post)
    return { txid: world.main.pay([{ script: fromHex(recordScript(record.p, record)), satoshis: 0 }]).txid }
  },
  'POST /api/sponsor/upload': async (call) => {
    const { pub, sig, t, sha, data } = await recordIn(call)
    knownSigner(world, { p: 'morvik-upload', sha, t, pub, sig })
    const picture = pictureIn(data)
    if (toHex(sha256(picture.bytes)) !== sha)
      throw new Refused(400, { error: 'That is another picture than was signed for.' })
    return { ref: store(world, picture) }
  },
})
