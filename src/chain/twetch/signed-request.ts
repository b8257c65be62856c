// Requests that act for a Twetch account, signed by its key.
import { deadline, networkNow } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { type Request, request } from '#common/request.ts'
import { signMessage } from '../keys/signed-message.ts'

const TIME_LIMIT_MS = 20_000

/** Sends a request that the account's key signs. The signature does not cover `query`. */
export async function requestTwetch(
  { userId, key }: { userId: number; key: Uint8Array },
  method: 'GET' | 'POST',
  path: string,
  body: string,
  query = '',
  send: Request = request,
): Promise<{ ok: boolean; status: number }> {
  const time = String(networkNow())
  const isPost = method === 'POST'
  const { ok, status } = await send(`${hosts.twetch}${path}${query}`, {
    method,
    headers: {
      accept: 'application/json',
      'x-twetch-user': String(userId),
      'x-twetch-ts': time,
      'x-twetch-sig': signMessage(key, [method, path, userId, time, body].join('\n')),
      ...(isPost && { 'content-type': 'application/json' }),
    },
    ...(isPost && { body }),
    signal: deadline(TIME_LIMIT_MS),
  })
  return { ok, status }
}
