import { useCallback, useEffect, useRef } from 'react'

/** Tells whether the component is still on the page. Ask after a long task, or its news may be put where nobody sees it. */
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
