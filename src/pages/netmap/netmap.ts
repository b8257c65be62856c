// The world with a light wherever somebody has the wallet open, a node runs or a machine mines.
import { every } from '#common/clock.ts'
import { clamp } from '#common/numbers.ts'
import { grouped } from '../numbers.ts'
import { button, element, partOf } from '../parts.ts'
import { findReader } from '../reader.ts'
import '../maps.css'
import '../panel.css'
import './netmap.css'
import { draw, face, globe, type Light, lightsOf, measure, placeAt, step, turnBy } from './globe.ts'
import { allAt, KIND_WORDS, KINDS, loadPlaces, type Place } from './places.ts'

const canvas = partOf<HTMLCanvasElement>('map')
const pen = canvas.getContext('2d') as CanvasRenderingContext2D
const tip = partOf('tip')
const status = partOf('status')
const count = partOf('count')
const list = partOf('places')
const hasLessMotion = matchMedia('(prefers-reduced-motion: reduce)').matches

const REFRESH_MS = 60_000
const LISTED = 6

let lights: readonly Light[] = []
let lit: Place | null = null
let last = 0
let isDirty = true

function frame(now: number) {
  requestAnimationFrame(frame)
  const dt = clamp((now - last) / 1000, 0.001, 0.05)
  last = now
  // Look at the size in every frame: if this page is inside another one, it may get its size after the start, without
  // any event.
  if (globe.W !== innerWidth || globe.H !== innerHeight) {
    measure(canvas)
    isDirty = true
  }
  if (!step(dt, hasLessMotion) && !isDirty) return
  isDirty = false
  draw(pen, lights, lit)
  placeTip()
}

/** Returns the numbers as a text: "12 open wallets, 1 node". */
const inWords = (of: Readonly<Record<(typeof KINDS)[number], number>>): string =>
  KINDS.filter((kind) => of[kind] > 0)
    .map((kind) => `${grouped(of[kind])} ${KIND_WORDS[kind][of[kind] === 1 ? 0 : 1]}`)
    .join(', ')

function light(place: Place | null) {
  if (place === lit) return
  lit = place
  isDirty = true
  tip.hidden = !place
  if (place) tip.replaceChildren(element('b', '', place.name), element('span', '', inWords(place)))
}

/** Keeps the words above their light as the globe turns, and hides them while the light is on the far side. */
function placeTip() {
  const own = lit && lights.find((one) => one.place === lit)
  if (!own) return
  tip.style.visibility = own.depth > 0 ? '' : 'hidden'
  const left = clamp(own.x - tip.offsetWidth / 2, 8, globe.W - tip.offsetWidth - 8)
  tip.style.translate = `${left}px ${Math.max(8, own.y - tip.offsetHeight - 14)}px`
}

async function refresh() {
  if (document.hidden) return
  try {
    const places = await loadPlaces()
    lights = lightsOf(places)
    lit = places.find(({ name }) => name === lit?.name) ?? null
    tip.hidden = !lit
    tell(places)
  } catch (error) {
    // Keep showing the lights of the last answer. Only report the failure if there are none.
    if (lights.length === 0) status.textContent = 'The network did not answer. Trying again in a minute.'
    console.error('[netmap]', error)
  }
  isDirty = true
}

function tell(places: readonly Place[]) {
  const sum = (kind: (typeof KINDS)[number]) => places.reduce((all, place) => all + place[kind], 0)
  const everywhere = inWords({ wallets: sum('wallets'), nodes: sum('nodes'), machines: sum('machines') })
  status.hidden = places.length > 0
  status.textContent = 'Nobody is here right now.'
  count.textContent = everywhere
  list.replaceChildren(
    ...places.slice(0, LISTED).map((place) => {
      const go = () => {
        face(place)
        light(place)
      }
      const row = element('li')
      const key = button(place.name, go)
      key.append(element('b', '', grouped(allAt(place))))
      row.append(key)
      return row
    }),
  )
}

let from: { x: number; y: number; moved: number; at: number } | null = null

canvas.addEventListener('pointerdown', (event) => {
  canvas.setPointerCapture(event.pointerId)
  from = { x: event.clientX, y: event.clientY, moved: 0, at: event.timeStamp }
  globe.isHeld = true
  globe.speed = globe.idle = 0
})
canvas.addEventListener('pointermove', ({ clientX: x, clientY: y, timeStamp, pointerType }) => {
  if (!from) return pointerType === 'mouse' ? light(placeAt(lights, x, y, 4)) : undefined
  const dx = x - from.x
  const dy = y - from.y
  turnBy(dx, dy)
  globe.speed = -dx / globe.radius / (Math.max(8, timeStamp - from.at) / 1000)
  from = { x, y, moved: from.moved + Math.abs(dx) + Math.abs(dy), at: timeStamp }
})
const release = (event: PointerEvent) => {
  if (!from) return
  const isTap = event.type === 'pointerup' && from.moved < 6
  if (event.timeStamp - from.at > 90) globe.speed = 0
  from = null
  globe.isHeld = false
  globe.idle = 0
  if (isTap) light(placeAt(lights, event.clientX, event.clientY, 14))
}
canvas.addEventListener('pointerup', release)
canvas.addEventListener('pointercancel', release)

const TURNS: Readonly<Record<string, readonly [number, number]>> = {
  ArrowLeft: [40, 0],
  ArrowRight: [-40, 0],
  ArrowUp: [0, 40],
  ArrowDown: [0, -40],
}
canvas.addEventListener('keydown', (event) => {
  const turn = TURNS[event.key]
  if (!turn) return
  event.preventDefault()
  turnBy(...turn)
  globe.idle = 0
  isDirty = true
})

async function start() {
  measure(canvas)
  requestAnimationFrame(frame)
  await findReader().catch((error: unknown) => console.error('[netmap]', error))
  await refresh()
  every(REFRESH_MS, refresh)
}

void start()
