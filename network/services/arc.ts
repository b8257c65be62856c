// The transaction broadcaster, and the host that is asked for the fee policy.
import { now } from '#common/clock.ts'
import type { Ledger } from '../ledger/ledger.ts'
import { isKnown, type Reason, Refusal } from '../ledger/refusal.ts'
import { type Call, type Faults, Refused, type Service } from '../service.ts'

/**
 * Reasons without a row here fall back to 467 in `broadcast`. Double spends and missing inputs
 * need none, because they are answered with status 200 before this table is consulted.
 */
const TITLES: Partial<Record<Reason, [status: number, title: string]>> = {
  script: [461, 'Malformed transaction'],
  malformed: [463, 'Malformed transaction'],
  fee: [465, 'Fee too low'],
}

/**
 * What the broadcaster says of one transaction. `status` is also the HTTP status if that transaction was sent alone.
 */
function broadcast(
  ledger: Ledger,
  given: string | Uint8Array,
  { txStatus = 'SEEN_ON_NETWORK' }: Faults,
): { status: number } & Record<string, unknown> {
  const answer = (txStatus: string, txid: string | null) => ({
    status: 200,
    title: 'OK',
    txid,
    txStatus,
    extraInfo: '',
    timestamp: new Date(now()).toISOString(),
  })
  try {
    return answer(txStatus, ledger.accept(given).txid)
  } catch (error) {
    // Only a refusal by the ledger becomes an answer; any other error is passed on, so that a bug
    // does not look like a rejected transaction.
    if (!(error instanceof Refusal)) throw error
    const { reason, txid } = error
    // Still a 200, so sending a known transaction again is no failure. A `txStatus` set as a fault
    // shows here too, unless the reason is `mined`.
    if (isKnown(error)) return answer(reason === 'mined' ? 'MINED' : txStatus, txid)
    if (reason === 'double-spend') return answer('DOUBLE_SPEND_ATTEMPTED', txid)
    if (reason === 'missing-inputs') return answer('SEEN_IN_ORPHAN_MEMPOOL', txid)
    const [status, title] = TITLES[reason] ?? [467, 'Generic error']
    return { status, title, detail: title, txid, extraInfo: `arc error ${status}: ${error.message}` }
  }
}

/**
 * Brings both ways of sending into the shape `{ rawTx }`. A body that is not valid JSON becomes
 * null, which the callers then refuse with 400.
 */
async function given({ request }: Call): Promise<unknown> {
  if (request.headers.get('content-type') === 'application/octet-stream')
    return { rawTx: new Uint8Array(await request.arrayBuffer()) }
  return request.json().catch(() => null)
}

function rawIn(body: unknown): string | Uint8Array {
  const raw = typeof body === 'object' && body !== null && 'rawTx' in body ? body.rawTx : null
  if (typeof raw === 'string' || raw instanceof Uint8Array) return raw
  throw new Refused(400, { status: 400, title: 'Bad request', detail: 'rawTx is missing' })
}

export const arc: Service = {
  names: ['arc', 'policy-arc'],
  hosts: (at) => ({ arc: at('arc'), policyArc: at('policy-arc') }),
  routes: ({ main }) => ({
    'POST /v1/tx': async (call) => {
      // The reply's HTTP status repeats the one in the record, so a fee that is too low arrives as
      // 465.
      const said = broadcast(main, rawIn(await given(call)), call.faults)
      return Response.json(said, { status: said.status })
    },
    'POST /v1/txs': async (call) => {
      // Entries reach the ledger in list order. The reply itself is a 200, and each entry's record
      // carries its own status.
      const list = await given(call)
      if (!Array.isArray(list)) throw new Refused(400, { status: 400, title: 'Bad request', detail: 'not a list' })
      return list.map((body) => broadcast(main, rawIn(body), call.faults))
    },
    'GET /v1/policy': () => ({
      timestamp: new Date(now()).toISOString(),
      policy: { miningFee: { satoshis: main.feePerKb, bytes: 1000 }, maxtxsizepolicy: 100_000_000 },
    }),
  }),
}
