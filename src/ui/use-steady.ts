import { useLayoutEffect, useRef, useState } from 'react'

type Calls = Readonly<Record<string, (...given: never[]) => unknown>>

/**
 * Returns functions that stay the same for as long as the component is there. Each calls the function that was last
 * given under its name.
 */
export function useSteady<Given extends Calls>(calls: Given): Given {
  const latest = useRef(calls)
  useLayoutEffect(() => {
    latest.current = calls
  })
  const [steady] = useState(() =>
    Object.fromEntries(
      Object.keys(calls).map((name) => [name, (...given: never[]) => latest.current[name]?.(...given)]),
    ),
  )
  return steady as Given
}
