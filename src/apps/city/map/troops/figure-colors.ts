import { hexRgb, mixRgb } from '../sprites/colours.ts'

export const SHADOW = 'rgba(0,0,0,0.3)'
export const GUN = '#2b231e'
export const FLASH_WHITE = '#fffbe0'
export const FLASH_YELLOW = '#ffe24a'
export const LIGHT_SMOKE = 'rgba(214,212,206,0.85)'

/** For raiders, defenders, and anybody else. */
export const TEAM_COLOURS = ['#d23b2c', '#3f7fd6', '#a8925e'] as const
export type Team = 0 | 1 | 2

/** Mixes two colours. `t` is the share of the second: "#d23b2c", "#000000" and 0.45 give "#742018". */
export const mixHex = (a: string, b: string, t: number): string =>
  `#${mixRgb(hexRgb(a), hexRgb(b), t)
    .map((channel) => Math.round(channel).toString(16).padStart(2, '0'))
    .join('')}`
