// What the city's tiles can be coloured by, such as traffic or power: the colours, and the legend that explains them.

import { zoneTint } from '../../paint/zone-tints.ts'
import { buildingAt } from '../../sim/buildings.ts'
import { CITY_CELLS, MAP_LAYERS, type MapLayer, TERRAIN_WATER } from '../../sim/rules/map.ts'
import { zoneDensity } from '../../sim/rules/zones.ts'
import type { CityState } from '../../sim/state.ts'
import { hexRgb, mixRgb, type Rgb } from '../sprites/colours.ts'

interface OverlayRamp {
  title: string
  /** What the lowest and the highest value mean. */
  low: string
  high: string
  stops: readonly string[]
  /** Whether low values fade out. */
  fade: boolean
}

/**
 * Values fade out at the low end unless the last argument is false. Land value alone passes false,
 * so its cheapest tiles are coloured as strongly as its dearest.
 */
const ramp = (title: string, low: string, high: string, stops: string[], fade = true): OverlayRamp => ({
  title,
  low,
  high,
  stops,
  fade,
})

export const OVERLAY_RAMPS: Readonly<Record<MapLayer, OverlayRamp>> = {
  land: ramp('Land value', 'low', 'high', ['#8a3b2a', '#d8a640', '#59b04f', '#2a8fa0'], false),
  pollution: ramp('Pollution', 'clean', 'filthy', ['#d8d04a', '#b0782c', '#5e2a14']),
  crime: ramp('Crime', 'safe', 'dangerous', ['#f0b040', '#e0602a', '#a01828']),
  traffic: ramp('Traffic', 'light', 'jammed', ['#6ac04a', '#e8d040', '#d83a2a']),
  police: ramp('Police', 'none', 'strong', ['#7fa8ff', '#2f5fd8']),
  fire: ramp('Fire cover', 'none', 'strong', ['#ffb070', '#e0502a']),
  health: ramp('Health', 'none', 'strong', ['#ff9ac8', '#d0407a']),
  education: ramp('Education', 'none', 'strong', ['#c4a0ff', '#7a48d0']),
  parks: ramp('Parks', 'none', 'many', ['#8ce07a', '#2a9a3a']),
}

/** In the order in which they are offered. */
export const CITY_OVERLAYS = [...MAP_LAYERS, 'power', 'water', 'zones'] as const
export type CityOverlay = (typeof CITY_OVERLAYS)[number]

export const isOverlay = (key: unknown): key is CityOverlay => CITY_OVERLAYS.some((one) => one === key)
/**
 * Splits the overlays in two: these keys have a ramp and a map of values, while power, water and
 * zones have fixed colours.
 */
const isLayer = (key: string): key is MapLayer => MAP_LAYERS.some((one) => one === key)

type Rgba = readonly [...Rgb, alpha: number]

/** The colour of a value from 0 to 255. */
export function rampColour({ stops, fade }: OverlayRamp, value: number): Rgba {
  const part = value / 255
  const at = part * (stops.length - 1)
  // The cap leaves a pair of stops to mix even at the top. With three stops, 255 gives `at` = 2,
  // so `from` stays 1 and the mixing share is 1.
  const from = Math.min(stops.length - 2, Math.floor(at))
  const colour = mixRgb(hexRgb(stops[from] ?? ''), hexRgb(stops[from + 1] ?? ''), at - from)
  // Values below 8 are invisible. From there the alpha climbs from 75 at 8 to 220 at 255; ramps
  // that do not fade use 190 throughout.
  const faded = value < 8 ? 0 : Math.round(70 + 150 * part)
  return [...colour, fade ? faded : 190]
}

/**
 * The flat legends below repeat these four colours in hex, such as #ffd23f for 255, 210, 63.
 * Change both together, or the legend no longer matches the map.
 */
const POWERED: Rgba = [255, 210, 63, 150]
const DARK: Rgba = [208, 57, 43, 170]
const WATERED: Rgba = [63, 160, 255, 150]
const DRY: Rgba = [160, 96, 42, 170]

/** Whether a tile needs the city's water. Only medium and dense zones do. */
const needsWater = (state: CityState, cell: number) =>
  zoneDensity(state.zone[cell] ?? 0) >= 2 || zoneDensity(buildingAt(state, cell)?.z ?? 0) >= 2

/**
 * Chooses the rule once for a whole picture and returns a function that is then asked about each
 * tile. Null means that the tile gets no colour.
 */
function colourer(state: CityState, key: CityOverlay): (cell: number) => Rgba | null {
  const { terrain, zone, bld, wire, powered, watered, maps } = state
  if (isLayer(key)) {
    // Works out all 256 colours in advance, so that a tile costs one lookup instead of parsing and
    // mixing two hex colours.
    const colours = Array.from({ length: 256 }, (_, value) => rampColour(OVERLAY_RAMPS[key], value))
    return (cell) => (terrain[cell] === TERRAIN_WATER ? null : (colours[maps[key][cell] ?? 0] ?? null))
  }
  // A tile without power is marked only if it holds a zone, a building or a power line. Bare land
  // and plain roads stay clear.
  if (key === 'power') return (cell) => (powered[cell] ? POWERED : zone[cell] || bld[cell] || wire[cell] ? DARK : null)
  // The supply is tested first, so a watered tile shows as such even if it has no need of water.
  if (key === 'water') return (cell) => (watered[cell] ? WATERED : needsWater(state, cell) ? DRY : null)
  return (cell) => (zone[cell] ? [...zoneTint(zone[cell]), 180] : null)
}

/** One pixel for each tile, row by row. */
export function overlayPixels(state: CityState, key: CityOverlay): Uint8ClampedArray<ArrayBuffer> {
  const pixels = new Uint8ClampedArray(CITY_CELLS * 4)
  const colour = colourer(state, key)
  // The array starts as zeros, and an empty list writes nothing, so tiles without a colour stay
  // transparent. Tile 3 fills bytes 12 to 15.
  for (let cell = 0; cell < CITY_CELLS; cell++) pixels.set(colour(cell) ?? [], cell * 4)
  return pixels
}

interface OverlayLegend {
  title: string
  stops: readonly { color: string; label: string }[]
  /** A CSS background, for maps whose colours blend into each other. */
  gradient?: string
}

const legend = (title: string, ...stops: [color: string, label: string][]): OverlayLegend => ({
  title,
  stops: stops.map(([color, label]) => ({ color, label })),
})

const FLAT_LEGENDS: Readonly<Record<string, OverlayLegend>> = {
  power: legend('Power', ['#ffd23f', 'powered'], ['#d0392b', 'no power']),
  water: legend('Water', ['#3fa0ff', 'water'], ['#a0602a', 'needs water']),
  zones: legend(
    'Zones',
    ['#40b248', 'residential'],
    ['#3880e6', 'commercial'],
    ['#e49c34', 'industrial'],
    ['#926a40', 'landfill'],
  ),
}

export function overlayLegend(key: string): OverlayLegend {
  // Accepts any string. An unknown key becomes a legend with the key as its title and no stops,
  // and `hasOwn` keeps inherited names such as "toString" from passing as entries.
  if (!isLayer(key)) return Object.hasOwn(FLAT_LEGENDS, key) && FLAT_LEGENDS[key] ? FLAT_LEGENDS[key] : legend(key)
  const { title, low, high, stops } = OVERLAY_RAMPS[key]
  // Only the two ends get a label; the stops between them appear in the gradient alone.
  const ends = legend(title, [stops[0] ?? '', low], [stops.at(-1) ?? '', high])
  return { ...ends, gradient: `linear-gradient(90deg, ${stops.join(', ')})` }
}
