import { useCallback, useEffect, useRef } from 'react'

/** Tells whether the component still stands on the page: asked after a long task, before its news is put where nobody sees it. */
export function useIsShown(): () => boolean {
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])
  return useCallback(() => isShown.current, [])
}
