// The sounds and effects of each click: a "+1" that rises over the button, sparks behind it, and one message at a time.
import { later } from '#common/clock.ts'
import { newListeners } from '#common/listeners.ts'
import { wantsLessMotion } from '#ui/less-motion.ts'
import type { Feel } from '../clicking.ts'
import type { Milestone } from '../rules/trip.ts'
import { countText } from '../rules/words.ts'
import { openSky } from './fireworks.ts'
import { playBurst, playChord, playFailure, playFanfare, playTick, rowPitch } from './sounds.ts'

export interface Toast {
  readonly id: number
  /** What the message's picture shows: a badge, a milestone or a level. */
  readonly mark: { readonly badge: string } | { readonly place: Milestone } | { readonly level: number }
  readonly title: string
  readonly sub: string
}

const TOAST_MS = 2600
const CALL_MS = 1400
const WAITING_MOST = 4
const POPS_MOST = 26
const HOP_MS = 900

export type Shown = ReturnType<typeof makeFeel>

export function makeFeel() {
  let sky: ReturnType<typeof openSky> | null = null
  let pops: HTMLElement | null = null
  let hops: SVGElement | null = null
  let toasts: readonly Toast[] = []
  let call: string | null = null
  let ids = 0
  let stopToast = () => {}
  let stopCall = () => {}
  const { subscribe, tell } = newListeners()

  /** Adds a message. One is shown at a time, and up to four more wait their turn. Any others are dropped. */
  function toast(mark: Toast['mark'], title: string, sub: string) {
    if (toasts.length > WAITING_MOST) return
    toasts = [...toasts, { id: ++ids, mark, title, sub }]
    if (toasts.length === 1) stopToast = later(TOAST_MS, next)
    tell()
  }

  function next() {
    toasts = toasts.slice(1)
    if (toasts.length > 0) stopToast = later(TOAST_MS, next)
    tell()
  }

  function pop(kind: string, text = '') {
    if (!pops || pops.childElementCount > POPS_MOST || wantsLessMotion()) return
    const one = document.createElement('b')
    one.dataset.pop = kind
    one.textContent = text
    one.style.setProperty('--drift', `${Math.round(130 * Math.random() - 65)}px`)
    pops.append(one)
    later(1300, () => one.remove())
  }

  /** Sends a dot along the line that shows how clicks get to the chain. */
  function hop() {
    if (!hops || hops.childElementCount >= 12 || wantsLessMotion()) return
    const dot = document.createElementNS('http://www.w3.org/2000/svg', 'circle')
    dot.setAttribute('r', '3')
    hops.append(dot)
    later(HOP_MS, () => dot.remove())
  }

  const feel: Feel = {
    press(row, said) {
      hop()
      pop('one', '+1')
      pop('ring')
      sky?.launch(said !== null)
      if (said === null) return playTick(rowPitch(row))
      playChord(rowPitch(row))
      call = said
      stopCall()
      stopCall = later(CALL_MS, () => {
        call = null
        tell()
      })
      tell()
    },
    burst(count) {
      hop()
      pop('many', `+${countText(count)}`)
      pop('wide')
      sky?.launch()
      playBurst()
    },
    auto() {
      hop()
      pop('quiet')
      sky?.launch()
    },
    level(level, life) {
      toast({ level }, `Level ${level}`, `${countText(life)} clicks on the chain`)
      sky?.launch(true)
      playFanfare()
    },
    badges(won) {
      for (const { id, name } of won) toast({ badge: id }, name, 'A badge')
      playChord(659.25)
    },
    milestone(place, word) {
      toast({ place }, place.name, `${word} got there`)
      sky?.launch(true)
      playFanfare(523.25)
    },
    failure: playFailure,
  }

  return {
    feel,
    toast: () => toasts[0] ?? null,
    call: () => call,
    subscribe,
    /** Sets where to draw: sparks on the canvas, each "+1" in the layer, and running dots in `path`. */
    drawOn(canvas: HTMLCanvasElement, layer: HTMLElement, path: SVGElement) {
      sky = openSky(canvas)
      pops = layer
      hops = path
    },
    end() {
      stopToast()
      stopCall()
      sky?.end()
    },
  }
}
