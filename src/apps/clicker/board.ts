// What the network counts: all clicks, the words, and where the user's own word stands.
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

/** `mine` is null where the word has no click yet. */
export const askBoard = async (word: string): Promise<ClickBoard> => {
  const board = await askReader(pathFor(word), Board)
  return { ...board, mine: board.mine ?? null }
}

/** Tells the network of clicks that are on the chain; it answers the board with them in it. */
export const reportClicks = (word: string, raws: readonly string[]): Promise<ClickBoard> =>
  askReader(pathFor(word), Board, jsonPost({ raws }))

export interface HeldBoard extends ClickBoard {
  readonly got: number
}

const SETTLED_MS = 8000

/** A slow answer with fewer clicks moves no number back; one that says nothing of the own word leaves that as it was. */
export function mergeBoard(held: HeldBoard | null, fresh: ClickBoard, now: number): HeldBoard {
  if (held && fresh.clicks < held.clicks && now - held.got < SETTLED_MS) return held
  return { ...fresh, mine: fresh.mine === undefined ? held?.mine : fresh.mine, got: now }
}

/** The words of the board, and the own one where it is not among them. */
export function racersOf(board: ClickBoard | null, mine: ClickBoard['mine']) {
  const all = board?.words ?? []
  return mine && !all.some(({ word }) => isSameWord(word, mine.word)) ? [...all, mine] : all
}
