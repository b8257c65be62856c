import { deadline } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { viableFee } from '#common/settings.ts'
import { DEFAULT_FEE_PER_KB } from '../payments/fee.ts'

const TIME_LIMIT_MS = 8_000

/**
 * The fee that the miners ask for now, in satoshis per 1000 bytes, within the wallet's limits. Returns the default rate
 * if the miners don't say.
 */
export async function fetchFeePolicy(endpoint = `${hosts.policyArc}/v1/policy`): Promise<number> {
  try {
    const answer = await request(endpoint, { headers: { Accept: 'application/json' }, signal: deadline(TIME_LIMIT_MS) })
    const fee = answer.ok ? pick(await answer.json(), 'policy', 'miningFee') : null
    return viableFee(Math.ceil((Number(pick(fee, 'satoshis')) / Number(pick(fee, 'bytes'))) * 1000))
  } catch {
    return DEFAULT_FEE_PER_KB
  }
}
