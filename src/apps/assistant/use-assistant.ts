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

/** The assistant's state. The assistant is at work for as long as the window is open. */
export function useAssistant(): AssistantState {
  useEffect(assistant.open, [])
  return useSyncExternalStore(byFrame, assistant.getState)
}
