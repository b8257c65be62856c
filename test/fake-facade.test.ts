// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { listen } from '#common/events.ts'
import { fakeFacade } from './fake-facade.ts'
import { newWalletState, sampleState } from './samples.ts'

test('answers are given as a value, an error or a function, and calls are kept', async () => {
  // An answer can be a plain value, an Error to reject with, or a function that gets the call's
  // arguments and returns either of these.
  const facade = fakeFacade({
    vault: {
      unlock: (password) => (password === 'right' ? sampleState() : new Failure('wrong-password', 'Wrong password.')),
    },
    wallet: { state: sampleState(), feeRate: new Failure('locked', 'The wallet is locked.') },
  })
  const { vault, wallet } = window.quenrix

  await expect(vault.unlock('wrong')).rejects.toThrow('Wrong password.')
  expect((await vault.unlock('right')).sources).toHaveLength(2)
  expect((await wallet.state()).totalSatoshis).toBe(261_500_001)
  await expect(wallet.feeRate()).rejects.toThrow('The wallet is locked.')
  // The rejected call with 'wrong' is listed too, since a call is recorded before its answer is
  // worked out.
  expect(facade.argsOf('vault.unlock')).toEqual([['wrong'], ['right']])

  // Only `wallet.state` is replaced here; answers set earlier for other members stay as they were.
  facade.set({ wallet: { state: newWalletState() } })
  expect((await wallet.state()).totalSatoshis).toBe(0)
})

test('a member that was not set fails with its name; one set to undefined is missing', async () => {
  // The fake also prints the failure to the console, so the spy keeps the test output quiet and
  // lets the count be checked below.
  const said = vi.spyOn(console, 'error').mockImplementation(() => {})
  fakeFacade({ wallet: { twetchLink: undefined } })
  const { wallet } = window.quenrix

  await expect(wallet.newSeed()).rejects.toThrow(
    'window.quenrix.wallet.newSeed was called but this test did not set it',
  )
  expect(said).toHaveBeenCalledOnce()
  // Reading a member that was set to undefined gives undefined, not a function that rejects, so
  // code can test whether it exists.
  expect(wallet.twetchLink).toBeUndefined()
})

test('listeners hear what the test tells, until they are removed', () => {
  const facade = fakeFacade()
  const heard: string[] = []
  // One `tell('onSending')` reaches the first two listeners, because the facade's `onSending`
  // listens to the same window event.
  const stops = [
    window.quenrix.onSending((status) => heard.push(`facade ${status?.step}`)),
    listen('quenrix:sending', (status) => heard.push(`event ${status?.step}`)),
    window.quenrix.update.onTor(({ status }) => heard.push(`tor ${status}`)),
  ]
  const tellAll = () => {
    facade.tell('onSending', { step: 'signing', seconds: 1, canStop: false })
    facade.tell('update.onTor', { on: true, status: 'starting' })
  }
  tellAll()
  for (const stop of stops) stop()
  // The second round must add nothing, so three entries in total prove that each stop function
  // worked.
  tellAll()
  expect(heard).toEqual(['facade signing', 'event signing', 'tor starting'])
})
