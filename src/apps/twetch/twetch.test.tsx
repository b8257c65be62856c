// @vitest-environment happy-dom
// What leaves the wallet, and where it goes; how an account is linked.
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { TwetchWallet } from '#common/types/facade-twetch.ts'
import { type FacadeAnswers, fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleSigil, sampleState } from '../../../test/samples.ts'
import LinkApp from './link/link-app.tsx'
import { LinkBox } from './link/link-box.tsx'
import Zevizo from './zevizo.tsx'

/**
 * 64 hex digits, of which the screen shows the first twelve.
 */
const txid = 'ef'.repeat(32)
const DEREV = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'
/**
 * What the server answers, by path. A path that is not set here gets a 404.
 */
const answers = new Map<string, unknown>()
const posted: unknown[] = []
let putBack = () => {}

// Payments and postponed questions are kept in `localStorage`, so without clearing it one test
// would change the next.
beforeEach(() => {
  localStorage.clear()
  posted.length = 0
  answers.clear()
  answers.set(`/api/twetch/links/${IDENTITY.address}`, { links: [] })
  putBack = answerRequests(async (url, init) => {
    const [path = ''] = url.slice(url.indexOf('/api/')).split('?')
    if (init?.method === 'POST') posted.push(init.body)
    const said = answers.get(path)
    return said ? Response.json(said) : Response.json({ error: 'no such thing' }, { status: 404 })
  })
})
// Unmounts the screens first, so that none is still drawn when the usual request function is back.
afterEach(() => {
  cleanup()
  putBack()
})

/**
 * `wallet` is spread last, so a test can replace the signer too.
 */
const open = (wallet: FacadeAnswers['wallet']) =>
  fakeFacade({ wallet: { signer: { ...IDENTITY, via: 'quenrix' }, identityAddress: IDENTITY, ...wallet } })
/**
 * Throws unless exactly one button matches, and does not wait. A string has to be the button's
 * whole name.
 */
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))
const type = (name: string, text: string) => fireEvent.change(screen.getByLabelText(name), { target: { value: text } })
const FIELD = 'Send to an address, or a Twetch user (#13)'

test('a piece is sent only to the Derev address of the user that the question names, not to one typed later', async () => {
  const sigil = sampleSigil()
  // Knows an address for user 13 alone: `user === 13 && …` gives false for others. Other kinds of
  // question, such as the collections, get an empty list.
  const facade = open({
    state: sampleState({ sigils: [sigil] }),
    twetchMarket: ((kind: string, user: number) =>
      kind === 'nftAddress' ? user === 13 && { address: DEREV, derived: true } : []) as never,
    sendAsset: { txid, fee: 3, name: null, state: sampleState({ sigils: [] }) },
  })
  // The place is JSON text, which Zevizo reads as its target.
  render(<Zevizo at={{ place: '{"sendTo":"#13"}' }} />)
  expect(await screen.findByText('Pick a Derev to send to #13.')).toBeTruthy()
  fireEvent.click(await screen.findByRole('button', { name: /#7/ }))
  press('Next')
  expect(await screen.findByText(/^To Twetch user 13's Derev address, 1K6LZdwpKT…bYMc4f\./)).toBeTruthy()

  // A changed recipient has to withdraw the question at once, so the next line looks for "Send"
  // without waiting. Otherwise, a press could confirm user 13 while the field says 14.
  type(FIELD, '#14')
  expect(screen.queryByRole('button', { name: 'Send' })).toBeNull()
  press('Next')
  expect(await screen.findByText('Twetch has no Derev address for user 14.')).toBeTruthy()
  // Up to here, two recipients were looked up and nothing was sent.
  expect(facade.argsOf('wallet.sendAsset')).toEqual([])

  // The number is accepted without `#` as well.
  type(FIELD, '13')
  press('Next')
  fireEvent.click(await screen.findByRole('button', { name: 'Send' }))
  expect(
    await screen.findByText(/^Sent to Twetch user 13\. Transaction efefefefefef…, network fee 3 sats\./),
  ).toBeTruthy()
  // With the field gone, the same piece can't be sent a second time.
  expect(screen.queryByLabelText(FIELD)).toBeNull()
  // One call in all, with the address that was shown for user 13.
  expect(facade.argsOf('wallet.sendAsset')).toEqual([[sigil.outpoint, DEREV]])
  press('Close')
  // The state that `sendAsset` answered holds no Sigils, and Zevizo takes it over through
  // `onSent`.
  expect(await screen.findByText('No Zevizo here yet')).toBeTruthy()
})

test('a piece that needs the signature of its issuer cannot be sent', async () => {
  open({
    state: sampleState({ sigils: [sampleSigil({ version: 2, issuer: 'Tide House' })] }),
    twetchMarket: [] as never,
  })
  render(<Zevizo />)
  fireEvent.click(await screen.findByRole('button', { name: /#7/ }))
  // Wait for the explanation first: before the piece is drawn, the field would be missing anyway
  // and the next check would prove nothing.
  expect(await screen.findByText(/Tide House holds this one two-of-two with you/)).toBeTruthy()
  expect(screen.queryByLabelText(FIELD)).toBeNull()
})

test("the user's pieces are shown even if the market does not answer", async () => {
  // The wallet and the market are read separately, so this failure may show on Explore but not on
  // the user's own tab.
  open({ state: sampleState(), twetchMarket: new Failure('refused', 'Twetch answered 503.') })
  render(<Zevizo />)
  expect(await screen.findByRole('button', { name: /#7/ })).toBeTruthy()
  fireEvent.click(screen.getByRole('tab', { name: 'Explore' }))
  expect(await screen.findByText("Twetch's market did not answer: Twetch answered 503.")).toBeTruthy()
})

test('a payment to link an account stays the same after its box was closed, until the user calls it off', async () => {
  const other: TwetchWallet = {
    sourceId: MAIN_ID,
    label: 'Mine',
    accountAddress: DEREV,
    nftAddress: DEREV,
    looksLikeTwetch: true,
    twetch: { userId: 7 },
    iconUrls: [],
  }
  const facade = open({
    state: sampleState(),
    receiveAddress: { address: IDENTITY.address, path: 'm', sourceId: MAIN_ID },
    refresh: sampleState(),
    noteTwetchLink: true,
    twetchWallets: [other],
  })
  // Without this answer, the look-up of user 4242 would get a 404.
  answers.set('/api/twetch/key/4242', { account: DEREV, name: 'Ada' })
  const onLinks = vi.fn()
  const box = render(<LinkBox onLinks={onLinks} />)
  type('Your Twetch user number', '42a')
  press('Link')
  expect(await screen.findByText('Type your Twetch user number, like 4242.')).toBeTruthy()
  // `#` and the comma are dropped, so this is read as 4242, while the letter in `42a` was refused.
  type('Your Twetch user number', '#4,242')
  press('Link')
  fireEvent.click(await screen.findByRole('button', { name: 'Link with a payment' }))
  const asked = (await screen.findByText(/^\d{3} sats$/)).textContent
  // Unmounting throws away the component's state, so the same amount can come back below only if
  // it was kept elsewhere.
  box.unmount()

  render(<LinkBox onLinks={onLinks} />)
  expect((await screen.findByText(/^\d{3} sats$/)).textContent).toBe(asked)
  // Asking for the payment, and showing it again, must not record a link.
  expect(facade.argsOf('wallet.noteTwetchLink')).toEqual([])
  press('Call it off')
  expect(screen.getByLabelText('Your Twetch user number')).toBeTruthy()
  // Nothing of the payment may stay stored, or the next box would bring it back.
  expect(Object.keys(localStorage).filter((key) => key.startsWith('twetch.paylink'))).toEqual([])
})

test('an app that asks for a linked account can be opened without one, and does not ask again that day', async () => {
  open({})
  const close = vi.fn()
  const openApp = vi.fn(() => true)
  const pets = { id: 'pets', name: 'Pets', glyph: '', note: '', group: 'app', twetchFirst: 'It plays them.' } as const
  render(<LinkApp at={{ place: 'pets' }} apps={() => [pets]} close={close} openApp={openApp} />)
  expect(screen.getByText('It plays them.')).toBeTruthy()
  press('Play Pets without linking')
  // The app is opened after asynchronous work, so wait for the call.
  await waitFor(() => expect(openApp).toHaveBeenCalledWith('pets'))
  expect(close).toHaveBeenCalled()
  // The key holds the identity's address, so the postponement belongs to that identity.
  expect(localStorage.getItem(`twetch.linklater.v1:${IDENTITY.address}`)).toBeTruthy()
})
