/*
 * Checks that `rpcRoutes` refuses a whole list of calls with 403 as soon as one of them names a
 * blocked method, while a list without one gets its results.
 */
import { expect, test } from 'vitest'
import type { Call } from '../../service.ts'
import { rpcRoutes } from './json-rpc.ts'

test('a method that public hosts refuse is refused in a list of calls, too', async () => {
  const routes = rpcRoutes({ cheap: () => 1, costly: () => 2 }, ['costly'])
  const ask = async (...methods: string[]) => {
    const body = JSON.stringify(methods.map((method, id) => ({ id, method })))
    // The route reads nothing but `request`, so the cast leaves out the rest of the call.
    return routes['POST ']?.({ request: new Request('http://local.test', { method: 'POST', body }) } as Call)
  }
  expect(await ask('cheap')).toMatchObject([{ result: 1 }])
  await expect(ask('cheap', 'costly')).rejects.toMatchObject({ response: { status: 403 } })
})
