import { deadline } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { fetchJson } from './fetch-json.ts'

const PATIENCE_MS = 4_000

/** Whether nothing lies at a Solana address, as at most mistyped ones: they have no checksum. False while nobody can tell. */
export async function isEmptyOnSolana(address: string): Promise<boolean> {
  const params = [address, { encoding: 'base64', dataSlice: { offset: 0, length: 0 } }]
  const body = JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'getAccountInfo', params })
  const [url = ''] = hosts.solana
  const answer = await fetchJson(url, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body,
    signal: deadline(PATIENCE_MS),
  }).catch(() => null)
  return pick(answer, 'result', 'value') === null
}
