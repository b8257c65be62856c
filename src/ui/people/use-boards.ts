import { useEffect, useEffectEvent } from 'react'
import { later } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { type Board, readBoards } from '#people/feed/feed.ts'
import { type Read, useRead } from '../use-read.ts'

/** The network may list a board a moment after it was bought. */
const AGAIN_MS = 5000

/** The boards that everybody sees; one that is bought here, in whichever app, joins them. */
export function useBoards(): Read<Board[]> {
  const boards = useRead('boards', readBoards)
  const again = useEffectEvent(boards.again)
  useEffect(() => {
    let stopWaiting = () => {}
    const stop = listen('quenrix:boards', () => {
      again()
      stopWaiting()
      stopWaiting = later(AGAIN_MS, again)
    })
    return () => {
      stop()
      stopWaiting()
    }
  }, [])
  return boards
}
