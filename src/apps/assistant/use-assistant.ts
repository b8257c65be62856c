import { useEffect, useSyncExternalStore } from 'react'
import { assistant } from './core/assistant.ts'
import type { AssistantState } from './core/state.ts'

/** Tells the listener at most once a frame, however many words arrive. */
function byFrame(listener: () => void): () => void {
  let frame = 0
  const draw = () => {
    frame = 0
    listener()
  }
  const stop = assistant.subscribe(() => {
    frame ||= requestAnimationFrame(draw)
  })
  return () => {
    stop()
    cancelAnimationFrame(frame)
  }
}

/** Returns the assistant's state, and keeps the assistant running while the window is open. */
export function useAssistant(): AssistantState {
  useEffect(assistant.open, [])
  return useSyncExternalStore(byFrame, assistant.getState)
}
