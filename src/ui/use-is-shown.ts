import { useCallback, useEffect, useRef } from 'react'

/**
 * Returns a function that says whether the component is still on the page. Call it after a long task: if the component
 * is gone, the result has to be shown elsewhere.
 */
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
