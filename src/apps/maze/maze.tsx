// The Maze: each of the chain's first blocks is a room, and players walk through them from Genesis on.
import { useRef, useState } from 'react'
import { hosts } from '#common/hosts.ts'
import { hudBarHeight } from '#games/first-person/bar/layout.ts'
import { StatusBar } from '#games/first-person/bar/status-bar.tsx'
import { WorldKey } from '#games/rooms/frame/world-key.tsx'
import type { joinWorldRoom } from '#games/rooms/join-world-room.ts'
import { WorldScreen } from '#games/rooms/world-screen.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { Spinner } from '#ui/spinner.tsx'
import styles from './maze.module.css'
import { SkullCard } from './others/skull-card.tsx'
import { ROOM_SCALE } from './others/together.ts'
import { firstState, MazeSession } from './play/session.ts'
import { MazeBoard } from './screen/board.tsx'
import { LastWords } from './screen/last-words.tsx'
import { MazePad } from './screen/pad.tsx'
import { PauseMenu } from './screen/pause-menu.tsx'
import { useSize } from './screen/use-size.ts'

interface MazeProps {
  /** Called when the player leaves. The maze must then be closed. */
  readonly onLeave: () => void
  /** Whether another world covers the maze. The maze is then paused. */
  readonly rests?: boolean
  /** Whether the player walks as a 3D avatar. Foes nearby are then shown as 3D figures, too. */
  readonly avatars?: boolean
  /** Whether other people are here as 3D avatars, too, and can talk with the player. Only possible with `avatars`. */
  readonly together?: boolean
  /** Whether a headset can be used here. */
  readonly vr?: boolean
  /**
   * Passed on only while the room is shared, so it has no effect unless both `avatars` and
   * `together` are set.
   */
  readonly join?: typeof joinWorldRoom
}

/**
 * Shown in first person once there is a `hud`. These are only texts: a key renamed here still does
 * what it did before.
 */
const HINT = {
  keys: 'W S walk, A D step aside · double-tap W to run · Space jumps · Shift crouches · click to take the mouse, then look around and click to use · wheel or 1 to 9 to switch · E to press a switch · F to emote · hold Tab for the leaderboard · M for sound · N for music · Esc for the menu',
  touch: 'Push on the left to walk, drag on the right to look, tap to use · Tap the weapon below to change it',
}

/**
 * Takes the place of `HINT` while `isFromAbove` is set.
 */
const HINT_ABOVE = {
  keys: 'W A S D walk · point and click to use · wheel or 1 to 9 to switch · E to press a switch · V for first person · Esc for the menu',
  touch: 'Push on the left to walk, drag on the right to aim, tap to use · Tap the weapon below to change it',
}

/** The usual keys for chat have other meanings in the maze. */
const CHAT_KEYS = { sayKey: 'enter', talkKey: 'b' }

/**
 * Draws what the session last reported. State comes from `MazeSession` through `tell`; the buttons
 * set no state here but call methods of the session.
 */
export default function Maze(props: MazeProps) {
  const { onLeave, rests = false, avatars = false, together = false, vr = false, join } = props
  // Null until WorldScreen calls `build`, which is why the calls below go through `?.`.
  const session = useRef<MazeSession>(null)
  const box = useRef<HTMLDivElement>(null)
  const [state, setState] = useState(firstState)
  const { width, height } = useSize(box)
  const { hud, note, paused, leaving, asksWords, board, isFromAbove } = state
  // Calculated once for both `--bar` and the `size` of StatusBar, so that the styles and the bar
  // agree on its height.
  const bar = hudBarHeight(width, height)
  // From above, the pad is raised by the bar and by `--row`, which counts as 0 if it is not set.
  // The fallback needs its unit, because `calc` can't add a bare 0 to a length.
  const lifts = { '--bar': `${bar}px`, '--pad-lift': isFromAbove ? 'calc(var(--bar) + var(--row, 0px))' : 'var(--bar)' }
  const isShared = avatars && together
  // An open board still counts as playing: `onBack` then closes the board, and pauses the game
  // only if there is no board. While this is false, `onBack` is undefined, and the tools, the
  // skull card and the pad are not drawn. The check of `hud` also tells TypeScript that `hud`
  // isn't null wherever `isPlaying` holds.
  const isPlaying = hud !== null && !paused && !leaving && !asksWords

  return (
    <div ref={box} className={styles.maze} style={lifts as React.CSSProperties}>
      <WorldScreen
        fov={72}
        near={0.1}
        far={400}
        longestStep={0.05}
        rests={rests}
        vr={vr}
        onBack={isPlaying ? () => (board ? session.current?.showBoard(false) : session.current?.pause()) : undefined}
        {...(isShared && { room: 'maze', people: { scale: ROOM_SCALE }, join, ...CHAT_KEYS, hasMenu: paused !== null })}
        build={(kit) => {
          // Kept in the ref as well as returned, so that the handlers here and WorldScreen work on
          // the same session. It gets the `onLeave` and `avatars` of the render whose `build` ran;
          // later values of these props don't reach it.
          session.current = new MazeSession(kit, {
            // Merges a partial change into the latest state, so that several reports before the
            // next render don't undo each other. The merge is shallow: a change of `hud` must
            // bring the whole `hud`.
            tell: (change) => setState((before) => ({ ...before, ...change })),
            onLeave,
            hasFigures: avatars,
          })
          return session.current
        }}
        title={hud?.place ?? 'Velmora Maze'}
        line={hud?.tally}
        tools={
          isPlaying && (
            <>
              <WorldKey
                sign={isFromAbove ? 'walk' : 'map'}
                title="First person or from above (V)"
                onClick={() => session.current?.switchView()}
              >
                {isFromAbove ? 'First person' : 'Top view'}
              </WorldKey>
              <WorldKey onClick={() => session.current?.pause()}>Menu</WorldKey>
              {!vr && (
                <WorldKey
                  rare
                  title="Open the maze in a browser, where a headset can enter it"
                  onClick={() => openExternalUrl(`${hosts.productSite}maze.html`)}
                >
                  Open in VR
                </WorldKey>
              )}
            </>
          )
        }
        hint={hud ? (isFromAbove ? HINT_ABOVE : HINT) : undefined}
      >
        <div className={styles.says}>
          {!hud && (
            <p className={styles.note}>
              <Spinner label="Reading the land…" size={18} />
            </p>
          )}
          <p role="status" className={styles.note} hidden={note === null || board !== null}>
            {leaving === 'writing' && <Spinner />} {note}
          </p>
          {isPlaying && !board && hud.skull && <SkullCard skull={hud.skull} />}
          {asksWords && <LastWords onLeave={(words) => session.current?.leaveWords(words)} />}
        </div>
        {isPlaying && <MazePad session={session} hasBoard={board !== null} isRow={isFromAbove} />}
        {board && <MazeBoard {...board} onClose={() => session.current?.showBoard(false)} />}
        {hud && (
          <StatusBar
            state={hud.bar}
            size={bar}
            width={width}
            up={true}
            onWeapon={() => session.current?.nextWeapon()}
          />
        )}
        {leaving && <div className={styles.veil} />}
        {paused && !leaving && <PauseMenu state={{ ...state, paused }} session={session} />}
      </WorldScreen>
    </div>
  )
}
