import { useEffect, useEffectEvent, useRef } from 'react'
import { listen } from '#common/events.ts'
import { type Read, useRead } from '#ui/use-read.ts'

/**
 * Reads something of the nations, and again whenever one is proclaimed here. Only the first reading takes an answer that somebody
 * else was given a while ago.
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
