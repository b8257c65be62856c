import { useEffect, useEffectEvent } from 'react'
import { useBackKey } from '#ui/page/use-back-key.ts'

/**
 * Closes a card on Escape, the back key, or a press outside. `inside` is a CSS selector for what doesn't count as
 * outside.
 */
export function useCloseOutside(inside: string, onClose: () => void): void {
  const close = useEffectEvent(onClose)
  useBackKey(true, onClose)
  useEffect(() => {
    const over = new AbortController()
    const { signal } = over
    const onPress = ({ target }: Event) => {
      if (target instanceof Element && !target.closest(inside)) close()
    }
    document.addEventListener('pointerdown', onPress, { signal })
    const onKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return
      // Keep this key press from also closing what lies below the card.
      event.stopPropagation()
      close()
    }
    document.addEventListener('keydown', onKey, { signal, capture: true })
    return () => over.abort()
  }, [inside])
}
