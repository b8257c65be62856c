/*
 * Plays one good answer and then refusals to the tray, and checks that the first numbers outlive
 * the failed reading. Requests are replaced for the test and put back after it.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { NetworkTray } from './network-tray.tsx'

let stop = () => {}
afterEach(() => stop())

test("the network's numbers stay in sight while new ones are read, and when that fails", async () => {
  const answers = [
    Response.json({ numbers: { minted: 3, current: 41 }, land: { founded: 120, parcels: 100 }, asOf: 1_700_000_000 }),
    new Response('', { status: 503 }),
    new Response('', { status: 503 }),
  ]
  stop = answerRequests(async () => answers.shift() ?? Response.error())
  render(<NetworkTray />)
  const key = screen.getByRole('button')
  fireEvent.click(key)
  // The index reports 41 as the current number, and the panel shows the one after it.
  await screen.findByText('#42')
  expect(screen.getByText('120 of 100')).toBeTruthy()
  expect(screen.getByRole('progressbar').getAttribute('aria-valuenow')).toBe('100')
  // What the index did not count is left out.
  expect(screen.queryByText('Said')).toBeNull()

  // The first click closes the panel; the second opens it and starts a new reading, which gets the
  // 503.
  fireEvent.click(key)
  fireEvent.click(key)
  expect(screen.getByText('#42')).toBeTruthy()
  await screen.findByText('the reader answered 503')
  expect(screen.getByText('#42')).toBeTruthy()
})
