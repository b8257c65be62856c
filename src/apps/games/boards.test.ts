/*
 * Checks the texts made from board rows and fight results, with the reader's replies made up by
 * `answering`.
 */
import '../../../test/page-in-node.ts'
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { BOARDS, boardName, ownFightsText, readOwnFights } from './boards.ts'

let stop = () => {}
afterEach(() => stop())

const answering = (body: unknown, status = 200) => {
  stop = answerRequests(async () => Response.json(body, { status }))
}

// The first two rows carry no `kd`, so it is worked out: 7 / 0 falls back to the 7 knockouts, and
// 7 / 2 gives 3.50. In the third row the given 1.5 wins over 3.50.
test.each([
  [{ kills: 7, deaths: 0, wins: 0, level: 0 }, '7 KO · 0 down · K/D 7.00'],
  [{ kills: 7, deaths: 2, wins: 1, level: 3 }, '7 KO · 2 down · K/D 3.50 · 1 Arena win · level 3'],
  [{ kills: 7, deaths: 2, kd: 1.5, wins: 2, level: 0 }, '7 KO · 2 down · K/D 1.50 · 2 Arena wins'],
])('sums up the fights of a player with %o', (own, text) => expect(ownFightsText(own)).toBe(text))

test('somebody without any name is known by their address', () =>
  expect(
    [{ name: 'Ann', handle: 'ann' }, { handle: 'ann' }, { number: 0 }, {}].map((who) =>
      boardName({ addr: '1AnnABCD', ...who }),
    ),
  ).toEqual(['Ann', 'ann', '#0', '1AnnAB…']))

test('rows of a board that make no sense are left out, and a board that cannot be read says so', async () => {
  // The second row has no address and a word for its height, so it is dropped without spoiling the
  // first. "1Ann" is shorter than the six characters kept, yet still gets its "…".
  answering({ best: [{ addr: '1Ann', name: null, best: 9, runs: 23, medals: [1, 2, 0] }, { best: 'far' }] })
  expect(await BOARDS.ski.read()).toEqual([
    { addr: '1Ann', name: '1Ann…', own: 'furthest district 9 · 23 runs', score: 'district 9', medals: [1, 2, 0] },
  ])
  answering({ people: [{ addr: '1Ann', name: 'Ann', kills: 7, deaths: 2, wins: 1 }] })
  expect(await BOARDS.fights.read()).toMatchObject([{ score: '7 KO', extra: 'K/D 3.50 · 1 won' }])
  // A failed reply has to reject with the reader's own error text.
  answering({ error: 'busy' }, 503)
  await expect(BOARDS.maze.read()).rejects.toThrow('busy')
  await expect(readOwnFights('1Ann')).rejects.toThrow('busy')
})
