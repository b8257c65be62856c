import { type CSSProperties, type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { wantsLessMotion } from '#ui/less-motion.ts'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { CARD_BACK_MARK, MARK_VIEW_BOX } from '../cards/mark.ts'
import { type CardSize, DEFAULT_CARD_SIZE, fetchCardSize, knownCardSize } from './card-size.ts'
import { type CornerPiece, cornerPieces, rimColour } from './corner-pieces.ts'
import styles from './live-html-card.module.css'
import { PageStill } from './page-still.tsx'
import { dragged, FIRST_POSE, moveOn, type Pose, turnedOver } from './pose.ts'
import { usePageRun } from './use-page-run.ts'

const DEFAULT_AFTER_MS = 9_000
const MARGIN = 16
/**
 * The longest time that the card turns for in a single frame. Without this limit, the card would jump after a pause,
 * for example when a hidden page is shown again.
 */
const LONGEST_FRAME_MS = 50

interface LiveHtmlCardProps {
  url: string
  name: string
  subtitle?: string
  /** Called when the user wants to see the page at its full size. */
  onRun?: () => void
}

/**
 * A page on a card that the user can swivel. The page runs only after a press. If the page states its size, the card
 * has the same shape.
 */
export function LiveHtmlCard({ url, name, subtitle, onRun }: LiveHtmlCardProps) {
  const size = useCardSize(url)
  const [room, setRoom] = useState({ width: 0, height: 0 })
  const [touching, setTouching] = useState(false)
  const place = useRef<HTMLDivElement>(null)
  const { card, hold, turn } = useSwivel(touching)
  const { runs, stoppedTheApp, run } = usePageRun(url)

  useLayoutEffect(() => {
    if (!place.current) return
    const watch = new ResizeObserver(([entry]) => entry && setRoom(entry.contentRect))
    watch.observe(place.current)
    return () => watch.disconnect()
  }, [])

  const scale = scaleFor(size ?? DEFAULT_CARD_SIZE, room)
  return (
    <div className={styles.stage}>
      <div ref={place} className={styles.room} data-touching={touching || undefined} {...hold}>
        {size && scale > 0 ? (
          <div ref={card} className={styles.card} style={measuresOf(size, scale)}>
            <Sides size={size} scale={scale} />
            <div className={`${styles.face} ${styles.front}`} data-fixed={size.fixed || undefined}>
              {/* A stranger's page: without an origin, its scripts share no storage with the app or with other
                  pieces. */}
              {runs ? (
                <iframe
                  key={`${runs} ${url}`}
                  src={url}
                  title={name}
                  sandbox="allow-scripts"
                  referrerPolicy="no-referrer"
                  scrolling={size.fixed ? 'no' : undefined}
                  tabIndex={touching ? 0 : -1}
                />
              ) : (
                <PageStill url={url} alt={name} />
              )}
              <i className={styles.glare} />
            </div>
            <div className={`${styles.face} ${styles.back}`}>
              <svg
                viewBox={MARK_VIEW_BOX}
                shapeRendering="crispEdges"
                aria-hidden="true"
                // biome-ignore lint/security/noDangerouslySetInnerHtml: our own mark.
                dangerouslySetInnerHTML={{ __html: CARD_BACK_MARK }}
              />
              <b>{name}</b>
              {subtitle && <small>{subtitle}</small>}
              <i className={styles.glare} />
            </div>
          </div>
        ) : (
          <Spinner label="Opening the page…" />
        )}
      </div>
      {!runs && size && (
        <div className={styles.start}>
          <Button kind="main" onClick={run}>
            ▶ Run the page
          </Button>
          {stoppedTheApp && (
            <Notice tone="warn">Quenrix stopped while this page was running, and that may happen again.</Notice>
          )}
        </div>
      )}
      <div className={styles.controls}>
        <Pill onClick={turn}>turn</Pill>
        {runs && (
          <Pill pressed={touching} title="let the pointer reach the page" onClick={() => setTouching(!touching)}>
            {touching ? 'back to turning' : 'touch the page'}
          </Pill>
        )}
        {onRun && <Pill onClick={onRun}>run it full size</Pill>}
        <small>drag to swivel{runs && ' · live, drawn by the program itself'}</small>
      </div>
    </div>
  )
}

/** The page's size; null while it is being read. If no size is found in time, this is the usual size. */
function useCardSize(url: string): CardSize | null {
  const [found, setFound] = useState<{ url: string; size: CardSize } | null>(null)
  useEffect(() => {
    let isWanted = true
    const tell = (size: CardSize) => isWanted && setFound({ url, size })
    const cancel = later(DEFAULT_AFTER_MS, () => tell(DEFAULT_CARD_SIZE))
    fetchCardSize(url).then((size) => {
      cancel()
      tell(size)
    })
    return () => {
      isWanted = false
      cancel()
    }
  }, [url])
  return found?.url === url ? found.size : knownCardSize(url)
}

function scaleFor({ w, h }: CardSize, room: { width: number; height: number }): number {
  if (room.width <= 0) return 0
  const high = room.height > 0 ? (room.height - 2 * MARGIN) / h : Number.POSITIVE_INFINITY
  return Math.max(0.2, Math.min((room.width - 2 * MARGIN) / w, high, 1.6))
}

function shapeOf({ w, h, r, fixed }: CardSize, scale: number) {
  const width = Math.round(w * scale)
  const height = Math.round(h * scale)
  return {
    width,
    height,
    radius: fixed ? (r ? r * scale : 2) : Math.max(8, (16 * width) / 420),
    thickness: Math.round(Math.max(5, width * 0.022)),
  }
}

type Measures = CSSProperties & Record<`--${string}`, string>

function measuresOf(size: CardSize, scale: number): Measures {
  const { width, height, radius, thickness } = shapeOf(size, scale)
  return {
    width,
    height,
    '--radius-card': `${radius}px`,
    '--half': `${thickness / 2}px`,
    '--far': `${3 * Math.max(width, height)}px`,
    '--page-w': `${size.w}px`,
    '--page-h': `${size.h}px`,
    '--scale': String(scale),
    '--rim': rimColour(56),
  }
}

/** The edges that give the card its thickness. */
function Sides({ size, scale }: { size: CardSize; scale: number }) {
  const { width, height, radius, thickness } = shapeOf(size, scale)
  const across = width - 2 * radius
  const down = height - 2 * radius
  const edges: CornerPiece[] = [
    { x: width / 2, y: 0, length: across, height: thickness, turn: 0, colour: rimColour(60) },
    { x: width, y: height / 2, length: down, height: thickness, turn: Math.PI / 2, colour: rimColour(46) },
    { x: width / 2, y: height, length: across, height: thickness, turn: Math.PI, colour: rimColour(34) },
    { x: 0, y: height / 2, length: down, height: thickness, turn: -Math.PI / 2, colour: rimColour(52) },
  ]
  return [...edges, ...cornerPieces(width, height, radius, thickness)].map((edge) => (
    <i
      key={`${edge.x} ${edge.y}`}
      className={styles.edge}
      style={{
        width: edge.length,
        height: edge.height,
        left: edge.x - edge.length / 2,
        top: edge.y - edge.height / 2,
        background: edge.colour,
        transform: `rotateZ(${edge.turn}rad) rotateX(90deg)`,
      }}
    />
  ))
}

/**
 * Turns the card as the user drags it, and lets it sway by itself otherwise. The card can move in every frame, so this
 * changes its element directly, and not by way of React. Spread `hold` on the element that the user drags.
 */
function useSwivel(isPageTouched: boolean) {
  const card = useRef<HTMLDivElement>(null)
  const pose = useRef<Pose>(FIRST_POSE)
  const drag = useRef<{ x: number; y: number; t: number } | null>(null)

  useEffect(() => {
    // For users who want less motion, the card stays as they have turned it.
    const isCalm = wantsLessMotion()
    let last = performance.now()
    let shown: Pose | null = null
    let on: HTMLElement | null = null
    let frame = requestAnimationFrame(function show(t) {
      const passed = Math.min(LONGEST_FRAME_MS, Math.max(0, t - last))
      last = t
      if (!drag.current && !isCalm) pose.current = moveOn(pose.current, t, passed)
      if (card.current && (shown !== pose.current || on !== card.current)) place(card.current, pose.current)
      shown = pose.current
      on = card.current
      frame = requestAnimationFrame(show)
    })
    return () => cancelAnimationFrame(frame)
  }, [])

  const letGo = () => {
    if (drag.current) pose.current = { ...pose.current, activeAt: performance.now() }
    drag.current = null
  }
  const hold = {
    onPointerDown: (event: PointerEvent) => {
      if (isPageTouched) return
      drag.current = { x: event.clientX, y: event.clientY, t: performance.now() }
      pose.current = { ...pose.current, pitchSpeed: 0, yawSpeed: 0 }
      event.currentTarget.setPointerCapture(event.pointerId)
    },
    onPointerMove: ({ clientX: x, clientY: y }: PointerEvent) => {
      const from = drag.current
      if (!from) return
      const t = performance.now()
      pose.current = dragged(pose.current, [x - from.x, y - from.y], t, t - from.t)
      drag.current = { x, y, t }
    },
    onPointerUp: letGo,
    onPointerCancel: letGo,
  }
  const turn = () => {
    pose.current = turnedOver(pose.current, performance.now())
  }
  return { card, hold, turn }
}

function place({ style }: HTMLElement, { pitch, yaw }: Pose): void {
  style.transform = `perspective(var(--far)) rotateX(${pitch.toFixed(2)}deg) rotateY(${yaw.toFixed(2)}deg)`
  style.setProperty('--glare-x', `${(45 * Math.sin((yaw * Math.PI) / 180)).toFixed(1)}%`)
  style.setProperty('--glare-y', `${(-1.2 * pitch).toFixed(1)}%`)
}
