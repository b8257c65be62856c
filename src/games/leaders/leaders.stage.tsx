// All sixty badges in two of the sizes in which the games show them, and the boards with made-up numbers.
import { useRequest as answerRequests } from '#common/request.ts'
import { rankOf, rankText } from '../rooms/ranks.ts'
import { LeaderboardsDialog } from './leaderboards-dialog.tsx'
import { RankBadge } from './rank-badge.tsx'

/**
 * Pairs of width and height. The smaller one is the size used in the rows of the boards. `as
 * const` keeps them as pairs, so that both numbers can be unpacked below.
 */
const SIZES = [
  [72, 48],
  [34, 22],
] as const

/**
 * Levels 0 to 59 give each badge once; higher levels would only repeat the last.
 */
export const Badges = () => (
  <main style={{ padding: 16 }}>
    <h1>Badges</h1>
    <ul style={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fill, minmax(170px, 1fr))', gap: 8 }}>
      {Array.from({ length: 60 }, (_, level) => rankOf(level)).map((rank) => (
        <li key={rank.i} style={{ display: 'flex', alignItems: 'center', gap: 8 }}>
          {SIZES.map(([width, height]) => (
            <RankBadge key={width} badge={rank.badge} title={rankText(rank)} width={width} height={height} />
          ))}
          <small>{rankText(rank)}</small>
        </li>
      ))}
    </ul>
  </main>
)

/**
 * 64 hex digits, the length of a transaction id.
 */
const TXID = 'ab'.repeat(32)
/**
 * One list serves both the rankings and the tournament, so each player has a rank and a place.
 * Levels fall from 58 to 4. The fourth player has no name but the number 3, which shows the
 * fallback "#3".
 */
const PLAYERS = ['Mira', 'Otto', 'Juno', null, 'Ines', 'Tariq', 'Wren with a long name of many words'].map(
  (name, at) => ({
    addr: `1Player${at}`,
    name,
    number: at % 2 ? at : null,
    rank: at + 1,
    place: at + 1,
    level: 58 - 9 * at,
    xp: 9000 - 1200 * at,
    kills: 90 - at,
    deaths: 40,
    wins: 9 - at,
    kd: 2.25,
    accuracy: 0.41,
    hits: 900,
    uses: 2100,
    rounds: 12,
    points: 40 - 5 * at,
    podiums: 3,
    best: 1 + at,
    dealt: 12_000,
  }),
)
/**
 * Keyed by the word after "world/" in the address. The chain entry answers for one player and for
 * the standings alike, so it holds the fields of both. Whichever row is opened, the totals are the
 * first player's.
 */
const ANSWERS: Readonly<Record<string, unknown>> = {
  leaders: { people: PLAYERS },
  stats: PLAYERS[0],
  chain: {
    live: { outpoint: `${TXID}_0` },
    badge: `${TXID}_0`,
    standing: { txid: TXID },
    tournaments: [{ block: 925_101, txid: TXID }],
    standings: { latest: TXID },
  },
  tournament: {
    showing: 925_102,
    block: 925_102,
    over: false,
    chain: null,
    standings: PLAYERS,
    recent: [1, 2, 3].map((at) => ({ block: 925_102 - at, winner: PLAYERS[at], players: 3 + at, chain: TXID })),
  },
}

/**
 * Installs the answers while rendering, before the dialog below it renders and can ask for
 * anything.
 */
export function Leaderboards() {
  // "/world/leaders?by=xp" gives "leaders". An address without a match, or with an unknown word,
  // gets an empty object.
  answerRequests(async (url) => Response.json(ANSWERS[/world\/(\w+)/.exec(url)?.[1] ?? ''] ?? {}))
  // The mere presence of `block` in the query is enough; its value is ignored.
  const start = new URLSearchParams(location.search).has('block') ? 'block' : 'xp'
  return <LeaderboardsDialog me="1Player2" start={start} onClose={() => {}} />
}
