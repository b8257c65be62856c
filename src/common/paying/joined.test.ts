import { expect, test } from 'vitest'
import { Failure } from '../errors.ts'
import { announce } from '../events.ts'
import { joined } from './joined.ts'
import { TypedSats } from './moved-price.ts'

test('a payment that is asked for again while it is under way is made once, and after that, a new one is made', async () => {
  let count = 0
  let end = () => {}
  const pay = joined(async (_wish: object) => {
    const txid = ++count
    await new Promise<void>((done) => {
      end = done
    })
    return { txid }
  })
  const first = pay({ to: 'ann', file: new Uint8Array([1, 2]), onSigned: () => {} })
  const again = pay({ file: new Uint8Array([1, 2]), onSigned: () => {}, to: 'ann', sats: undefined })
  end()
  expect([await first, await again]).toEqual([{ txid: 1 }, { txid: 1, before: expect.any(Number) }])

  const next = pay({ to: 'ann', file: new Uint8Array([1, 2]) })
  const endNext = end
  const other = pay({ to: 'ann', file: new Uint8Array([1, 3]) })
  endNext()
  end()
  expect([await next, await other]).toEqual([{ txid: 2 }, { txid: 3 }])
})

test('the same dollars are one payment though the price moved a little, but another amount is a new one', async () => {
  let count = 0
  const pay = joined(async (_wish: object) => ++count)
  const sums = [200_000, 199_681, 210_000]
  expect(await Promise.all(sums.map((satoshis) => pay({ to: 'ann', sats: new TypedSats(satoshis) })))).toEqual([
    1, 1, 2,
  ])
  const typedInBsv = [630_000, 640_000].map((satoshis) => pay({ to: 'ann', sats: new TypedSats(satoshis, true) }))
  expect(await Promise.all(typedInBsv)).toEqual([3, 4])
})

test('an answer that nobody heard goes to the next caller, and a payment that a lock stopped is made again', async () => {
  let count = 0
  let isThere = false
  const pay = joined(async (_to: string) => ({ txid: ++count }), { hearing: () => () => isThere })
  await pay('ann')
  isThere = true
  expect([await pay('ann'), await pay('ann')]).toEqual([{ txid: 1, before: expect.any(Number) }, { txid: 2 }])

  const locks = [true, false]
  const send = joined(async () => {
    if (locks.shift()) throw new Failure('locked', 'The wallet is locked.')
    return { txid: 3 }
  })
  const first = send()
  const again = send()
  await expect(first).rejects.toThrow('locked')
  expect(await again).toEqual({ txid: 3 })
})

test('a press before a lock pays nothing from the wallet that is opened after it', async () => {
  let count = 0
  let lock = () => {}
  const pay = joined((_to: string) => {
    count++
    return new Promise<never>((_, reject) => {
      lock = () => reject(new Failure('locked', 'The wallet is locked.'))
    })
  })
  const presses = [pay('ann'), pay('ann')]
  announce('quenrix:locking')
  lock()
  for (const press of presses) await expect(press).rejects.toThrow('locked')
  expect(count).toBe(1)
})
