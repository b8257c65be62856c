import { TONES } from '#games/world3d/evening.ts'

export const STONE = { color: TONES.stone }
export const SHADED_STONE = { color: TONES.stone, foot: 0.66 }
export const SLATE = { color: '#54405c' }
