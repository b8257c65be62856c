import { useEffect, useEffectEvent, useRef } from 'react'
import { listen } from '#common/events.ts'
import { type Read, useRead } from '#ui/use-read.ts'

/**
 * Reads something about the nations, and reads it again whenever a change to them is announced. Only the first reading
 * may use an answer that was kept from earlier.
 */
export function useRealmRead<T>(
  question: string | null,
  read: (question: string, force: boolean) => Promise<T>,
): Read<T> {
  const asked = useRef<string | null>(null)
  const reading = useRead(
    question,
    (about) => {
      const force = asked.current === about
      asked.current = about
      return read(about, force)
    },
    { isEmpty: () => false },
  )
  const again = useEffectEvent(reading.again)
  useEffect(() => listen('vivevizu:nations', again), [])
  return reading
}
