import { yieldToPage } from '#common/clock.ts'
import { followSight } from '../page/follow-sight.ts'

let turn: Promise<void> = Promise.resolve()

/**
 * Draws a small picture once its place comes into sight. The pictures are drawn one after the other, so that a page full of them
 * does not freeze. Call the returned function when the picture goes: it calls what `draw` returned, or cancels the drawing.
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
