import {
  type CSSProperties,
  type MouseEvent,
  memo,
  type PointerEvent,
  useContext,
  useDeferredValue,
  useRef,
  useState,
} from 'react'
import { appOfWindow } from '#apps/apps.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { AppFrame, ShownApp, TitleBar } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { InSight } from '#ui/page/in-sight.ts'
import { showRecents } from '../home/home.ts'
import type { DesktopOpener } from '../opening/opener.ts'
import { RetroBar } from '../retro/retro-bar.tsx'
import { retroWindowCode } from '../retro/texts.ts'
import { followPointer } from './follow-pointer.ts'
import { changeWindows } from './open-windows.ts'
import { roomNow } from './room.ts'
import { SideBySide } from './side-by-side.tsx'
import type { DesktopWindow } from './window.ts'
import { WindowBody } from './window-body.tsx'
import styles from './window-frame.module.css'
import { movedBy, patched, resizedBy } from './window-list.ts'
import { WindowMark } from './window-mark.tsx'

interface WindowFrameProps {
  window: DesktopWindow
  opener: DesktopOpener
  walletName: string
  phone: boolean
  isTop: boolean
  /** How many places to the right of the middle this window is; null unless the windows are side by side. */
  step: number | null
}

/** The place of a frame in each layout. */
function placeOf({ window: { x, y, w, h, z, max }, phone, step }: WindowFrameProps): CSSProperties {
  if (step !== null) return { '--step': step, zIndex: 8600 - Math.abs(step) } as CSSProperties
  if (phone || max) return { zIndex: z }
  return { left: x, top: y, width: w, height: h, zIndex: z }
}

/** An open app: its title bar with the app's own top row in it, and its screen. */
export const WindowFrame = memo((props: WindowFrameProps) => {
  const { window: shown, opener, walletName, phone, isTop, step } = props
  const { id, title, min, max, browser } = shown
  const app = appOfWindow(shown.kind) ?? null
  const frame = useRef<HTMLElement>(null)
  const [bar, setBar] = useState<HTMLElement | null>(null)
  // Draw the frame at once after the tap, and then the screen, which may be large.
  const isDrawn = useDeferredValue(true, false)
  const isSideBySide = step !== null
  const isHidden = isSideBySide ? Math.abs(step) > 1 : min || (phone && !isTop)
  const isInSight = useContext(InSight) && !isHidden
  const isFree = !phone && !max

  const patch = (fields: Partial<DesktopWindow>) => changeWindows((windows) => patched(windows, id, fields))
  const follow = <Place extends Partial<DesktopWindow>>(
    press: PointerEvent<HTMLElement>,
    to: (dx: number, dy: number) => Place,
  ) => {
    const element = frame.current
    if (!element || !isFree) return
    const show = ({ x, y, w, h }: Partial<DesktopWindow>) => {
      if (x !== undefined) Object.assign(element.style, { left: `${x}px`, top: `${y}px` })
      if (w !== undefined) Object.assign(element.style, { width: `${w}px`, height: `${h}px` })
    }
    followPointer(press, { element, to, show, onEnd: patch })
  }
  /**
   * Whether the pointer is on the title bar, but not on a button or field. The whole frame has to listen for this: the
   * app puts its own top row into the bar through a portal, and React does not tell the bar of presses on that row.
   */
  const isOnBar = ({ target }: { target: EventTarget }) =>
    target instanceof Element &&
    target.closest(`.${styles.bar}`) !== null &&
    !target.closest('button, a, input, select')
  const onPointerDown = (press: PointerEvent<HTMLElement>) => {
    if (isOnBar(press)) follow(press, (dx, dy) => movedBy(shown, dx, dy, roomNow()))
  }
  const onDoubleClick = (event: MouseEvent) => {
    if (!phone && isOnBar(event)) patch({ max: !max })
  }
  const raise = () => {
    if (!isTop && !isSideBySide) opener.raiseWindow(id)
  }
  const className = [
    styles.window,
    isSideBySide ? styles.beside : phone ? styles.onPhone : max ? styles.max : styles.free,
    isTop && styles.top,
  ]
  return (
    <section
      ref={frame}
      aria-label={title}
      tabIndex={-1}
      hidden={isHidden}
      data-window={id}
      data-retro={isTop ? 'front' : 'window'}
      className={className.filter(Boolean).join(' ')}
      style={placeOf(props)}
      onPointerDownCapture={raise}
      onPointerDown={onPointerDown}
      onDoubleClick={onDoubleClick}
      // Raises the window that the Tab key has led into, so that people see where they are.
      onKeyUpCapture={({ key }) => key === 'Tab' && raise()}
    >
      <RetroBar title={title} code={retroWindowCode(id)} onClose={() => opener.closeWindow(id)} />
      <div inert={isSideBySide} className={styles.content}>
        <AppFrame>
          <div className={styles.bar}>
            <div ref={setBar} className={styles.own} />
            <h1 data-retro="titlebar" className={styles.title}>
              <WindowMark kind={shown.kind} size={18} />
              <span>{title}</span>
            </h1>
            {/* biome-ignore lint/a11y/noStaticElementInteractions: a press leaves the keyboard to the app, where the space bar may jump. */}
            <div data-retro="titlebar" className={styles.keys} onMouseDown={(press) => press.preventDefault()}>
              <IconButton label="minimize" onClick={() => opener.minimizeWindow(id)}>
                <Icon name="minimize" size={phone ? 20 : 16} />
              </IconButton>
              {!phone && (
                <IconButton label={max ? 'restore' : 'maximize'} onClick={() => patch({ max: !max })}>
                  <Icon name={max ? 'restore' : 'maximize'} size={16} />
                </IconButton>
              )}
              <IconButton label={`close ${title}`} onClick={() => opener.closeWindow(id)}>
                <Icon name="close" size={phone ? 20 : 16} />
              </IconButton>
            </div>
          </div>
          <TitleBar value={bar}>
            <ShownApp value={app}>
              <div className={styles.body}>
                {isDrawn && (
                  <InSight value={isInSight}>
                    <WindowBody
                      id={id}
                      kind={shown.kind}
                      title={title}
                      at={shown.at}
                      browser={browser}
                      opener={opener}
                      walletName={walletName}
                    />
                  </InSight>
                )}
              </div>
            </ShownApp>
          </TitleBar>
        </AppFrame>
      </div>
      {isFree && (
        <div
          title="resize"
          className={styles.resize}
          onPointerDown={(press) => follow(press, (dx, dy) => resizedBy(shown, dx, dy))}
        />
      )}
      {isSideBySide && (
        <SideBySide
          title={title}
          step={step}
          onClose={() => opener.closeWindow(id)}
          onOpen={() => {
            opener.raiseWindow(id)
            showRecents(null)
          }}
        />
      )}
    </section>
  )
})
