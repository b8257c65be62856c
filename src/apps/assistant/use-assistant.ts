import { useEffect, useSyncExternalStore } from 'react'
import { later } from '#common/clock.ts'
import { assistant } from './core/assistant.ts'
import type { AssistantState } from './core/state.ts'

/**
 * Tells the listener at most once a frame, however many words arrive, and not during the frame: otherwise, the browser
 * would lay out the new words and paint them in one piece of work, which takes too long on slow phones.
 */
function byFrame(listener: () => void): () => void {
  let frame = 0
  let stopTimer = () => {}
  const draw = () => {
    stopTimer = later(0, () => {
      frame = 0
      listener()
    })
  }
  const stop = assistant.subscribe(() => {
    frame ||= requestAnimationFrame(draw)
  })
  return () => {
    stop()
    stopTimer()
    cancelAnimationFrame(frame)
  }
}

/** Returns the assistant's state, and keeps the assistant running while the window is open. */
export function useAssistant(): AssistantState {
  useEffect(assistant.open, [])
  return useSyncExternalStore(byFrame, assistant.getState)
}
