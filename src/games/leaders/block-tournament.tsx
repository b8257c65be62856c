// The tournament of a block: its standings, and those of earlier blocks.
import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ReadView } from '#ui/read-view.tsx'
import type { BlockTournament } from '../rooms/events.ts'
import { LeaderRows } from './leader-rows.tsx'
import styles from './leaders.module.css'
import { TournamentStats } from './numbers.tsx'
import { ChainLink } from './on-chain.tsx'
import { fetchWorldTournament, type TournamentView } from './records.ts'
import { playerDisplayName } from './texts.ts'
import { useBoard } from './use-board.ts'

/**
 * Both may be null: without an id no row is marked as the player's own, and without a live
 * tournament only a change of block alters the key of the read.
 */
interface BlockTournamentProps {
  /** The player's id in the room, which is also their address on the boards. */
  readonly me: string | null
  /** The tournament as the room tells it. When it changes, the standings are read again. */
  readonly live: BlockTournament | null
}

/**
 * The chosen block drives everything: it goes into the request, the answer fills the head, the
 * rows and the list of earlier blocks, and `choose` is called from the head with null or from that
 * list with a number.
 */
export function BlockTournamentView({ me, live }: BlockTournamentProps) {
  /** The earlier block that was chosen; null for the current one. */
  const [block, setBlock] = useState<number | null>(null)
  // The address of the open row. It lives here because the rows themselves keep no state.
  const [open, setOpen] = useState<string | null>(null)
  // Only the block, the addresses and points at the top, and the player's own points count as
  // news. They become part of a JSON string below, so a new `live` object with equal values gives
  // the same string and no new read.
  const news = live && [live.block, live.top.map(({ addr, points }) => [addr, points]), live.you?.points]
  // The old standings stay until the next ones are here.
  const read = useBoard('tournament', () => fetchWorldTournament(block), JSON.stringify([block, news]))
  // Closes the open row as well, since a player may stand in both blocks and their row would
  // otherwise stay open in the new standings.
  const choose = (next: number | null) => {
    setBlock(next)
    setOpen(null)
  }
  // Empty standings are handled inside the view, not by `ReadView`, so the head and the earlier
  // blocks stay in reach when nobody has played. The button back depends on the chosen block, not
  // on the answer, so it appears at once, even while the old standings still show.
  return (
    <>
      <ReadView read={read} loading="…" shape="rows" empty="">
        {(view) => (
          <>
            <Head view={view} onNow={block === null ? undefined : () => choose(null)} />
            {view.standings.length === 0 ? (
              <p className={styles.note}>
                {view.over
                  ? 'Nobody played in this block.'
                  : 'No rounds yet in this block. Two with their hands up in the Arena start one.'}
              </p>
            ) : (
              <LeaderRows
                label="Standings"
                me={me}
                open={open}
                onOpen={setOpen}
                rows={view.standings}
                place={({ place }) => place}
                value={({ points }) => `${points} pts`}
                details={(row) => <TournamentStats s={row} />}
              />
            )}
            <Earlier view={view} onChoose={choose} />
          </>
        )}
      </ReadView>
      <p className={styles.note}>
        Every block is a new tournament. A round is worth 10 points for the win, 6 for second, 4 for third and 1 for any
        other place, and 2 for each knockout. Free to play.
      </p>
    </>
  )
}

/**
 * Without a block to show, the heading says that the chain is awaited, and "on now" is left out;
 * "over" would still appear.
 */
function Head({ view: { showing, over, chain }, onNow }: { view: TournamentView; onNow: (() => void) | undefined }) {
  // Shown only while there is a block but no transaction for it yet. A finished block waits for
  // the next standings record, a running one first for the next block.
  const waits = over ? 'goes on chain with the next standings record' : 'goes on chain once the next block comes'
  return (
    <div className={styles.block}>
      <h3>{showing === null ? 'Waiting for the chain' : `Block ${groupDigits(showing)}`}</h3>
      {(over || showing !== null) && <span className={over ? styles.over : styles.on}>{over ? 'over' : 'on now'}</span>}
      {chain ? (
        <ChainLink label="On chain" hint="The standings record that carried this block's tournament" to={chain} />
      ) : (
        showing !== null && <small>{waits}</small>
      )}
      {onNow && <Pill onClick={onNow}>Back to now</Pill>}
    </div>
  )
}

/**
 * Offers the recent blocks other than the shown and the current one. The way back to the current
 * block is the button in the head.
 */
function Earlier({ view, onChoose }: { view: TournamentView; onChoose: (block: number) => void }) {
  // With 1,199 showing, 1,200 current and 1,200, 1,199 and 1,198 in the list, only 1,198 is left.
  // If the current block is unknown, only the shown one is dropped.
  const earlier = view.recent.filter(
    ({ block }) => block !== view.showing && (view.block === null || block < view.block),
  )
  // Leaves out the heading too when there is nothing to list.
  if (earlier.length === 0) return null
  // The block number is the key of a row, so the list must name each block once. A block without a
  // winner gets a dash.
  return (
    <>
      <h3>Earlier blocks</h3>
      <Rows label="Earlier blocks">
        {earlier.map(({ block, winner, players, chain }) => (
          <Row
            key={block}
            tip="Show this block's standings"
            title={`Block ${groupDigits(block)}`}
            line={winner ? `${playerDisplayName(winner)} won` : '–'}
            side={`${players} played${chain ? ' · on chain' : ''}`}
            onPress={() => onChoose(block)}
          />
        ))}
      </Rows>
    </>
  )
}
