// The casino's picture, and the texts and buttons that are shown over it.
import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react'
import { useOnScreen } from '#games/rooms/use-on-screen.ts'
import { Button } from '#ui/controls/button.tsx'
import { useBackKey } from '#ui/page/use-back-key.ts'
import { Cage } from '../cage/cage.tsx'
import type { Stroke } from '../game.ts'
import type { OpenCasino } from '../open-casino.ts'
import { formatDollars } from '../rules/money.ts'
import styles from './casino.module.css'
import { ElevatorPanel } from './elevator.tsx'
import { runFrames } from './frames.ts'
import { Hud } from './hud.tsx'
import { Keys } from './keys.tsx'
import { isSameOverlay, type Overlay, overlayOf } from './overlay.ts'
import { Talk } from './talk.tsx'

const LOUNGE = 5

interface CasinoScreenProps {
  /** Opens the casino that is shown; it closes with the screen. */
  open: () => OpenCasino
}

export function CasinoScreen({ open }: CasinoScreenProps) {
  const [shown, setShown] = useState<ShownProps | null>(null)
  useEffect(() => {
    const casino = open()
    let overlay = overlayOf(casino)
    // This runs for every frame, so React is told only if something has changed.
    const follow = () => {
      const next = overlayOf(casino)
      if (isSameOverlay(overlay, next)) return
      overlay = next
      setShown({ casino, overlay, follow })
    }
    setShown({ casino, overlay, follow })
    return () => casino.close()
  }, [open])
  return shown ? <Shown {...shown} /> : <div className={styles.casino} />
}

interface ShownProps {
  casino: OpenCasino
  overlay: Overlay
  /** Updates the texts and buttons over the picture. */
  follow: () => void
}

function Shown({ casino, overlay, follow }: ShownProps) {
  const box = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const strip = useRef<HTMLElement>(null)
  const keys = useRef<HTMLElement>(null)
  const isShown = useOnScreen(box, 0)
  const isInSight = useOnScreen(box)
  const { place, isJustThere, floor, notice, action, hint, buttons } = overlay
  const isAway = place === 'game' || place === 'outside'

  useEffect(() => {
    if (!isShown || !canvas.current || !box.current) return
    return runFrames(casino, { box: box.current, canvas: canvas.current, strip, keys }, follow)
  }, [casino, isShown, follow])
  useEffect(() => casino.beInSight(isInSight), [casino, isInSight])
  // Focuses the picture when the player comes to another place, so that the keyboard works there. The elevator and the
  // cage have dialogs, which take the focus themselves.
  useEffect(() => {
    if (place !== 'elevator' && place !== 'cage') canvas.current?.focus({ preventScroll: true })
  }, [place])

  /** Makes a press handler that also updates the texts and buttons over the picture. */
  const run = (change: () => void) => () => {
    change()
    follow()
  }
  const leave = run(() => casino.leave())
  useBackKey(isAway, leave)

  const stroke = (kind: Stroke['kind']) => (event: PointerEvent<HTMLCanvasElement>) => {
    const { clientX, clientY, currentTarget, pointerType, button, pointerId } = event
    if (kind === 'down') {
      if (box.current) box.current.dataset.keys = 'false'
      currentTarget.focus({ preventScroll: true })
      // Keep following the stroke outside the picture. Otherwise the game would not notice the stroke's end.
      if (event.isTrusted) currentTarget.setPointerCapture(pointerId)
    }
    const { left, top } = currentTarget.getBoundingClientRect()
    const x = (clientX - left) / casino.scale
    const y = (clientY - top) / casino.scale
    const at = Math.abs(performance.now() - event.timeStamp) < 5000 ? event.timeStamp : performance.now()
    casino.stroke({ kind, x, y, at, touch: pointerType !== 'mouse' }, button === 2)
  }
  const key = (isDown: boolean) => (event: KeyboardEvent) => {
    if (box.current) box.current.dataset.keys = 'true'
    if (event.ctrlKey || event.metaKey || event.altKey) return
    if (casino.key(event.key, isDown)) event.preventDefault()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: it only hands the focus back.
    <div
      ref={box}
      className={styles.casino}
      // Focus the picture after a click. Otherwise the clicked button would keep the focus, or lose it when it is
      // disabled, and Escape would not reach the game.
      onClick={({ detail }) => (isAway || isJustThere) && detail > 0 && canvas.current?.focus({ preventScroll: true })}
    >
      {/* biome-ignore lint/a11y/noInteractiveElementToNoninteractiveRole: the picture takes keys of its own. */}
      <canvas
        ref={canvas}
        tabIndex={0}
        role="application"
        aria-label="The casino. Arrow keys walk, the space bar uses what is within reach, Escape leaves a game."
        className={styles.picture}
        data-hand={place === 'game'}
        onKeyDown={key(true)}
        onKeyUp={key(false)}
        onBlur={() => casino.letGo()}
        onPointerDown={stroke('down')}
        onPointerMove={stroke('move')}
        onPointerUp={stroke('up')}
        onPointerCancel={stroke('cancel')}
        onPointerLeave={({ pointerType }) => pointerType === 'mouse' && casino.rest()}
        onContextMenu={(event) => place === 'game' && event.preventDefault()}
      />
      <Hud ref={strip} {...overlay} onSound={() => casino.hear()} />
      <p role="status" className={styles.notice} hidden={!notice}>
        {notice}
      </p>
      {place === 'floor' && (
        <div className={styles.bottom}>
          {hint && <p className={styles.hint}>{hint}</p>}
          {action && (
            <Button kind="main" onClick={run(() => casino.actHere())}>
              {action}
            </Button>
          )}
          <Talk
            {...overlay}
            where={floor === LOUNGE ? 'the lounge' : 'this floor'}
            onSay={(text) => void casino.room.say(text)}
          />
        </div>
      )}
      {isAway && (
        <Keys
          ref={keys}
          keys={buttons}
          out={place === 'outside' ? 'Go back in' : 'Leave'}
          onPress={(at, label) => run(() => casino.pressKey(at, label))()}
          onLeave={leave}
        />
      )}
      {place === 'elevator' && (
        <ElevatorPanel floor={floor} isOpen={(n) => casino.isOpen(n)} onChoose={(n) => run(() => casino.ride(n))()} />
      )}
      {place === 'cage' && <Cage house={casino.house} chips={formatDollars(overlay.chips)} onDone={leave} />}
      {isJustThere && <i className={styles.shield} />}
    </div>
  )
}
