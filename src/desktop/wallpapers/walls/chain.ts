// Shows a burst of sparks for each record that is written on the network. In addition, the recent past is played again
// and again.

import { type BurstStyle, burstStyle } from '../chain/record-classes.ts'
import type { ReplayTimeline } from '../chain/timeline.ts'
import { type Chance, glow, type Sheet, TURN, type WallKind } from '../wall.ts'

const MOST_SPARKS = 1500
/** How many seconds a burst's light stays in the sky, counted from its first flash. */
const AFTERGLOW = 2.4
const FLASH = 0.5
/** How many bursts a still picture shows. */
const STILL_BURSTS = 26
const SAMPLE_CLASSES = [0, 0, 1, 2, 1, 0, 4, 5, 3]

interface Spark {
  x: number
  y: number
  vx: number
  vy: number
  age: number
  life: number
  colour: string
  width: number
}

interface Flash {
  x: number
  y: number
  age: number
  life: number
  style: BurstStyle
}

function makeSpark(chance: Chance, x: number, y: number, { colour, speed }: BurstStyle): Spark {
  const way = chance.between(0, TURN)
  const fast = speed * (0.3 + 0.7 * Math.sqrt(chance.draw()))
  return {
    x,
    y,
    vx: Math.cos(way) * fast * 0.625,
    vy: Math.sin(way) * fast,
    age: 0,
    life: chance.between(1, 2.3),
    colour: `rgb(${colour})`,
    width: chance.between(1.6, 3),
  }
}

function drawFlash({ pen, width, height, unit }: Sheet, { x, y, age, life, style }: Flash): void {
  const k = age / life
  const q = age / FLASH
  const radius = (26 + 170 * style.speed) * unit
  const light = (size: number, strength: number) =>
    glow(pen, { x: x * width, y: y * height, rx: size, ry: size, colour: style.colour, strength })
  if (q < 1) light(radius * (0.5 + q), 0.6 * (1 - q) ** 2)
  light(radius * 2.4, 0.11 * Math.min(1, q) * (1 - k))
  if (style.ring) {
    pen.strokeStyle = `rgba(${style.colour},${(0.8 * (1 - k)).toFixed(3)})`
    pen.lineWidth = 2.4 * unit
    pen.beginPath()
    pen.arc(x * width, y * height, (12 + 170 * k) * unit, 0, TURN)
    pen.stroke()
  }
}

/** Moves the spark on and draws its way as a streak that flickers and fades. */
function flySpark({ pen, width, height, unit }: Sheet, spark: Spark, step: number): void {
  const fromX = spark.x - spark.vx * 0.03
  const fromY = spark.y - spark.vy * 0.03
  const drag = Math.max(0, 1 - 1.5 * step)
  spark.vx *= drag
  spark.vy = spark.vy * drag + 0.06 * step
  spark.x += spark.vx * step
  spark.y += spark.vy * step
  const flicker = 0.72 + 0.28 * Math.sin(28 * spark.age + 9 * spark.width)
  pen.globalAlpha = Math.max(0, (1 - spark.age / spark.life) ** 0.8 * flicker)
  pen.strokeStyle = spark.colour
  pen.lineWidth = spark.width * unit
  pen.beginPath()
  pen.moveTo(fromX * width, fromY * height)
  pen.lineTo(spark.x * width, spark.y * height)
  pen.stroke()
}

/**
 * Makes each thing older. Removes those whose life is over, and calls `live` for the others. Their order may change.
 */
function age<Thing extends { age: number; life: number }>(things: Thing[], step: number, live: (one: Thing) => void) {
  for (let i = things.length - 1; i >= 0; i--) {
    const one = things[i]
    if (!one) continue
    one.age += step
    if (one.age < one.life) {
      live(one)
      continue
    }
    const last = things.pop()
    if (last && i < things.length) things[i] = last
  }
}

export const chain: WallKind = {
  stillAt: 3,
  prepare(chance) {
    const sparks: Spark[] = []
    const flashes: Flash[] = []
    let held: ReplayTimeline | null = null
    let playhead = 0
    let next = 0

    const burst = (recordClass: number) => {
      const style = burstStyle(recordClass)
      const x = chance.between(0.12, 0.92)
      const y = chance.between(0.08, 0.76)
      const room = Math.max(0, MOST_SPARKS - sparks.length)
      for (let i = Math.min(style.sparks, room); i > 0; i--) sparks.push(makeSpark(chance, x, y, style))
      flashes.push({ x, y, age: 0, life: AFTERGLOW, style })
    }

    /** Adds bursts whose sparks are already flying apart, for a picture that does not move. */
    const burstInFlight = (classes: readonly number[]) => {
      const oldSparks = sparks.length
      const oldFlashes = flashes.length
      classes.forEach(burst)
      for (const spark of sparks.slice(oldSparks)) {
        spark.age = chance.between(0.2, 0.9) * spark.life * 0.5
        spark.x += spark.vx * 0.6
        spark.y += spark.vy * 0.6
      }
      // Keep only the light of bursts that have a ring. All the light together would outshine the sparks.
      const rings = flashes.splice(oldFlashes).filter(({ style }) => style.ring)
      for (const ring of rings) flashes.push({ ...ring, age: 0.3 * ring.life })
    }

    const play = (step: number) => {
      if (!held || step <= 0) return
      playhead += step
      for (let event = held.events[next]; event && event[0] <= playhead; event = held.events[next]) {
        burst(event[1])
        next++
      }
      if (playhead > held.length) playhead = next = 0
    }

    return {
      draw(sheet, { step }) {
        const { pen } = sheet
        play(step)
        pen.globalCompositeOperation = 'lighter'
        age(flashes, step, (flash) => drawFlash(sheet, flash))
        pen.lineCap = 'round'
        age(sparks, step, (spark) => flySpark(sheet, spark, step))
        pen.globalAlpha = 1
        pen.globalCompositeOperation = 'source-over'
      },
      burst: (recordClass, still) => (still ? burstInFlight([recordClass]) : burst(recordClass)),
      replay(timeline, still) {
        held = timeline?.events.length && !still ? timeline : null
        playhead = next = 0
        if (!still || !timeline) return
        sparks.length = flashes.length = 0
        burstInFlight(timeline.events.slice(-STILL_BURSTS).map(([, recordClass]) => recordClass))
      },
      fillSample: () =>
        burstInFlight(Array.from({ length: STILL_BURSTS }, (_, i) => SAMPLE_CLASSES[i % SAMPLE_CLASSES.length] ?? 0)),
    }
  },
}
