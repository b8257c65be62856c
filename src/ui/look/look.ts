// Reads, checks, keeps and announces the look of this device. `apply-look.ts` puts it on the page.
import { useEffect, useState } from 'react'
import { announce, listen } from '#common/events.ts'
import { keepChoice, readStoredJson } from '#common/storage/storage.ts'
import type { LookSettings, Wallpaper } from '#common/types/look.ts'
import { applyLook } from './apply-look.ts'
import { DEFAULT_ACCENT, legibleAccent, parseHexColor } from './colors.ts'
import { isLiveWall } from './live-walls.ts'
import { THEMES } from './themes.ts'
import { cleanThings } from './things.ts'
import { WALL_PRESETS } from './walls.ts'

const LOOK_KEY = 'quenrix.look'
/** Looks that were saved before version 2 have square corners, which no user had chosen. */
const LOOK_VERSION = 2
const NAME_LENGTH = 80
const MOST_DIM = 0.8

const LOOK_SCALES = [0.9, 1, 1.1, 1.25, 1.5] as const

export const DEFAULT_LOOK: LookSettings = {
  wall: { kind: 'preset', id: 'quenrix' },
  fit: 'fill',
  dim: 0,
  theme: 'violet',
  accent: DEFAULT_ACCENT,
  icons: 'medium',
  corners: 'round',
  glass: false,
  clock: 'off',
  legend: true,
  scale: 1,
  money: true,
  chatStart: true,
  chatBar: 'words',
  chatSound: true,
  things: [],
  sounds: false,
  vyk: null,
}

/** Returns a web address if it has no character that could end a style's `url()`; otherwise null. */
const safePictureUrl = (text: unknown): string | null =>
  typeof text === 'string' && /^https?:\/\/[^\s"'()\\<>]+$/i.test(text) ? text : null

const oneOf = <Value>(value: unknown, allowed: readonly Value[], otherwise: Value): Value =>
  allowed.find((one) => one === value) ?? otherwise

type Loose = Readonly<Record<string, unknown>>

const recordOf = (value: unknown): Loose => (typeof value === 'object' && value !== null ? (value as Loose) : {})

/**
 * Reads the address and the name of a picture that the user has chosen. Returns null if the address is missing or
 * unsafe.
 */
function heldPicture(value: unknown): { url: string; name?: string } | null {
  const { url: asked, name } = recordOf(value)
  const url = safePictureUrl(asked)
  if (!url) return null
  return { url, ...(typeof name === 'string' && name !== '' && { name: name.slice(0, NAME_LENGTH) }) }
}

function wallOf(value: unknown): Wallpaper {
  const { kind, id, color, v, ...rest } = recordOf(value)
  const preset = kind === 'preset' && WALL_PRESETS.find((known) => known.id === id)
  if (preset) return { kind: 'preset', id: preset.id }
  if (kind === 'live' && isLiveWall(id)) return { kind, id }
  if (kind === 'color' && typeof color === 'string' && parseHexColor(color)) return { kind, color }
  if (kind === 'picture') return { kind, v: Number(v) || 1 }
  const held = kind === 'held' && heldPicture(rest)
  return held ? { kind: 'held', ...held } : DEFAULT_LOOK.wall
}

/**
 * Returns a look in which every field has a valid value. Set `loading` for a look that the device had stored, perhaps
 * in an older version.
 */
export function normalizeLook(value: unknown, loading = false): LookSettings {
  const raw = recordOf(value)
  const isOld = loading && value !== null && typeof value === 'object' && !(Number(raw.v) >= LOOK_VERSION)
  const themes = THEMES.map(({ id }) => id)
  return {
    wall: wallOf(raw.wall),
    fit: oneOf(raw.fit, ['fill', 'fit', 'center', 'tile', 'stretch'], DEFAULT_LOOK.fit),
    dim: Math.max(0, Math.min(MOST_DIM, Number(raw.dim) || 0)),
    theme: oneOf(raw.theme, themes, DEFAULT_LOOK.theme),
    accent: legibleAccent(raw.accent),
    icons: oneOf(raw.icons, ['small', 'medium', 'large'], DEFAULT_LOOK.icons),
    corners: isOld ? 'round' : oneOf(raw.corners, ['square', 'round'], DEFAULT_LOOK.corners),
    glass: raw.glass === true,
    clock: oneOf(raw.clock, ['off', '12', '24'], DEFAULT_LOOK.clock),
    legend: raw.legend !== false,
    scale: oneOf(Number(raw.scale), LOOK_SCALES, DEFAULT_LOOK.scale),
    money: raw.money !== false,
    chatStart: raw.chatStart !== false,
    chatBar: oneOf(raw.chatBar, ['words', 'names', 'off'], DEFAULT_LOOK.chatBar),
    chatSound: raw.chatSound !== false,
    things: cleanThings(raw.things),
    sounds: raw.sounds === true,
    vyk: heldPicture(raw.vyk),
  }
}

export const loadLook = (): LookSettings => normalizeLook(readStoredJson(LOOK_KEY), true)

/** Stores the look, puts it on the page and announces it; returns it as it was stored. */
export function saveLook(wanted: LookSettings): LookSettings {
  const look = normalizeLook(wanted)
  keepChoice(LOOK_KEY, { ...look, v: LOOK_VERSION })
  applyLook(look)
  announce('quenrix:look', look)
  return look
}

/** The look of this device. Draws the component again when it changes. */
export function useLook(): LookSettings {
  const [look, setLook] = useState(loadLook)
  useEffect(() => listen('quenrix:look', setLook), [])
  return look
}
