// What the moving wallpapers have in common: the canvas, random numbers, and functions that draw light.

import type { ReplayTimeline } from './chain/timeline.ts'

export const TURN = 2 * Math.PI

/** The canvas of a wallpaper, with its size in device pixels. `unit` is the size of one dot in device pixels. */
export interface Sheet {
  pen: CanvasRenderingContext2D
  width: number
  height: number
  unit: number
}

/**
 * `clock` is the wallpaper's own time, which stops while nobody sees the wallpaper. `step` is how far to move
 * everything on. Both are in seconds.
 */
export interface Moment {
  step: number
  clock: number
  /** Whether the picture stands still. If so, leave out what only passes by, such as falling stars. */
  still: boolean
}

/**
 * A moving wallpaper. Most wallpapers give places as fractions of the canvas, sizes in dots, and speeds in fractions
 * per second.
 */
interface Wall {
  draw(sheet: Sheet, moment: Moment): void
  /** Called when something has happened on the network. */
  burst?(recordClass: number, still: boolean): void
  /** Takes the network's recent past, and plays it over and over. A still picture shows the end of that past. */
  replay?(timeline: ReplayTimeline | null, still: boolean): void
  /** Fills the small picture with which the user chooses this wallpaper. */
  fillSample?(): void
}

export interface WallKind {
  /** Which moment to draw in a picture that does not move, in seconds since the wallpaper began. */
  stillAt: number
  prepare(chance: Chance): Wall
}

/** Random numbers. The same seed gives the same wallpaper. */
export interface Chance {
  /** From 0 up to 1. */
  draw(): number
  between(low: number, high: number): number
  /** From -1 to 1, mostly near 0. */
  bell(): number
  pick<Item>(items: readonly [Item, ...Item[]]): Item
}

export const chanceFrom = (draw: () => number): Chance => ({
  draw,
  between: (low, high) => low + draw() * (high - low),
  bell: () => (draw() + draw() + draw() - 1.5) / 1.5,
  pick: (items) => items[Math.floor(draw() * items.length)] ?? items[0],
})

export const scatter = <Thing>(count: number, make: () => Thing): Thing[] => Array.from({ length: count }, make)

type Pen = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D

interface Glow {
  x: number
  y: number
  rx: number
  ry: number
  /** "red,green,blue" */
  colour: string
  strength: number
  /** Where the light ends, as a part of the radius: 1 is the edge. */
  reach?: number
}

/** An ellipse of light that fades from its middle. */
export function glow(pen: Pen, { x, y, rx, ry, colour, strength, reach = 1 }: Glow): void {
  pen.save()
  pen.translate(x, y)
  pen.scale(rx, ry)
  const light = pen.createRadialGradient(0, 0, 0, 0, 0, 1)
  light.addColorStop(0, `rgba(${colour},${strength})`)
  light.addColorStop(reach, `rgba(${colour},0)`)
  pen.fillStyle = light
  pen.fillRect(-1, -1, 2, 2)
  pen.restore()
}

export function disc(pen: Pen, x: number, y: number, radius: number): void {
  pen.beginPath()
  pen.arc(x, y, radius, 0, TURN)
  pen.fill()
}

const STAR_COLOURS = ['#ffffff', '#dfe6ff', '#ffe9c4', '#c9d4ff'] as const

/** What a star looks like. Each wallpaper decides where it is. */
interface Star {
  radius: number
  colour: string
  phase: number
  speed: number
}

export const makeStar = (chance: Chance, [least, most]: readonly [number, number]): Star => ({
  radius: chance.between(least, most),
  colour: chance.pick(STAR_COLOURS),
  phase: chance.between(0, 6.28),
  speed: chance.between(0.5, 1.8),
})

/** Draws a star whose brightness goes up and down between `least` and 1. */
export function twinkle({ pen, unit }: Sheet, star: Star, x: number, y: number, clock: number, least: number): void {
  pen.globalAlpha = least + (1 - least) * (0.5 + 0.5 * Math.sin(clock * star.speed + star.phase))
  pen.fillStyle = star.colour
  disc(pen, x, y, star.radius * unit)
}
