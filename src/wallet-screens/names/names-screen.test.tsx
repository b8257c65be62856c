// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { announce, listen } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { type FakeFacade, fakeFacade } from '../../../test/fake-facade.ts'
import { person, walletOf } from '../../../test/person.ts'
import { sampleState } from '../../../test/samples.ts'
import { postNameRecord } from './name-records.ts'
import NamesScreen from './names-screen.tsx'

const ann = person('ann')

let network: Network
let facade: FakeFacade
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())
beforeEach(() => {
  localStorage.clear()
  facade = fakeFacade({ wallet: { ...walletOf(network, ann), identityAddress: ann, state: sampleState() } })
  render(<NamesScreen />)
})
afterEach(cleanup)

const press = async (name: string | RegExp) => fireEvent.click(await screen.findByRole('button', { name }))
const choose = async (name: string) => fireEvent.click(await screen.findByRole('radio', { name }))
const type = async (label: string, value: string) =>
  fireEvent.change(await screen.findByLabelText(label), { target: { value } })

test('a handle is claimed in lower case, and an invalid one is refused', async () => {
  await choose('$handle')
  await type('Handle', 'a-b-c')
  await press('Claim it')
  expect(screen.getByText('A handle is 3 to 20 characters: letters, numbers and underscore.')).toBeTruthy()
  await type('Handle', '$Ann_1')
  await press('Claim it')
  await screen.findByText('$ann_1 claimed. It shows here once the network has it.')
  cleanup()
  render(<NamesScreen />)
  await choose('$handle')
  expect((await screen.findByText('$ann_1')).parentElement?.textContent).toBe('You hold $ann_1.')
})

test('a board is bought at the price that was shown, and a payment whose board did not come is not made twice', async () => {
  await choose('boards')
  await type('Slug', 'ab-c!d')
  await type('Name', 'Letters')
  await press('Buy')
  await screen.findByText('Buy /abcd/?')
  await press('Back')
  await waitFor(() => expect(screen.queryByText('Buy /abcd/?')).toBeNull())
  expect(facade.argsOf('wallet.send')).toEqual([])

  await press('Buy')
  // The board costs $5, and one BSV is worth $25.
  const pay = await screen.findByRole('button', { name: 'Pay 0.2 BSV' })
  let isPaid = false
  facade.set({
    wallet: {
      signRecord: (record) => {
        const refuse = { status: 503, text: '{"error":"Come back later."}' }
        if (!isPaid && 'pay' in record && record.pay !== 'balance')
          network.fault('reader', { only: '/api/boards/buy', refuse, times: 1 })
        isPaid = facade.argsOf('wallet.send').length > 0
        return ann.signRecord(record)
      },
    },
  })
  fireEvent.click(pay)
  await screen.findByText('Come back later. Your payment is kept: press Buy again for /abcd/.')
  await press('Buy')
  await screen.findByText('/abcd/ is yours.')
  expect(facade.argsOf('wallet.send')).toHaveLength(1)
})

test('if the user leaves the form before the price of a board comes, they can still claim a handle, and find what they typed', async () => {
  await choose('boards')
  await type('Slug', 'late')
  await type('Name', 'Late')
  await press('Buy')
  await choose('$handle')
  await type('Handle', 'ann_2')
  await waitFor(() =>
    expect(screen.getByRole('button', { name: /^(Claim|Replace) it/ })).toHaveProperty('disabled', false),
  )
  await choose('boards')
  expect(screen.getByLabelText('Slug')).toHaveProperty('value', 'late')
})

test('a name shows its price before it can be registered', async () => {
  const registered = vi.fn(() => ({ inscription: 'a', record: 'b', name: 'ann.vyk', paid: 20_000 }))
  facade.set({ wallet: { registerName: registered } })
  await type('Name', 'x.y')
  expect(await screen.findByRole('button', { name: 'Register' })).toHaveProperty('disabled', true)
  await screen.findByText(/an ending: tea-house\.vyk$/)
  await type('Name', 'Ann')
  await screen.findByText('ann.vyk is free')
  await type('Name', 'Ann.vyk')
  await press('Register for 0.0002 BSV (under $0.01)')
  expect(screen.getByText(/^0\.0002 BSV \(under \$0\.01\) for a year\. The claim/)).toBeTruthy()
  expect(registered).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('button', { name: 'Register' }))
  await screen.findByText('ann.vyk registered. It appears here once it indexes')
  expect(registered).toHaveBeenCalledWith('ann.vyk', '', 20_000)
})

test('a user who left while a name was paid for is told how it ended', async () => {
  let fail = (_: Failure) => {}
  const registerName = () =>
    new Promise<never>((_, reject) => {
      fail = reject
    })
  facade.set({ wallet: { registerName } })
  const told: string[] = []
  const stop = listen('quenrix:told', ({ text }) => told.push(text))
  await type('Name', 'left.vyk')
  await press(/^Register for/)
  fireEvent.click(within(screen.getByRole('dialog')).getByRole('button', { name: 'Register' }))
  cleanup()
  fail(new Failure('refused', 'Nothing was paid.'))
  await waitFor(() => expect(told).toEqual(['Nothing was paid.']))
  stop()
})

test('a name whose price has risen since it was shown can be registered at the new one', async () => {
  const { prices } = network.reader
  const before = prices.get('morvik-domain') ?? 0
  facade.set({ wallet: { registerName: new Failure('refused', 'It costs more now, so nothing was paid.') } })
  await type('Name', 'dear.vyk')
  await press(/^Register for 0\.0002 BSV/)
  prices.set('morvik-domain', 2 * before)
  fireEvent.click(within(screen.getByRole('dialog')).getByRole('button', { name: 'Register' }))
  await screen.findByText('It costs more now, so nothing was paid.')
  await screen.findByRole('button', { name: /^Register for 0\.0004 BSV/ })
  prices.set('morvik-domain', before)
})

test('a name is renewed at the price that was shown', async () => {
  cleanup()
  await postNameRecord({ p: 'morvik-domain', name: 'old.vyk' })
  render(<NamesScreen />)
  await press('Renew')
  expect((await screen.findByRole('dialog')).textContent).toContain('0.0002 BSV (under $0.01) for a year')
  facade.set({ wallet: { renewName: { record: 'a', name: 'old.vyk' } } })
  fireEvent.click(within(screen.getByRole('dialog')).getByRole('button', { name: 'Renew' }))
  await screen.findByText('old.vyk renewed')
  expect(facade.argsOf('wallet.renewName')).toEqual([['old.vyk', 20_000]])
})

test('the new address of a name stays typed until it is saved', async () => {
  await press('Point')
  await type('Where old.vyk points', 'https://new.example')
  facade.set({ wallet: { signRecord: new Failure('busy', 'Come back later.') } })
  await press('Save')
  await screen.findByText('Come back later.')
  expect(screen.getByDisplayValue('https://new.example')).toBeTruthy()
  facade.set({ wallet: { signRecord: ann.signRecord } })
  await press('Save')
  await screen.findByText('old.vyk now points at https://new.example')
  expect(screen.queryByDisplayValue('https://new.example')).toBeNull()
})

test('the names shown are those of the identity that signs now', async () => {
  await choose('$handle')
  await screen.findByText('$ann_1')
  const bob = person('bob')
  facade.set({ wallet: { ...walletOf(network, bob), identityAddress: bob } })
  act(() => announce('quenrix:signer'))
  await choose('$handle')
  expect(await screen.findByRole('button', { name: /^Claim it/ })).toBeTruthy()
  expect(screen.queryByText('$ann_1')).toBeNull()
})

test('while their handle cannot be read, users are not asked to claim one, which would replace it', async () => {
  const broken = { refuse: { status: 503 }, only: '/api/names/for/' }
  for (const name of ['reader', 'fallback-reader']) network.fault(name, broken)
  await choose('$handle')
  await screen.findByRole('button', { name: 'Try again' })
  expect(screen.queryByRole('button', { name: /^Claim it/ })).toBeNull()
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  await press('Try again')
  await press(/^Replace it/)
})

test('a name that the user has just paid for is shown as theirs, not as taken', async () => {
  await screen.findByText('old.vyk')
  await postNameRecord({ p: 'morvik-domain', name: 'mine.vyk' })
  await type('Name', 'mine.vyk')
  await screen.findByText('mine.vyk is yours')
  expect(screen.getByRole('article', { name: 'mine.vyk' })).toBeTruthy()
})

test('the warning after a lost answer goes once the name turns out to be the user’s', async () => {
  const registerName = async () => {
    await postNameRecord({ p: 'morvik-domain', name: 'lost.vyk' })
    throw new Failure('outcome-unknown', 'Your payment may have gone out.')
  }
  facade.set({ wallet: { registerName } })
  await type('Name', 'lost.vyk')
  await press(/^Register for/)
  fireEvent.click(within(screen.getByRole('dialog')).getByRole('button', { name: 'Register' }))
  await screen.findByText('Your payment may have gone out.')
  await screen.findByText('lost.vyk is yours')
  await waitFor(() => expect(screen.queryByText('Your payment may have gone out.')).toBeNull())
})
