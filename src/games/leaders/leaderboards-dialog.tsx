// The leaderboards: all time, and block by block.
import { useState } from 'react'
import { Dialog } from '#ui/dialogs/dialog.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { ReadView } from '#ui/read-view.tsx'
import type { BlockTournament } from '../rooms/events.ts'
import { BlockTournamentView } from './block-tournament.tsx'
import { LeaderRows } from './leader-rows.tsx'
import styles from './leaders.module.css'
import { PlayerStats } from './numbers.tsx'
import { ChainStandingsNote, OnChainRankLinks } from './on-chain.tsx'
import { fetchWorldLeaders, fetchWorldStats } from './records.ts'
import { LEADER_TABS, type LeaderTab, leaderValueText } from './texts.ts'
import { useBoard } from './use-board.ts'

/**
 * These two boards leave players out until they have enough play, so an empty one needs its own
 * reason. The other boards fall back to the general text in `Board`.
 */
const EMPTY: Partial<Record<LeaderTab, string>> = {
  kd: 'Nobody has ten knockouts either way yet.',
  accuracy: 'Nobody has fifty shots and swings yet.',
}

interface LeaderboardsProps {
  /** The player's id in the room, which is also their address on the boards. */
  readonly me: string | null
  readonly onClose: () => void
  /**
   * The tab to open with. It is read on the first render only; a later change doesn't switch the
   * tab.
   */
  readonly start?: LeaderTab
  /** The room's tournament as it stands. */
  readonly tournament?: BlockTournament | null
}

/**
 * Holds the chosen tab and passes `me` down. The block tab has its own view because it reads one
 * tournament, with a choice of blocks, instead of a ranking of all time.
 */
export function LeaderboardsDialog({ me, onClose, start = 'xp', tournament = null }: LeaderboardsProps) {
  const [tab, setTab] = useState<LeaderTab>(start)
  // The key on `Board` makes React build it anew for each tab. Without it, the open row, and
  // possibly the old board's rows, would carry over to the next board.
  return (
    <Dialog title="Leaderboards" onClose={onClose}>
      <div>
        <p className={styles.note}>{tab === 'block' ? 'block by block' : 'all time'}</p>
        <Tabs label="Boards" options={LEADER_TABS} value={tab} onChange={setTab} small />
      </div>
      {tab === 'block' ? <BlockTournamentView me={me} live={tournament} /> : <Board key={tab} board={tab} me={me} />}
    </Dialog>
  )
}

/**
 * The type shuts out the block tab, which has no ranking to fetch here.
 */
function Board({ board, me }: { board: Exclude<LeaderTab, 'block'>; me: string | null }) {
  const [open, setOpen] = useState<string | null>(null)
  // The board's name is both the key of the read and the argument handed to the fetcher.
  const read = useBoard(board, (by) => fetchWorldLeaders(by))
  return (
    <>
      <ReadView read={read} shape="rows" empty={EMPTY[board] ?? 'Nobody yet. Hands up and go.'}>
        {(rows) => (
          <LeaderRows
            label={LEADER_TABS[board]}
            me={me}
            open={open}
            onOpen={setOpen}
            rows={rows}
            place={({ rank }) => rank}
            value={(row) => leaderValueText(board, row)}
            details={({ addr }) => <Player addr={addr} mine={addr === me} />}
          />
        )}
      </ReadView>
      <ChainStandingsNote />
    </>
  )
}

/**
 * Mounted only while its row is open, so a player's totals are requested on opening, not with the
 * board.
 */
function Player({ addr, mine }: { addr: string; mine: boolean }) {
  const { data, error } = useBoard(addr, fetchWorldStats)
  // Data goes before the error: if numbers are there, an error doesn't hide them. With neither,
  // the dots stand for loading.
  if (!data) return <p className={styles.note}>{error ?? '…'}</p>
  return (
    <>
      <PlayerStats s={data} />
      <OnChainRankLinks addr={addr} mine={mine} />
    </>
  )
}
