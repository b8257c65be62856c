import { useEffect, useSyncExternalStore } from 'react'
import { assistant } from './core/assistant.ts'
import type { AssistantState } from './core/state.ts'

/** Two hundred words a second are sixty pictures. */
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

/** The assistant as it is now; at work for as long as the window stands. */
export function useAssistant(): AssistantState {
  useEffect(assistant.open, [])
  return useSyncExternalStore(byFrame, assistant.getState)
}
