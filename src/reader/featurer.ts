import { deadline, now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'

const KEPT_MS = 600_000
const ASK_MS = 5_000

const known = new Map<string, { at: number; yes: boolean }>()

/**
 * Whether the identity with this address may feature apps and posts. An answer counts for ten minutes, and longer if
 * the reader gives no new one. Without any answer, this is false.
 */
export async function isFeaturer(address: string, base: string): Promise<boolean> {
  const last = known.get(address)
  if (last && now() - last.at < KEPT_MS) return last.yes
  try {
    const answer = await request(`${base}/api/mod/am-i/${encodeURIComponent(address)}`, { signal: deadline(ASK_MS) })
    if (!answer.ok) return last?.yes ?? false
    const yes = Boolean(pick(await answer.json(), 'featurer'))
    known.set(address, { at: now(), yes })
    return yes
  } catch {
    return last?.yes ?? false
  }
}
