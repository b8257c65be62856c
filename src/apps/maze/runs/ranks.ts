// The player's rank. It rises by one pip for every 25 districts, up to district 1475.
import { type RankInfo, rankOf } from '#games/rooms/ranks.ts'

const DISTRICTS = 25

/** Returns the rank for a district: 61 is Bronze I with 3 pips. */
export const rankTier = (furthest: number): RankInfo => rankOf(furthest / DISTRICTS)
