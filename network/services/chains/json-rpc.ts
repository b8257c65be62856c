// The JSON-RPC form that Solana and the EVM chains share.
import { pick } from '#common/json.ts'
import { ChainRefusal } from '../../chains/refusal.ts'
import { Refused, type Routes } from '../../service.ts'

/** The longest list of calls that public hosts take without a key. */
const BATCH_MAX = 3

/** Method → its result from the call's parameters. */
export type Methods = Readonly<Record<string, (params: readonly unknown[]) => unknown>>

function answer(methods: Methods, call: unknown): object {
  const id = pick(call, 'id') ?? null
  const name = String(pick(call, 'method'))
  const params = pick(call, 'params')
  const method = Object.hasOwn(methods, name) ? methods[name] : undefined
  const refuse = (code: number, message: string) => ({ jsonrpc: '2.0', id, error: { code, message } })
  if (!method) return refuse(-32601, `the method ${name} does not exist/is not available`)
  try {
    return { jsonrpc: '2.0', id, result: method(Array.isArray(params) ? params : []) ?? null }
  } catch (error) {
    if (error instanceof ChainRefusal) return refuse(error.code, error.message)
    return refuse(-32602, `invalid params: ${error}`)
  }
}

/** Takes a single call or a short list of them; `blocked` methods are refused. */
export const rpcRoutes = (methods: Methods, blocked: readonly string[] = []): Routes => ({
  'POST ': async ({ request }) => {
    const body: unknown = await request.json().catch(() => null)
    const refuse = (status: number, code: number, message: string) =>
      new Refused(status, { jsonrpc: '2.0', id: pick(body, 'id') ?? null, error: { code, message } })
    if ([body].flat().some((call) => blocked.includes(String(pick(call, 'method')))))
      throw refuse(403, -32602, 'Request blocked')
    if (!Array.isArray(body)) return answer(methods, body)
    if (body.length > BATCH_MAX) throw refuse(500, 31, `Batch of more than ${BATCH_MAX} requests is not allowed`)
    return body.map((call) => answer(methods, call))
  },
})
