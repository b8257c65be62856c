import { type Board, readBoards } from '#people/feed/feed.ts'
import { type Read, useRead } from '../use-read.ts'
import { useReadAfter } from '../use-read-after.ts'

/**
 * How long after the user has bought a board to read the boards once more. The network may list the new one a moment
 * late.
 */
const AGAIN_MS = 5000

/** Returns the public boards. Reads them again when the user buys a board, in any app. */
export function useBoards(): Read<Board[]> {
  const boards = useRead('boards', readBoards)
  useReadAfter('quenrix:boards', boards.again, AGAIN_MS)
  return boards
}
