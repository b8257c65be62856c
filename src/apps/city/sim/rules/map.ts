// The ground that a city stands on: 64 by 64 tiles. The index of the cell at (x, y) is y * 64 + x.

export const CITY_W = 64
export const CITY_H = 64
export const CITY_CELLS = CITY_W * CITY_H

/** Side of a chunk, which is always drawn again as a whole. 4 by 4 chunks cover the map. */
export const DIRTY_CHUNK = 16

/** Where every city's town hall stands. */
export const SEAT_RECT = { x: 30, y: 30, w: 4, h: 4 } as const

export const TERRAIN_OPEN = 0
export const TERRAIN_TREES = 1
export const TERRAIN_ROCK = 2
export const TERRAIN_WATER = 3
export const TERRAIN_CLIFF = 4

/** The name of each terrain code in reports on a tile. */
export const GROUND_NAMES = ['open', 'trees', 'rock', 'water', 'cliff'] as const

export const SERVICE_MAPS = ['police', 'fire', 'health', 'education', 'parks'] as const
export type ServiceMap = (typeof SERVICE_MAPS)[number]

export const MAP_LAYERS = ['land', 'pollution', 'crime', 'traffic', ...SERVICE_MAPS] as const
export type MapLayer = (typeof MAP_LAYERS)[number]
