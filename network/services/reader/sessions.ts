// Who is asking: a signature is exchanged for a token that later calls carry.
import { toHex } from '#common/bytes.ts'
import { randomBytes } from '#common/random.ts'
import { type Call, Refused, type Routes, recordIn } from '../../service.ts'
import type { World } from '../../world.ts'
import { knownSigner } from './signed.ts'

/** The identity address of a call's session; null without a valid one. */
export function callerOf({ reader }: World, { request, query }: Call): string | null {
  const token = request.headers.get('x-morvik-session') ?? query.get('session') ?? ''
  return reader.sessions.get(token) ?? null
}

export function signedInCaller(world: World, call: Call): string {
  const address = callerOf(world, call)
  if (!address) throw new Refused(403, { error: 'connect your wallet first' })
  return address
}

export const sessionRoutes = (world: World): Routes => ({
  'POST /api/session': async (call) => {
    const { pub, sig, t } = await recordIn(call)
    const { address } = knownSigner(world, { p: 'morvik-session', t, pub, sig })
    const token = toHex(randomBytes(24))
    world.reader.sessions.set(token, address)
    return { token, addr: address }
  },
})
