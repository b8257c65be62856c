/*
 * Drives the leaderboards dialog as a user would, by clicking tabs, rows and buttons, against a
 * table of canned answers. A stub of the network function looks up each request's path in that
 * table, which is built anew before each test so that a test may add to it. The last test calls
 * the rank and text helpers directly. Clicks start reads that end later, so results are awaited
 * with `findBy` queries.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { rankOf, rankProgress, weaponsNewlyOpened } from '../rooms/ranks.ts'
import { LeaderboardsDialog } from './leaderboards-dialog.tsx'
import { ordinalText, playerDisplayName } from './texts.ts'

/**
 * Has neither name nor number, so the shortened address "1AnnAd…" is shown.
 */
const ANN = { addr: '1AnnAddress', name: null, number: null }
const numbers = { xp: 120, kills: 4, wins: 0, kd: 1.3, accuracy: 0.256, hits: 9, rounds: 2 }
const TXID = 'ab'.repeat(32)

let answers: Record<string, unknown>
let stop: () => void
// Fresh answers for each test, since one of them adds an entry.
beforeEach(() => {
  answers = {
    '/api/world/leaders?by=xp&limit=50': { people: [{ ...ANN, ...numbers, rank: 1, level: 13 }] },
    '/api/world/stats/1AnnAddress': { ...numbers, addr: ANN.addr, level: 13, deaths: 3, uses: 0, dealt: 70, best: 2 },
    '/api/world/chain/1AnnAddress': { standing: { txid: TXID }, tournaments: [{ block: 7, txid: TXID }] },
    '/api/world/chain': {},
    '/api/world/tournament': {
      showing: 1200,
      block: 1200,
      over: false,
      chain: null,
      standings: [{ ...ANN, place: 1, points: 12, rounds: 1, wins: 1, podiums: 1, kills: 1, best: 1 }],
      recent: [{ block: 1199, winner: ANN, players: 3, chain: TXID }],
    },
    '/api/world/tournament?block=1199': { showing: 1199, block: 1200, over: true, standings: [], recent: [] },
  }
  // Drops the scheme and host and looks up the rest exactly, query included, so a changed order of
  // parameters would miss. A path that isn't in the table gets a 404, which stands for a failing
  // reader.
  stop = answerRequests(async (url) => {
    const answer = answers[String(url).replace(/^https?:\/\/[^/]+/, '')]
    return new Response(JSON.stringify(answer ?? {}), { status: answer ? 200 : 404 })
  })
})
// Unmounts the dialog first, so that nothing on screen can still make a request when the stub is
// gone.
afterEach(() => {
  cleanup()
  stop()
})

/**
 * Without an argument no `start` is passed, and the dialog's own default, the XP board, is tested.
 */
const open = (start?: 'block') =>
  render(<LeaderboardsDialog me={ANN.addr} onClose={vi.fn()} {...(start && { start })} />)

test("a row of the leaderboard opens to the player's numbers, and to their records on chain", async () => {
  open()
  fireEvent.click(await screen.findByRole('button', { name: /1AnnAd… \(you\)/ }))
  // The stats have an accuracy of 0.256 but no uses, so a dash is expected rather than 26%.
  expect((await screen.findByText('Accuracy', { selector: 'dt' })).nextSibling?.textContent).toBe('–')
  expect(screen.getByText('Best place').nextSibling?.textContent).toBe('2nd')
  // A single tournament is named by its block; several would be counted instead.
  await screen.findByRole('button', { name: 'Block 7 ↗' })
})

test('another leaderboard starts without the old rows, and says why it is empty', async () => {
  open()
  fireEvent.click(await screen.findByRole('button', { name: /you/ }))
  fireEvent.click(screen.getByRole('tab', { name: 'Wins' }))
  // Checked without waiting, right after the click: the old row must be gone before the new answer
  // is in.
  expect(screen.queryByRole('button', { name: /you/ })).toBeNull()
  // The table has no entry for wins, so this read fails.
  await screen.findByText('The reader did not answer. Trying again in a moment.')
  // Added before the click on the tab, since that click starts the read. An empty list is a good
  // answer and must not look like a failure.
  answers['/api/world/leaders?by=kd&limit=50'] = { people: [] }
  fireEvent.click(screen.getByRole('tab', { name: 'K/D' }))
  await screen.findByText('Nobody has ten knockouts either way yet.')
})

// Block 1,200 is running and not on chain, so the waiting text comes first. Block 1,199 is over
// with no standings, which gives the other empty text.
test('the leaderboard can show an earlier block, and go back to the current one', async () => {
  open('block')
  await screen.findByText('goes on chain once the next block comes')
  fireEvent.click(screen.getByRole('button', { name: /Block 1,199.*1AnnAd… won.*3 played · on chain/ }))
  await screen.findByText('Nobody played in this block.')
  fireEvent.click(screen.getByRole('button', { name: 'Back to now' }))
  await screen.findByText('Block 1,200')
})

test('players are shown with the right rank, place and name', () => {
  // Levels outside 0 to 59 go to the nearest end, a value that isn't a number counts as 0, and
  // 12.9 loses its fraction.
  const levels = [0, 59, 75, -3, 'x', 12.9].map((level) => rankOf(level).badge)
  expect(levels).toEqual(['bronze-1-1', 'diamond-3-4', 'diamond-3-4', 'bronze-1-1', 'bronze-1-1', 'silver-1-1'])
  // 50 of the 200 points between the two levels: 50 / 200 = 0.25.
  expect(rankProgress({ xp: 150, from: 100, next: 300 })).toBe(0.25)
  expect(weaponsNewlyOpened(['a'], ['a', 'b'])).toEqual(['b'])
  // With no earlier list to compare with, nothing counts as new.
  expect(weaponsNewlyOpened(null, ['a'])).toEqual([])
  // 11, 12, 13 and 111 take "th" in spite of their last digit, while 21, 22 and 101 follow it.
  const places = [1, 2, 3, 4, 11, 12, 13, 21, 22, 101, 111].map(ordinalText).join(' ')
  expect(places).toBe('1st 2nd 3rd 4th 11th 12th 13th 21st 22nd 101st 111th')
  expect(playerDisplayName({ ...ANN, number: 12 })).toBe('#12')
})
