// Velmora Downhill: a game in which you ski down through the districts, ahead of an avalanche.
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import { useOnScreen } from '#games/rooms/use-on-screen.ts'
import { useSigner } from '#ui/people/use-people.ts'
import { OverCard, PausedCard, ReadyCard } from './cards/cards.tsx'
import { FIRST, SkiGame } from './game.ts'
import { HudPanel } from './hud.tsx'
import styles from './ski.module.css'

/**
 * The game lives outside React: `SkiGame` gets `setState` and hands over each new state, from
 * which the panel, the note and the cards are drawn. Input goes the other way, as calls on the
 * game.
 */
export default function SkiApp() {
  const box = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const [state, setState] = useState(FIRST)
  const [game, setGame] = useState<SkiGame | null>(null)
  const me = useSigner()?.address ?? null
  const isShown = useOnScreen(box, 0)

  // One game is made for each mount. The observer also reports once when it starts to observe, so
  // the game learns its size without waiting for a resize. On unmount it is disconnected first, so
  // that no measurement reaches a closed game.
  useEffect(() => {
    const opened = new SkiGame(setState)
    setGame(opened)
    const element = box.current
    const measure = new ResizeObserver(() => opened.measure(element?.clientWidth ?? 0, element?.clientHeight ?? 0))
    if (element) measure.observe(element)
    return () => {
      measure.disconnect()
      opened.close()
    }
  }, [])
  // Kept apart from the effect that opens the game, so that a wallet that arrives late or changes
  // does not throw away the run.
  useEffect(() => {
    if (game) game.me = me
  }, [game, me])
  // What `play` returns is the effect's cleanup: React calls it when the slope leaves the screen
  // or the component unmounts.
  useEffect(() => {
    if (game && isShown && canvas.current) return game.play(canvas.current)
  }, [game, isShown])

  // The game gets the pointer as fractions of the canvas, whatever its size on the page: 300
  // pixels from the left of a canvas 400 wide is 0.75.
  const steer = ({ clientX, clientY, currentTarget }: PointerEvent<HTMLCanvasElement>) => {
    const { left, top, width, height } = currentTarget.getBoundingClientRect()
    game?.steerTo((clientX - left) / width, (clientY - top) / height)
  }
  const { phase, note, hud, result } = state
  const isRunning = phase === 'run'
  return (
    <div ref={box} className={styles.slope}>
      {/* biome-ignore lint/a11y/noInteractiveElementToNoninteractiveRole: the slope takes keys of its own. */}
      <canvas
        ref={canvas}
        tabIndex={0}
        role="application"
        aria-label="The slope. Left and right turn, down goes straight, up slows, the space bar jumps, P pauses."
        className={styles.course}
        onKeyDown={(event) => {
          // Leaves shortcuts such as Ctrl+P to the browser. Releasing a key has no such check, so
          // a key that was held before Ctrl went down is still let go.
          if (event.ctrlKey || event.metaKey || event.altKey) return
          // Only keys that the game used are kept from the browser; Tab, for example, can still
          // move the focus if the game has no use for it.
          if (game?.key(event, true)) event.preventDefault()
        }}
        onKeyUp={(event) => game?.key(event, false) && event.preventDefault()}
        onBlur={() => game?.letGo()}
        onPointerDown={(event) => {
          event.currentTarget.focus()
          // A finger has no position before it touches, so the touch itself must steer. A mouse
          // already steers by moving, which leaves its main button free for the jump.
          if (event.pointerType !== 'mouse') steer(event)
          else if (event.button === 0) game?.jump()
        }}
        onPointerMove={steer}
      />
      <HudPanel hud={hud} isRunning={isRunning} best={state.board?.best.find(({ addr }) => addr === me)?.best} />
      <p role="status" className={styles.note} hidden={note === null}>
        {note}
      </p>
      {isRunning && (
        <button
          type="button"
          className={styles.jump}
          data-ready={hud.canJump}
          onPointerDown={(event) => {
            // The jump comes with the press, not the release. The click that follows has a
            // `detail` of at least 1, so `onClick` ignores it and one press makes one jump.
            event.preventDefault()
            event.stopPropagation()
            game?.jump()
          }}
          // A press without a pointer, for example by a screen reader.
          onClick={({ detail }) => detail === 0 && game?.jump()}
        >
          Jump
        </button>
      )}
      {phase === 'ready' && <ReadyCard state={state} me={me} onSki={() => game?.start()} />}
      {phase === 'paused' && <PausedCard onGoOn={() => game?.goOn()} />}
      {phase === 'over' && result && <OverCard state={state} result={result} me={me} onSki={() => game?.start()} />}
    </div>
  )
}
