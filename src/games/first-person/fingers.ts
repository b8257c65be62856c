// Reads fingers and a free mouse on a world's canvas. On the left, a finger steers the walk. Elsewhere it drags, taps,
// pinches or holds the trigger.
import { later } from '#common/clock.ts'

const STICK_PX = 60
const DRAG_PX = 4
const TAP_PX = 8
const TAP_MS = 600
const HOLD_MS = 180
const SPAN_PX = 10

interface Gestures {
  /** The share of the canvas's width, from the left, where a finger steers the walk; 0 while fingers can't steer. */
  readonly stickPart: () => number
  /** Return false to ignore a press. */
  readonly onDown: () => boolean
  readonly onDrag: (dx: number, dy: number) => void
  readonly onTap: (press: PointerEvent) => void
  readonly onHold: (on: boolean) => void
  /** `by` is how much further apart the fingers are: 2 is twice as far. Returns whether the pinch did something. */
  readonly onPinch: (by: number) => boolean
}

interface Finger {
  x: number
  y: number
  moved: number
  holds: boolean
  readonly at: number
  readonly stopWaiting: () => void
}

interface Fingers {
  /** How far a finger pushes the stick on the screen, -1 to 1 each way; `y` grows downwards. */
  readonly stick: Readonly<{ x: number; y: number }>
  letGo(): void
}

const within = (value: number): number => Math.max(-1, Math.min(1, value))

export function watchFingers(canvas: HTMLCanvasElement, gestures: Gestures, signal: AbortSignal): Fingers {
  const { stickPart, onDown, onDrag, onTap, onHold, onPinch } = gestures
  const stick = { id: -1, x0: 0, y0: 0, x: 0, y: 0 }
  const fingers = new Map<number, Finger>()
  const dropStick = () => Object.assign(stick, { id: -1, x: 0, y: 0 })

  const lift = (id: number): Finger | undefined => {
    const finger = fingers.get(id)
    finger?.stopWaiting()
    fingers.delete(id)
    if (finger?.holds) onHold(false)
    return finger
  }
  const put = ({ pointerId: id, clientX: x, clientY: y, timeStamp: at }: PointerEvent) => {
    const finger: Finger = {
      x,
      y,
      at,
      moved: 0,
      holds: false,
      stopWaiting: later(HOLD_MS, () =>
        // Wait for one more frame: on a slow device, moves that the finger has already made arrive only then, and may
        // make this a drag.
        requestAnimationFrame(() => {
          if (fingers.get(id) !== finger || finger.moved >= TAP_PX) return
          finger.holds = true
          onHold(true)
        }),
      ),
    }
    fingers.set(id, finger)
  }
  const drag = (finger: Finger, x: number, y: number) => {
    const dx = x - finger.x
    const dy = y - finger.y
    const other = [...fingers.values()].find((one) => one !== finger)
    const span = other ? Math.hypot(finger.x - other.x, finger.y - other.y) : 0
    finger.x = x
    finger.y = y
    finger.moved += Math.abs(dx) + Math.abs(dy)
    if (other && span > SPAN_PX && onPinch(Math.hypot(x - other.x, y - other.y) / span)) {
      // Neither finger can be a tap any more.
      finger.moved += TAP_PX
      other.moved += TAP_PX
    } else if (finger.moved >= DRAG_PX) onDrag(dx, dy)
  }

  const on = (name: 'pointerdown' | 'pointermove' | 'pointerup' | 'pointercancel', task: (e: PointerEvent) => void) =>
    canvas.addEventListener(name, task, { signal })
  on('pointerdown', (press) => {
    if (press.button !== 0 || !onDown()) return
    const { left, width } = canvas.getBoundingClientRect()
    canvas.setPointerCapture(press.pointerId)
    const walks = press.pointerType === 'touch' && stick.id < 0 && press.clientX - left < width * stickPart()
    if (walks) Object.assign(stick, { id: press.pointerId, x0: press.clientX, y0: press.clientY })
    else put(press)
  })
  on('pointermove', ({ pointerId, clientX: x, clientY: y }) => {
    const finger = fingers.get(pointerId)
    if (finger) drag(finger, x, y)
    if (pointerId !== stick.id) return
    stick.x = within((x - stick.x0) / STICK_PX)
    stick.y = within((y - stick.y0) / STICK_PX)
  })
  on('pointerup', (press) => {
    if (press.pointerId === stick.id) dropStick()
    const finger = lift(press.pointerId)
    if (finger && !finger.holds && finger.moved < TAP_PX && press.timeStamp - finger.at < TAP_MS) onTap(press)
  })
  on('pointercancel', ({ pointerId }) => {
    if (pointerId === stick.id) dropStick()
    lift(pointerId)
  })
  return {
    stick,
    letGo() {
      for (const id of [...fingers.keys()]) lift(id)
      dropStick()
    },
  }
}
