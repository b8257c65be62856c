/*
 * Shows the games as tiles, the user's own results, and one leaderboard at a time. All three
 * boards are read whichever tab is chosen, because the user's lines for downhill and maze are
 * looked up in the same standings that the ranking shows. The fights line comes from a read of its
 * own, by the user's address. The chosen tab lives in the component's state and is also stored for
 * the next visit.
 */
import { type ReactNode, useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { Medals, Ranking } from '#games/leaders/ranking.tsx'
import { Button } from '#ui/controls/button.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Icon } from '#ui/icon.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { useSigner } from '#ui/people/use-people.ts'
import { ReadView } from '#ui/read-view.tsx'
import { type Read, useRead } from '#ui/use-read.ts'
import { BOARDS, type BoardId, isBoard, type OwnFights, ownFightsText, readOwnFights, type Standing } from './boards.ts'
import styles from './games.module.css'

const BOARD_KEY = 'games.board'
/**
 * Limits the ranking only. The user's own line is searched for in the whole board, so somebody in
 * 14th place has a line under "You" without being in the ranking.
 */
const SHOWN = 10
const TAB_NAMES = { ski: BOARDS.ski.name, maze: BOARDS.maze.name, fights: BOARDS.fights.name }

/**
 * The stored text may be missing or name no board. Unchecked, it would be used as a key into
 * `boards` and find nothing to show.
 */
function storedBoard(): BoardId {
  const stored = readStored(BOARD_KEY)
  return isBoard(stored) ? stored : 'ski'
}

/**
 * Data is looked at before a failure, so results at hand are shown even if the state is "failed".
 * Null data without a failure means no fights.
 */
const ownFightsLine = ({ state, data }: Read<OwnFights | null>): string => {
  if (state === 'loading') return 'reading…'
  return data ? ownFightsText(data) : state === 'failed' ? 'not read' : 'no fights yet'
}

interface GamesProps {
  games: readonly AppEntry[]
  onOpen: (id: string) => void
  /** Opens the folder of games, so that the user can rearrange it; null if there is no such folder. */
  onEdit: (() => void) | null
}

/** The games, with the user's results and the leaderboards of downhill, maze and fights. */
export default function Games({ games, onOpen, onEdit }: GamesProps) {
  // The function itself is passed, not its result, so the storage is read for the first render
  // only.
  const [board, setBoard] = useState(storedBoard)
  const me = useSigner()?.address ?? null
  // The hooks are called one by one, unconditionally, because React needs the same hooks in the
  // same order at each render. The `Record` type makes a new board id without a read a type error.
  const boards: Record<BoardId, Read<Standing[]>> = {
    ski: useRead('ski', BOARDS.ski.read),
    maze: useRead('maze', BOARDS.maze.read),
    fights: useRead('fights', BOARDS.fights.read),
  }
  const ownFights = useRead(me, readOwnFights)

  // Loading and failure are ruled out before the search, so that "not on the board yet" isn't said
  // of a board that is unread.
  const ownOn = (id: BoardId): ReactNode => {
    if (boards[id].state === 'loading') return 'reading…'
    if (boards[id].state === 'failed') return 'not read'
    // Matches by address, since two players can have the same name. Without a signer `me` is null
    // and matches no row.
    const own = boards[id].data?.find(({ addr }) => addr === me)
    if (!own) return 'not on the board yet'
    return (
      <span className={styles.own}>
        {own.own}
        {own.medals?.some((times) => times > 0) && ' ·'} <Medals won={own.medals} />
      </span>
    )
  }
  const choose = (id: BoardId) => {
    writeStored(BOARD_KEY, id)
    setBoard(id)
  }

  // " (you)" is added to a copy of the user's row, because the standings in `boards` are also used
  // by `ownOn`.
  return (
    <>
      <AppTop title="Games" />
      <Page>
        {onEdit && (
          <Button kind="quiet" className={styles.edit} onClick={onEdit}>
            <Icon name="edit" size={16} />
            Edit folder
          </Button>
        )}
        <ul aria-label="Games" className={styles.tiles}>
          {games.map((entry) => (
            <li key={entry.id}>
              <button type="button" title={entry.note} onClick={() => onOpen(entry.id)}>
                <AppGlyph entry={entry} />
                {entry.name}
              </button>
            </li>
          ))}
        </ul>
        <div className={styles.standings}>
          <section>
            <h2>You</h2>
            <Rows>
              <Row title="Velmora Downhill" line={ownOn('ski')} />
              <Row title="Velmora Maze" line={ownOn('maze')} />
              <Row title="Fights" line={ownFightsLine(ownFights)} />
            </Rows>
          </section>
          <section>
            <h2>Boards</h2>
            <Tabs label="Boards" small options={TAB_NAMES} value={board} onChange={choose} />
            <ReadView read={boards[board]} loading="Reading the board…" empty="Nobody on this board yet.">
              {(players) => (
                <Ranking
                  label={TAB_NAMES[board]}
                  players={players
                    .slice(0, SHOWN)
                    .map((one) => (one.addr === me ? { ...one, name: `${one.name} (you)` } : one))}
                  me={me}
                />
              )}
            </ReadView>
          </section>
        </div>
      </Page>
    </>
  )
}
