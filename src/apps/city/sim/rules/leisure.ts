// The seven kinds of fun a city can offer.
import type { ByEra } from './calendar.ts'

export const LEISURE_KINDS = ['sport', 'stage', 'screen', 'play', 'night', 'wonder', 'outdoors'] as const
export type LeisureKind = (typeof LEISURE_KINDS)[number]

/** What the player reads for each kind that the city lacks, by era. */
export const LEISURE_WORDS: Readonly<Record<LeisureKind, ByEra<string>>> = {
  sport: ['games to watch', 'games to watch', 'games to watch', 'games to watch'],
  stage: ['music and shows', 'music and shows', 'music and theater', 'music and theater'],
  screen: ['the pictures', 'the pictures and the radio', 'movies and television', 'movies and media'],
  play: ['places to play', 'places to play', 'places to play', 'places to play'],
  night: ['a night out', 'a night out', 'a night out', 'a night out'],
  wonder: ['things to see', 'things to see and learn', 'things to see and learn', 'things to see and learn'],
  outdoors: ['the open air', 'parks and the open air', 'parks and the open air', 'parks and the open air'],
}
