// The JSON-RPC form that Solana and the EVM chains share.
import { pick } from '#common/json.ts'
import { ChainRefusal } from '../../chains/refusal.ts'
import type { Routes } from '../../service.ts'

/** Method → its result from the call's parameters. */
export type Methods = Readonly<Record<string, (params: readonly unknown[]) => unknown>>

function answer(methods: Methods, call: unknown): object {
  const [id, name, params] = [pick(call, 'id') ?? null, String(pick(call, 'method')), pick(call, 'params')]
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

/** One address that takes a call, or a list of them. */
export const rpcRoutes = (methods: Methods): Routes => ({
  'POST ': async ({ request }) => {
    const body: unknown = await request.json().catch(() => null)
    return Array.isArray(body) ? body.map((call) => answer(methods, call)) : answer(methods, body)
  },
})
