// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterAll, afterEach, expect, test } from 'vitest'
import { announce } from '#common/events.ts'
import { fakeFacade } from '../../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../../test/person.ts'
import { openReader } from '../../saves/reader.testing.ts'
import { ClanPanel } from './clan-panel.tsx'
import { postClanRecord } from './clans.ts'

/**
 * Both tests share this one world, and clans from the first are still there in the second. That is
 * why each test has its own players and its own tag.
 */
const reader = openReader()
afterAll(() => reader.close())
afterEach(cleanup)

const ann = person('ann')
const ben = person('ben')
/**
 * Changes whose wallet is in use. Call it before each step that another player takes, as records
 * are posted for whoever was set last.
 */
const be = (who: typeof ann) => fakeFacade({ wallet: walletOf(reader.world, who) })

test('a new member of a clan is no longer told to wait until the leader lets them in', async () => {
  be(ann)
  const clan = await postClanRecord({ op: 'found', name: 'Owls', tag: 'OWL', color: '#ffd166', open: false })
  be(ben)
  render(<ClanPanel me={ben.address} />)
  fireEvent.click(await screen.findByRole('button', { name: 'Ask to join' }))
  await screen.findByText(/lets you in/)
  be(ann)
  await postClanRecord({ op: 'accept', clan, who: ben.address })
  be(ben)
  // Makes the panel read again now, not at its next timed reading.
  act(() => announce('quenrix:clans'))
  await screen.findByRole('button', { name: /^Leave/ })
  // A query is used because it gives null for a missing text, where a get would throw.
  expect(screen.queryByText(/lets you in/)).toBeNull()
})

test('a player who joins a clan that has just been closed is told to wait, not that they are in', async () => {
  const cyd = person('cyd')
  const dan = person('dan')
  const moths = { name: 'Moths', color: '#ffd166' }
  be(cyd)
  const clan = await postClanRecord({ op: 'found', ...moths, tag: 'MOTH', open: true })
  be(dan)
  render(<ClanPanel me={dan.address} />)
  const join = await screen.findByRole('button', { name: 'Join' })
  be(cyd)
  // Closes the clan after the button was drawn, so the panel still offers "Join" from its older
  // reading.
  await postClanRecord({ op: 'edit', clan, ...moths, motto: '', open: false })
  be(dan)
  fireEvent.click(join)
  await screen.findByText('waiting for an answer')
  expect(screen.queryByText("You're in Moths.")).toBeNull()
})
