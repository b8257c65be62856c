// Places torches on the walls of a room, and plaques about the block or its miner.
import { isDarkDistrict } from '#games/draws/variety.ts'
import { cellKey, type Grid, toWorld } from '../ground/grid.ts'
import type { BannerPlace, MazeRoom, TorchPlace, WallSpot } from '../types.ts'
import type { Places } from './places.ts'

/** How far a torch is from the middle of its cell, towards the wall. */
const TORCH_OUT = 4.5

export function hangTorches(grid: Grid, places: Places, room: MazeRoom): TorchPlace[] {
  const { d, x0, y0, x1, y1 } = room
  const midX = Math.floor((x0 + x1) / 2)
  const midY = Math.floor((y0 + y1) / 2)
  const middles: readonly WallSpot[] = [
    { gx: midX, gy: y0 + 1, dx: 0, dy: -1 },
    { gx: midX, gy: y1 - 1, dx: 0, dy: 1 },
    { gx: x0 + 1, gy: midY, dx: -1, dy: 0 },
    { gx: x1 - 1, gy: midY, dx: 1, dy: 0 },
  ]
  const wanted = x1 - x0 > 6 || y1 - y0 > 6 ? 4 : 2
  const first = Number.parseInt((d.hash ?? '').slice(-2), 16) || 0
  const out = isDarkDistrict(d)
  return middles
    .map((_, i) => middles[(first + i) % 4] as WallSpot)
    .filter((spot) => places.isWallFree(spot) && !places.reserved.has(cellKey(spot.gx, spot.gy)))
    .slice(0, wanted)
    .map((spot, i) => {
      const { gx, gy, dx, dy } = spot
      places.torchlit.add(cellKey(gx, gy))
      places.take(spot)
      const at = { x: toWorld(gx) + dx * TORCH_OUT, z: toWorld(gy) + dy * TORCH_OUT, lift: grid.at(gx, gy).lift }
      return { height: d.height, ...at, ...spot, phase: i % 2 === 0 ? 0 : 1, out }
    })
}

const MILESTONE_TITLES: ReadonlyMap<number, string> = new Map([
  [0, 'THE SEAT: where it began'],
  [210_000, 'THE FIRST HALVING'],
  [420_000, 'THE SECOND HALVING'],
  [556_767, 'THE PARTING: the chain went two ways here'],
  [630_000, 'THE THIRD HALVING'],
  [840_000, 'THE FOURTH HALVING'],
])

/** Known mining pools. The first one whose words are in the block's text is taken. */
const MINERS: readonly (readonly [words: RegExp, name: string, cloth: string])[] = [
  [/taal/i, 'TAAL', '#2e6fdb'],
  [/sv ?pool/i, 'SVPool', '#d4a017'],
  [/mempool/i, 'Mempool', '#8e4bd0'],
  [/gorilla/i, 'GorillaPool', '#2f9e63'],
  [/viabtc/i, 'ViaBTC', '#d6452f'],
  [/antpool/i, 'AntPool', '#e0761b'],
  [/f2pool/i, 'F2Pool', '#1f9ed6'],
  [/btc\.com/i, 'btc.com', '#3a6ea5'],
  [/poolin/i, 'Poolin', '#4bb5a1'],
  [/huobi/i, 'Huobi', '#3556c4'],
  [/okminer|okex/i, 'OKMiner', '#2b2b6e'],
  [/coingeek/i, 'CoinGeek', '#c02a2a'],
  [/slush/i, 'Slush', '#6a8f2f'],
]

const LEAST_TEXT = 4
const MOST_TEXT = 120

/** What a miner wrote into the block, as far as it can be read; "" if that is too short. */
export function cleanMinerText(miner = ''): string {
  const text = miner
    .replace(/[^\x20-\x7e]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/^[A-Z](?=[A-Z][a-z])/, '')
  return text.length >= LEAST_TEXT ? text.slice(0, MOST_TEXT) : ''
}

/** Hangs a plaque for a milestone of the chain, or for the miner of the block. */
export function hangBanner(grid: Grid, places: Places, room: MazeRoom): BannerPlace | null {
  const { height, miner } = room.d
  const milestone = MILESTONE_TITLES.get(height)
  const text = cleanMinerText(miner)
  if ((!milestone && !text) || !grid.isOpen(room.ox, room.oy)) return null
  const [, pool, cloth = null] = MINERS.find(([words]) => words.test(text)) ?? []
  const spot = places.wallSpots(room)[0] ?? null
  if (spot) places.take(spot)
  return {
    ...places.placed(room, cellKey(room.ox, room.oy)),
    title: milestone ?? pool ?? `block ${height}`,
    text: text || `block ${height}`,
    spot,
    high: milestone ? 6.4 : 5.2,
    cloth,
    pillar: milestone !== undefined,
  }
}
