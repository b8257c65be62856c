// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import type { TorState } from '#common/types/facade-services.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'

const MINUTE = 60_000
let sent: string[]
let isDown: boolean
let pins: typeof import('./map-pin.ts')

beforeEach(async () => {
  vi.useFakeTimers()
  // The module keeps the time of the last pin in its own variables. A fresh copy for each test
  // starts again from zero.
  vi.resetModules()
  localStorage.clear()
  sent = []
  isDown = false
  pins = await import('./map-pin.ts')
  const { useRequest } = await import('#common/request.ts')
  // After the reset there can be two copies of the request module, the one imported above and the
  // fresh one. Both get the fake answer.
  for (const use of [answerRequests, useRequest])
    use(async (_, init) => {
      // Notes the level even if the answer is a failure, so sent counts tries and not successes.
      sent.push(JSON.parse(String(init?.body)).level)
      return Response.json({}, { status: isDown ? 503 : 200 })
    })
})
afterEach(() => vi.useRealTimers())

const setTor = (torState: TorState | (() => Promise<TorState>)) => fakeFacade({ update: { torState } })

test('a pin for the map is sent at once, and then every ten minutes after the last one', async () => {
  setTor({ on: false, status: 'off' })
  const stop = pins.startMapPin()
  // One pin goes out at minute 0 and one at minute 10.
  await vi.advanceTimersByTimeAsync(12 * MINUTE)
  expect(sent).toEqual(['state', 'state'])
  pins.setMapPinLevel('country')
  // The timer fires at minute 20, only 8 minutes after the choice at minute 12, and so sends
  // nothing.
  await vi.advanceTimersByTimeAsync(9 * MINUTE)
  expect(sent).toEqual(['state', 'state', 'country'])
  // At minute 30 the last pin is 18 minutes old, so the timer sends the fourth.
  await vi.advanceTimersByTimeAsync(10 * MINUTE)
  expect(sent).toHaveLength(4)
  stop()
  await vi.advanceTimersByTimeAsync(30 * MINUTE)
  expect(sent).toHaveLength(4)
})

test('with Tor on, nothing but "off" is sent to the map', async () => {
  setTor({ on: true, status: 'on' })
  pins.startMapPin()
  // The start and the timer at minutes 10 and 20 each ask about Tor and then give up.
  await vi.advanceTimersByTimeAsync(25 * MINUTE)
  pins.setMapPinLevel('off')
  // The "off" was heard, so the timer has no reason to repeat it.
  await vi.advanceTimersByTimeAsync(25 * MINUTE)
  expect(sent).toEqual(['off'])
})

test('an "off" that did not reach the network is sent again, until it has', async () => {
  setTor({ on: false, status: 'off' })
  pins.startMapPin()
  await vi.advanceTimersByTimeAsync(MINUTE)
  isDown = true
  pins.setMapPinLevel('off')
  await vi.advanceTimersByTimeAsync(5 * MINUTE)
  isDown = false
  // The timer at minute 10 sends the unheard "off" once more. It arrives, so minutes 20 and 30
  // send nothing.
  await vi.advanceTimersByTimeAsync(30 * MINUTE)
  // The first "off" failed at one host of the network, so it also went to the other host.
  expect(sent).toEqual(['state', 'off', 'off', 'off'])
})

test('if the user chooses "off" while a pin is prepared, the pin is not sent', async () => {
  // Holds back the answer about Tor, which keeps the first choice waiting.
  let answer = (_: TorState) => {}
  setTor(() => new Promise((resolve) => (answer = resolve)))
  pins.setMapPinLevel('country')
  // "off" does not ask about Tor, so it overtakes the waiting choice.
  pins.setMapPinLevel('off')
  // The first choice goes on now, finds that a newer one was made, and stops before sending.
  answer({ on: false, status: 'off' })
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(sent).toEqual(['off'])
})
