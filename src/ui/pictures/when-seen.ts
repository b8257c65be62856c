import { yieldToPage } from '#common/clock.ts'
import { followSight } from '../page/follow-sight.ts'

let turn: Promise<void> = Promise.resolve()

/**
 * Calls `draw` when `place` first comes into sight. Pictures are drawn one after the other, so that a page full of them
 * does not freeze. Call the returned function when the picture is removed. It cancels a drawing that has not begun;
 * otherwise, it calls the function that `draw` returned.
 */
export function whenSeen(place: Element, draw: () => () => void): () => void {
  let end: (() => void) | null = null
  let isOver = false
  const stopLooking = followSight(place, (isInSight) => {
    if (!isInSight) return
    stopLooking()
    const drawn = turn.then(async () => {
      await yieldToPage()
      if (!isOver) end = draw()
    })
    turn = drawn.catch(console.error)
  })
  return () => {
    isOver = true
    stopLooking()
    end?.()
  }
}
