// Files that are sent with messages.
import { toHex } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import { inscribe } from '../../../assets.ts'
import { Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { HOUSE_ADDRESS } from '../house.ts'
import { served } from '../pieces/files.ts'
import { isFree } from '../records/writing.ts'
import { signedInCaller } from '../sessions.ts'
import { signerOf } from '../signed.ts'

/**
 * In bytes: 25 × 1024 × 1024.
 */
const SIZE_MAX = 26_214_400

export const chatFileRoutes = (world: World): Routes => {
  const { files } = world.reader.chat
  return {
    'POST /api/chat/upload': async (call) => {
      const caller = signedInCaller(world, call)
      // The signed note travels in a header because the body is the bare file. Object() lets a
      // note that parses to null reach signerOf as an empty object.
      const note = parseJson(call.request.headers.get('x-chat-upload') ?? '')
      const { address, record } = signerOf(Object(note))
      const bytes = new Uint8Array(await call.request.arrayBuffer())
      if (record.p !== 'morvik-chat-upload' || address !== caller)
        throw new Refused(400, { error: 'That file was not signed by you.' })
      if (bytes.length > SIZE_MAX) throw new Refused(413, { error: 'That file is too big.' })
      // The signature covers size and hash, not the bytes themselves, so both are worked out again
      // from what arrived. The size is compared as text: "1024" fits 1024 bytes, "01024" does not.
      if (record.size !== String(bytes.length) || record.sha256 !== toHex(sha256(bytes)))
        throw new Refused(400, { error: 'That is another file than was signed for.' })
      // "Photo.JPEG" gives "jpeg" and "a.tar.gz" gives "gz". A name without an ending, or with one
      // longer than five letters and digits, gives "bin". Nothing else of the sender's name goes
      // into the stored one.
      const ending = /\.([a-z0-9]{1,5})$/.exec(String(record.name).toLowerCase())?.[1] ?? 'bin'
      const file = `chat/${toHex(randomBytes(16))}.${ending}`
      files.set(file, { type: call.request.headers.get('content-type') ?? 'application/octet-stream', bytes })
      return { file }
    },
    'GET /api/chat/file/:name': ({ part }) => served(files.get(`chat/${part('name')}`)),
    'POST /api/sponsor/sealed-file': async (call) => {
      const { name, note } = await recordIn(call)
      const { address } = signerOf(Object(note))
      // The name here is the whole one that the upload answered, with "chat/" in front, whereas
      // the GET route adds that part itself.
      const file = files.get(String(name))
      if (!file) throw new Refused(404, { error: 'That file is not here.' })
      if (!isFree(world, address)) throw new Refused(402, { error: 'The house does not pay for that file.' })
      return { outpoint: inscribe(world.main, HOUSE_ADDRESS, { contentType: file.type, body: file.bytes }) }
    },
  }
}
