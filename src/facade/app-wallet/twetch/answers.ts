// Asks Twetch which account a key belongs to.
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import type { Request } from '#common/request.ts'

export interface TwetchSaid {
  unreachable: boolean
  said: { key: string; account: number | null }[]
}

/**
 * Asks about the keys, one after the other. Stops at the first that belongs to the wanted account (to any account, if
 * `wanted` is null), or once Twetch gives no answer, or an error.
 */
export async function askTwetchFor(
  fetchFn: Request,
  keys: readonly string[],
  wanted: number | null,
): Promise<TwetchSaid> {
  const said: TwetchSaid['said'] = []
  for (const key of keys) {
    const answer = await fetchFn(`${hosts.twetch}/v1/auth/user-by-pubkey/${key}`).catch(() => null)
    if (!answer || (!answer.ok && answer.status !== 404)) return { unreachable: true, said }
    const user = answer.ok ? pick(await answer.json().catch(() => null), 'userId') : null
    const account = typeof user === 'number' && Number.isSafeInteger(user) && user > 0 ? user : null
    said.push({ key, account })
    if (account !== null && (wanted === null || account === wanted)) break
  }
  return { unreachable: false, said }
}
