// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { type FakeFacade, fakeFacade } from '../../../../test/fake-facade.ts'
import FeaturedPicker from './featured-picker.tsx'

const txid = (digit: string) => digit.repeat(64)
/**
 * `more` is spread last, so a test can add fields such as `about` or `status` to a listing or
 * replace the defaults.
 */
const listing = (digit: string, more: object) => ({
  txid: txid(digit),
  name: `App ${digit}`,
  url: 'https://a.invalid',
  tags: [],
  wallets: [],
  host: 'a.invalid',
  ...more,
})
const ours = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ id: `own${at}`, name: `Own ${at}`, glyph: '◆', note: `note ${at}` }))

let facade: FakeFacade
/**
 * The answer to any request other than the one for the listings. It is looked up when the request
 * comes, so a test can set it after rendering and change it between two saves.
 */
let saved: () => Response
let stop = () => {}
// The listing `b` is marked as replaced, and the first test expects it not to be offered.
beforeEach(() => {
  facade = fakeFacade({ wallet: { signRecord: (record) => ({ ...record, pub: '', sig: '' }) } })
  stop = answerRequests(async (url) =>
    url.includes('/api/apps?limit=500')
      ? Response.json({
          apps: [listing('a', { about: 'Tea for two' }), listing('b', { status: 'replaced' }), listing('c', {})],
        })
      : saved(),
  )
})
afterEach(() => {
  cleanup()
  stop()
  localStorage.clear()
})

const show = (ids: string[], count = 3, picked = true) =>
  render(
    <FeaturedPicker
      builtIns={ours(count)}
      current={ids.map((id) => ({ id, note: '' }))}
      picked={picked}
      onClose={vi.fn()}
    />,
  )
const press = (name: string, at = 0) => fireEvent.click(screen.getAllByRole('button', { name })[at] as HTMLElement)
/**
 * The search field has the role `searchbox`, not `textbox`, so this finds just the reason fields,
 * in the order of the picked apps.
 */
const names = () => screen.queryAllByRole('textbox').map((field) => field.getAttribute('id') && labelOf(field))
const labelOf = (field: HTMLElement) => document.querySelector(`label[for="${field.id}"]`)?.textContent
const offers = () =>
  within(screen.getByRole('list', { name: 'Apps to feature' }))
    .queryAllByRole('button')
    .map((button) => button.querySelector('b')?.textContent)
/**
 * The arguments of the latest signing, which show what a save really sent.
 */
const sent = () => facade.argsOf('wallet.signRecord').at(-1)

test('a founder can find, add, order and save featured apps with their reasons', async () => {
  show(['own0', 'gone'])
  await waitFor(() => expect(offers()).toEqual(['Own 1', 'Own 2', 'App a', 'App c']))
  // Case, extra spaces and word order do not matter: `two` is found in the note "Tea for two" and
  // `app` in the name.
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: ' TWO  app ' } })
  expect(offers()).toEqual(['App a'])
  press('App a')
  expect(screen.getByText('Nothing else matches.')).toBeTruthy()
  // The list is now own0, gone, a. Up in the third row gives own0, a, gone; then Down in the first
  // row gives a, own0, gone.
  press('Up', 2)
  press('Down')
  expect(names()).toEqual(['Why App a', 'Why Own 0', 'Why gone'])
  fireEvent.change(screen.getByRole('textbox', { name: 'Why App a' }), { target: { value: ' good tea ' } })
  fireEvent.change(screen.getByRole('textbox', { name: 'Why gone' }), { target: { value: '   ' } })

  // A refused save must show the reason and keep the edited list, so that the founder can try
  // again.
  saved = () => Response.json({ error: 'Only the founders may do that.' }, { status: 403 })
  press('Save for everyone')
  expect(await screen.findByText('Only the founders may do that.')).toBeTruthy()
  expect(names()).toEqual(['Why App a', 'Why Own 0', 'Why gone'])

  // The answer differs from what was sent on purpose: the picker must then show the answer,
  // `own2`, and not its own edits.
  saved = () => Response.json({ apps: [{ id: 'own2', note: 'new' }], default: false })
  press('Save for everyone')
  expect(await screen.findByText('Saved: every Quenrix shows these first, in this order.')).toBeTruthy()
  const apps = [
    { id: `app:${txid('a')}`, note: 'good tea' },
    { id: 'own0', note: '' },
    { id: 'gone', note: '' },
  ]
  expect(sent()).toMatchObject([{ apps }])
  expect(names()).toEqual(['Why Own 2'])
})

test('a thirteenth featured app can only be added after another was taken off', () => {
  show(
    ours(12).map(({ id }) => id),
    13,
  )
  // `own0` to `own11` fill the twelve places, so `own12` is refused until the first row is taken
  // off.
  press('Own 12')
  expect(screen.getByText('12 at most: take one off first.')).toBeTruthy()
  expect(names()).toHaveLength(12)
  press('Take it off')
  press('Own 12')
  expect(names().at(-1)).toBe('Why Own 12')
  expect(screen.queryByText('12 at most: take one off first.')).toBeNull()
})

test("a founder can bring back the network's own list, even if the answer does not contain it", async () => {
  show(['own0'])
  // The empty answer makes the picker fill in the default list itself, which has seven apps.
  saved = () => Response.json({ apps: [], default: true })
  press("Put the network's default back")
  expect(await screen.findByText("Saved: every Quenrix shows the network's default again.")).toBeTruthy()
  expect(sent()).toMatchObject([{ apps: [] }])
  expect(names()).toHaveLength(7)
})
