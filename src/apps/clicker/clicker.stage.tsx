// The click race with made-up answers; ?state=empty shows it before anybody has clicked.
import { AppStage } from '../../../test/app-stage.tsx'
import Clicker from './clicker.tsx'

/**
 * Repeats the digits and cuts at 64 characters, so the length is right for numbers of more than
 * one digit too: `txid(7)` is sixty-four sevens.
 */
const txid = (i: number) => String(i).repeat(64).slice(0, 64)
const words = [
  ['gm', 402_118],
  ['hello', 288_040],
  ['wagmi', 41_022],
  ['heron', 1904],
  ['otter', 240],
].map(([word, n]) => ({ word, n }))

const BOARD = {
  clicks: 1_204_118,
  lastMinute: 1890,
  words,
  mine: { word: 'gm', n: 402_118, place: 1 },
  latest: ['gm', 'hello', 'otter', 'wagmi', 'rye'].map((word, i) => ({ word, txid: txid(i + 1) })),
}
/**
 * Keep `behind` in step with `standing`: 5120 for the leader less 4708 for gm is 412.
 */
const WEEK = {
  week: { left: 187_200 },
  clicks: 18_204,
  mine: { word: 'gm', n: 4708, place: 2, behind: 412 },
  standing: [
    ['wagmi', 5120],
    ['gm', 4708],
    ['hello', 3011],
  ].map(([word, n]) => ({ word, n })),
  last: { word: 'hello', n: 6022, clicks: 20_418, txid: txid(7) },
}

/**
 * The empty answers leave out `mine` and `lastMinute`, as the shape of the board allows;
 * `askBoard` then turns the absent `mine` into null.
 */
export const ClickRace = () => (
  <AppStage
    answers={{ '/api/clicks/race': WEEK, '/api/clicks': BOARD, '/api/network/payees': {} }}
    empty={{
      '/api/clicks/race': { week: { left: 9 }, standing: [], clicks: 0 },
      '/api/clicks': { clicks: 0, words: [], latest: [] },
    }}
    app={() => <Clicker />}
  />
)
