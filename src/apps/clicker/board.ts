// The board of the click race, as the network counts it: all clicks, the words, and the place of the user's own word.
import { count, line, listOf, maybe, number, orNull, type Read, record, words } from '#common/shape.ts'
import { askReader, jsonPost } from '#reader/answer.ts'
import { isSameWord } from './rules/race.ts'

/** The longest word that a click can carry. */
export const WORD_MOST = 40

const Entry = record({ word: line(WORD_MOST), n: count })
const Board = record({
  clicks: number,
  lastMinute: maybe(number),
  words: listOf(Entry),
  latest: listOf(record({ word: line(WORD_MOST), txid: words })),
  mine: maybe(orNull(record({ word: line(WORD_MOST), n: count, place: maybe(count) }))),
})

export type ClickBoard = Read<typeof Board>

const pathFor = (word: string) => `/api/clicks${word ? `?word=${encodeURIComponent(word)}` : ''}`

/** `mine` is null without a word, or if the word has no clicks yet. */
export const askBoard = async (word: string): Promise<ClickBoard> => {
  const board = await askReader(pathFor(word), Board)
  return { ...board, mine: board.mine ?? null }
}

/** Tells the network about clicks that are on the chain; returns the board with those clicks counted. */
export const reportClicks = (word: string, raws: readonly string[]): Promise<ClickBoard> =>
  askReader(pathFor(word), Board, jsonPost({ raws }))

export interface HeldBoard extends ClickBoard {
  readonly got: number
}

const SETTLED_MS = 8000

/**
 * Merges a new answer of the network into the board. For a few seconds, an answer with fewer clicks is ignored, so that
 * the count on the screen does not go down.
 */
export function mergeBoard(held: HeldBoard | null, fresh: ClickBoard, now: number): HeldBoard {
  if (held && fresh.clicks < held.clicks && now - held.got < SETTLED_MS) return held
  return { ...fresh, mine: fresh.mine === undefined ? held?.mine : fresh.mine, got: now }
}

/** The words on the board, plus the user's own if it is not among them. */
export function racersOf(board: ClickBoard | null, mine: ClickBoard['mine']) {
  const all = board?.words ?? []
  return mine && !all.some(({ word }) => isSameWord(word, mine.word)) ? [...all, mine] : all
}
