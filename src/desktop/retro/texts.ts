// Writes the texts of the text-mode display: figures and tables, in columns of one character.

import { twoDigits } from '#common/texts/numbers.ts'
import type { RetroStats } from './use-retro-stats.ts'

/** A window of the desktop, as the table at the bottom lists it. */
export interface RetroWindow {
  id: number
  title: string
  /** The highest is in front. */
  z: number
  min: boolean
  max: boolean
  /** Pixels. */
  w: number
  h: number
}

/** The width and height of one character, in pixels. */
const CELL = 16
const TASKBAR = 34
const LISTED = 8
const DAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat']

/** Ten hexadecimal digits: 255 → "00000000FF". */
export const hex10 = (value: number): string =>
  Math.floor(Math.max(0, value)).toString(16).toUpperCase().padStart(10, '0').slice(-10)

/** Six hexadecimal digits that name a window. */
export function retroWindowCode(id: number | string): string {
  const hash = Array.from({ length: String(id).length }, (_, at) => String(id).charCodeAt(at)).reduce(
    (value, code) => (Math.imul(value, 31) + code) >>> 0,
    0x3a6a68,
  )
  return (0x100000 + (hash % 0xeffff0)).toString(16).toUpperCase()
}

const fitText = (text: string, width: number): string => text.slice(0, width).padEnd(width)

export function statusText({ now, fps, used, limit }: RetroStats): string {
  const date = `${DAYS[now.getDay()]} ${twoDigits(now.getMonth() + 1)}/${twoDigits(now.getDate())}`
  const time = `${twoDigits(now.getHours())}:${twoDigits(now.getMinutes())}:${twoDigits(now.getSeconds())}`
  return `${date} ${time} FPS:${String(Math.min(99, fps)).padStart(2)} Mem:${hex10(limit - used)} CPU`
}

/**
 * The load of each processor core, for eight at most. Only the page's own load is known, and it is shown as that of the
 * first core.
 */
export const coreTexts = (busy: number, cores: number): string[] =>
  Array.from({ length: Math.min(8, Math.max(1, cores || 1)) }, (_, core) => String(core === 0 ? busy : 0).padStart(2))

const cells = (pixels: number): number => Math.floor(pixels / CELL) - 2

function stateOf(one: RetroWindow, front: number): string {
  if (one.min) return 'put away'
  if (one.z === front) return 'in front'
  return one.max ? 'full size' : ''
}

/** One line for each window, the highest `z` first; eight at most. */
export function windowLines(wins: readonly RetroWindow[], screen: { width: number; height: number }): string[] {
  const front = Math.max(...wins.map(({ z }) => z))
  return [...wins]
    .sort((a, b) => b.z - a.z)
    .slice(0, LISTED)
    .map((one) => {
      const [cols, rows] = one.max
        ? [cells(screen.width), cells(screen.height - CELL - TASKBAR)]
        : [Math.max(1, cells(one.w)), Math.max(1, cells(one.h))]
      const code = retroWindowCode(one.id).padStart(8, '0')
      return `  ${fitText(one.title, 18)} #${code} ${`${cols}x${rows}`.padStart(13)} ${stateOf(one, front)}`
    })
}

export const TABLE_HEAD = '  ___Window_________ #_Number_ _Cols_x_Rows_ __State___'
export const MEMORY_HEAD = '____Page_Memory______ ___Keys____ __Clicks___ __Windows__'

export const loadText = ({ busy, fps }: RetroStats): string =>
  `CPU00 ${String(busy).padStart(2)}% Frames/s:${String(fps).padStart(9)}`

export const memoryText = ({ used, limit, keys, clicks }: RetroStats, windows: number): string =>
  `${hex10(used)}/${hex10(limit)}${[keys, clicks, windows].map((count) => String(count).padStart(12)).join('')}`

interface BootLine {
  text: string
  /** With `ok`, dots and an "OK" are added at the end of the line. */
  mark?: 'ok' | 'hint' | 'prompt'
}

export const RETRO_BOOT_LINES: readonly BootLine[] = [
  { text: 'Drummet SV V1.00' },
  { text: '' },
  { text: 'Booting the wallet', mark: 'ok' },
  { text: 'Sixteen colors', mark: 'ok' },
  { text: 'The 8x8 font', mark: 'ok' },
  { text: 'A line round every window', mark: 'ok' },
  { text: 'Your coins, just as you left them', mark: 'ok' },
  { text: '' },
  { text: 'EXIT on the taskbar puts the wallet back.', mark: 'hint' },
  { text: '' },
  { text: 'C:/Home>', mark: 'prompt' },
]
