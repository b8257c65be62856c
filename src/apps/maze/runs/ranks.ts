// A player's standing follows from their furthest district: each 25 districts are a pip.
import { type RankInfo, rankOf } from '#games/rooms/ranks.ts'

const DISTRICTS = 25

/** 61 is Bronze I with 3 pips. */
export const rankTier = (furthest: number): RankInfo => rankOf(furthest / DISTRICTS)
